#pragma once

#include "Components/SlateWrapperTypes.h"
#include "CoreMinimal.h"
#include "Layout/Geometry.h"
#include "Slate/WidgetTransform.h"
#include "Types/SlateEnums.h"
#include "UObject/Object.h"
#include "UObject/ScriptDelegates.h"
#include "Widget.generated.h"

class APlayerController;
class SWidget;
class UGameInstance;
class ULocalPlayer;
class UPanelSlot;
class UPanelWidget;

DECLARE_DYNAMIC_DELEGATE_RetVal_OneParam(UWidget*, FCustomWidgetNavigationDelegate, EUINavigation, Navigation);

/**
 * An element of the user interface, as content and scripts know it. Its Slate widget is built when somebody needs it, and built anew
 * after it was dropped.
 */
UCLASS(Abstract, BlueprintType, EditInlineNew)
class ENGINE_API UWidget : public UObject
{
	GENERATED_BODY()

public:
	// The tree.

	/** Null at the top of a user widget. */
	UPanelWidget* GetParent() const;
	UFUNCTION(BlueprintCallable)
	virtual void RemoveFromParent();
	/** The place in the parent. */
	UPROPERTY()
	TObjectPtr<UPanelSlot> Slot;

	// The Slate widget.

	/** Builds it if need be. */
	TSharedRef<SWidget> TakeWidget();
	/** The same, inside what `wrap` makes for it. */
	TSharedRef<SWidget> TakeWidget(TFunctionRef<TSharedRef<SWidget>(const TSharedRef<SWidget>&)> wrap);
	/** Null until it is built. */
	TSharedPtr<SWidget> GetCachedWidget() const { return CachedWidget.Pin(); }
	/** Hands all values over to the Slate widget; follows each building. */
	virtual void SynchronizeProperties();
	/** Drops whatever is held of the Slate widget. */
	virtual void ReleaseSlateResources(bool releaseChildren) {}

	// What it looks like.

	UFUNCTION(BlueprintCallable)
	virtual void SetVisibility(ESlateVisibility InVisibility);
	UFUNCTION(BlueprintPure)
	ESlateVisibility GetVisibility() const { return Visibility; }
	/** Built, and visible as far as it is concerned. */
	UFUNCTION(BlueprintPure)
	bool IsVisible() const;
	UFUNCTION(BlueprintCallable)
	void SetRenderOpacity(float InOpacity) { RenderOpacity = InOpacity; }
	UFUNCTION(BlueprintPure)
	float GetRenderOpacity() const { return RenderOpacity; }
	UFUNCTION(BlueprintCallable)
	void SetRenderScale(FVector2D Scale) { RenderTransform.Scale = Scale; }
	const FGeometry& GetCachedGeometry() const { return GetTickSpaceGeometry(); }
	const FGeometry& GetTickSpaceGeometry() const;
	const FGeometry& GetPaintSpaceGeometry() const;

	// Focus.

	/** To the player who owns the widget. */
	UFUNCTION(BlueprintCallable)
	void SetFocus();
	UFUNCTION(BlueprintCallable)
	void SetUserFocus(APlayerController* PlayerController);
	UFUNCTION(BlueprintCallable)
	void SetKeyboardFocus();
	UFUNCTION(BlueprintPure)
	bool HasKeyboardFocus() const;
	UFUNCTION(BlueprintPure)
	bool HasFocusedDescendants() const;
	/** Asked who is next when navigation would leave the widget in that direction. None keeps the focus. */
	UFUNCTION(BlueprintCallable)
	void SetNavigationRuleCustomBoundary(EUINavigation Direction, FCustomWidgetNavigationDelegate InCustomDelegate);

	// Whose it is.

	UFUNCTION(BlueprintPure)
	virtual APlayerController* GetOwningPlayer() const;
	virtual ULocalPlayer* GetOwningLocalPlayer() const;
	UGameInstance* GetGameInstance() const;
	UWorld* GetWorld() const override;

protected:
	virtual TSharedRef<SWidget> RebuildWidget();
	/** What stands in the tree: the rebuilt widget, or something around it. */
	virtual TSharedRef<SWidget> WrapWidget(const TSharedRef<SWidget>& rebuilt) { return rebuilt; }

	UPROPERTY(EditAnywhere)
	ESlateVisibility Visibility = ESlateVisibility::Visible;
	UPROPERTY(EditAnywhere)
	float RenderOpacity = 1.f;
	UPROPERTY(EditAnywhere)
	FWidgetTransform RenderTransform;

private:
	void ApplyNavigationRule(EUINavigation direction, const FCustomWidgetNavigationDelegate& rule) const;

	TArray<TPair<EUINavigation, FCustomWidgetNavigationDelegate>> NavigationRules;
	TWeakPtr<SWidget> CachedWidget;
};
