#include "Interface/QPWidgetSwitcher.h"

#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Interface/QPMenuBase.h"
#include "TimerManager.h"

/** Seconds after which an animation counts as finished, even if the menu has not reported its end. */
constexpr float LongestAnimation = 3.f;

FTimerManager* UQPWidgetSwitcher::GetTimers() const
{
	const APlayerController* const player = GetOwningPlayer();
	return player && player->GetWorld() ? &player->GetWorld()->GetTimerManager() : nullptr;
}

void UQPWidgetSwitcher::ClearTimer(FTimerHandle& timer) const
{
	if (FTimerManager* const timers = GetTimers())
	{
		timers->ClearTimer(timer);
	}
}

// Requesting a page

void UQPWidgetSwitcher::SetActiveWidgetIndex(int32 Index)
{
	UWidget* const current = GetActiveWidget();
	UWidget* const next = GetChildAt(Index);
	SetRenderOpacity(1.f);
	ClearTimer(mFadeTimer);
	if (UQPMenuBase* const leaving = Cast<UQPMenuBase>(current))
	{
		ClearTimer(mEnterTimeoutTimer);
		mPendingNewWidget = next;
		mExitingWidget = leaving;
		mEnteringWidget = nullptr;
		if (FTimerManager* const timers = GetTimers())
		{
			timers->SetTimer(mExitTimeoutTimer, this, &UQPWidgetSwitcher::ExitAnimationTookToLong, LongestAnimation);
		}
		leaving->MenuExit(next, false);
	}
	else if (UQPMenuBase* const entering = Cast<UQPMenuBase>(next))
	{
		ClearTimer(mExitTimeoutTimer);
		EnterMenu(entering);
	}
	else
	{
		SwitchImmediately(next);
	}
	mOnWidgetSet.Broadcast(current, GetActiveWidget());
}

void UQPWidgetSwitcher::SetActiveWidget(UWidget* Widget)
{
	if (Widget)
	{
		if (HasChild(Widget))
		{
			SetActiveWidgetIndex(GetChildIndex(Widget));
		}
		return;
	}
	if (FTimerManager* const timers = GetTimers())
	{
		constexpr float Step = 0.05f;
		mFadeStartTime = GetOwningPlayer()->GetWorld()->GetTimeSeconds();
		timers->SetTimer(mFadeTimer, this, &UQPWidgetSwitcher::FadeOut, Step, true);
		mOnWidgetSet.Broadcast(GetActiveWidget(), nullptr);
	}
}

bool UQPWidgetSwitcher::CanSwitchWidget(UWidget* buttonWidget) const
{
	UWidget* const shown = GetActiveWidget();
	return !shown || !shown->Implements<UQPWidgetSwitcherInterface>() ||
		   !IQPWidgetSwitcherInterface::Execute_OverrideSwitching(shown, buttonWidget);
}

void UQPWidgetSwitcher::EnterMenu(UQPMenuBase* menu)
{
	UWidget* const before = GetActiveWidget();
	mPendingNewWidget = nullptr;
	mExitingWidget = nullptr;
	mEnteringWidget = menu;
	Super::SetActiveWidgetIndex(GetChildIndex(menu));
	if (FTimerManager* const timers = GetTimers())
	{
		timers->SetTimer(mEnterTimeoutTimer, this, &UQPWidgetSwitcher::EnterAnimationTookToLong, LongestAnimation);
	}
	menu->MenuEnter(before);
}

void UQPWidgetSwitcher::SwitchImmediately(UWidget* widget)
{
	mPendingNewWidget = nullptr;
	mEnteringWidget = nullptr;
	mExitingWidget = nullptr;
	ClearTimer(mEnterTimeoutTimer);
	ClearTimer(mExitTimeoutTimer);
	Super::SetActiveWidgetIndex(GetChildIndex(widget));
}

// End of an animation

void UQPWidgetSwitcher::FinishMenuEnter(UQPMenuBase* menu)
{
	if (menu != mEnteringWidget)
	{
		// Ignores this call if another page was requested during the animation, or if the animation has exceeded its time limit.
		return;
	}
	ClearTimer(mEnterTimeoutTimer);
	mPendingNewWidget = nullptr;
	mEnteringWidget = nullptr;
	mExitingWidget = nullptr;
}

void UQPWidgetSwitcher::FinishMenuExit(UQPMenuBase* menu)
{
	if (menu != mExitingWidget)
	{
		// The animation has exceeded its time limit, and the next page is already shown.
		return;
	}
	ClearTimer(mExitTimeoutTimer);
	UWidget* const next = mPendingNewWidget;
	if (UQPMenuBase* const menu = Cast<UQPMenuBase>(next))
	{
		EnterMenu(menu);
	}
	else if (next)
	{
		SwitchImmediately(next);
	}
}

void UQPWidgetSwitcher::EnterAnimationTookToLong()
{
	FinishMenuEnter(mEnteringWidget);
}

void UQPWidgetSwitcher::ExitAnimationTookToLong()
{
	FinishMenuExit(mExitingWidget);
}

// Fading out

bool UQPWidgetSwitcher::IsFadingOut() const
{
	const FTimerManager* const timers = GetTimers();
	return timers && timers->IsTimerActive(mFadeTimer);
}

void UQPWidgetSwitcher::FadeOut()
{
	const UWorld* const world = GetWorld();
	const float time = world ? float(world->GetTimeSeconds() - mFadeStartTime) : mFadeOutTime;
	if (time < mFadeOutTime)
	{
		SetRenderOpacity(1.f - time / mFadeOutTime);
		return;
	}
	ClearTimer(mFadeTimer);
	Super::SetActiveWidgetIndex(0);
	SetRenderOpacity(0.f);
}

void UQPWidgetSwitcher::RemoveFromParent()
{
	Super::RemoveFromParent();
	if (UQPMenuBase* const menu = Cast<UQPMenuBase>(GetActiveWidget()))
	{
		menu->MenuExit(nullptr, true);
	}
}

void UQPWidgetSwitcher::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	mPendingNewWidget = nullptr;
	mEnteringWidget = nullptr;
	mExitingWidget = nullptr;
}
