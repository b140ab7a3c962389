#include "Framework/Application/SlateApplication.h"
#include "HAL/IConsoleManager.h"
#include "Widgets/SWidget.h"

namespace
{
	TAutoConsoleVariable<bool> TabAndKeyNavigation(TEXT("ZRT.TabAndKeyNavigation"), false,
		TEXT("If 1, Tab and the arrow keys always move the focus in menus, regardless of the configuration."));
	TAutoConsoleVariable<bool> ForceControllerUI(
		TEXT("ZRT.ForceControllerUI"), false, TEXT("If 1, menus use their gamepad version, also without a gamepad."));

	/** Returns the widgets of both paths, without duplicates. */
	TArray<TSharedRef<SWidget>> GetWidgetsOf(const FWidgetPath& a, const FWidgetPath& b)
	{
		TArray<TSharedRef<SWidget>> widgets;
		for (const FWidgetPath* const path : {&a, &b})
		{
			for (const FArrangedWidget& arranged : path->Widgets)
			{
				widgets.AddUnique(arranged.Widget);
			}
		}
		return widgets;
	}
}

bool FSlateUser::SetFocus(const TSharedRef<SWidget>& widget, EFocusCause cause)
{
	return FSlateApplication::Get().SetUserFocus(UserIndex, widget, cause);
}

bool FSlateUser::IsWidgetInFocusPath(const TSharedPtr<const SWidget>& widget) const
{
	return widget && FocusPath.ToWidgetPath().ContainsWidget(widget.Get());
}

bool FSlateUser::HasFocusedDescendants(const TSharedRef<const SWidget>& widget) const
{
	return GetFocusedWidget().Get() != &widget.Get() && IsWidgetInFocusPath(widget);
}

bool FSlateUser::IsWidgetUnderCursor(const TSharedPtr<SWidget>& widget) const
{
	return widget && FWidgetPath::To(UnderCursor.Pin()).ContainsWidget(widget.Get());
}

bool FSlateApplication::FindPathToWidget(const TSharedRef<const SWidget>& widget, FWidgetPath& outPath) const
{
	outPath = FWidgetPath::To(ConstCastSharedRef<SWidget>(widget));
	return outPath.IsValid();
}

bool FSlateApplication::SetUserFocus(uint32 user, const TSharedPtr<SWidget>& widget, EFocusCause cause)
{
	if (user == 0 && widget && !widget->IsOnScreen())
	{
		WaitsForFocus = widget;
		WaitsForFocusCause = cause;
		WaitsForFrames = 2;
		return false;
	}
	return SetUserFocus(user, FWidgetPath::To(widget), cause);
}

bool FSlateApplication::SetUserFocus(uint32 user, const FWidgetPath& path, EFocusCause cause)
{
	FWidgetPath newPath = path;
	while (newPath.IsValid() && !newPath.Widgets.Last().Widget->SupportsKeyboardFocus())
	{
		newPath.Widgets.Pop();
	}
	return user == 0 && newPath.IsValid() && ChangeFocus(user, newPath, cause);
}

void FSlateApplication::ClearUserFocus(uint32 user, EFocusCause cause)
{
	if (user == 0)
	{
		ChangeFocus(user, FWidgetPath(), cause);
	}
}

bool FSlateApplication::ChangeFocus(uint32 user, const FWidgetPath& newPath, EFocusCause cause)
{
	const TSharedPtr<SWidget> oldWidget = User->GetFocusedWidget();
	const TSharedPtr<SWidget> newWidget = newPath.GetLastWidget();
	WaitsForFocus.Reset();
	if (!Exchange(User->bHasFocusLeft, false) && oldWidget == newWidget)
	{
		// The same widget keeps the focus. Only updates the path, because the widget may have moved to another parent.
		User->FocusPath = FWeakWidgetPath(newPath);
		return false;
	}
	const uint32 change = ++FocusChangeCount;
	const FFocusEvent event(cause, user);
	const FWeakWidgetPath oldPath = Exchange(User->FocusPath, FWeakWidgetPath(newPath));
	if (!newPath.IsValid())
	{
		// Releases all keys, because the application may miss key events without a focused widget.
		HeldKeys.Empty();
	}

	FocusChangingEvent.Broadcast(event, oldPath, oldWidget, newPath, newWidget);
	for (const TSharedRef<SWidget>& widget : GetWidgetsOf(oldPath.ToWidgetPath(), newPath))
	{
		if (change == FocusChangeCount)
		{
			widget->OnFocusChanging(oldPath, newPath, event);
		}
	}
	if (oldWidget && change == FocusChangeCount)
	{
		oldWidget->OnFocusLost(event);
	}
	if (newWidget && change == FocusChangeCount)
	{
		FollowReply(newWidget->OnFocusReceived(newWidget->GetTickSpaceGeometry(), event));
	}
	return true;
}

