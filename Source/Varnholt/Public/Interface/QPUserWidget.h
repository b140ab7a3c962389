#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPKeybinding.h"
#include "QPUserWidget.generated.h"

/**
 * Base class of the game's widgets. The class defaults bind keys to functions.
 *
 * Slate sends a key event to the focused widget and the widgets that contain it: first as a preview from the window inwards, then from the
 * focused widget outwards. A long press calls its function after one second. If the key is released earlier, it counts as a normal key
 * press. While a popup has the focus, no other widget receives keys, and navigation stays inside the popup. Game thread only.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPUserWidget : public UUserWidget
{
	GENERATED_BODY()
public:
	void NativeConstruct() override;
	FReply NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply NativeOnKeyUp(const FGeometry& geometry, const FKeyEvent& event) override;
	void NativeOnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) override;

	/** Appends the keys that the player can press in this widget now, and their effects. hintTag selects a group of hints. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void GetKeyHints(FName hintTag, TArray<FQPKeyHint>& out_keyHints);
	virtual void GetKeyHints_Implementation(FName hintTag, TArray<FQPKeyHint>& out_keyHints) {}

	UFUNCTION(BlueprintPure)
	static float GetLongPressSeconds() { return 1.f; }

	// Called before any widget receives the key. If they return true, no widget receives it.

	static bool PreprocessKeyDownEvent(const FKeyEvent& keyEvent);
	static bool PreprocessKeyUpEvent(UWorld* world, const FKeyEvent& keyEvent);

	// Conversion between kinds of widgets

	/** Returns the user widget that owns this Slate widget, or null. */
	static UUserWidget* FindUserWidget(SWidget& widget);
	/** Returns the owner of this Slate widget if it is a UQPUserWidget, or null. */
	static UQPUserWidget* FromSlateWidget(SWidget& widget);
	static UWidgetTree* GetWidgetTree(UWidget* widget);
	/** Visits the focused user widget and its parents, innermost first. Returns the first for which `visit` returns true, or null. */
	static UUserWidget* FindAroundFocus(TFunctionRef<bool(UUserWidget&)> visit);

	const TArray<FQPKeybinding>& GetActiveKeybindings() const { return mActiveKeybindings; }
	bool IsPopup() const { return bIsPopup; }

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FQPKeybinding> Keybindings;
	UPROPERTY(EditDefaultsOnly)
	bool bUseParentKeybindings = false;
	/** True to ignore the key bindings of this widget's class. Only for widgets that are placed inside another one. */
	UPROPERTY(EditInstanceOnly)
	bool bIgnoreDefaultKeybindings = false;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FQPFocusHighlight> FocusHighlights;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	bool bIsPopup = false;

private:
	FReply CallDelegateForKeyEventOfType(const FKeyEvent& event, EQPKeyHintDelegateType type);
	FReply CallKeybindingDelegate(const FQPKeybinding& binding, EQPKeyHintDelegateType type);
	bool IsFocusWidgetReady(const FQPKeybinding& binding) const;
	void BeginLongPress(const FQPKeybinding& binding);
	void GatherKeybindings();

	/** Key bindings in use. When a key is pressed, they are tried in this order. */
	TArray<FQPKeybinding> mActiveKeybindings;
};
