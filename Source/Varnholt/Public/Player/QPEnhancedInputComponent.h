#pragma once

#include "EnhancedInputComponent.h"
#include "GameplayTagContainer.h"
#include "QPEnhancedInputComponent.generated.h"

/** Input component of the game's player characters and controllers. */
UCLASS(Transient, Config = Input)
class VARNHOLT_API UQPEnhancedInputComponent : public UEnhancedInputComponent
{
	GENERATED_BODY()
public:
	/** Binds a method that takes an FInputActionValue or an FInputActionInstance. Logs an error if no action has this tag. */
	template <typename T, typename Argument>
	void BindActionByTag(const FGameplayTag& tag, ETriggerEvent triggerEvent, T* object, void (T::*method)(const Argument&))
	{
		if (const UInputAction* const action = FindAction(tag))
		{
			BindAction(action, triggerEvent, object, method);
		}
	}

private:
	static const UInputAction* FindAction(const FGameplayTag& tag);
};
