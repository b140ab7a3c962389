#include "Interface/QPPopupWidget.h"

#include "Framework/Application/SlateApplication.h"
#include "Interface/QPPopupWidgetContent.h"

void UQPPopupWidget::TakeData(const FPopupData& data)
{
	mPopupConfirmClickedDelegate = data.PopupConfirmClickedDelegate;
	mPopupClosedDelegate = data.PopupClosedDelegate;
	mWidgetToFocusOnClose = data.WidgetToFocusOnClose;
	mContent = data.PopupContent;
}

void UQPPopupWidget::GiveFocusBack() const
{
	if (const TSharedPtr<SWidget> widget = mWidgetToFocusOnClose.Pin(); widget && FSlateApplication::IsInitialized())
	{
		FSlateApplication::Get().SetUserFocus(0, widget, EFocusCause::SetDirectly);
	}
}

void UQPPopupWidget::CallPopupClosedClicked(bool confirm)
{
	GiveFocusBack();
	mPopupClosedDelegate.ExecuteIfBound(confirm);
	if (confirm)
	{
		mPopupConfirmClickedDelegate.ExecuteIfBound();
	}
}

void UQPPopupWidget::CallPopupConfirmClicked()
{
	GiveFocusBack();
	mPopupConfirmClickedDelegate.ExecuteIfBound();
	mPopupClosedDelegate.ExecuteIfBound(true);
}
