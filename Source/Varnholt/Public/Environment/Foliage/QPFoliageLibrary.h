#pragma once

#include "Containers/ArrayView.h"
#include "Inventory/QPInventoryTypes.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPFoliageLibrary.generated.h"

class AQPCharacterPlayer;
class UHierarchicalInstancedStaticMeshComponent;
class UQPFoliageResourceUserData;

/**
 * Items that players get for foliage. The seed is the hash of the plant's location, so that client and server get the same random items.
 */
UCLASS()
class VARNHOLT_API UQPFoliageLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Returns true if the items of all these plants together fit in the inventory. */
	static bool CheckInventorySpaceAndGetStacks(AQPCharacterPlayer* character,
		const UHierarchicalInstancedStaticMeshComponent* meshComponent, TArrayView<const uint32> seeds,
		TArray<FInventoryStack>& outStacks);
	static bool HasPlayerInventorySpaceFor(
		AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed);
	/** Server only. Returns false if there is no room. */
	static bool TryAddToPlayerInventory(
		AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed);

protected:
	static TArray<FInventoryStack> GetValidInventoryStacks(const UQPFoliageResourceUserData* data, uint32 seed);
};
