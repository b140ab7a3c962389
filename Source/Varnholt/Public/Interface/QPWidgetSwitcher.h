#pragma once

#include "Components/WidgetSwitcher.h"
#include "Engine/TimerHandle.h"
#include "UObject/Interface.h"
#include "QPWidgetSwitcher.generated.h"

class FTimerManager;
class UQPMenuBase;

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FOnActiveWidgetSet, UWidget*, oldWidget, UWidget*, newWidget);
DECLARE_DYNAMIC_MULTICAST_DELEGATE(FOnMenuAnimDone);

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPWidgetSwitcherInterface : public UInterface
{
	GENERATED_BODY()
};

/** A page that may want to stay. */
class VARNHOLT_API IQPWidgetSwitcherInterface
{
	GENERATED_BODY()
public:
	/** True when it does something else instead. */
	UFUNCTION(BlueprintNativeEvent)
	bool OverrideSwitching(UWidget* buttonWidget);
	virtual bool OverrideSwitching_Implementation(UWidget* buttonWidget) { return false; }
};

/**
 * The pages of a menu. One that is a UQPMenuBase leaves with its animation before the next one is shown, and comes with another; all
 * others are shown at once. Whoever has not told of the end after three seconds is done, too.
 */
UCLASS()
class VARNHOLT_API UQPWidgetSwitcher : public UWidgetSwitcher
{
	GENERATED_BODY()
public:
	void SetActiveWidgetIndex(int32 Index) override;
	/** Null fades all of it out. */
	void SetActiveWidget(UWidget* Widget) override;
	void RemoveFromParent() override;
	void ReleaseSlateResources(bool releaseChildren) override;

	/** Whether the page that is shown lets itself be replaced. */
	UFUNCTION(BlueprintPure)
	bool CanSwitchWidget(UWidget* buttonWidget) const;
	UFUNCTION(BlueprintPure)
	bool IsFadingOut() const;

	// For the menus.

	void FinishMenuEnter(UQPMenuBase* menu);
	void FinishMenuExit(UQPMenuBase* menu);

	/** A page was asked for. A menu on its way out is still the shown one. */
	UPROPERTY(BlueprintAssignable)
	FOnActiveWidgetSet mOnWidgetSet;
	/** For the content to tell. */
	UPROPERTY(BlueprintAssignable)
	FOnMenuAnimDone mOnFadoutDone;

private:
	UFUNCTION()
	void EnterAnimationTookToLong();
	UFUNCTION()
	void ExitAnimationTookToLong();
	UFUNCTION()
	void FadeOut();
	void EnterMenu(UQPMenuBase* menu);
	void SwitchImmediately(UWidget* widget);
	/** Null without a player. */
	FTimerManager* GetTimers() const;
	void ClearTimer(FTimerHandle& timer) const;

	/** Seconds. */
	UPROPERTY(EditAnywhere)
	float mFadeOutTime = 0.25f;
	float mFadeStartTime = 0.f;
	FTimerHandle mEnterTimeoutTimer;
	FTimerHandle mExitTimeoutTimer;
	FTimerHandle mFadeTimer;
	/** Shown once the menu before it is gone. */
	UPROPERTY(Transient)
	TObjectPtr<UWidget> mPendingNewWidget;
	UPROPERTY(Transient)
	TObjectPtr<UQPMenuBase> mEnteringWidget;
	UPROPERTY(Transient)
	TObjectPtr<UQPMenuBase> mExitingWidget;
};
