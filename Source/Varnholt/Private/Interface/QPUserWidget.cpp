#include "Interface/QPUserWidget.h"

#include "Blueprint/WidgetTree.h"
#include "Components/PanelWidget.h"
#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Layout/WidgetPath.h"
#include "Slate/SObjectWidget.h"
#include "TimerManager.h"
#include "VarnholtLog.h"

namespace
{
	/** A held key that may become a long press. */
	struct FLongPress
	{
		FKey Key;
		TWeakObjectPtr<UWorld> World;
		FTimerHandle Timer;
	};

	/** One entry for each key and world. */
	TArray<FLongPress> sLongPressTimers;
	/** True while a delayed key press is sent to the widgets, because the key was released before it became a long press. */
	bool sIsReplayingKeyPress = false;

	FLongPress* FindLongPress(const UWorld* world, const FKey& key)
	{
		return sLongPressTimers.FindByPredicate(
			[world, &key](const FLongPress& press) { return press.Key == key && press.World.Get() == world; });
	}

	void CancelLongPresses(UWorld* world)
	{
		for (FLongPress& press : sLongPressTimers)
		{
			if (world && press.World == world)
			{
				world->GetTimerManager().ClearTimer(press.Timer);
			}
		}
		sLongPressTimers.RemoveAll([world](const FLongPress& press) { return !press.World.IsValid() || press.World == world; });
	}

	bool IsDirectionalPad(const FKey& key)
	{
		return key == EKeys::Gamepad_DPad_Up || key == EKeys::Gamepad_DPad_Down || key == EKeys::Gamepad_DPad_Left ||
			   key == EKeys::Gamepad_DPad_Right;
	}
}

// Key bindings that the widget class defines

void UQPUserWidget::NativeConstruct()
{
	Super::NativeConstruct();
	GatherKeybindings();
}

void UQPUserWidget::GatherKeybindings()
{
	const UQPUserWidget* defaults = GetClass()->GetDefaultObject<UQPUserWidget>();
	if (!bIgnoreDefaultKeybindings)
	{
		mActiveKeybindings = defaults->Keybindings;
	}
	while (defaults->bUseParentKeybindings && defaults->GetClass()->GetSuperClass() != UQPUserWidget::StaticClass())
	{
		defaults = defaults->GetClass()->GetSuperClass()->GetDefaultObject<UQPUserWidget>();
		for (const FQPKeybinding& inherited : defaults->Keybindings)
		{
			const bool isKnown = mActiveKeybindings.ContainsByPredicate(
				[&inherited](const FQPKeybinding& own) { return own.Key == inherited.Key && own.Variant == inherited.Variant; });
			if (!isKnown)
			{
				mActiveKeybindings.Add(inherited);
			}
		}
	}
}

// Key events

FReply UQPUserWidget::NativeOnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	const FReply reply = CallDelegateForKeyEventOfType(event, EQPKeyHintDelegateType::Preview);
	return reply.IsEventHandled() ? reply : Super::NativeOnPreviewKeyDown(geometry, event);
}

/** Returns true for keys that other widgets must not receive while a popup is open: all except navigation keys. */
static bool IsKeptByPopup(const FKeyEvent& event)
{
	return FSlateApplication::Get().GetNavigationDirectionFromKey(event) == EUINavigation::Invalid;
}

FReply UQPUserWidget::NativeOnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	const FReply reply = CallDelegateForKeyEventOfType(event, EQPKeyHintDelegateType::KeyDown);
	if (reply.IsEventHandled())
	{
		return reply;
	}
	return bIsPopup && IsKeptByPopup(event) ? FReply::Handled() : Super::NativeOnKeyDown(geometry, event);
}

FReply UQPUserWidget::NativeOnKeyUp(const FGeometry& geometry, const FKeyEvent& event)
{
	const FReply reply = CallDelegateForKeyEventOfType(event, EQPKeyHintDelegateType::KeyUp);
	if (reply.IsEventHandled())
	{
		return reply;
	}
	return bIsPopup && IsKeptByPopup(event) ? FReply::Handled() : Super::NativeOnKeyUp(geometry, event);
}

