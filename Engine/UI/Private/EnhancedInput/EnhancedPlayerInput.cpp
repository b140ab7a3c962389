#include "EnhancedPlayerInput.h"

#include "EnhancedInputComponent.h"
#include "UObject/ObjectGlobals.h"

namespace
{
	template <typename T>
	bool IsChordHeld(const FAppliedKeyMapping& applied, const T& heldActions)
	{
		return !applied.Chords.ContainsByPredicate(
			[&heldActions](const TObjectPtr<const UInputAction>& chord) { return !heldActions.Contains(chord.Get()); });
	}
}

TArray<FEnhancedActionKeyMapping> UEnhancedPlayerInput::GetEnhancedActionMappings() const
{
	TArray<FEnhancedActionKeyMapping> mappings;
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		mappings.Add(applied.Mapping);
	}
	return mappings;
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
		const FAppliedKeyMapping* const old = AppliedMappings.FindByPredicate(
			[&mapping](const FAppliedKeyMapping& candidate)
			{
				return candidate.Context == mapping.Context && candidate.IndexInContext == mapping.IndexInContext &&
					   candidate.Mapping.Action == mapping.Mapping.Action && candidate.Mapping.Key == mapping.Mapping.Key;
			});
		if (old && old->Mapping.Triggers.Num() == mapping.Mapping.Triggers.Num())
		{
			mapping.Mapping.Triggers = old->Mapping.Triggers;
			mapping.bWasHeld = old->bWasHeld;
			mapping.bHasKey = old->bHasKey;
			continue;
		}
		for (TObjectPtr<UInputTrigger>& trigger : mapping.Mapping.Triggers)
		{
			trigger = trigger ? DuplicateObject<UInputTrigger>(trigger.Get(), this) : nullptr;
		}
		// A held key moves the player on, for example in a vehicle that the player has just entered. Other actions need a new press, because
		// the key may have been pressed for something else.
		const bool isMovement =
			mapping.Mapping.Action->ValueType != EInputActionValueType::Boolean && mapping.Mapping.Triggers.IsEmpty();
		mapping.bWasHeld = ignorePressedKeys && !isMovement && IsPressed(mapping.Mapping.Key);
	}
	AppliedMappings = MoveTemp(mappings);
}

const FKeyState& UEnhancedPlayerInput::GetState(const FAppliedKeyMapping& applied) const
{
	static const FKeyState neverUsed;
	const FKeyState* const state = GetKeyState(applied.Mapping.Key);
	return state ? *state : neverUsed;
}

void UEnhancedPlayerInput::ShareKeys(int32 moment)
{
	const auto isHeld = [this, moment](const FAppliedKeyMapping& applied)
	{
		const FKeyState& state = GetState(applied);
		return applied.Mapping.Key.IsAnalog() ? !state.Value.IsZero() : state.IsHeldAt(moment);
	};
	FActionArray heldActions;
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		if (applied.Chords.IsEmpty() && isHeld(applied))
		{
			heldActions.Add(applied.Mapping.Action.Get());
		}
	}
	for (FAppliedKeyMapping& applied : AppliedMappings)
	{
		const bool wasHeld = Exchange(applied.bWasHeld, isHeld(applied));
		if (!applied.bWasHeld)
		{
			applied.bHasKey = false;
		}
		else if (!wasHeld || applied.Mapping.Key.IsAnalog())
		{
			applied.bHasKey = MayTakeKey(applied, heldActions);
		}
		else
		{
			applied.bHasKey = applied.bHasKey && IsChordHeld(applied, heldActions);
		}
	}
}

bool UEnhancedPlayerInput::MayTakeKey(const FAppliedKeyMapping& applied, const FActionArray& heldActions) const
{
	// If several mappings could use the key, the longest combination whose keys are all held gets it.
	const auto isPreferred = [&](const FAppliedKeyMapping& other)
	{
		return other.Chords.Num() > applied.Chords.Num() && other.Mapping.Key == applied.Mapping.Key &&
			   IsChordHeld(other, heldActions);
	};
	return IsChordHeld(applied, heldActions) && !AppliedMappings.ContainsByPredicate(isPreferred);
}

