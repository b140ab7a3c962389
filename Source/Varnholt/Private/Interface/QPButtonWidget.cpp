#include "Interface/QPButtonWidget.h"

#include "Components/Button.h"

FReply UQPButtonWidget::NativeOnFocusReceived(const FGeometry& geometry, const FFocusEvent& event)
{
	if (!mButton)
	{
		return Super::NativeOnFocusReceived(geometry, event);
	}
	mButton->SetUserFocus(GetOwningPlayer());
	return FReply::Unhandled();
}
