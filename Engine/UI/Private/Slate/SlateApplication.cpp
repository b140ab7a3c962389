#include "Framework/Application/SlateApplication.h"

#include "HAL/PlatformTime.h"
#include "Widgets/SWidget.h"

FSlateApplication* FSlateApplication::Current = nullptr;

FSlateApplication::FSlateApplication() : User(MakeShared<FSlateUser>(0)), NavigationConfig(MakeShared<FNavigationConfig>()) {}

FSlateApplication::~FSlateApplication() = default;

TUniquePtr<FSlateApplication> FSlateApplication::Make()
{
	return TUniquePtr<FSlateApplication>(new FSlateApplication);
}

FSlateApplication* FSlateApplication::SetCurrent(FSlateApplication* application)
{
	return Exchange(Current, application);
}

void FSlateApplication::Create()
{
	if (!Current)
	{
		Current = Make().Release();
	}
}

void FSlateApplication::Shutdown()
{
	delete Exchange(Current, nullptr);
}

FSlateApplication& FSlateApplication::Get()
{
	check(IsInitialized());
	return *Current;
}

void FSlateApplication::Tick(float deltaTime)
{
	AskProcessors(
		[&](IInputProcessor& processor)
		{
			processor.Tick(deltaTime, *this);
			return false;
		});

	SettleFocus();
	UpdateHovering();

	// Widgets may be added or removed during the loop. New widgets tick from the next frame on.
	const double now = FPlatformTime::Seconds();
	for (int32 index = 0, count = TickingWidgets.Num(); index < count; ++index)
	{
		if (const TSharedPtr<SWidget> widget = TickingWidgets[index].Pin(); widget && widget->IsOnScreen() && widget->IsShown())
		{
			widget->Tick(widget->GetTickSpaceGeometry(), now, deltaTime);
		}
	}
	TickingWidgets.RemoveAll(
		[](const TWeakPtr<SWidget>& weak)
		{
			const TSharedPtr<SWidget> widget = weak.Pin();
			if (widget)
			{
				widget->bIsTicking = widget->IsOnScreen();
			}
			return !widget || !widget->bIsTicking;
		});
}

void FSlateApplication::StartTicking(SWidget& widget)
{
	if (!Exchange(widget.bIsTicking, true))
	{
		TickingWidgets.Add(widget.AsShared());
	}
}

bool FSlateApplication::AskProcessors(TFunctionRef<bool(IInputProcessor&)> ask)
{
	// Iterates over a copy, because an input processor may remove itself from the list.
	const TArray<TSharedPtr<IInputProcessor>> processors = Processors;
	for (const TSharedPtr<IInputProcessor>& processor : processors)
	{
		if (ask(*processor))
		{
			return true;
		}
	}
	return false;
}

