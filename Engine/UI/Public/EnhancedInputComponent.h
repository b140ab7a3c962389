#pragma once

#include "Components/InputComponent.h"
#include "InputAction.h"
#include "EnhancedInputComponent.generated.h"

/** Somebody who waits for an event of an action. */
struct FEnhancedInputActionEventBinding
{
	const UInputAction* GetAction() const { return Action.Get(); }
	ETriggerEvent GetTriggerEvent() const { return TriggerEvent; }

	TWeakObjectPtr<const UInputAction> Action;
	ETriggerEvent TriggerEvent = ETriggerEvent::None;
	TDelegate<void(const FInputActionInstance&)> Handler;
	/** Has heard of an action that has not ended yet. */
	bool bAwaitsEnd = false;
	/** Taken out, perhaps while the events of a frame are under way. */
	bool bIsGone = false;
};

/** An input component whose owner also listens to actions. Objects are held weakly. */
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
	/** A reflected function that takes an FInputActionValue, or nothing. */
	FEnhancedInputActionEventBinding& BindAction(
		const UInputAction* action, ETriggerEvent event, UObject* object, FName functionName);

	const TArray<FBinding>& GetActionEventBindings() const { return ActionEventBindings; }
	void ClearBindingsForObject(UObject* owner) override;

protected:
	FEnhancedInputActionEventBinding& Add(
		const UInputAction* action, ETriggerEvent event, TDelegate<void(const FInputActionInstance&)> handler);

	TArray<FBinding> ActionEventBindings;
};
