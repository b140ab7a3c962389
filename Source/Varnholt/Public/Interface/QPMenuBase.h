#pragma once

#include "Interface/QPUserWidget.h"
#include "QPMenuBase.generated.h"

class UQPWidgetSwitcher;

/**
 * A page of a UQPWidgetSwitcher that comes and goes with an animation of its own.
 *
 * Content plays it when it hears of OnMenuEnter or OnMenuExit, and tells by OnMenuEnterDone or OnMenuExitDone when it has ended.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPMenuBase : public UQPUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void ReleaseSlateResources(bool releaseChildren) override;

	void MenuEnter(UWidget* prevMenu) { OnMenuEnter(prevMenu); }
	void MenuExit(UWidget* prevMenu, bool noAnimation) { OnMenuExit(prevMenu, noAnimation); }

	UFUNCTION(BlueprintCallable)
	void OnMenuEnterDone();
	UFUNCTION(BlueprintCallable)
	void OnMenuExitDone();

protected:
	/** @param prevMenu   what was shown until now */
	UFUNCTION(BlueprintImplementableEvent)
	void OnMenuEnter(UWidget* prevMenu);
	/** @param prevMenu   what will be shown instead */
	UFUNCTION(BlueprintImplementableEvent)
	void OnMenuExit(UWidget* prevMenu, bool noAnimation);

private:
	/** Null outside of one. */
	UPROPERTY(Transient)
	TObjectPtr<UQPWidgetSwitcher> mCachedOwner;
};
