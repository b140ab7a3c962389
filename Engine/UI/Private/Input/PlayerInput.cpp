#include "GameFramework/PlayerInput.h"

#include "Components/InputComponent.h"
#include "Engine/World.h"
#include "GameFramework/InputSettings.h"
#include "GameFramework/PlayerController.h"

UPlayerInput::UPlayerInput()
{
	AxisConfig = GetDefault<UInputSettings>()->AxisConfig;
}

APlayerController* UPlayerInput::GetOuterAPlayerController() const
{
	return Cast<APlayerController>(GetOuter());
}

UWorld* UPlayerInput::GetWorld() const
{
	const APlayerController* const controller = GetOuterAPlayerController();
	return controller ? controller->GetWorld() : nullptr;
}

bool UPlayerInput::InputKey(const FInputKeyParams& params)
{
	Gathered.Add(params);
	return IsKeyHandledByAction(params.Key);
}

bool UPlayerInput::IsKeyHandledByAction(const FKey& key) const
{
	return ActionMappings.ContainsByPredicate(
		[&key](const FInputActionKeyMapping& mapping) { return mapping.Key == key || mapping.Key == EKeys::AnyKey; });
}

bool UPlayerInput::IsPressed(const FKey& key) const
{
	const FKeyState* const state = KeyStateMap.Find(key);
	return state && state->bDown;
}

void UPlayerInput::ProcessInputStack(const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused)
{
	{
		const TGuardValue<bool> processing(bIsProcessing, true);
		EvaluateKeyMapState(deltaTime, gamePaused);
		EvaluateInputDelegates(stack, deltaTime, gamePaused);
	}
	if (Exchange(bFlushesAfterwards, false))
	{
		FlushPressedKeys();
	}
}

void UPlayerInput::LetGo(const FKey& key)
{
	const FKeyState* const state = KeyStateMap.Find(key);
	if (state && !state->RawValue.IsZero())
	{
		InputKey(FInputKeyParams(key, state->bDown ? IE_Released : IE_Axis, 0.));
	}
}

void UPlayerInput::FlushPressedKeys()
{
	if (bIsProcessing)
	{
		// Releases the keys later, after the functions that are bound to their presses were called.
		bFlushesAfterwards = true;
		return;
	}
	for (const TPair<FKey, FKeyState>& entry : KeyStateMap)
	{
		LetGo(entry.Key);
	}
	if (APlayerController* const controller = GetOuterAPlayerController(); controller && !Gathered.IsEmpty())
	{
		TArray<UInputComponent*> stack;
		controller->BuildInputStack(stack);
		ProcessInputStack(stack, 0.f, false);
	}
}

void UPlayerInput::EvaluateKeyMapState(const float deltaTime, const bool gamePaused)
{
	for (TPair<FKey, FKeyState>& entry : KeyStateMap)
	{
		FKeyState& state = entry.Value;
		state.bDownPrevious = state.bDown;
		state.bHeldPrevious = state.IsHeldAt(state.NumMoments());
		FMemory::Memzero(state.EventCounts, sizeof(state.EventCounts));
		state.SampleCount = 0;
		if (entry.Key.IsMouseAxis())
		{
			state.RawValue = FVector::ZeroVector;
		}
	}

	// Functions that are called in this frame may add new events. These are processed in the next frame.
	const TArray<FInputKeyParams> events = Exchange(Gathered, {});
	const UWorld* const world = GetWorld();
	for (const FInputKeyParams& event : events)
	{
		FKeyState& state = KeyStateMap.FindOrAdd(event.Key);
		state.EventCounts[event.Event] = uint8(FMath::Min(state.EventCounts[event.Event] + 1, 255));
		switch (event.Event)
		{
		case IE_Pressed:
		case IE_DoubleClick:
		case IE_Released:
			state.bDown = event.Event != IE_Released;
			state.RawValue = FVector(state.bDown ? 1. : 0., 0., 0.);
			state.LastUpDownTransitionTime = world ? world->GetRealTimeSeconds() : 0.;
			break;
		case IE_Axis:
			state.SampleCount = uint8(FMath::Min(state.SampleCount + event.NumSamples, 255));
			state.RawValue = event.Key.IsMouseAxis() ? state.RawValue + event.Delta : event.Delta;
			break;
		default:
			break;
		}
	}

	const bool smoothMouse = GetDefault<UInputSettings>()->bEnableMouseSmoothing;
	for (TPair<FKey, FKeyState>& entry : KeyStateMap)
	{
		FKeyState& state = entry.Value;
		const bool isMouseX = entry.Key == EKeys::MouseX;
		if (smoothMouse && (isMouseX || entry.Key == EKeys::MouseY))
		{
			state.RawValue.X = SmoothMouse(float(state.RawValue.X), state.SampleCount, isMouseX ? 0 : 1);
		}
		state.Value = entry.Key.IsAnalog() ? MassageAxis(entry.Key, state.RawValue) : state.RawValue;
	}
	PairAxes();
}

