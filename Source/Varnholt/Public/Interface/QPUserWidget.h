#pragma once

#include "Blueprint/UserWidget.h"
#include "Interface/QPKeybinding.h"
#include "QPUserWidget.generated.h"

/**
 * A widget of the game, whose class names keys and the functions that they call.
 *
 * A key goes to the widgets around the focus, from the window down in the preview and from the focus out afterwards. One that is to be
 * pressed long calls its function after a second; let go earlier, it counts as an ordinary press. A popup keeps keys and navigation to
 * itself. Game thread.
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

	/** Adds what the widget's keys do now, for one group of hints. */
	UFUNCTION(BlueprintNativeEvent, BlueprintCallable)
	void GetKeyHints(FName hintTag, TArray<FQPKeyHint>& out_keyHints);
	virtual void GetKeyHints_Implementation(FName hintTag, TArray<FQPKeyHint>& out_keyHints) {}

	/** Seconds. */
	UFUNCTION(BlueprintPure)
	static float GetLongPressSeconds() { return 1.f; }

	// For the player's input, before any widget hears of a key. True when nobody else shall.

	static bool PreprocessKeyDownEvent(const FKeyEvent& keyEvent);
	static bool PreprocessKeyUpEvent(UWorld* world, const FKeyEvent& keyEvent);

	// From one kind of widget to the other.

	/** The user widget for which a Slate widget stands; null for any other. */
	static UUserWidget* FindUserWidget(SWidget& widget);
	/** The same for widgets of this class. */
	static UQPUserWidget* FromSlateWidget(SWidget& widget);
	/** The tree of the user widget around it. */
	static UWidgetTree* GetWidgetTree(UWidget* widget);
	/** The first for which `visit` answers true, from the one that has the focus out. */
	static UUserWidget* FindAroundFocus(TFunctionRef<bool(UUserWidget&)> visit);

	const TArray<FQPKeybinding>& GetActiveKeybindings() const { return mActiveKeybindings; }
	bool IsPopup() const { return bIsPopup; }

protected:
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FQPKeybinding> Keybindings;
	/** Also the keys of the classes above. */
	UPROPERTY(EditDefaultsOnly)
	bool bUseParentKeybindings = false;
	/** For one that stands inside another widget: not the keys of its class. */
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

	/** In the order in which they are asked. */
	TArray<FQPKeybinding> mActiveKeybindings;
};
