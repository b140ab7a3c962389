#include "Settings/QPFactorySettings.h"

#include "AkAudioEvent.h"
#include "Blueprints/QPBlueprintShortcut.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "BuildGun/QPBuildGun.h"
#include "Engine/StaticMesh.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "Equipment/QPResourceMiner.h"
#include "Equipment/QPResourceScanner.h"
#include "Player/QPFactoryCustomizationShortcut.h"
#include "Settings/QPGlobalSettings.h"
#include "Storage/QPCrate.h"

UQPFactorySettings::UQPFactorySettings()
	: mBuildGunClass(AQPBuildGun::StaticClass())
	, mResourceScannerClass(AQPResourceScanner::StaticClass())
	, mBoomBoxPlayerClass(AQPBoomBoxPlayer::StaticClass())
	, mBoomBoxEquipmentDesc(UQPItemDescriptor::StaticClass())
	, mRecipeShortcutClass(UQPRecipeShortcut::StaticClass())
	, mCustomizationShortcutClass(UQPFactoryCustomizationShortcut::StaticClass())
	, mEmoteShortcutClass(UQPEmoteShortcut::StaticClass())
	, mBlueprintShortcutClass(UQPBlueprintShortcut::StaticClass())
{
}

const UQPFactorySettings* UQPFactorySettings::Get()
{
	return UQPGlobalSettings::GetFactorySettingsCDO();
}

float UQPFactorySettings::GetPuddleRequirementForViscosity(float viscosity)
{
	FViscosityToPuddlePair lower{1.f, 0.f};
	FViscosityToPuddlePair upper{1.f, 0.f};
	for (const FViscosityToPuddlePair& pair : Get()->mViscosityToPuddlePairs)
	{
		if (pair.Viscosity > viscosity)
		{
			upper = pair;
			break;
		}
		lower = pair;
	}
	const float upperPuddle = upper.Puddle > 0.f ? upper.Puddle : lower.Puddle;
	const float range = upper.Viscosity - lower.Viscosity;
	const float alpha = range != 0.f ? FMath::Clamp((viscosity - lower.Viscosity) / range, 0.f, 1.f) : 0.f;
	return FMath::Clamp(FMath::Lerp(lower.Puddle, upperPuddle, alpha), 0.f, 0.9f);
}

static UAkAudioEvent* PickRandom(const TArray<TObjectPtr<UAkAudioEvent>>& sounds)
{
	return sounds.IsEmpty() ? nullptr : sounds[FMath::RandRange(0, sounds.Num() - 1)].Get();
}

UAkAudioEvent* UQPFactorySettings::GetRandomConstructionSound()
{
	return PickRandom(Get()->mConstructionSounds);
}

UAkAudioEvent* UQPFactorySettings::GetRandomDismantleSound()
{
	return PickRandom(Get()->mDismantleSounds);
}
