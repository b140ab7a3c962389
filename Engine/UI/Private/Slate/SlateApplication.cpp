#include "Framework/Application/SlateApplication.h"

#include "HAL/IConsoleManager.h"
#include "Widgets/SWidget.h"

namespace
{
	TAutoConsoleVariable<bool> TabAndKeyNavigation(TEXT("ZRT.TabAndKeyNavigation"), false,
		TEXT("Tab and arrow keys move the focus, whatever the game's configuration says."));
	TAutoConsoleVariable<bool> ForceControllerUI(
		TEXT("ZRT.ForceControllerUI"), false, TEXT("Menus show themselves as for a gamepad."));
}

FSlateApplication* FSlateApplication::Current = nullptr;

FSlateApplication::FSlateApplication() : User(MakeShared<FSlateUser>()), NavigationConfig(MakeShared<FNavigationConfig>()) {}

void FSlateApplication::Create()
{
	if (!Current)
	{
		Current = new FSlateApplication;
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

bool FSlateUser::IsWidgetUnderCursor(const TSharedPtr<SWidget>& widget) const
{
	return WidgetsUnderCursor.ContainsWidget(widget.Get());
}

// The road of a key.

bool FSlateApplication::AskProcessors(TFunctionRef<bool(IInputProcessor&)> ask)
{
	// A processor may take itself out.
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

void FSlateApplication::FollowReply(const FReply& reply)
{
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
	SetLastUsedInputDeviceType(event.GetKey().IsGamepadKey() ? EInputDeviceType::Gamepad : EInputDeviceType::MouseAndKeyboard);
	if (AskProcessors([&](IInputProcessor& processor) { return processor.HandleKeyDownEvent(*this, event); }))
	{
		return true;
	}
	for (const TSharedRef<SWidget>& widget : User->FocusPath.ToWidgetPath().Widgets)
	{
		const FReply reply = widget->OnPreviewKeyDown(widget->GetTickSpaceGeometry(), event);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	// The preview may have moved the focus: the key belongs to whoever has it now.
	const FWidgetPath path = User->FocusPath.ToWidgetPath();
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		const FReply reply = path.Widgets[index]->OnKeyDown(path.Widgets[index]->GetTickSpaceGeometry(), event);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	const bool isTab = event.GetKey() == EKeys::Tab;
	const bool moves = TabAndKeyNavigation.GetValueOnGameThread() ||
					   (isTab ? NavigationConfig->bTabNavigation : NavigationConfig->bKeyNavigation);
	return moves && MoveFocus(GetNavigationDirectionFromKey(event));
}

bool FSlateApplication::ProcessKeyUpEvent(const FKeyEvent& event)
{
	if (AskProcessors([&](IInputProcessor& processor) { return processor.HandleKeyUpEvent(*this, event); }))
	{
		return true;
	}
	const FWidgetPath path = User->FocusPath.ToWidgetPath();
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		const FReply reply = path.Widgets[index]->OnKeyUp(path.Widgets[index]->GetTickSpaceGeometry(), event);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	return false;
}

bool FSlateApplication::ProcessAnalogInputEvent(const FAnalogInputEvent& event)
{
	if (AskProcessors([&](IInputProcessor& processor) { return processor.HandleAnalogInputEvent(*this, event); }))
	{
		return true;
	}
	const FWidgetPath path = User->FocusPath.ToWidgetPath();
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		if (path.Widgets[index]->OnAnalogValueChanged(path.Widgets[index]->GetTickSpaceGeometry(), event).IsEventHandled())
		{
			return true;
		}
	}
	return false;
}

bool FSlateApplication::ProcessMouseButtonDownEvent(const FPointerEvent& event)
{
	SetLastUsedInputDeviceType(EInputDeviceType::MouseAndKeyboard);
	if (AskProcessors([&](IInputProcessor& processor) { return processor.HandleMouseButtonDownEvent(*this, event); }))
	{
		return true;
	}
	const FWidgetPath path = User->WidgetsUnderCursor;
	for (const TSharedRef<SWidget>& widget : path.Widgets)
	{
		const FReply reply = widget->OnPreviewMouseButtonDown(widget->GetTickSpaceGeometry(), event);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		const FReply reply = path.Widgets[index]->OnMouseButtonDown(path.Widgets[index]->GetTickSpaceGeometry(), event);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	return false;
}

bool FSlateApplication::ProcessMouseButtonUpEvent(const FPointerEvent& event)
{
	if (AskProcessors([&](IInputProcessor& processor) { return processor.HandleMouseButtonUpEvent(*this, event); }))
	{
		return true;
	}
	const FWidgetPath path = User->WidgetsUnderCursor;
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		const FReply reply = path.Widgets[index]->OnMouseButtonUp(path.Widgets[index]->GetTickSpaceGeometry(), event);
		FollowReply(reply);
		if (reply.IsEventHandled())
		{
			return true;
		}
	}
	return false;
}

void FSlateApplication::Tick(float deltaTime)
{
	AskProcessors(
		[&](IInputProcessor& processor)
		{
			processor.Tick(deltaTime, *this);
			return false;
		});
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

// Focus.

bool FSlateApplication::SetUserFocus(uint32 user, const TSharedPtr<SWidget>& widget, EFocusCause cause)
{
	const TSharedPtr<SWidget> oldWidget = User->GetFocusedWidget();
	if (oldWidget == widget)
	{
		return false;
	}
	const FWidgetPath newPath = FWidgetPath::To(widget);
	if (widget && !newPath.IsValid())
	{
		return false;
	}
	const uint32 change = ++FocusChangeCount;
	const FFocusEvent event(cause, user);
	const FWeakWidgetPath oldPath = Exchange(User->FocusPath, FWeakWidgetPath(newPath));

	FocusChangingEvent.Broadcast(event, oldPath, oldWidget, newPath, widget);
	TArray<TSharedRef<SWidget>> concerned = oldPath.ToWidgetPath().Widgets;
	for (const TSharedRef<SWidget>& next : newPath.Widgets)
	{
		concerned.AddUnique(next);
	}
	for (const TSharedRef<SWidget>& each : concerned)
	{
		if (change == FocusChangeCount)
		{
			each->OnFocusChanging(oldPath, newPath, event);
		}
	}
	if (oldWidget && change == FocusChangeCount)
	{
		oldWidget->OnFocusLost(event);
	}
	if (widget && change == FocusChangeCount)
	{
		FollowReply(widget->OnFocusReceived(widget->GetTickSpaceGeometry(), event));
	}
	return true;
}

bool FSlateApplication::SetKeyboardFocus(const TSharedPtr<SWidget>& widget, EFocusCause cause)
{
	return SetUserFocus(0, widget, cause);
}

void FSlateApplication::ClearUserFocus(uint32 user, EFocusCause cause)
{
	SetUserFocus(user, nullptr, cause);
}

bool FSlateApplication::HasFocusedDescendants(const TSharedRef<SWidget>& widget) const
{
	return User->GetFocusedWidget() != widget && User->FocusPath.ToWidgetPath().ContainsWidget(&widget.Get());
}

// Navigation.

EUINavigation FSlateApplication::GetNavigationDirectionFromKey(const FKeyEvent& event) const
{
	return NavigationConfig->GetNavigationDirectionFromKey(event);
}

EUINavigationAction FSlateApplication::GetNavigationActionFromKey(const FKeyEvent& event) const
{
	return NavigationConfig->GetNavigationActionFromKey(event);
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

bool FSlateApplication::MoveFocus(EUINavigation direction)
{
	const TSharedPtr<SWidget> focused = User->GetFocusedWidget();
	if (direction == EUINavigation::Invalid || !focused)
	{
		return false;
	}
	// The next or previous one beside it that can take the focus.
	const TSharedPtr<SWidget> parent = focused->GetParentWidget();
	if (!parent)
	{
		return false;
	}
	TArray<TSharedRef<SWidget>> siblings;
	parent->ForEachChild(
		[&](const TSharedRef<SWidget>& child)
		{
			if (child == focused || (child->SupportsKeyboardFocus() && IsVisible(child->GetVisibility())))
			{
				siblings.Add(child);
			}
		});
	const bool isForward =
		direction == EUINavigation::Right || direction == EUINavigation::Down || direction == EUINavigation::Next;
	const int32 next =
		siblings.IndexOfByPredicate([&](const TSharedRef<SWidget>& child) { return child == focused; }) + (isForward ? 1 : -1);
	return siblings.IsValidIndex(next) && SetUserFocus(0, siblings[next], EFocusCause::Navigation);
}

void FSlateApplication::SetLastUsedInputDeviceType(EInputDeviceType type)
{
	if (Exchange(LastDeviceType, type) != type)
	{
		DeviceTypeChangedEvent.Broadcast(type);
	}
}