void UQPUserWidget::NativeOnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event)
{
	const bool isLeaving = !next.ContainsWidget(GetCachedWidget().Get());
	if (isLeaving && bIsPopup && event.GetCause() == EFocusCause::Navigation)
	{
		FSlateApplication::Get().SetUserFocus(0, previous.ToWidgetPath(), EFocusCause::SetDirectly);
		return;
	}
	if (isLeaving)
	{
		CancelLongPresses(GetWorld());
	}
	Super::NativeOnFocusChanging(previous, next, event);
}

FReply UQPUserWidget::CallDelegateForKeyEventOfType(const FKeyEvent& event, EQPKeyHintDelegateType type)
{
	const auto isHeld = [this](const FKey& key) { return UQPBlueprintFunctionLibrary::GetKeyState(this, key); };
	// Copies the array, because a callback may change mActiveKeybindings.
	const TArray<FQPKeybinding> bindings = mActiveKeybindings;
	for (const FQPKeybinding& binding : bindings)
	{
		const bool isLongPress = binding.Variant == EQPKeyHintVariant::LongPress;
		const bool isForPreview = binding.HasMethod(EKeybindingEvaluationMethod::UsePreviewEvent);
		const bool canRepeat = binding.HasMethod(EKeybindingEvaluationMethod::AllowKeyRepeat);
		const bool isCombination = binding.ComboKey.IsValid();
		if ((sIsReplayingKeyPress && isLongPress) || !binding.Key.IsValid() || binding.Key != event.GetKey())
		{
			continue;
		}
		if (type != EQPKeyHintDelegateType::KeyUp && isForPreview != (type == EQPKeyHintDelegateType::Preview))
		{
			continue;
		}
		if (type == EQPKeyHintDelegateType::Preview && IsDirectionalPad(event.GetKey()))
		{
			if (isCombination && event.IsRepeat() && !canRepeat)
			{
				return FReply::Handled();
			}
			// While a gamepad trigger is held, the directional pad only works in combinations.
			if (!isCombination && (isHeld(EKeys::Gamepad_LeftTrigger) || isHeld(EKeys::Gamepad_RightTrigger)))
			{
				continue;
			}
		}
		if ((event.IsRepeat() && !canRepeat) || (isCombination && !isHeld(binding.ComboKey)) || !IsFocusWidgetReady(binding))
		{
			continue;
		}
		if (type == EQPKeyHintDelegateType::KeyDown && isLongPress)
		{
			// If the key stays held, the timer of BeginLongPress calls the function of this binding.
			return FReply::Handled();
		}
		const FReply reply = CallKeybindingDelegate(binding, type);
		if (reply.IsEventHandled())
		{
			return reply;
		}
	}
	return FReply::Unhandled();
}

bool UQPUserWidget::IsFocusWidgetReady(const FQPKeybinding& binding) const
{
	UWidget* const root = GetRootWidget();
	const UWidgetTree* const tree = root ? GetWidgetTree(root) : nullptr;
	const UWidget* const widget = FQPWidgetChild(binding.FocusWidget).Resolve(tree);
	if (!widget || widget->HasKeyboardFocus() || widget->HasFocusedDescendants() ||
		(binding.HasMethod(EKeybindingEvaluationMethod::UseFocusWidgetVisibility) &&
			UQPBlueprintFunctionLibrary::IsReallyVisible(widget)))
	{
		return true;
	}
	UE_LOG(LogUI, Log, TEXT("[%s] Ignore matching key %s (<%s> invisible or not in focus path)"), *GetName(),
		*binding.Key.GetDisplayName().ToString(), *widget->GetName());
	return false;
}

FReply UQPUserWidget::CallKeybindingDelegate(const FQPKeybinding& binding, EQPKeyHintDelegateType type)
{
	const FName function = type == EQPKeyHintDelegateType::KeyUp     ? binding.OnKeyUpCallback
						   : type == EQPKeyHintDelegateType::Details ? FName()
																	 : binding.Callback;
	if (function.IsNone())
	{
		return FReply::Unhandled();
	}
	const UFunction* const found = FindFunction(function);
	if (!found)
	{
		UE_LOG(LogUI, Warning, TEXT("Delegate %s not found in QPUserWidget %s."), *function.ToString(), *GetName());
		return FReply::Unhandled();
	}
	FQPKeyHintDelegate callback;
	callback.BindUFunction(this, function);
	const FReply reply = callback.Execute().NativeReply;
	// Without a return value, the key counts as handled, so that it has no second effect elsewhere.
	return found->GetReturnProperty() ? reply : FReply::Handled();
}

