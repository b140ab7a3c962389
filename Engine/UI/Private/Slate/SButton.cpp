#include "Widgets/Input/SButton.h"

#include "Framework/Application/SlateApplication.h"
#include "Widgets/Input/SComboButton.h"
#include "Widgets/Text/STextBlock.h"

void SButton::Construct(const FArguments& arguments)
{
	OnClicked = arguments._OnClicked;
	OnPressed = arguments._OnPressed;
	OnReleased = arguments._OnReleased;
	bIsFocusable = arguments._IsFocusable;
	const bool hasContent = arguments._Content.Widget != SNullWidget::NullWidget || !arguments._Text.IsSet();
	ChildSlot.Padding(arguments._ContentPadding)
		.HAlign(arguments._HAlign)
		.VAlign(arguments._VAlign)[hasContent ? arguments._Content.Widget
											  : TSharedRef<SWidget>(
													SNew(STextBlock).Text(arguments._Text).TextStyle(arguments._TextStyle))];
}

void SButton::Press()
{
	if (!Exchange(bIsPressed, true))
	{
		OnPressed.ExecuteIfBound();
	}
}

void SButton::Release()
{
	if (Exchange(bIsPressed, false))
	{
		OnReleased.ExecuteIfBound();
	}
}

FReply SButton::ExecuteOnClick()
{
	return OnClicked.IsBound() ? OnClicked.Execute() : FReply::Handled();
}

FReply SButton::OnKeyDown(const FGeometry&, const FKeyEvent& event)
{
	if (FSlateApplication::Get().GetNavigationActionFromKey(event) != EUINavigationAction::Accept)
	{
		return FReply::Unhandled();
	}
	if (!event.IsRepeat())
	{
		Press();
	}
	return FReply::Handled();
}

FReply SButton::OnKeyUp(const FGeometry&, const FKeyEvent& event)
{
	if (!bIsPressed || FSlateApplication::Get().GetNavigationActionFromKey(event) != EUINavigationAction::Accept)
	{
		return FReply::Unhandled();
	}
	Release();
	return ExecuteOnClick();
}

FReply SButton::OnMouseButtonDown(const FGeometry&, const FPointerEvent& event)
{
	if (event.GetEffectingButton() != EKeys::LeftMouseButton)
	{
		return FReply::Unhandled();
	}
	Press();
	return FReply::Handled().CaptureMouse(AsShared());
}

FReply SButton::OnMouseButtonUp(const FGeometry&, const FPointerEvent& event)
{
	if (!bIsPressed || event.GetEffectingButton() != EKeys::LeftMouseButton)
	{
		return FReply::Unhandled();
	}
	Release();
	const bool isClicked = FSlateApplication::Get().GetCursorUser()->IsWidgetUnderCursor(AsShared());
	return (isClicked ? ExecuteOnClick() : FReply::Handled()).ReleaseMouseCapture();
}

void SButton::OnFocusLost(const FFocusEvent&)
{
	Release();
}

void SComboButton::Construct(const FArguments& arguments)
{
	OnMenuOpenChanged = arguments._OnMenuOpenChanged;
	MenuContent = arguments._MenuContent.Widget;
	if (MenuContent != SNullWidget::NullWidget)
	{
		// Keeps the focus inside the open menu.
		for (const EUINavigation direction : {EUINavigation::Left, EUINavigation::Right, EUINavigation::Up, EUINavigation::Down})
		{
			MenuContent->SetNavigationRule(
				direction, FNavigationRule::CreateLambda([](EUINavigation) { return TSharedPtr<SWidget>(); }));
		}
	}
	SButton::Construct(SButton::FArguments()
						   .ButtonStyle(arguments._ButtonStyle)
						   .ContentPadding(arguments._ContentPadding)
						   .ForegroundColor(arguments._ForegroundColor)
						   .IsFocusable(arguments._IsFocusable)[arguments._ButtonContent.Widget]);
}

void SComboButton::ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const
{
	SButton::ForEachChild(visit);
	visit(Menu.GetWidget());
}

FReply SComboButton::OnButtonClicked()
{
	SetIsOpen(!bIsOpen);
	return FReply::Handled();
}

void SComboButton::SetIsOpen(bool isOpen, bool focusMenu)
{
	if (Exchange(bIsOpen, isOpen) == isOpen)
	{
		return;
	}
	if (isOpen)
	{
		Menu.AttachWidget(MenuContent);
		OnMenuOpenChanged.ExecuteIfBound(true);
		if (focusMenu && bIsOpen)
		{
			const TSharedPtr<SWidget> toFocus = WidgetToFocus.Pin();
			FSlateApplication::Get().SetKeyboardFocus(toFocus ? toFocus : TSharedPtr<SWidget>(MenuContent));
		}
		return;
	}
	OnMenuOpenChanged.ExecuteIfBound(false);
	if (FSlateApplication::Get().HasFocusedDescendants(AsShared()))
	{
		FSlateApplication::Get().SetKeyboardFocus(AsShared());
	}
	if (!bIsOpen)
	{
		Menu.DetachWidget();
	}
}

FReply SComboButton::OnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	if (bIsOpen && FSlateApplication::Get().GetNavigationActionFromKey(event) == EUINavigationAction::Back)
	{
		SetIsOpen(false);
		return FReply::Handled();
	}
	return SButton::OnKeyDown(geometry, event);
}

void SComboButton::OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event)
{
	if (bIsOpen && previous.ContainsWidget(this) && !next.ContainsWidget(this))
	{
		SetIsOpen(false);
	}
}
