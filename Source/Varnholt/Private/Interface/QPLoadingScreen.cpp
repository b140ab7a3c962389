#include "Interface/QPLoadingScreen.h"

#include "SQPMinimalLoadingScreen.h"

void UQPLoadingScreen::SetStatusText(const FText& inText)
{
	mStatusText = inText;
	if (mLoadingScreenWidget)
	{
		mLoadingScreenWidget->SetLoadingText(inText);
	}
}

TSharedRef<SWidget> UQPLoadingScreen::RebuildWidget()
{
	mLoadingScreenWidget = SNew(SQPMinimalLoadingScreen);
	return mLoadingScreenWidget.ToSharedRef();
}

void UQPLoadingScreen::SynchronizeProperties()
{
	Super::SynchronizeProperties();
	SetStatusText(mStatusText);
}

void UQPLoadingScreen::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	mLoadingScreenWidget.Reset();
}
