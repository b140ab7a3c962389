#pragma once

#include "Components/ActorComponent.h"
#include "Framework/Commands/InputChord.h"
#include "InputComponent.generated.h"

/** What a binding calls; the key tells which one it was. */
using FInputActionHandler = TDelegate<void(FKey)>;

/** Somebody who waits for an action of the old kind: a name for keys. */
struct FInputActionBinding
{
	FInputActionBinding() = default;
	FInputActionBinding(FName actionName, EInputEvent keyEvent) : KeyEvent(keyEvent), ActionName(actionName) {}

	FName GetActionName() const { return ActionName; }

	FInputActionHandler ActionDelegate;
	EInputEvent KeyEvent = IE_Pressed;
	/** Components below hear nothing of the key. */
	bool bConsumeInput = true;
	bool bExecuteWhenPaused = false;

private:
	FName ActionName;
};

/** Somebody who waits for a key itself. */
struct FInputKeyBinding
{
	FInputKeyBinding() = default;
	FInputKeyBinding(const FInputChord& chord, EInputEvent keyEvent) : Chord(chord), KeyEvent(keyEvent) {}

	FInputChord Chord;
	FInputActionHandler KeyDelegate;
	EInputEvent KeyEvent = IE_Pressed;
	bool bConsumeInput = true;
	bool bExecuteWhenPaused = false;
};

/** Bindings of keys and actions, one layer of a player's stack. */
UCLASS(Transient, Config = Input)
class ENGINE_API UInputComponent : public UActorComponent
{
	GENERATED_BODY()

public:
	/** The reference holds until the next binding is added. */
	template <typename T>
	FInputActionBinding& BindAction(FName actionName, EInputEvent keyEvent, T* object, void (T::*method)())
	{
		FInputActionBinding binding(actionName, keyEvent);
		binding.ActionDelegate.BindWeakLambda(object, [object, method](FKey) { (object->*method)(); });
		return AddActionBinding(MoveTemp(binding));
	}
	template <typename T>
	FInputActionBinding& BindAction(FName actionName, EInputEvent keyEvent, T* object, void (T::*method)(FKey))
	{
		FInputActionBinding binding(actionName, keyEvent);
		binding.ActionDelegate.BindUObject(object, method);
		return AddActionBinding(MoveTemp(binding));
	}
	template <typename T>
	FInputKeyBinding& BindKey(const FInputChord& chord, EInputEvent keyEvent, T* object, void (T::*method)())
	{
		FInputKeyBinding& binding = KeyBindings.Emplace_GetRef(chord, keyEvent);
		binding.KeyDelegate.BindWeakLambda(object, [object, method](FKey) { (object->*method)(); });
		return binding;
	}

	FInputActionBinding& AddActionBinding(FInputActionBinding binding)
	{
		return ActionBindings[ActionBindings.Add(MoveTemp(binding))];
	}
	const TArray<FInputActionBinding>& GetActionBindings() const { return ActionBindings; }

	/** Drops every binding of one object. */
	virtual void ClearBindingsForObject(UObject* owner);

	TArray<FInputKeyBinding> KeyBindings;
	/** Nothing below this component hears anything. */
	UPROPERTY()
	uint8 bBlockInput : 1 = false;
	int32 Priority = 0;

private:
	TArray<FInputActionBinding> ActionBindings;
};