void UPlayerInput::PairAxes()
{
	struct FPair
	{
		const FKey& Both;
		const FKey& X;
		const FKey& Y;
	};
	const FPair pairs[] = {{EKeys::Mouse2D, EKeys::MouseX, EKeys::MouseY},
		{EKeys::Gamepad_Left2D, EKeys::Gamepad_LeftX, EKeys::Gamepad_LeftY},
		{EKeys::Gamepad_Right2D, EKeys::Gamepad_RightX, EKeys::Gamepad_RightY}};
	for (const FPair& pair : pairs)
	{
		const FKeyState x = KeyStateMap.FindRef(pair.X);
		const FKeyState y = KeyStateMap.FindRef(pair.Y);
		if (KeyStateMap.Contains(pair.X) || KeyStateMap.Contains(pair.Y))
		{
			FKeyState& both = KeyStateMap.FindOrAdd(pair.Both);
			both.RawValue = FVector(x.RawValue.X, y.RawValue.X, 0.);
			both.Value = FVector(x.Value.X, y.Value.X, 0.);
		}
	}
}

float UPlayerInput::SmoothMouse(float mouse, uint8& sampleCount, int32 index)
{
	// If there was no mouse event in this frame, continues with half of the last movement.
	if (mouse != 0.f || sampleCount > 0)
	{
		SmoothedMouse[index] = mouse;
	}
	else
	{
		mouse = Exchange(SmoothedMouse[index], 0.f) * 0.5f;
	}
	return mouse;
}

void UPlayerInput::EvaluateInputDelegates(const TArray<UInputComponent*>& stack, const float, const bool gamePaused)
{
	for (const FKeyCall& call : FindKeyCalls(stack, gamePaused))
	{
		call.Handler.ExecuteIfBound(call.Key);
	}
}

