#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"

class AActor;
class AQPEquipment;
class UMaterialInterface;
class UQPPlayerEquipmentSkinCustomizationDesc;

/** Applies the colors and skins of a player to the player's equipment. */
namespace QPPlayerLook
{
	/**
	 * Writes the colors to the custom data of all meshes: the primary color to the indices 0 to 2, and the secondary color to the indices 3
	 * to 5.
	 */
	VARNHOLT_API void SetColors(AActor& actor, const FLinearColor& primary, const FLinearColor& secondary);

	/**
	 * Searches for the first skin that fits the equipment. Returns its materials, and the names of the meshes that use them. Empty if there
	 * is no such skin.
	 */
	VARNHOLT_API TArray<UMaterialInterface*> FindSkin(const TArray<TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>>& skins,
		TSubclassOf<AQPEquipment> equipment, bool isFirstPerson, TArray<FName>& out_meshNames);
}
