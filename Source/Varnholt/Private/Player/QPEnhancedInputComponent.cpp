#include "Player/QPEnhancedInputComponent.h"

#include "Engine/Engine.h"
#include "Settings/QPInputSettings.h"

const UInputAction* UQPEnhancedInputComponent::FindAction(const FGameplayTag& tag)
{
	const UInputAction* const action = UQPInputSettings::Get()->GetInputActionForTag(tag);
	if (!action)
	{
		const FString message = FString::Printf(
			TEXT("UQPEnhancedInputComponent::BindActionByTag - Unable to find UInputAction associated with GameplayTag: \"%s\""),
			*tag.ToString());
		UE_LOG(LogInput, Error, TEXT("%s"), *message);
		GEngine->AddOnScreenDebugMessage(-1, 5.f, FColor::Red, message);
	}
	return action;
}