// Long presses

bool UQPUserWidget::PreprocessKeyDownEvent(const FKeyEvent& keyEvent)
{
	if (sIsReplayingKeyPress)
	{
		return false;
	}
	const FQPKeybinding* binding = nullptr;
	UUserWidget* const listener = FindAroundFocus(
		[&](UUserWidget& widget)
		{
			const UQPUserWidget* const candidate = Cast<UQPUserWidget>(&widget);
			binding = candidate ? candidate->mActiveKeybindings.FindByPredicate([&keyEvent](const FQPKeybinding& each)
									  { return each.Key == keyEvent.GetKey() && each.Variant == EQPKeyHintVariant::LongPress; })
								: nullptr;
			return binding || (candidate && candidate->bIsPopup);
		});
	if (binding && !keyEvent.IsRepeat())
	{
		static_cast<UQPUserWidget*>(listener)->BeginLongPress(*binding);
	}
	return binding != nullptr;
}

void UQPUserWidget::BeginLongPress(const FQPKeybinding& binding)
{
	UWorld* const world = GetWorld();
	if (!world)
	{
		return;
	}
	FLongPress* press = FindLongPress(world, binding.Key);
	if (!press)
	{
		press = &sLongPressTimers.Add_GetRef({binding.Key, world, {}});
	}
	world->GetTimerManager().SetTimer(
		press->Timer,
		[widget = TWeakObjectPtr<UQPUserWidget>(this), world, binding]
		{
			// If the widget no longer exists, the press counts as a short one. PreprocessKeyUpEvent handles it when the key is released.
			if (UQPUserWidget* const self = widget.Get())
			{
				sLongPressTimers.RemoveAll(
					[&](const FLongPress& each) { return each.Key == binding.Key && each.World.Get() == world; });
				self->CallKeybindingDelegate(binding, EQPKeyHintDelegateType::KeyDown);
			}
		},
		GetLongPressSeconds());
}

bool UQPUserWidget::PreprocessKeyUpEvent(UWorld* world, const FKeyEvent& keyEvent)
{
	FLongPress* const press = sIsReplayingKeyPress ? nullptr : FindLongPress(world, keyEvent.GetKey());
	if (!press)
	{
		return false;
	}
	if (world)
	{
		world->GetTimerManager().ClearTimer(press->Timer);
	}
	sLongPressTimers.RemoveAt(int32(press - sLongPressTimers.GetData()));
	sIsReplayingKeyPress = true;
	UQPBlueprintFunctionLibrary::SimulateKeyDownEvent(keyEvent);
	UQPBlueprintFunctionLibrary::SimulateKeyUpEvent(keyEvent);
	sIsReplayingKeyPress = false;
	return true;
}

// Conversion between Slate widgets and user widgets

UUserWidget* UQPUserWidget::FindUserWidget(SWidget& widget)
{
	const bool isUserWidget = widget.GetType() == TEXT("SObjectWidget") || widget.GetType() == TEXT("ObjectTableRowT");
	return isUserWidget ? static_cast<SObjectWidget&>(widget).GetWidgetObject() : nullptr;
}

UQPUserWidget* UQPUserWidget::FromSlateWidget(SWidget& widget)
{
	return Cast<UQPUserWidget>(FindUserWidget(widget));
}

UWidgetTree* UQPUserWidget::GetWidgetTree(UWidget* widget)
{
	UWidget* top = widget;
	while (top && top->GetParent())
	{
		top = top->GetParent();
	}
	return top ? Cast<UWidgetTree>(top->GetOuter()) : nullptr;
}

UUserWidget* UQPUserWidget::FindAroundFocus(TFunctionRef<bool(UUserWidget&)> visit)
{
	FWidgetPath path;
	if (FSlateApplication::IsInitialized())
	{
		const TSharedPtr<SWidget> focused = FSlateApplication::Get().GetUserFocusedWidget(0);
		if (focused)
		{
			FSlateApplication::Get().FindPathToWidget(focused.ToSharedRef(), path);
		}
	}
	for (int32 index = path.Widgets.Num() - 1; index >= 0; --index)
	{
		UUserWidget* const widget = FindUserWidget(path.Widgets[index].Widget.Get());
		if (widget && visit(*widget))
		{
			return widget;
		}
	}
	return nullptr;
}