void UEnhancedPlayerInput::EvaluateMappings(TMap<const UInputAction*, FEvaluation>& evaluations, int32 moment, float deltaTime)
{
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		// Keys without repeated presses are only evaluated at moment 0 (see FKeyState::NumMoments).
		if (applied.Mapping.Action && (moment == 0 || GetState(applied).NumMoments() > moment))
		{
			evaluations.Add(applied.Mapping.Action.Get());
		}
	}
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		const UInputAction* const action = applied.Mapping.Action.Get();
		FEvaluation* const evaluation = action ? evaluations.Find(action) : nullptr;
		if (!evaluation)
		{
			continue;
		}
		FVector raw = FVector::ZeroVector;
		if (applied.bHasKey)
		{
			raw = applied.Mapping.Key.IsAnalog() ? GetState(applied).Value : FVector(1., 0., 0.);
			for (const UInputModifier* const modifier : applied.Mapping.Modifiers)
			{
				raw = modifier ? modifier->ModifyRaw(raw, deltaTime) : raw;
			}
		}
		const FInputActionValue value(action->ValueType, raw);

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

		evaluation->State = FMath::Max(evaluation->State, state);
		const FVector added = value.Get<FVector>();
		for (int32 axis = 0; axis < 3; ++axis)
		{
			// Opposite directions cancel each other out. If two keys have the same direction, the larger value is used.
			const double old = evaluation->Value[axis];
			evaluation->Value[axis] = old * added[axis] > 0.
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

TArray<UEnhancedPlayerInput::FActionEvents> UEnhancedPlayerInput::UpdateActions(int32 moment, float deltaTime, bool gamePaused)
{
	TMap<const UInputAction*, FEvaluation> evaluations;
	ShareKeys(moment);
	EvaluateMappings(evaluations, moment, deltaTime);
	for (const TPair<const UInputAction*, FInputActionValue>& injected : Exchange(InjectedValues, {}))
	{
		evaluations.Add(injected.Key,
			{injected.Value.Get<FVector>(), injected.Value.IsNonZero() ? ETriggerState::Triggered : ETriggerState::None});
	}
	for (const TPair<const UInputAction*, FEvaluation>& evaluation : evaluations)
	{
		ActionInstances.FindOrAdd(evaluation.Key).SourceAction = evaluation.Key;
	}

	TArray<FActionEvents> heard;
	for (TPair<TObjectPtr<const UInputAction>, FInputActionInstance>& instance : ActionInstances)
	{
		const UInputAction* const action = instance.Key.Get();
		const FEvaluation* const evaluation = evaluations.Find(action);
		// An action without a key is only updated at moment 0, once per frame. This ends an action whose mapping was removed.
		if (action && (!gamePaused || action->bTriggerWhenPaused) && (evaluation || moment == 0))
		{
			const ETriggerEvent events = UpdateAction(instance.Value, evaluation ? *evaluation : FEvaluation(), deltaTime);
			if (events != ETriggerEvent::None)
			{
				heard.Add({action, events});
			}
		}
	}
	return heard;
}

struct UEnhancedPlayerInput::FActionCall
{
	UEnhancedInputComponent::FBinding Binding;
	FInputActionInstance Instance;
};

void UEnhancedPlayerInput::FindActionCalls(
	const TArray<UInputComponent*>& stack, const TArray<FActionEvents>& events, TArray<FActionCall>& calls) const
{
	constexpr ETriggerEvent order[] = {ETriggerEvent::Started, ETriggerEvent::Ongoing, ETriggerEvent::Triggered,
		ETriggerEvent::Canceled, ETriggerEvent::Completed};
	constexpr ETriggerEvent ends = ETriggerEvent::Canceled | ETriggerEvent::Completed;
	struct FListener
	{
		const UEnhancedInputComponent::FBinding& Binding;
		ETriggerEvent Events;
	};
	TArray<FListener, TInlineAllocator<16>> listeners;
	bool isBlocked = false;
	for (int32 index = stack.Num() - 1; index >= 0 && !events.IsEmpty(); --index)
	{
		listeners.Reset();
		if (const UEnhancedInputComponent* const component = Cast<UEnhancedInputComponent>(stack[index]))
		{
			for (const UEnhancedInputComponent::FBinding& binding : component->GetActionEventBindings())
			{
				const FActionEvents* const heard = events.FindByPredicate(
					[&binding](const FActionEvents& entry) { return entry.Action == binding->GetAction(); });
				if (!heard)
				{
					continue;
				}
				// A listener that was notified of a key press must also be notified of its end, even if input is blocked.
				const bool isEnd = EnumHasAnyFlags(heard->Events, ends);
				const bool isReached = !isBlocked || (isEnd && binding->bAwaitsEnd);
				binding->bAwaitsEnd = !isEnd && (isReached || binding->bAwaitsEnd);
				if (isReached)
				{
					listeners.Add({binding, heard->Events});
				}
			}
		}
		for (const ETriggerEvent event : order)
		{
			for (const FListener& listener : listeners)
			{
				if (listener.Binding->GetTriggerEvent() == event && EnumHasAnyFlags(listener.Events, event))
				{
					calls.Add({listener.Binding, ActionInstances.FindChecked(listener.Binding->GetAction())});
					calls.Last().Instance.TriggerEvent = event;
				}
			}
		}
		isBlocked |= stack[index] && stack[index]->bBlockInput;
	}
}

void UEnhancedPlayerInput::EvaluateInputDelegates(
	const TArray<UInputComponent*>& stack, const float deltaTime, const bool gamePaused)
{
	int32 numMoments = 1;
	for (const FAppliedKeyMapping& applied : AppliedMappings)
	{
		numMoments = FMath::Max(numMoments, GetState(applied).NumMoments());
	}
	// Collects all calls before making the first one, because handlers may change the bindings, keys and input stack.
	TArray<FActionCall> calls;
	for (int32 moment = 0; moment < numMoments; ++moment)
	{
		FindActionCalls(stack, UpdateActions(moment, moment == 0 ? deltaTime : 0.f, gamePaused), calls);
	}
	const TArray<FKeyCall> keyCalls = FindKeyCalls(stack, gamePaused);
	for (const FActionCall& call : calls)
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
