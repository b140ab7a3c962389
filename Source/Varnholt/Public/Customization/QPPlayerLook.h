#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"

class AActor;
class AQPEquipment;
class UMaterialInterface;
class UQPPlayerEquipmentSkinCustomizationDesc;

/** How the things of a player get that player's colours and skin. */
namespace QPPlayerLook
{
	/** Every primitive has the first colour in its custom data 0 to 2, and the second in 3 to 5. */
	VARNHOLT_API void SetColors(AActor& actor, const FLinearColor& primary, const FLinearColor& secondary);

	/** Materials of the player's first skin for that equipment, and the meshes that wear them. None without such a skin. */
	VARNHOLT_API TArray<UMaterialInterface*> FindSkin(const TArray<TSubclassOf<UQPPlayerEquipmentSkinCustomizationDesc>>& skins,
		TSubclassOf<AQPEquipment> equipment, bool isFirstPerson, TArray<FName>& out_meshNames);
}
