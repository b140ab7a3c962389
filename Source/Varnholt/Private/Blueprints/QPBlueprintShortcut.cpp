#include "Blueprints/QPBlueprintShortcut.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSettings.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Engine/Texture2D.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipe.h"

void UQPBlueprintShortcut::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPBlueprintShortcut, mBlueprintName, COND_OwnerOnly);
}

void UQPBlueprintShortcut::SetBlueprintName(FString inBlueprintName, bool silent)
{
	mBlueprintName = inBlueprintName;
	NotifyShortcutSet(silent);
}

UQPBlueprintDescriptor* UQPBlueprintShortcut::GetBlueprintDescriptor() const
{
	const AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld());
	return blueprints ? blueprints->GetBlueprintDescriptorByName(mBlueprintName) : nullptr;
}

FString UQPBlueprintShortcut::DescribeShortcut_Implementation() const
{
	return FString::Printf(TEXT("Blueprint '%s'"), *mBlueprintName);
}

bool UQPBlueprintShortcut::IsSame_Implementation(const UQPHotbarShortcut* shortcut) const
{
	const UQPBlueprintShortcut* const other = Cast<UQPBlueprintShortcut>(shortcut);
	return other && other->mBlueprintName == mBlueprintName && Super::IsSame_Implementation(shortcut);
}

UTexture2D* UQPBlueprintShortcut::GetDisplayImage_Implementation() const
{
	const UQPBlueprintDescriptor* const descriptor = GetBlueprintDescriptor();
	return descriptor ? descriptor->GetSmallIconFromInstance() : nullptr;
}

bool UQPBlueprintShortcut::IsValidShortcut_Implementation(AQPPlayerController*) const
{
	return GetBlueprintDescriptor() != nullptr;
}

bool UQPBlueprintShortcut::IsActive_Implementation(AQPPlayerController* owner) const
{
	const AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner);
	return character && character->IsBuildGunEquipped() &&
		   character->GetBuildGun()->IsBlueprintDescriptorActive(GetBlueprintDescriptor());
}

void UQPBlueprintShortcut::Execute_Implementation(AQPPlayerController* owner)
{
	if (AQPCharacterPlayer* const character = GetValidPlayerCharacter(owner))
	{
		character->HotKeyBlueprint(mBlueprintName);
	}
}

// Updating the shortcut. The blueprint may be replicated later than the shortcut, and players may change the blueprint.

void UQPBlueprintShortcut::OnClientSubsystemsValid()
{
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->OnBlueprintDescriptorUpdated.AddUniqueDynamic(this, &UQPBlueprintShortcut::OnBlueprintDescriptorUpdated);
		NotifyShortcutChanged();
	}
}

void UQPBlueprintShortcut::DestroyShortcut_Implementation()
{
	Super::DestroyShortcut_Implementation();
	if (AQPBlueprintSubsystem* const blueprints = AQPBlueprintSubsystem::Get(GetWorld()))
	{
		blueprints->OnBlueprintDescriptorUpdated.RemoveAll(this);
	}
}

void UQPBlueprintShortcut::OnBlueprintDescriptorUpdated(UQPBlueprintDescriptor* blueprintDescriptor)
{
	if (blueprintDescriptor->GetBlueprintNameAsString() == mBlueprintName)
	{
		NotifyShortcutChanged();
	}
}
