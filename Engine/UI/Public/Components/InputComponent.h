#pragma once

#include "Components/ActorComponent.h"
#include "Framework/Commands/InputChord.h"
#include "InputComponent.generated.h"

/** Callback of a binding. The parameter is the key that was pressed or released. */
using FInputActionHandler = TDelegate<void(FKey)>;

/** Binding of an action by its name. The player input maps the name to keys. */
struct FInputActionBinding
{
	FInputActionBinding() = default;
	FInputActionBinding(FName actionName, EInputEvent keyEvent) : KeyEvent(keyEvent), ActionName(actionName) {}

	FName GetActionName() const { return ActionName; }

	FInputActionHandler ActionDelegate;
	EInputEvent KeyEvent = IE_Pressed;
	/** True if components that are lower in the input stack do not receive the key. */
	bool bConsumeInput = true;
	bool bExecuteWhenPaused = false;

private:
	FName ActionName;
};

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

/** Bindings of keys and actions to functions. Each component is an entry of a player's input stack. */
UCLASS(Transient, Config = Input)
class ENGINE_API UInputComponent : public UActorComponent
{
	GENERATED_BODY()

public:
	/** Calls a method when the action is triggered. The returned reference is valid until the next binding is added. */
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

	virtual void ClearBindingsForObject(UObject* owner);

	TArray<FInputKeyBinding> KeyBindings;
	/** True if components that are lower in the input stack receive no input at all. */
	UPROPERTY()
	uint8 bBlockInput : 1 = false;
	int32 Priority = 0;

private:
	TArray<FInputActionBinding> ActionBindings;
};
