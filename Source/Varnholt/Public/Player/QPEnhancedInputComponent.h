#pragma once

#include "EnhancedInputComponent.h"
#include "GameplayTagContainer.h"
#include "QPEnhancedInputComponent.generated.h"

/** Where bodies and controllers of the game hear what their player does. */
UCLASS(Transient, Config = Input)
class VARNHOLT_API UQPEnhancedInputComponent : public UEnhancedInputComponent
{
	GENERATED_BODY()
public:
	/** The method takes the action's value, or the whole instance. Without such an action it is told in the log, and nothing happens. */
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
