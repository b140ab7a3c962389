#pragma once

#include "Interface/QPGridNavigationHelper.h"
#include "QPTreeNavigationHelper.generated.h"

/** The same for widgets that lie anywhere, as in a research tree: near ones and those straight ahead are next. */
UCLASS()
class VARNHOLT_API UQPTreeNavigationHelper : public UUserWidget
{
	GENERATED_BODY()
public:
	/** These are the tree from now on. */
	UFUNCTION(BlueprintCallable)
	void SetupNavigation(const TArray<UWidget*>& widgets);
	/** From the one that has the focus; null where the tree ends. */
	UFUNCTION(BlueprintCallable)
	UWidget* DoNavigation(EUINavigation NavigationDirection);

	/** There was nothing more in that direction. */
	UPROPERTY(BlueprintAssignable)
	FQPNavigateBorderEvent mOnNavigateBorder;

private:
	TArray<TWeakObjectPtr<UWidget>> TreeWidgets;
};
