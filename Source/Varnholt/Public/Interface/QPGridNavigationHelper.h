#pragma once

#include "Blueprint/UserWidget.h"
#include "QPGridNavigationHelper.generated.h"

struct FFocusEvent;

/** Determines which widget gets the focus if there are several in the direction of navigation. */
UENUM(BlueprintType)
enum class EQPGridNavigationStyle : uint8
{
	/** The widget that is nearest in the direction of navigation. */
	PreferLeastNavigationDistance,
	/** The widget with the smallest sideways offset. */
	PreferLeastPerpendicularDistance
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FQPNavigateBorderEvent, EUINavigation, Navigation, FGeometry, CurrentFocusGeometry);

/** Invisible widget that moves the focus through a grid of widgets. */
UCLASS()
class VARNHOLT_API UQPGridNavigationHelper : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	UFUNCTION(BlueprintCallable)
	void SetupNavigation(const TArray<UWidget*>& widgets);
	/** Returns the widget that follows Pivot in this direction. Null at the edge of the grid. */
	UFUNCTION(BlueprintCallable)
	UWidget* FindNextGridWidget(UWidget* Pivot, EUINavigation NavigationDirection) const;
	/** Returns the widget that follows the focused widget in this direction. Null at the edge of the grid. */
	UFUNCTION(BlueprintCallable)
	UWidget* DoNavigation(EUINavigation NavigationDirection);

	/** True to stay in the same column while the player moves up and down. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mKeepColumn = false;
	/** Called when there is no widget in the direction of navigation. */
	UPROPERTY(BlueprintAssignable)
	FQPNavigateBorderEvent mOnNavigateBorder;

private:
	struct FKeys;

	UWidget* FindNext(const SWidget& from, EUINavigation direction) const;
	FKeys GetKeys(const FGeometry& from, const FGeometry& to, EUINavigation direction) const;

	UPROPERTY(EditAnywhere)
	EQPGridNavigationStyle mVerticalNavigationStyle = EQPGridNavigationStyle::PreferLeastNavigationDistance;
	UPROPERTY(EditAnywhere)
	EQPGridNavigationStyle mHorizontalNavigationStyle = EQPGridNavigationStyle::PreferLeastPerpendicularDistance;
	TArray<TWeakObjectPtr<UWidget>> GridWidgets;
	/** X position of the column in which the focus stays if mKeepColumn is true. Negative if there is none. */
	double KeptColumnX = -1.;
	FDelegateHandle FocusChangingHandle;
};
