#pragma once

#include "Customization/QPFactoryCustomizationData.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtr.h"

class AQPBlueprintProxy;
class AQPBuildable;
class FInstanceHandle;
class UQPRecipe;

/**
 * Names a building without an actor, on every machine: the class, and the building's place among the records of the class.
 *
 * It stays the same until the game is saved and loaded; nobody else gets it when the building is gone.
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

/** A building without an actor: see AQPLightweightBuildableSubsystem. An empty one stands where a building has been taken down. */
struct VARNHOLT_API FRuntimeBuildableInstanceData
{
	bool IsValid() const { return !Handles.IsEmpty(); }
	/**
	 * Tells a building that stands for the record what it was, before it begins to play. Whatever else a preview tells the buildings
	 * of a class is lost as soon as they are records, unless there is a member for it here.
	 */
	void ConfigureBuilding(AQPBuildable& building) const;

	/** As saves hold it. Its meshes are made again. */
	friend FArchive& operator<<(FArchive& archive, FRuntimeBuildableInstanceData& record);

	FTransform Transform;
	FFactoryCustomizationData CustomizationData;
	TSubclassOf<UQPRecipe> BuiltWithRecipe;
	/** The blueprint that it was placed with. */
	TWeakObjectPtr<AQPBlueprintProxy> BlueprintProxy;
	/** What is drawn for it, in the order of its class's meshes. */
	TArray<FInstanceHandle*> Handles;
	/** It was taken down. Other empty ones on a client have not arrived yet. */
	bool IsRemoved = false;
};

/** A million of them move without being touched one by one. */
template <>
struct TIsTriviallyRelocatable<FRuntimeBuildableInstanceData> : std::true_type
{
};