TArray<UPlayerInput::FKeyCall> UPlayerInput::FindKeyCalls(const TArray<UInputComponent*>& stack, bool gamePaused) const
{
	TArray<FKeyCall> calls;
	TSet<FKey> consumed;
	for (int32 index = stack.Num() - 1; index >= 0; --index)
	{
		const UInputComponent* const component = stack[index];
		if (!IsValid(component))
		{
			continue;
		}
		TArray<FKey> consumedHere;
		const auto hear = [&](const FKey& key, const auto& binding, const FInputActionHandler& handler)
		{
			const FKeyState* const state = KeyStateMap.Find(key);
			const int32 count = !state                           ? 0
								: binding.KeyEvent == IE_Pressed ? state->NumPresses()
																 : state->EventCounts[binding.KeyEvent];
			if (count > 0 && !consumed.Contains(key) && (!gamePaused || binding.bExecuteWhenPaused))
			{
				for (int32 call = 0; call < (binding.KeyEvent == IE_Axis ? 1 : count); ++call)
				{
					calls.Add({handler, key});
				}
				if (binding.bConsumeInput)
				{
					consumedHere.Add(key);
				}
			}
		};
		for (const FInputActionBinding& binding : component->GetActionBindings())
		{
			for (const FInputActionKeyMapping& mapping : ActionMappings)
			{
				if (mapping.ActionName == binding.GetActionName() &&
					AreModifiersDown(mapping.bShift, mapping.bCtrl, mapping.bAlt, mapping.bCmd))
				{
					hear(mapping.Key, binding, binding.ActionDelegate);
				}
			}
		}
		for (const FInputKeyBinding& binding : component->KeyBindings)
		{
			const FInputChord& chord = binding.Chord;
			if (!AreModifiersDown(chord.bShift, chord.bCtrl, chord.bAlt, chord.bCmd))
			{
				continue;
			}
			if (chord.Key != EKeys::AnyKey)
			{
				hear(chord.Key, binding, binding.KeyDelegate);
				continue;
			}
			for (const TPair<FKey, FKeyState>& entry : KeyStateMap)
			{
				hear(entry.Key, binding, binding.KeyDelegate);
			}
		}
		consumed.Append(consumedHere);
		if (component->bBlockInput)
		{
			break;
		}
	}
	return calls;
}

bool UPlayerInput::AreModifiersDown(bool shift, bool ctrl, bool alt, bool cmd) const
{
	return (!shift || IsShiftPressed()) && (!ctrl || IsCtrlPressed()) && (!alt || IsAltPressed()) && (!cmd || IsCmdPressed());
}

TArray<FInputActionKeyMapping> UPlayerInput::GetKeysForAction(FName actionName) const
{
	return ActionMappings.FilterByPredicate(
		[actionName](const FInputActionKeyMapping& mapping) { return mapping.ActionName == actionName; });
}

FInputAxisProperties* UPlayerInput::FindAxis(const FKey& key)
{
	FInputAxisConfigEntry* const entry = AxisConfig.FindByPredicate(
		[&key](const FInputAxisConfigEntry& candidate) { return candidate.AxisKeyName == key.GetFName(); });
	return entry ? &entry->AxisProperties : nullptr;
}

FVector UPlayerInput::MassageAxis(const FKey& key, const FVector& rawValue)
{
	const FInputAxisProperties* const axis = FindAxis(key);
	if (!axis)
	{
		return rawValue;
	}
	const auto massage = [axis](double value)
	{
		const double size = FMath::Abs(value);
		const double beyond = axis->DeadZone > 0.f ? FMath::Max(0., size - axis->DeadZone) / (1. - axis->DeadZone) : size;
		const double shaped = axis->Exponent == 1.f ? beyond : FMath::Pow(beyond, double(axis->Exponent));
		return FMath::Sign(value) * shaped * axis->Sensitivity * (axis->bInvert ? -1. : 1.);
	};
	return FVector(massage(rawValue.X), massage(rawValue.Y), massage(rawValue.Z));
}

void UPlayerInput::SetMouseSensitivity(float x, float y)
{
	const auto set = [this](const FKey& key, float sensitivity)
	{
		FInputAxisProperties* axis = FindAxis(key);
		if (!axis)
		{
			AxisConfig.Add({key.GetFName(), {}});
			axis = &AxisConfig.Last().AxisProperties;
		}
		axis->Sensitivity = sensitivity;
	};
	set(EKeys::MouseX, x);
	set(EKeys::MouseY, y);
}

float UPlayerInput::GetMouseSensitivityX() const
{
	const FInputAxisProperties* const axis = const_cast<UPlayerInput*>(this)->FindAxis(EKeys::MouseX);
	return axis ? axis->Sensitivity : 1.f;
}

float UPlayerInput::GetMouseSensitivityY() const
{
	const FInputAxisProperties* const axis = const_cast<UPlayerInput*>(this)->FindAxis(EKeys::MouseY);
	return axis ? axis->Sensitivity : 1.f;
}