bool FSlateApplication::Preview(const FWidgetPath& path, FHandler handle)
{
	for (const FArrangedWidget& arranged : path.Widgets)
	{
		const FReply reply = handle(*arranged.Widget);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	return false;
}

bool FSlateApplication::Bubble(const FWidgetPath& path, FHandler handle)
{
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		const FReply reply = handle(*path.Widgets[index].Widget);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	return false;
}

void FSlateApplication::FollowReply(const FReply& reply)
{
	if (reply.GetMouseCaptor())
	{
		User->MouseCaptor = reply.GetMouseCaptor();
	}
	else if (reply.ShouldReleaseMouse())
	{
		User->MouseCaptor.Reset();
	}
	if (reply.GetUserFocusRecepient())
	{
		SetUserFocus(0, reply.GetUserFocusRecepient(), reply.GetFocusCause());
	}
	else if (reply.ShouldClearUserFocus())
	{
		ClearUserFocus(0);
	}
}

bool FSlateApplication::ProcessKeyDownEvent(const FKeyEvent& event)
{
	if (!GetUser(event.GetUserIndex()))
	{
		return false;
	}
	if (!event.IsRepeat())
	{
		HeldKeys.Add(event.GetKey());
	}
	SetLastUsedInputDeviceType(event.GetKey().IsGamepadKey() ? EInputDeviceType::Gamepad : EInputDeviceType::MouseAndKeyboard);
	const TGuardValue<bool> handling(bIsHandlingKeyDown, true);
	if (AskProcessors([&](IInputProcessor& processor) { return processor.HandleKeyDownEvent(*this, event); }) ||
		Preview(User->FocusPath.ToWidgetPath(),
			[&](SWidget& widget) { return widget.OnPreviewKeyDown(widget.GetTickSpaceGeometry(), event); }))
	{
		return true;
	}
	// The preview event may have moved the focus. So the key is passed to the widget that has the focus now.
	return Bubble(User->FocusPath.ToWidgetPath(),
			   [&](SWidget& widget) { return widget.OnKeyDown(widget.GetTickSpaceGeometry(), event); }) ||
		   (MayMoveFocus(event) && MoveFocus(GetNavigationDirectionFromKey(event)));
}

bool FSlateApplication::ProcessKeyUpEvent(const FKeyEvent& event)
{
	if (!GetUser(event.GetUserIndex()))
	{
		return false;
	}
	HeldKeys.Remove(event.GetKey());
	return AskProcessors([&](IInputProcessor& processor) { return processor.HandleKeyUpEvent(*this, event); }) ||
		   Bubble(User->FocusPath.ToWidgetPath(),
			   [&](SWidget& widget) { return widget.OnKeyUp(widget.GetTickSpaceGeometry(), event); });
}

bool FSlateApplication::ProcessKeyCharEvent(const FCharacterEvent& event)
{
	if (!GetUser(event.GetUserIndex()))
	{
		return false;
	}
	return Bubble(
		User->FocusPath.ToWidgetPath(), [&](SWidget& widget) { return widget.OnKeyChar(widget.GetTickSpaceGeometry(), event); });
}

bool FSlateApplication::ProcessAnalogInputEvent(const FAnalogInputEvent& event)
{
	if (!GetUser(event.GetUserIndex()))
	{
		return false;
	}
	return AskProcessors([&](IInputProcessor& processor) { return processor.HandleAnalogInputEvent(*this, event); }) ||
		   Bubble(User->FocusPath.ToWidgetPath(),
			   [&](SWidget& widget) { return widget.OnAnalogValueChanged(widget.GetTickSpaceGeometry(), event); });
}

FWidgetPath FSlateApplication::GetPathUnderCursor()
{
	if (const TSharedPtr<SWidget> captor = User->MouseCaptor.Pin(); captor && !captor->IsOnScreen())
	{
		// A widget that has left the screen loses the mouse capture, even if it appears again.
		User->MouseCaptor.Reset();
	}
	for (const TWeakPtr<SWidget>& candidate : {User->MouseCaptor, User->UnderCursor, GameViewport})
	{
		if (FWidgetPath path = FWidgetPath::To(candidate.Pin()); path.IsValid())
		{
			return path;
		}
	}
	return FWidgetPath();
}

bool FSlateApplication::ProcessMouseMoveEvent(const FPointerEvent& event)
{
	User->SetCursorPosition(event.GetScreenSpacePosition());
	return AskProcessors([&](IInputProcessor& processor) { return processor.HandleMouseMoveEvent(*this, event); }) ||
		   Bubble(
			   GetPathUnderCursor(), [&](SWidget& widget) { return widget.OnMouseMove(widget.GetTickSpaceGeometry(), event); });
}

bool FSlateApplication::ProcessMouseButtonDownEvent(const FPointerEvent& event)
{
	return PressMouseButton(event, false);
}

bool FSlateApplication::PressMouseButton(const FPointerEvent& event, bool isDoubleClick)
{
	HeldKeys.Add(event.GetEffectingButton());
	// FAnalogCursor turns a gamepad button into a mouse click. In this case, the gamepad remains the last used device.
	if (!bIsHandlingKeyDown)
	{
		SetLastUsedInputDeviceType(EInputDeviceType::MouseAndKeyboard);
	}
	if (AskProcessors(
			[&](IInputProcessor& processor)
			{
				return isDoubleClick ? processor.HandleMouseButtonDoubleClickEvent(*this, event)
									 : processor.HandleMouseButtonDownEvent(*this, event);
			}) ||
		Preview(GetPathUnderCursor(),
			[&](SWidget& widget) { return widget.OnPreviewMouseButtonDown(widget.GetTickSpaceGeometry(), event); }))
	{
		return true;
	}
	const FWidgetPath path = GetPathUnderCursor();
	const uint32 focusChanges = FocusChangeCount;
	const bool isHandled = Bubble(path,
		[&](SWidget& widget)
		{
			const FGeometry& geometry = widget.GetTickSpaceGeometry();
			return isDoubleClick ? widget.OnMouseButtonDoubleClick(geometry, event) : widget.OnMouseButtonDown(geometry, event);
		});
	// The clicked widget gets the focus, unless a handler has changed the focus.
	if (focusChanges == FocusChangeCount)
	{
		SetUserFocus(0, path.GetLastWidget(), EFocusCause::Mouse);
	}
	return isHandled;
}

bool FSlateApplication::ProcessMouseButtonUpEvent(const FPointerEvent& event)
{
	HeldKeys.Remove(event.GetEffectingButton());
	return AskProcessors([&](IInputProcessor& processor) { return processor.HandleMouseButtonUpEvent(*this, event); }) ||
		   Bubble(GetPathUnderCursor(),
			   [&](SWidget& widget) { return widget.OnMouseButtonUp(widget.GetTickSpaceGeometry(), event); });
}

void FSlateUser::SetWidgetUnderCursor(const TSharedPtr<SWidget>& widget)
{
	UnderCursor = widget;
	FSlateApplication::Get().UpdateHovering();
}

void FSlateApplication::SetMouseHoverEventsEnabled(bool enabled)
{
	bMouseHoverEvents = enabled;
	UpdateHovering();
}

void FSlateApplication::UpdateHovering()
{
	const FWidgetPath path = bMouseHoverEvents ? FWidgetPath::To(User->UnderCursor.Pin()) : FWidgetPath();
	if (path.GetLastWidget() == User->HoveredPath.GetLastWidget() && path.Widgets.Num() == User->HoveredPath.Widgets.Num())
	{
		return;
	}
	const FWeakWidgetPath old = Exchange(User->HoveredPath, FWeakWidgetPath(path));
	const FPointerEvent event(User->GetCursorPosition(), User->GetCursorPosition());
	for (int32 index = old.Widgets.Num() - 1; index >= 0; --index)
	{
		const TSharedPtr<SWidget> widget = old.Widgets[index].Pin();
		if (widget && !path.ContainsWidget(widget.Get()))
		{
			widget->OnMouseLeave(event);
		}
	}
	for (const FArrangedWidget& arranged : path.Widgets)
	{
		if (!old.ContainsWidget(&arranged.Widget.Get()))
		{
			arranged.Widget->OnMouseEnter(arranged.Geometry, event);
		}
	}
}

bool FSlateApplication::ProcessMouseWheelOrGestureEvent(const FPointerEvent& event, const FPointerEvent* gesture)
{
	return AskProcessors(
			   [&](IInputProcessor& processor) { return processor.HandleMouseWheelOrGestureEvent(*this, event, gesture); }) ||
		   Bubble(
			   GetPathUnderCursor(), [&](SWidget& widget) { return widget.OnMouseWheel(widget.GetTickSpaceGeometry(), event); });
}

bool FSlateApplication::RegisterInputPreProcessor(TSharedPtr<IInputProcessor> processor, int32 index)
{
	if (!processor || Processors.Contains(processor))
	{
		return false;
	}
	Processors.Insert(processor, index == INDEX_NONE ? Processors.Num() : FMath::Clamp(index, 0, Processors.Num()));
	return true;
}

void FSlateApplication::UnregisterInputPreProcessor(const TSharedPtr<IInputProcessor>& processor)
{
	Processors.Remove(processor);
}

void FSlateApplication::SetLastUsedInputDeviceType(EInputDeviceType type)
{
	if (Exchange(LastDeviceType, type) != type)
	{
		DeviceTypeChangedEvent.Broadcast(type);
	}
}

void FSlateApplication::ShowVirtualKeyboard(bool show, int32, TSharedPtr<IVirtualKeyboardEntry> entry)
{
	VirtualKeyboardEntry = show ? entry : nullptr;
}
