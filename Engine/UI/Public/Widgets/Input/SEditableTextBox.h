#pragma once

#include "Styling/SlateTypes.h"
#include "Widgets/DeclarativeSyntaxSupport.h"

DECLARE_DELEGATE_OneParam(FOnTextChanged, const FText&);
DECLARE_DELEGATE_TwoParams(FOnTextCommitted, const FText&, ETextCommit::Type);
DECLARE_DELEGATE_RetVal_TwoParams(FReply, FOnKeyDown, const FGeometry&, const FKeyEvent&);

/** A text field with one line. The cursor is always at the end of the text. The player can select either the whole text or nothing. */
class ENGINE_API SEditableTextBox : public SWidget
{
	SLATE_BEGIN_ARGS(SEditableTextBox) {}
	/** Text in the field. If this is a function, it is called once per frame. Typed text is replaced when its result changes. */
	SLATE_ATTRIBUTE(FText, Text)
	SLATE_ATTRIBUTE(FText, HintText)
	SLATE_ARGUMENT(const FEditableTextBoxStyle*, Style)
	SLATE_ARGUMENT(float, MinDesiredWidth)
	SLATE_EVENT(FOnTextChanged, OnTextChanged)
	SLATE_EVENT(FOnTextCommitted, OnTextCommitted)
	/** Called for every key press, before the text field handles it. */
	SLATE_EVENT(FOnKeyDown, OnKeyDownHandler)
	SLATE_END_ARGS()

	SEditableTextBox() { SetCanTick(true); }
	void Construct(const FArguments& arguments);

	const FText& GetText() const { return Text; }
	/** If the text changes, notifies the same listeners as for typed text. */
	void SetText(const FText& text);
	const FText& GetHintText() const { return HintText.Get(); }
	void SelectAllText() { bIsAllSelected = !Text.IsEmpty(); }
	void ClearSelection() { bIsAllSelected = false; }

	bool SupportsKeyboardFocus() const override { return true; }
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnKeyChar(const FGeometry& geometry, const FCharacterEvent& event) override;
	FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override { return FReply::Handled(); }
	void OnFocusLost(const FFocusEvent& event) override;

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;

private:
	void Edit(FString text);

	FText Text;
	TAttribute<FText> BoundText;
	FText LastBoundText;
	TAttribute<FText> HintText;
	FOnTextChanged OnTextChanged;
	FOnTextCommitted OnTextCommitted;
	FOnKeyDown OnKeyDownHandler;
	bool bIsAllSelected = false;
};
