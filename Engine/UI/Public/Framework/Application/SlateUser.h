#pragma once

#include "Input/Events.h"
#include "Layout/WidgetPath.h"

/** A person at the screen, as widgets know them: focus, cursor, held buttons. */
class ENGINE_API FSlateUser
{
public:
	explicit FSlateUser(int32 index) : UserIndex(index) {}
	int32 GetUserIndex() const { return UserIndex; }

	TSharedPtr<SWidget> GetFocusedWidget() const { return FocusPath.GetLastWidget(); }
	bool SetFocus(const TSharedRef<SWidget>& widget, EFocusCause cause = EFocusCause::SetDirectly);
	/** The widget itself, or one inside it, has the focus. */
	bool IsWidgetInFocusPath(const TSharedPtr<const SWidget>& widget) const;
	bool HasFocusedDescendants(const TSharedRef<const SWidget>& widget) const;

	void SetCursorVisibility(bool visible) { bIsCursorVisible = visible; }
	const FVector2D& GetCursorPosition() const { return CursorPosition; }
	void SetCursorPosition(const FVector2D& position) { CursorPosition = position; }
	bool IsWidgetUnderCursor(const TSharedPtr<SWidget>& widget) const;
	/** There is no layout in which a cursor would meet something: whoever points at a widget says so. None = the game. */
	void SetWidgetUnderCursor(const TSharedPtr<SWidget>& widget);

private:
	friend class FSlateApplication;

	int32 UserIndex;
	FWeakWidgetPath FocusPath;
	/** The focused widget has left the screen, and perhaps come back. */
	bool bHasFocusLeft = false;
	TWeakPtr<SWidget> UnderCursor;
	/** The widgets that were told of the mouse, from the window down. */
	FWeakWidgetPath HoveredPath;
	/** Gets the mouse until it lets go. */
	TWeakPtr<SWidget> MouseCaptor;
	FVector2D CursorPosition = FVector2D::ZeroVector;
	bool bIsCursorVisible = true;
};
