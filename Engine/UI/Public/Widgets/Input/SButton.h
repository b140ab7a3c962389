#pragma once

#include "Styling/SlateTypes.h"
#include "Widgets/SCompoundWidget.h"

DECLARE_DELEGATE_RetVal(FReply, FOnClicked);

/**
 * A button. Can be pressed with the mouse or an accept key. OnClicked is called when the mouse button or key is released. If the mouse was
 * used, the cursor has to be over the button at this moment.
 */
class ENGINE_API SButton : public SCompoundWidget
{
	SLATE_BEGIN_ARGS(SButton) : _IsFocusable(true) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_ARGUMENT(const FButtonStyle*, ButtonStyle)
	SLATE_ARGUMENT(const FTextBlockStyle*, TextStyle)
	SLATE_ARGUMENT(FMargin, ContentPadding)
	SLATE_ARGUMENT(EHorizontalAlignment, HAlign)
	SLATE_ARGUMENT(EVerticalAlignment, VAlign)
	/** Ignored if the button has other content. */
	SLATE_ATTRIBUTE(FText, Text)
	SLATE_ATTRIBUTE(FSlateColor, ForegroundColor)
	SLATE_ARGUMENT(bool, IsFocusable)
	SLATE_EVENT(FOnClicked, OnClicked)
	SLATE_EVENT(FSimpleDelegate, OnPressed)
	SLATE_EVENT(FSimpleDelegate, OnReleased)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments);
	void SetContent(const TSharedRef<SWidget>& content) { ChildSlot.AttachWidget(content); }
	const TSharedRef<SWidget>& GetContent() const { return ChildSlot.GetWidget(); }
	bool IsPressed() const { return bIsPressed; }

	bool SupportsKeyboardFocus() const override { return bIsFocusable; }
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnKeyUp(const FGeometry& geometry, const FKeyEvent& event) override;
	FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) override;
	void OnFocusLost(const FFocusEvent& event) override;

protected:
	void Press();
	void Release();
	virtual FReply ExecuteOnClick();
	void OnScreenLeft() override { Release(); }

private:
	FOnClicked OnClicked;
	FSimpleDelegate OnPressed;
	FSimpleDelegate OnReleased;
	bool bIsFocusable = true;
	bool bIsPressed = false;
};
