#pragma once

#include "Interface/QPGridNavigationHelper.h"
#include "QPTreeNavigationHelper.generated.h"

/**
 * Invisible widget that moves the focus between widgets that are not in a grid, as in a research tree. Prefers widgets that are near and
 * straight ahead. For grids, see UQPGridNavigationHelper.
 */
UCLASS()
class VARNHOLT_API UQPTreeNavigationHelper : public UUserWidget
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void SetupNavigation(const TArray<UWidget*>& widgets);
	/** Returns the next widget in this direction, seen from the focused widget. Null if there is none. */
	UFUNCTION(BlueprintCallable)
	UWidget* DoNavigation(EUINavigation NavigationDirection);

	/** Called when there is no widget in the direction of navigation. */
	UPROPERTY(BlueprintAssignable)
	FQPNavigateBorderEvent mOnNavigateBorder;

private:
	TArray<TWeakObjectPtr<UWidget>> TreeWidgets;
};
