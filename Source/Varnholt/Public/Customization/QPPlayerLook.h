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
	/** Writes the colors to the custom data of all meshes: primary at indices 0 to 2, secondary at 3 to 5. */
	VARNHOLT_API void SetColors(AActor& actor, const FLinearColor& primary, const FLinearColor& secondary);

	/** Returns the materials of the first skin that fits, or none. out_meshNames receives the components that use them. */
	VARNHOLT_API TArray<UMaterialInterface*> FindSkin(const TArray<TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>>& skins,
		TSubclassOf<AQPEquipment> equipment, bool isFirstPerson, TArray<FName>& out_meshNames);
}
