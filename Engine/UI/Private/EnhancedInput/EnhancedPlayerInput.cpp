#include "EnhancedPlayerInput.h"

#include "EnhancedInputComponent.h"
#include "UObject/ObjectGlobals.h"

TArray<FEnhancedActionKeyMapping> UEnhancedPlayerInput::GetEnhancedActionMappings() const
{
	TArray<FEnhancedActionKeyMapping> mappings;
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		mappings.Add(applied.Mapping);
	}
	return mappings;
}

FInputActionValue UEnhancedPlayerInput::GetActionValue(const UInputAction* action) const
{
	const FInputActionInstance* const instance = FindActionInstanceData(action);
	return instance ? instance->GetValue() : FInputActionValue();
}

void UEnhancedPlayerInput::InjectInputForAction(const UInputAction* action, const FInputActionValue& value)
{
	InjectedValues.Add(action, value);
}

bool UEnhancedPlayerInput::IsKeyHandledByAction(const FKey& key) const
{
	return Super::IsKeyHandledByAction(key) ||
		   AppliedMappings.ContainsByPredicate([&key](const FAppliedKeyMapping& applied) { return applied.Mapping.Key == key; });
}

void UEnhancedPlayerInput::SetAppliedMappings(TArray<FAppliedKeyMapping> mappings, bool ignorePressedKeys)
{
	for (FAppliedKeyMapping& mapping : mappings)
	{
		const FAppliedKeyMapping* const old = AppliedMappings.FindByPredicate([&mapping](const FAppliedKeyMapping& candidate)
			{ return candidate.Mapping.Action == mapping.Mapping.Action && candidate.Mapping.Key == mapping.Mapping.Key; });
		if (old && old->Mapping.Triggers.Num() == mapping.Mapping.Triggers.Num())
		{
			mapping.Mapping.Triggers = old->Mapping.Triggers;
			mapping.bIgnoreUntilRelease = old->bIgnoreUntilRelease;
			continue;
		}
		for (TObjectPtr<UInputTrigger>& trigger : mapping.Mapping.Triggers)
		{
			trigger = trigger ? DuplicateObject<UInputTrigger>(trigger.Get(), this) : nullptr;
		}
		mapping.bIgnoreUntilRelease = ignorePressedKeys && IsPressed(mapping.Mapping.Key);
	}
	AppliedMappings = MoveTemp(mappings);
}

FVector UEnhancedPlayerInput::GetKeyValue(FAppliedKeyMapping& applied) const
{
	const FKeyState* const state = GetKeyState(applied.Mapping.Key);
	if (!state)
	{
		return FVector::ZeroVector;
	}
	FVector value = state->Value;
	if (!applied.Mapping.Key.IsAnalog())
	{
		// Pressed and let go within one frame counts as held for that frame.
		const bool isHeld = state->bDown || state->EventCounts[IE_Pressed] > 0;
		applied.bIgnoreUntilRelease &= isHeld;
		value = FVector(isHeld && !applied.bIgnoreUntilRelease ? 1. : 0., 0., 0.);
	}
	for (const UInputModifier* const modifier : applied.Mapping.Modifiers)
	{
		value = modifier ? modifier->ModifyRaw(value) : value;
	}
	return value;
}

void UEnhancedPlayerInput::EvaluateMappings(TMap<const UInputAction*, FEvaluation>& evaluations, float deltaTime)
{
	TArray<FVector, TInlineAllocator<64>> values;
	TSet<const UInputAction*> heldActions;
	for (FAppliedKeyMapping& applied : AppliedMappings)
	{
		const FVector value = values.Add_GetRef(GetKeyValue(applied));
		if (!value.IsZero() && applied.Chords.IsEmpty())
		{
			heldActions.Add(applied.Mapping.Action.Get());
		}
	}
	const auto isChordHeld = [&heldActions](const FAppliedKeyMapping& applied)
	{
		return !applied.Chords.ContainsByPredicate(
			[&heldActions](const TObjectPtr<const UInputAction>& chord) { return !heldActions.Contains(chord.Get()); });
	};
	// A complete combination takes its key away from those who want the key alone.
	TSet<FKey> takenByChords;
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		if (!applied.Chords.IsEmpty() && isChordHeld(applied))
		{
			takenByChords.Add(applied.Mapping.Key);
		}
	}

	for (int32 index = 0; index < AppliedMappings.Num(); ++index)
	{
		const FAppliedKeyMapping& applied = AppliedMappings[index];
		const UInputAction* const action = applied.Mapping.Action.Get();
		if (!action)
		{
			continue;
		}
		const bool counts = applied.Chords.IsEmpty() ? !takenByChords.Contains(applied.Mapping.Key) : isChordHeld(applied);
		const FInputActionValue value(action->ValueType, counts ? values[index] : FVector::ZeroVector);

		ETriggerState state = ETriggerState::None;
		bool hasTrigger = false;
		for (UInputTrigger* const trigger : applied.Mapping.Triggers)
		{
			if (trigger && !trigger->IsA<UInputTriggerChordAction>())
			{
				hasTrigger = true;
				state = FMath::Max(state, trigger->UpdateState(value, deltaTime));
			}
		}
		if (!hasTrigger)
		{
			state = value.IsNonZero() ? ETriggerState::Triggered : ETriggerState::None;
		}

		FEvaluation& evaluation = evaluations.FindOrAdd(action);
		evaluation.State = FMath::Max(evaluation.State, state);
		const FVector added = value.Get<FVector>();
		for (int32 axis = 0; axis < 3; ++axis)
		{
			// Opposite keys cancel each other out; two keys for the same way do not make it twice as long.
			const double old = evaluation.Value[axis];
			evaluation.Value[axis] = old * added[axis] > 0.
										 ? FMath::Sign(old) * FMath::Max(FMath::Abs(old), FMath::Abs(added[axis]))
										 : old + added[axis];
		}
	}
}

