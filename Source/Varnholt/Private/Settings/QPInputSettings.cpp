#include "Settings/QPInputSettings.h"

#include "Framework/QPGameplayTags.h"
#include "GameplayTagsManager.h"
#include "InputAction.h"
#include "Templates/Casts.h"
#include "VarnholtLog.h"

UQPInputSettings::UQPInputSettings()
{
	FQPGameplayTags::InitializeNativeTags();
}

const UQPInputSettings* UQPInputSettings::Get()
{
	return GetDefault<UQPInputSettings>();
}

UInputAction* UQPInputSettings::GetInputActionForTag(FGameplayTag Tag) const
{
	if (!Tag.IsValid())
	{
		UE_LOG(LogGame, Error, TEXT("UQPInputSettings::GetInputActionForTag - Invalid Tag Specified."));
		return nullptr;
	}
	const FInputActionTagBinding* const binding = mInputActionTagBindings.FindByPredicate(
		[&Tag](const FInputActionTagBinding& candidate) { return candidate.GameplayTag == Tag; });
	UInputAction* const action = binding ? Cast<UInputAction>(binding->ObjectPath.TryLoad()) : nullptr;
	if (binding && !action)
	{
		UE_LOG(LogGame, Error, TEXT("UQPInputSettings::GetInputActionForTag - Input Action asset not found: \"%s\" - \"%s\"."),
			*Tag.ToString(), *binding->ObjectPath.ToString());
	}
	return action;
}
