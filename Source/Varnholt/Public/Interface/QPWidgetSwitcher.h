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

/** Implemented by pages that can refuse to be replaced. */
class VARNHOLT_API IQPWidgetSwitcherInterface
{
	GENERATED_BODY()
public:
	/** Called when another page is requested. Returns true if this page stays on the screen instead. */
	UFUNCTION(BlueprintNativeEvent)
	bool OverrideSwitching(UWidget* buttonWidget);
	virtual bool OverrideSwitching_Implementation(UWidget* buttonWidget) { return false; }
};

/**
 * Shows one page of a menu at a time.
 *
 * Pages of the class UQPMenuBase play an exit and an enter animation. An animation counts as finished after three seconds at the latest.
 */
UCLASS()
class VARNHOLT_API UQPWidgetSwitcher : public UWidgetSwitcher
{
	GENERATED_BODY()
public:
	void SetActiveWidgetIndex(int32 Index) override;
	/** Requests another page. Null fades out the whole switcher. */
	void SetActiveWidget(UWidget* Widget) override;
	void RemoveFromParent() override;
	void ReleaseSlateResources(bool releaseChildren) override;

	/** Returns false if the current page refuses to be replaced. */
	UFUNCTION(BlueprintPure)
	bool CanSwitchWidget(UWidget* buttonWidget) const;
	UFUNCTION(BlueprintPure)
	bool IsFadingOut() const;

	// Called by a menu when its animation has ended

	void FinishMenuEnter(UQPMenuBase* menu);
	void FinishMenuExit(UQPMenuBase* menu);

	/** Called when another page is requested. Passes the old page twice if its exit animation has to end first. */
	UPROPERTY(BlueprintAssignable)
	FOnActiveWidgetSet mOnWidgetSet;
	/** Broadcast by widget Blueprints when a fade-out has ended, never by C++ code. */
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
	/** Null if there is no owning player. */
	FTimerManager* GetTimers() const;
	void ClearTimer(FTimerHandle& timer) const;

	/** In seconds. */
	UPROPERTY(EditAnywhere)
	float mFadeOutTime = 0.25f;
	double mFadeStartTime = 0.;
	FTimerHandle mEnterTimeoutTimer;
	FTimerHandle mExitTimeoutTimer;
	FTimerHandle mFadeTimer;
	/** Page that is shown after the exit animation of the current menu. */
	UPROPERTY(Transient)
	TObjectPtr<UWidget> mPendingNewWidget;
	UPROPERTY(Transient)
	TObjectPtr<UQPMenuBase> mEnteringWidget;
	UPROPERTY(Transient)
	TObjectPtr<UQPMenuBase> mExitingWidget;
};
