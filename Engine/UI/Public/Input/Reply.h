#pragma once

#include "Input/Events.h"
#include "Templates/SharedPointer.h"

class SWidget;

/** Result of an event handler. Tells whether the event was handled, and whether to change the focus or capture the mouse. */
class FReply
{
public:
	static FReply Handled() { return FReply(true); }
	static FReply Unhandled() { return FReply(false); }

	bool IsEventHandled() const { return bIsHandled; }

	FReply& SetUserFocus(TSharedRef<SWidget> widget, EFocusCause cause = EFocusCause::SetDirectly, bool allUsers = false)
	{
		FocusRecipient = widget;
		FocusCause = cause;
		return *this;
	}
	FReply& ClearUserFocus()
	{
		bClearsFocus = true;
		return *this;
	}
	FReply& CaptureMouse(TSharedRef<SWidget> widget)
	{
		MouseCaptor = widget;
		return *this;
	}
	FReply& ReleaseMouseCapture()
	{
		bReleasesMouse = true;
		return *this;
	}

	const TSharedPtr<SWidget>& GetUserFocusRecepient() const { return FocusRecipient; }
	EFocusCause GetFocusCause() const { return FocusCause; }
	bool ShouldClearUserFocus() const { return bClearsFocus; }
	const TSharedPtr<SWidget>& GetMouseCaptor() const { return MouseCaptor; }
	bool ShouldReleaseMouse() const { return bReleasesMouse; }

private:
	explicit FReply(bool isHandled) : bIsHandled(isHandled) {}

	TSharedPtr<SWidget> FocusRecipient;
	TSharedPtr<SWidget> MouseCaptor;
	EFocusCause FocusCause = EFocusCause::SetDirectly;
	bool bIsHandled;
	bool bClearsFocus = false;
	bool bReleasesMouse = false;
};
