#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtr.h"

class AQPBlueprintProxy;
class AQPBuildable;
class FInstanceHandle;
class UQPRecipe;

/**
 * Identifies a lightweight building on the server and all clients, by its class and its index among the records of the class.
 *
 * The ID is valid until the game is saved and loaded. It is not used again after the building is gone.
 */
struct FLightweightBuildableID
{
	bool operator==(const FLightweightBuildableID&) const = default;
	friend uint32 GetTypeHash(const FLightweightBuildableID& id)
	{
		return HashCombine(PointerHash(id.BuildableClass), GetTypeHash(id.RuntimeIndex));
	}

	UClass* BuildableClass = nullptr;
	int32 RuntimeIndex = INDEX_NONE;
};

/** Record of a lightweight building: see AQPLightweightBuildableSubsystem. Becomes empty when the building is dismantled. */
struct VARNHOLT_API FRuntimeBuildableInstanceData
{
	bool IsValid() const { return !Handles.IsEmpty(); }
	/** Copies this record to an actor that was spawned for the building. Called before BeginPlay. */
	void ConfigureBuilding(AQPBuildable& building) const;

	/** Serializes the record for saves, without Handles. */
	friend FArchive& operator<<(FArchive& archive, FRuntimeBuildableInstanceData& record);

	FTransform Transform;
	FFactoryCustomizationData CustomizationData;
	TSubclassOf<UQPRecipe> BuiltWithRecipe;
	TWeakObjectPtr<AQPBlueprintProxy> BlueprintProxy;
	/** Mesh instances that draw the building, in the order of the class's meshes */
	TArray<FInstanceHandle*> Handles;
	/** True if the building was dismantled. Clients also have empty records for buildings whose data has not arrived yet. */
	bool IsRemoved = false;
};

/** Lets an array move all records in one block when it grows, because there may be a million records. */
template <>
struct TIsTriviallyRelocatable<FRuntimeBuildableInstanceData> : std::true_type
{
};
