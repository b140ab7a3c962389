#pragma once

#include "Blueprint/UserWidget.h"
#include "QPGridNavigationHelper.generated.h"

struct FFocusEvent;

/** Of several widgets in a direction, which one is next. */
UENUM(BlueprintType)
enum class EQPGridNavigationStyle : uint8
{
	/** The first that is met on the way. */
	PreferLeastNavigationDistance,
	/** The one that lies least aside. */
	PreferLeastPerpendicularDistance
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_TwoParams(FQPNavigateBorderEvent, EUINavigation, Navigation, FGeometry, CurrentFocusGeometry);

/** Unseen part of a screen, which leads gamepad and keys from one widget of a grid to the next, by where they lie. */
UCLASS()
class VARNHOLT_API UQPGridNavigationHelper : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	void NativeDestruct() override;

	/** These are the grid from now on. */
	UFUNCTION(BlueprintCallable)
	void SetupNavigation(const TArray<UWidget*>& widgets);
	/** Null where the grid ends. */
	UFUNCTION(BlueprintCallable)
	UWidget* FindNextGridWidget(UWidget* Pivot, EUINavigation NavigationDirection) const;
	/** From the one that has the focus. */
	UFUNCTION(BlueprintCallable)
	UWidget* DoNavigation(EUINavigation NavigationDirection);

	/** Up and down stay in the column that was reached sideways. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	bool mKeepColumn = false;
	/** There was nothing more in that direction. */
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
	/** Negative while there is none to stay in. */
	double KeptColumnX = -1.;
	FDelegateHandle FocusChangingHandle;
};
