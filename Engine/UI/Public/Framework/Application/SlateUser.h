#pragma once

#include "Input/Events.h"
#include "Layout/WidgetPath.h"

/** The player as seen by the widgets. Stores the focus, the cursor and the widget that has captured the mouse. */
class ENGINE_API FSlateUser
{
public:
	explicit FSlateUser(int32 index) : UserIndex(index) {}
	int32 GetUserIndex() const { return UserIndex; }

	TSharedPtr<SWidget> GetFocusedWidget() const { return FocusPath.GetLastWidget(); }
	bool SetFocus(const TSharedRef<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	/** Returns true if the widget or a widget inside it has the focus. */
	bool IsWidgetInFocusPath(const TSharedPtr<const SWidget>& widget) const;
	bool HasFocusedDescendants(const TSharedRef<const SWidget>& widget) const;

	void SetCursorVisibility(bool visible) { bIsCursorVisible = visible; }
	const FVector2D& GetCursorPosition() const { return CursorPosition; }
	void SetCursorPosition(const FVector2D& position) { CursorPosition = position; }
	bool IsWidgetUnderCursor(const TSharedPtr<SWidget>& widget) const;
	/** Sets the widget that receives mouse events. Null for the game itself. */
	void SetWidgetUnderCursor(const TSharedPtr<SWidget>& widget);

private:
	friend class FSlateApplication;

	int32 UserIndex;
	FWeakWidgetPath FocusPath;
	/** True if the focused widget was removed from the screen in this frame, even if it was added again. */
	bool bHasFocusLeft = false;
	TWeakPtr<SWidget> UnderCursor;
	/** Widgets that were notified that the cursor has entered them, beginning with the window. */
	FWeakWidgetPath HoveredPath;
	/** Widget that has captured the mouse. It receives all mouse events until it releases the mouse. */
	TWeakPtr<SWidget> MouseCaptor;
	FVector2D CursorPosition = FVector2D::ZeroVector;
	bool bIsCursorVisible = true;
};
