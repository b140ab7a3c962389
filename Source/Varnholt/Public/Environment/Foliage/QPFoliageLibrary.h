#pragma once

#include "Containers/ArrayView.h"
#include "Inventory/QPInventoryTypes.h"
#include "Kismet/BlueprintFunctionLibrary.h"
#include "QPFoliageLibrary.generated.h"

class AQPCharacterPlayer;
class UHierarchicalInstancedStaticMeshComponent;
class UQPFoliageResourceUserData;

/** What players get for plants. The seed is the hash of a plant's place, so that client and server roll the same for it. */
UCLASS()
class VARNHOLT_API UQPFoliageLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()
public:
	/** Whether all that these plants give has room together. */
	static bool CheckInventorySpaceAndGetStacks(AQPCharacterPlayer* character,
		const UHierarchicalInstancedStaticMeshComponent* meshComponent, TArrayView<const uint32> seeds,
		TArray<FInventoryStack>& outStacks);
	static bool HasPlayerInventorySpaceFor(
		AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed);
	/** Server. False when there is no room. */
	static bool TryAddToPlayerInventory(
		AQPCharacterPlayer* character, const UHierarchicalInstancedStaticMeshComponent* meshComponent, uint32 seed);

protected:
	static TArray<FInventoryStack> GetValidInventoryStacks(const UQPFoliageResourceUserData* data, uint32 seed);
};