ETriggerEvent UEnhancedPlayerInput::UpdateAction(FInputActionInstance& instance, const FEvaluation& evaluation, float deltaTime)
{
	const ETriggerState before = Exchange(instance.State, evaluation.State);
	const ETriggerState now = evaluation.State;
	if (now == ETriggerState::None)
	{
		instance.Value = FInputActionValue(instance.Value.GetValueType(), FVector::ZeroVector);
		const bool hadTriggered = Exchange(instance.bHasTriggered, false);
		return before == ETriggerState::None ? ETriggerEvent::None
			   : hadTriggered                ? ETriggerEvent::Completed
											 : ETriggerEvent::Canceled;
	}
	instance.Value = FInputActionValue(instance.SourceAction->ValueType, evaluation.Value);
	ETriggerEvent events = ETriggerEvent::None;
	if (before == ETriggerState::None)
	{
		instance.ElapsedTime = 0.f;
		instance.TriggeredTime = 0.f;
		events |= ETriggerEvent::Started;
	}
	else
	{
		instance.ElapsedTime += deltaTime;
		instance.TriggeredTime += instance.bHasTriggered ? deltaTime : 0.f;
		events |= now == ETriggerState::Ongoing ? ETriggerEvent::Ongoing : ETriggerEvent::None;
	}
	if (now == ETriggerState::Triggered)
	{
		instance.bHasTriggered = true;
		events |= ETriggerEvent::Triggered;
	}
	return events;
}

void UEnhancedPlayerInput::EvaluateInputDelegates(
	const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused)
{
	TMap<const UInputAction*, FEvaluation> evaluations;
	EvaluateMappings(evaluations, deltaTime);
	for (const TPair<const UInputAction*, FInputActionValue>& injected : Exchange(InjectedValues, {}))
	{
		evaluations.Add(injected.Key,
			{injected.Value.Get<FVector>(), injected.Value.IsNonZero() ? ETriggerState::Triggered : ETriggerState::None});
	}
	for (const TPair<const UInputAction*, FEvaluation>& evaluation : evaluations)
	{
		ActionInstances.FindOrAdd(evaluation.Key).SourceAction = evaluation.Key;
	}

	struct FHeard
	{
		const UInputAction* Action;
		ETriggerEvent Events;
	};
	TArray<FHeard> heard;
	for (TPair<TObjectPtr<const UInputAction>, FInputActionInstance>& instance : ActionInstances)
	{
		const UInputAction* const action = instance.Key.Get();
		if (action && (!gamePaused || action->bTriggerWhenPaused))
		{
			// Without a mapping any more, an action ends.
			const ETriggerEvent events = UpdateAction(instance.Value, evaluations.FindRef(action), deltaTime);
			if (events != ETriggerEvent::None)
			{
				heard.Add({action, events});
			}
		}
	}

	const TArray<FKeyCall> keyCalls = FindKeyCalls(stack, gamePaused);
	struct FCall
	{
		UEnhancedInputComponent::FBinding Binding;
		FInputActionInstance Instance;
	};
	TArray<FCall> calls;
	constexpr ETriggerEvent order[] = {ETriggerEvent::Started, ETriggerEvent::Ongoing, ETriggerEvent::Triggered,
		ETriggerEvent::Canceled, ETriggerEvent::Completed};
	for (int32 index = stack.Num() - 1; index >= 0 && !heard.IsEmpty(); --index)
	{
		const UEnhancedInputComponent* const component = Cast<UEnhancedInputComponent>(stack[index]);
		for (const ETriggerEvent event : order)
		{
			for (int32 at = 0; component && at < component->GetActionEventBindings().Num(); ++at)
			{
				const UEnhancedInputComponent::FBinding& binding = component->GetActionEventBindings()[at];
				const bool isHeard =
					binding->GetTriggerEvent() == event &&
					heard.ContainsByPredicate([&](const FHeard& entry)
						{ return entry.Action == binding->GetAction() && EnumHasAnyFlags(entry.Events, event); });
				if (isHeard)
				{
					calls.Add({binding, ActionInstances.FindChecked(binding->GetAction())});
					calls.Last().Instance.TriggerEvent = event;
				}
			}
		}
		if (stack[index] && stack[index]->bBlockInput)
		{
			break;
		}
	}
	for (const FCall& call : calls)
	{
		if (!call.Binding->bIsGone)
		{
			call.Binding->Handler.ExecuteIfBound(call.Instance);
		}
	}
	for (const FKeyCall& call : keyCalls)
	{
		call.Handler.ExecuteIfBound(call.Key);
	}
}
