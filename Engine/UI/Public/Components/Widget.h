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

/** Base class of the user interface elements for Blueprints. The Slate widget is built on demand, and can be rebuilt. */
UCLASS(Abstract, BlueprintType, EditInlineNew)
class ENGINE_API UWidget : public UObject
{
	GENERATED_BODY()

public:
	/** Returns null for the root widget of a user widget. */
	UPanelWidget* GetParent() const;
	UFUNCTION(BlueprintCallable)
	virtual void RemoveFromParent();
	/** Null if the widget has no parent. */
	UPROPERTY()
	TObjectPtr<UPanelSlot> Slot;

	/** Returns the Slate widget. Builds it if necessary. */
	TSharedRef<SWidget> TakeWidget();
	/** Like TakeWidget, but passes a newly built Slate widget to `wrap`, which can put it into another widget. */
	TSharedRef<SWidget> TakeWidget(TFunctionRef<TSharedRef<SWidget>(const TSharedRef<SWidget>&)> wrap);
	/** Returns null until the Slate widget is built. */
	TSharedPtr<SWidget> GetCachedWidget() const { return CachedWidget.Pin(); }
	/** Copies all values to the Slate widget. Called each time the Slate widget was built. */
	virtual void SynchronizeProperties();
	virtual void ReleaseSlateResources(bool releaseChildren) {}

	UFUNCTION(BlueprintCallable)
	virtual void SetVisibility(ESlateVisibility InVisibility);
	UFUNCTION(BlueprintPure)
	ESlateVisibility GetVisibility() const { return Visibility; }
	/** Returns true if the Slate widget was built and is visible itself. The visibility of its parents does not matter. */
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

	/** Gives the focus to this widget for its owning player. */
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
	/** Sets the callback for navigating out of this widget. It returns the widget to focus, or null to keep the focus. */
	UFUNCTION(BlueprintCallable)
	void SetNavigationRuleCustomBoundary(EUINavigation Direction, FCustomWidgetNavigationDelegate InCustomDelegate);

	UFUNCTION(BlueprintPure)
	virtual APlayerController* GetOwningPlayer() const;
	virtual ULocalPlayer* GetOwningLocalPlayer() const;
	UGameInstance* GetGameInstance() const;
	UWorld* GetWorld() const override;

protected:
	virtual TSharedRef<SWidget> RebuildWidget();
	/** Returns the Slate widget that is added to the tree. This is the rebuilt widget, or another widget that contains it. */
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
