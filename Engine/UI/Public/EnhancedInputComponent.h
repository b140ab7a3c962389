#pragma once

#include "Components/InputComponent.h"
#include "InputAction.h"
#include "EnhancedInputComponent.generated.h"

/** Binding of an input action to one of its events. */
struct FEnhancedInputActionEventBinding
{
	const UInputAction* GetAction() const { return Action.Get(); }
	ETriggerEvent GetTriggerEvent() const { return TriggerEvent; }

	TWeakObjectPtr<const UInputAction> Action;
	ETriggerEvent TriggerEvent = ETriggerEvent::None;
	TDelegate<void(const FInputActionInstance&)> Handler;
	/** True if the listener was notified that the action has started, but not yet that it has ended. */
	bool bAwaitsEnd = false;
	/** True if the binding was removed. It may still be in the list while the events of a frame are processed. */
	bool bIsGone = false;
};

/** An input component with bindings for input actions. The bindings do not keep their objects alive. */
UCLASS(Transient)
class ENGINE_API UEnhancedInputComponent : public UInputComponent
{
	GENERATED_BODY()

public:
	using FBinding = TSharedRef<FEnhancedInputActionEventBinding>;

	template <typename T>
	FEnhancedInputActionEventBinding& BindAction(const UInputAction* action, ETriggerEvent event, T* object, void (T::*method)())
	{
		return Add(action, event,
			TDelegate<void(const FInputActionInstance&)>::CreateWeakLambda(
				object, [object, method](const FInputActionInstance&) { (object->*method)(); }));
	}
	template <typename T>
	FEnhancedInputActionEventBinding& BindAction(
		const UInputAction* action, ETriggerEvent event, T* object, void (T::*method)(const FInputActionValue&))
	{
		return Add(action, event,
			TDelegate<void(const FInputActionInstance&)>::CreateWeakLambda(
				object, [object, method](const FInputActionInstance& instance) { (object->*method)(instance.GetValue()); }));
	}
	template <typename T>
	FEnhancedInputActionEventBinding& BindAction(
		const UInputAction* action, ETriggerEvent event, T* object, void (T::*method)(const FInputActionInstance&))
	{
		return Add(action, event, TDelegate<void(const FInputActionInstance&)>::CreateUObject(object, method));
	}
	/**
	 * Calls a function when the event occurs. The function must be reflected, and has an FInputActionValue as parameter or no parameter.
	 */
	FEnhancedInputActionEventBinding& BindAction(
		const UInputAction* action, ETriggerEvent event, UObject* object, FName functionName);

	const TArray<FBinding>& GetActionEventBindings() const { return ActionEventBindings; }
	void ClearBindingsForObject(UObject* owner) override;

protected:
	FEnhancedInputActionEventBinding& Add(
		const UInputAction* action, ETriggerEvent event, TDelegate<void(const FInputActionInstance&)> handler);

	TArray<FBinding> ActionEventBindings;
};