void FSlateApplication::NoteWidgetLeft(const SWidget& widget)
{
	User->bHasFocusLeft |= User->GetFocusedWidget().Get() == &widget;
}

void FSlateApplication::SettleFocus()
{
	if (const TSharedPtr<SWidget> waiting = WaitsForFocus.Pin(); waiting && waiting->IsOnScreen())
	{
		SetUserFocus(0, waiting, WaitsForFocusCause);
	}
	else if (--WaitsForFrames <= 0)
	{
		WaitsForFocus.Reset();
	}
	const TSharedPtr<SWidget> focused = User->GetFocusedWidget();
	if (focused ? !focused->IsOnScreen() : !User->FocusPath.Widgets.IsEmpty())
	{
		// The focused widget is no longer on screen. Gives the focus to its nearest parent that supports focus.
		FWidgetPath rest = User->FocusPath.ToWidgetPath();
		while (rest.IsValid() && !rest.Widgets.Last().Widget->SupportsKeyboardFocus())
		{
			rest.Widgets.Pop();
		}
		ChangeFocus(0, rest, EFocusCause::Cleared);
	}
	// A widget that left the screen and returned in the same frame has kept its focus.
	User->bHasFocusLeft = false;
}

bool FSlateApplication::SetKeyboardFocus(const TSharedPtr<SWidget>& widget, EFocusCause cause)
{
	return SetUserFocus(0, widget, cause);
}

void FSlateApplication::SetUserFocusToGameViewport(uint32 user, EFocusCause cause)
{
	SetUserFocus(user, GameViewport.Pin(), cause);
}

EUINavigation FSlateApplication::GetNavigationDirectionFromKey(const FKeyEvent& event) const
{
	return NavigationConfig->GetNavigationDirectionFromKey(event);
}

EUINavigationAction FSlateApplication::GetNavigationActionFromKey(const FKeyEvent& event) const
{
	const FKey& key = event.GetKey();
	const FKeyEvent asked(key.GetVirtualKey(), event.GetModifierKeys(), event.GetUserIndex(), event.IsRepeat());
	return NavigationConfig->GetNavigationActionFromKey(asked);
}

bool FSlateApplication::MayMoveFocus(const FKeyEvent& event) const
{
	const FKey& key = event.GetKey();
	return TabAndKeyNavigation.GetValueOnGameThread() || (key.IsGamepadKey()     ? NavigationConfig->bAnalogNavigation
															 : key == EKeys::Tab ? NavigationConfig->bTabNavigation
																				 : NavigationConfig->bKeyNavigation);
}

namespace
{
	/** Finds all visible widgets inside `widget` that can have the focus, in tree order. */
	void FindFocusable(const TSharedRef<SWidget>& widget, TArray<TSharedRef<SWidget>>& found)
	{
		widget->ForEachChild(
			[&](const TSharedRef<SWidget>& child)
			{
				if (child->IsShownByParent())
				{
					if (child->SupportsKeyboardFocus())
					{
						found.Add(child);
					}
					FindFocusable(child, found);
				}
			});
	}

	/** Returns the distance from one widget to another in a direction. Negative if `to` is not in this direction. */
	double GetDistance(const FGeometry& from, const FGeometry& to, EUINavigation direction)
	{
		const FVector2D start = from.GetAbsolutePosition();
		const FVector2D end = start + from.GetAbsoluteSize();
		const FVector2D otherStart = to.GetAbsolutePosition();
		const FVector2D otherEnd = otherStart + to.GetAbsoluteSize();
		const double gap = direction == EUINavigation::Left    ? start.X - otherEnd.X
						   : direction == EUINavigation::Right ? otherStart.X - end.X
						   : direction == EUINavigation::Up    ? start.Y - otherEnd.Y
															   : otherStart.Y - end.Y;
		return gap < 0. ? gap : ((start + end) * 0.5 - (otherStart + otherEnd) * 0.5).Size();
	}

