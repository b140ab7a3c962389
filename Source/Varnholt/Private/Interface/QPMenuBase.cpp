#include "Interface/QPMenuBase.h"

#include "Interface/QPWidgetSwitcher.h"

void UQPMenuBase::NativeConstruct()
{
	Super::NativeConstruct();
	mCachedOwner = Cast<UQPWidgetSwitcher>(GetParent());
}

void UQPMenuBase::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	mCachedOwner = nullptr;
}

void UQPMenuBase::OnMenuEnterDone()
{
	if (mCachedOwner)
	{
		mCachedOwner->FinishMenuEnter(this);
	}
}

void UQPMenuBase::OnMenuExitDone()
{
	if (mCachedOwner)
	{
		mCachedOwner->FinishMenuExit(this);
	}
}
