#pragma once

#include "Interface/QPUserWidget.h"
#include "QPMenuBase.generated.h"

class UQPWidgetSwitcher;

/**
 * A page of a UQPWidgetSwitcher that plays its own animations when it enters and leaves.
 *
 * Its Blueprint starts an animation in OnMenuEnter or OnMenuExit, and calls OnMenuEnterDone or OnMenuExitDone when the animation has ended.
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
	/** @param prevMenu   page that was shown until now */
	UFUNCTION(BlueprintImplementableEvent)
	void OnMenuEnter(UWidget* prevMenu);
	/** @param prevMenu   page that will be shown next, despite the name of the parameter */
	UFUNCTION(BlueprintImplementableEvent)
	void OnMenuExit(UWidget* prevMenu, bool noAnimation);

private:
	/** Switcher that contains this page, or null. */
	UPROPERTY(Transient)
	TObjectPtr<UQPWidgetSwitcher> mCachedOwner;
};
