#pragma once

#include "Containers/ArrayView.h"
#include "Inventory/QPInventoryTypes.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPFoliageLibrary.generated.h"

class AQPCharacterPlayer;
class UHierarchicalInstancedStaticMeshComponent;
class UQPFoliageResourceUserData;

/**
 * Determines the items that players get for foliage. The seed is the hash of the plant's location, so that client and server get the same
 * random items.
 */
UCLASS()
class VARNHOLT_API UQPFoliageLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/**
	 * Stores the items for the plants in outStacks. Each seed stands for one plant, and determines its random items. Returns true if all
	 * items fit in the inventory.
	 */
	static bool CheckInventorySpaceAndGetStacks(AQPCharacterPlayer* character,
		const UHierarchicalInstancedStaticMeshComponent* meshComponent, TArrayView<const uint32> seeds,
		TArray<FInventoryStack>& outStacks);
	static bool HasPlayerInventorySpaceFor(
		AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed);
	/** Adds the items of a plant to the player's inventory. Returns false if they do not fit. Server only. */
	static bool TryAddToPlayerInventory(
		AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed);

protected:
	static TArray<FInventoryStack> GetValidInventoryStacks(const UQPFoliageResourceUserData* data, uint32 seed);
};
