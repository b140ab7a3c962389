#include "Player/QPFactoryCustomizationShortcut.h"

#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipeManager.h"

void UQPFactoryCustomizationShortcut::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPFactoryCustomizationShortcut, mCustomizationRecipeToActivate, COND_OwnerOnly);
}

void UQPFactoryCustomizationShortcut::SetCustomizationRecipe(TSubclassOf<UQPCustomizationRecipe> recipe, bool silent)
{
	mCustomizationRecipeToActivate = recipe;
	NotifyShortcutSet(silent);
}

FString UQPFactoryCustomizationShortcut::DescribeShortcut_Implementation() const
{
	return FString::Printf(TEXT("CustomizationRecipe '%s'"), *GetPathNameSafe(mCustomizationRecipeToActivate));
}

bool UQPFactoryCustomizationShortcut::IsSame_Implementation(const UQPHotbarShortcut* shortcut) const
{
	const UQPFactoryCustomizationShortcut* const other = Cast<UQPFactoryCustomizationShortcut>(shortcut);
	return other && other->mCustomizationRecipeToActivate == mCustomizationRecipeToActivate &&
		   Super::IsSame_Implementation(shortcut);
}

UTexture2D* UQPFactoryCustomizationShortcut::GetDisplayImage_Implementation() const
{
	return mCustomizationRecipeToActivate ? UQPItemDescriptor::GetSmallIcon(UQPCustomizationRecipe::GetCustomizationDescriptor(
												mCustomizationRecipeToActivate))
										  : nullptr;
}

bool UQPFactoryCustomizationShortcut::IsValidShortcut_Implementation(AQPPlayerController* owner) const
{
	const AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld());
	return recipes && mCustomizationRecipeToActivate && recipes->IsCustomizationRecipeAvailable(mCustomizationRecipeToActivate);
}

bool UQPFactoryCustomizationShortcut::IsActive_Implementation(AQPPlayerController* owner) const
{
	const AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner);
	return character && character->IsBuildGunEquipped() &&
		   character->GetBuildGun()->CompareActiveCustomizationRecipeTo(mCustomizationRecipeToActivate);
}

void UQPFactoryCustomizationShortcut::Execute_Implementation(AQPPlayerController* owner)
{
	if (AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner))
	{
		character->HotKeyPaint(mCustomizationRecipeToActivate);
	}
}