	/** Finds the widget that gets the focus when the player navigates in `direction`. Searches only the descendants of `inside`. */
	TSharedPtr<SWidget> FindNext(const FWidgetPath& focus, const TSharedRef<SWidget>& inside, EUINavigation direction)
	{
		const TSharedRef<SWidget>& from = focus.Widgets.Last().Widget;
		TArray<TSharedRef<SWidget>> candidates;
		FindFocusable(inside, candidates);
		candidates.RemoveAll([&](const TSharedRef<SWidget>& each) { return each != from && focus.ContainsWidget(&each.Get()); });
		if (from->GetTickSpaceGeometry().GetAbsoluteSize().IsNearlyZero())
		{
			// If `from` has no size, moves the focus in the order of the widget tree.
			const bool isBack =
				direction == EUINavigation::Up || direction == EUINavigation::Left || direction == EUINavigation::Previous;
			direction = isBack ? EUINavigation::Previous : EUINavigation::Next;
		}
		if (direction == EUINavigation::Next || direction == EUINavigation::Previous)
		{
			const int32 next = candidates.IndexOfByKey(from) + (direction == EUINavigation::Next ? 1 : -1);
			return candidates.IsValidIndex(next) ? TSharedPtr<SWidget>(candidates[next]) : nullptr;
		}
		TSharedPtr<SWidget> nearest;
		double shortest = TNumericLimits<double>::Max();
		for (const TSharedRef<SWidget>& candidate : candidates)
		{
			const double distance = GetDistance(from->GetTickSpaceGeometry(), candidate->GetTickSpaceGeometry(), direction);
			if (candidate != from && distance >= 0. && distance < shortest)
			{
				nearest = candidate;
				shortest = distance;
			}
		}
		return nearest;
	}
}

bool FSlateApplication::MoveFocus(EUINavigation direction)
{
	const FWidgetPath path = User->FocusPath.ToWidgetPath();
	if (direction == EUINavigation::Invalid || !path.IsValid())
	{
		return false;
	}
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		const TSharedRef<SWidget>& widget = path.Widgets[index].Widget;
		const SWidget::FNavigationRule* const rule = widget->FindNavigationRule(direction);
		if (!rule && index > 0)
		{
			continue;
		}
		// Uses the navigation rule only if there is no other widget in this direction inside `widget`.
		TSharedPtr<SWidget> next = FindNext(path, widget, direction);
		if (!next && rule && rule->IsBound())
		{
			next = rule->Execute(direction);
		}
		return next && SetUserFocus(0, next, EFocusCause::Navigation);
	}
	return false;
}

EUINavigation FNavigationConfig::GetNavigationDirectionFromKey(const FKeyEvent& event) const
{
	const FKey& key = event.GetKey();
	const auto isOneOf = [&key](const FKey& a, const FKey& b, const FKey& c) { return key == a || key == b || key == c; };
	if (isOneOf(EKeys::Left, EKeys::Gamepad_DPad_Left, EKeys::Gamepad_LeftStick_Left))
	{
		return EUINavigation::Left;
	}
	if (isOneOf(EKeys::Right, EKeys::Gamepad_DPad_Right, EKeys::Gamepad_LeftStick_Right))
	{
		return EUINavigation::Right;
	}
	if (isOneOf(EKeys::Up, EKeys::Gamepad_DPad_Up, EKeys::Gamepad_LeftStick_Up))
	{
		return EUINavigation::Up;
	}
	if (isOneOf(EKeys::Down, EKeys::Gamepad_DPad_Down, EKeys::Gamepad_LeftStick_Down))
	{
		return EUINavigation::Down;
	}
	if (key == EKeys::Tab)
	{
		return event.IsShiftDown() ? EUINavigation::Previous : EUINavigation::Next;
	}
	return EUINavigation::Invalid;
}

EUINavigationAction FNavigationConfig::GetNavigationActionFromKey(const FKeyEvent& event) const
{
	const FKey& key = event.GetKey();
	if (key == EKeys::Enter || key == EKeys::SpaceBar || key == EKeys::Virtual_Accept)
	{
		return EUINavigationAction::Accept;
	}
	return key == EKeys::Escape || key == EKeys::Virtual_Back ? EUINavigationAction::Back : EUINavigationAction::Invalid;
}
