#pragma once

#include "Misc/Optional.h"
#include "Widgets/Input/SButton.h"

DECLARE_DELEGATE_OneParam(FOnIsOpenChanged, bool);

/** A button that opens a menu. The open menu is a child of the button. */
class ENGINE_API SComboButton : public SButton
{
	SLATE_BEGIN_ARGS(SComboButton) : _HasDownArrow(true), _IsFocusable(true) {}
	SLATE_NAMED_SLOT(FArguments, ButtonContent)
	SLATE_NAMED_SLOT(FArguments, MenuContent)
	SLATE_ARGUMENT(const FComboButtonStyle*, ComboButtonStyle)
	SLATE_ARGUMENT(const FButtonStyle*, ButtonStyle)
	SLATE_ARGUMENT(TOptional<EPopupMethod>, Method)
	SLATE_ARGUMENT(FMargin, ContentPadding)
	SLATE_ATTRIBUTE(FSlateColor, ForegroundColor)
	SLATE_ARGUMENT(bool, HasDownArrow)
	SLATE_ARGUMENT(bool, IsFocusable)
	SLATE_EVENT(FOnIsOpenChanged, OnMenuOpenChanged)
	SLATE_END_ARGS()

	SComboButton() : Menu(this) {}
	void Construct(const FArguments& arguments);

	bool IsOpen() const { return bIsOpen; }
	/** When the menu closes, listeners are notified before the button gets the focus. */
	void SetIsOpen(bool isOpen, bool focusMenu = true);
	/** Sets the widget that gets the focus when the menu opens. By default, this is the menu itself. */
	void SetMenuContentWidgetToFocus(TWeakPtr<SWidget> widget) { WidgetToFocus = MoveTemp(widget); }

	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override;
	void OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event) override;

protected:
	/** Opens or closes the menu. */
	virtual FReply OnButtonClicked();
	FReply ExecuteOnClick() final { return OnButtonClicked(); }

private:
	FSlotBase Menu;
	TSharedRef<SWidget> MenuContent = SNullWidget::NullWidget;
	TWeakPtr<SWidget> WidgetToFocus;
	FOnIsOpenChanged OnMenuOpenChanged;
	bool bIsOpen = false;
};
