#pragma once

#include "Buildables/QPNetConstructionID.h"
#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Math/IntVector.h"
#include "QPLightweightBuildableSubsystem.generated.h"

class AQPBuildable;
class AQPBuildEffectActor;
class AQPLightweightBuildableRepProxy;
class UQPMaterialEffectComponent;
class UQPMaterialEffect_Build;
struct FLightweightBuildableReplicationItem;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnLightweightBuildableChanged, const FLightweightBuildableID& /* id */);

/** Area in which lightweight buildings are temporarily replaced by normal buildings with an actor. The actor `Instigator` is its center. */
USTRUCT()
struct FInstanceConverterInstigator
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AActor> Instigator;
	float InfluenceRadius = 0;
	/** True if the subsystem spawned the instigator and has to destroy it. */
	bool OwnsInstigator = false;
};

/**
 * Keeps simple buildings (floors, walls, beams) as records without actors.
 *
 * A new building hands itself over on BeginPlay, and its actor is destroyed. Its meshes remain as instances.
 *
 * Buildings near the point at which a player aims get temporary actors. Players can paint or dismantle them like any other building. The
 * changes are copied to the records.
 *
 * The server and each client have their own subsystem. Clients receive the records through an AQPLightweightBuildableRepProxy.
 *
 * Only for the game thread. Pointers to records are valid until the next record is added.
 */
UCLASS()
class VARNHOLT_API AQPLightweightBuildableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPLightweightBuildableSubsystem();

	/** Returns null if the world is null, is being torn down, or is not a game world. */
	static AQPLightweightBuildableSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPLightweightBuildableSubsystem* Get(const UObject* worldContext);
	/** Returns false if lightweight buildings are disabled. All buildings are actors then. */
	static bool IsManagementAllowed();

	void BeginPlay() override;
	void Tick(float dt) override;
	/** Saves and loads the records (QPLightweightBuildableSaving.cpp). */
	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }

	// Records of the buildings (QPLightweightBuildableSubsystem.cpp)

	/** Returns the new index, or -1 if the class cannot be lightweight. If buildEffectInstigator is null, plays no build effect. */
	int32 AddFromBuildable(AQPBuildable* buildable, AActor* buildEffectInstigator, AQPBlueprintProxy* blueprintProxy);
	int32 AddFromBuildableInstanceData(TSubclassOf<AQPBuildable> buildableClass, FRuntimeBuildableInstanceData record,
		const FNetConstructionID& constructionID = {}, AActor* buildEffectInstigator = nullptr,
		int32 blueprintBuildEffectID = INDEX_NONE);
	/** Dismantles a building and plays the effect. */
	void RemoveByInstanceIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** Removes the record of a temporary actor that is being dismantled. The actor itself plays the dismantle effect. */
	void RemoveByBuildable(AQPBuildable* buildable);

	/** Returns null if the index was never assigned. The record may be empty: check IsValid. */
	FRuntimeBuildableInstanceData* GetRuntimeDataForBuildableClassAndIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/**
	 * If `buildable` is the temporary actor of a lightweight building, returns the index of this building's record. Otherwise returns -1.
	 */
	int32 GetRuntimeDataIndexForBuildable(const AQPBuildable* buildable) const;
	/** Returns the record of the building to which a mesh instance belongs. Used when a trace has hit the instance. */
	FRuntimeBuildableInstanceData* GetRuntimeDataForHandle(const FInstanceHandle& handle);
	/** Returns the recipe of any record of this class. Null if no record has one. */
	TSubclassOf<UQPRecipe> GetBuiltWithRecipeForBuildableClass(TSubclassOf<AQPBuildable> buildableClass) const;
	/** Returns all records of a class. The records of dismantled buildings are empty. */
	TArrayView<const FRuntimeBuildableInstanceData> GetRecords(TSubclassOf<AQPBuildable> buildableClass) const;
	/** Returns the classes that have records. */
	TArray<TSubclassOf<AQPBuildable>> GetBuildableClasses() const;

	/** Broadcast on the server and all clients after a building was added */
	FOnLightweightBuildableChanged mOnBuildableAdded;
	/** Broadcast on the server and all clients before the record of a building is removed */
	FOnLightweightBuildableChanged mOnBuildableRemoved;

	/** Changes the colors on this computer only. */
	void SetCustomizationDataOnInstance(
		TSubclassOf<AQPBuildable> buildableClass, const FFactoryCustomizationData& customizationData, int32 index);
	/** Server: copies the new colors of a temporary actor to its record, and replicates them. */
	void CopyCustomizationDataFromTemporaryToInstance(AQPBuildable* temporary);
	/** Called when the palette has changed. The buildings are updated in the next frames. */
	void SetColorSlotDataDirty() { mColorSlotDataDirty = true; }

	// Temporary actors (QPLightweightTemporaries.cpp)

	/**
	 * Gives temporary actors to the lightweight buildings within `radius` around `instigator`. Radius 0 means the default.
	 *
	 * If `instigator` is null, spawns one at `transform`. Returns the instigator, or null if lightweight buildings are disabled.
	 */
	AActor* AddInstanceConverterInstigator(float radius, AActor* instigator, const FTransform& transform);
	/** Stops spawning temporary actors around the instigator. Existing ones are removed over the next frames. */
	void RemoveInstanceConverterInstigator(AActor* instigator);
	void SetInstanceInstigatorLocation(AActor* instigator, const FVector& location);
	/** Returns the temporary actor of the building, and spawns it if necessary. Returns null if there is no such building. */
	AQPBuildable* FindOrSpawnBuildableForRuntimeData(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** Spawns the temporary actors around a location immediately, for callers that need all buildings there in the same frame. */
	void SpawnTemporariesNear(const FVector& location, double reach);
	/**
	 * Spawns the temporary actors of buildings in a box immediately, but only of those for which `isNeeded` returns true.
	 *
	 * @param isNeeded   receives the class defaults and the transform of a building
	 */
	void SpawnTemporariesIn(const FBox& box, TFunctionRef<bool(const AQPBuildable&, const FTransform&)> isNeeded);
	/** Returns null if the building has no temporary actor. */
	AQPBuildable* FindTemporaryByBuildableClassAndIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index) const;

	// Effects and blueprints (QPLightweightEffects.cpp)

	/** Hides the building until the effect has ended. */
	void AddBuildEffectForRuntimeData(AQPBuildEffectActor* effect, const FLightweightBuildableID& id);
	void RemoveBuildEffectForRuntimeData(const FLightweightBuildableID& id);
	/** Spawns temporary actors for all buildings of the blueprint, so that they can be dismantled together. */
	void BlueprintProxyHoveredForDismantle(AQPBlueprintProxy* blueprintProxy);
	void BlueprintProxyStopHoveredForDismantle(AQPBlueprintProxy* blueprintProxy);
	/** Client: assigns the blueprint to its lightweight buildings as soon as the client has received them. */
	void NotifyInstancesOfBlueprintProxy(AQPBlueprintProxy* blueprintProxy);

	// Server: proxies through which the clients receive all changes

	void RegisterReplicationProxy(AQPLightweightBuildableRepProxy* proxy) { mAllLightweightReplicationProxies.AddUnique(proxy); }
	void UnregisterReplicationProxy(AQPLightweightBuildableRepProxy* proxy) { mAllLightweightReplicationProxies.Remove(proxy); }

	// Client: replicated changes (QPLightweightReplication.cpp)

	/** Returns true if records can be shown. Until then, the client does not request them. */
	bool IsReadyForReplicatedData() const;
	/** Called when this client has received its own proxy. The server sends all changes through this proxy. */
	void NotifyRepProxyCreated(AQPLightweightBuildableRepProxy* proxy);
	void NotifyGamestateReceived();
	/** @param expectedCount   number of records of the class that the server has */
	void AddFromReplicatedData(TSubclassOf<AQPBuildable> buildableClass, const FLightweightBuildableReplicationItem& item,
		int32 expectedCount, AActor* buildEffectInstigator, int32 blueprintBuildEffectID);
	/** Called whenever this client has received buildings. Assigns the buildings to their blueprints. */
	void LinkBlueprintsToArrivedBuildings();
	/** RemoveReplicated and CustomizeReplicated apply changes from the server. A change may arrive before the building itself. */
	void RemoveReplicated(const FLightweightBuildableID& id);
	void CustomizeReplicated(const FLightweightBuildableID& id, const FFactoryCustomizationData& customizationData);
	/** Returns true if this client has received a change or a blueprint, but not the buildings to which it applies. */
	bool IsAwaitingBuildings() const { return !mAwaited.IsEmpty() || !mPendingBlueprintProxyAssignments.IsEmpty(); }

private:
	/** A building in one cell of the grid. OffsetInCell copies its location, so that searches do not have to read the record. */
	struct FGridEntry
	{
		FLightweightBuildableID ID;
		FVector3f OffsetInCell;
	};
	/** Changes to a building whose record this client has not received yet */
	struct FAwaitedBuildable
	{
		bool IsRemoved = false;
		FFactoryCustomizationData CustomizationData;
	};

	void MakeInstances(TSubclassOf<AQPBuildable> buildableClass, FRuntimeBuildableInstanceData& record);
	/**
	 * Adds a new record to mInstanceGridHash and broadcasts mOnBuildableAdded. The record must already have its final location and its
	 * instances.
	 */
	void EnterRecord(const FLightweightBuildableID& id, FRuntimeBuildableInstanceData& record);
	/** Broadcasts mOnBuildableRemoved and empties the record. */
	void ForgetRecord(const FLightweightBuildableID& id);
	void ShowCustomization(FRuntimeBuildableInstanceData& record) const;
	/** Returns true if the client has received the building, even if the building was removed afterwards. */
	bool HasArrived(const FLightweightBuildableID& id);
	/** Assigns the blueprint's lightweight buildings to its proxy. Returns false if the client has not received all of them. */
	bool LinkToBlueprint(AQPBlueprintProxy& blueprintProxy);
	static FIntVector GetCell(const FVector& location);
	/**
	 * Calls the visitor for each building whose location is inside the box, and within `reach` of its center. The visitor must not add or
	 * remove buildings.
	 */
	void ForEachNear(const FBox& box, double reach,
		TFunctionRef<void(const FLightweightBuildableID&, FRuntimeBuildableInstanceData&)> visitor);
	void RefreshColors();

	void ApplyLoadedRecords();
	/** Creates the instances of all records of the class in one call, which is faster than one call for each record. */
	void ShowLoadedRecords(TSubclassOf<AQPBuildable> buildableClass);
	/** Replaces the record with a building that has its own actor. */
	void RevertToBuildable(TSubclassOf<AQPBuildable> buildableClass, const FRuntimeBuildableInstanceData& record);

	void UpdateTemporaries(float dt);
	void RemoveStaleTemporaryBuildables(const TSet<AQPBuildable*>& refreshed);
	void RemoveTemporary(AQPBuildable* temporary);
	/** Draws the temporary actors and the areas in which they appear, if enabled by console variables. */
	void DrawDebug() const;

	/** Creates the build effect of a new building. Buildings without an `instigator` are not new, and get no effect. */
	void CreateBuildEffectForRuntimeData(const FLightweightBuildableID& id, AActor* instigator, int32 blueprintBuildEffectID);
	void CreateDismantleEffectForRuntimeData(const FLightweightBuildableID& id);
	void OnDismantleEffectFinished(UQPMaterialEffectComponent* effect);

	/** Records of each class. The position of a record in the array is the index of its building. */
	TMap<TSubclassOf<AQPBuildable>, TArray<FRuntimeBuildableInstanceData>> mBuildableClassToRuntimeData;
	TMap<FIntVector, TArray<FGridEntry>> mInstanceGridHash;

	bool mColorSlotDataDirty = false;
	TArray<TSubclassOf<AQPBuildable>> mClassesPendingColorRefresh;
	/** Index of the next record to refresh, among the records of the last class in mClassesPendingColorRefresh */
	int32 mColorRefreshResumeIndex = 0;

	UPROPERTY()
	TArray<FInstanceConverterInstigator> mActiveInstanceConverters;
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildable>> mTemporaryBuildables;
	UPROPERTY()
	TArray<TObjectPtr<AQPBlueprintProxy>> mCurrentlyHoveredBlueprintProxies;
	float mTimeSinceLastStaleTemporaryCulling = 0;

	TMap<FLightweightBuildableID, TWeakObjectPtr<AQPBuildEffectActor>> mActiveBuildEffectToRuntimeData;
	/** Frame in which a dismantle sound was last played. Limits the sounds to one per frame. */
	uint64 mLastDismantleSoundFrame = 0;
	/** Owns the meshes of buildings whose dismantle effect is playing. */
	UPROPERTY()
	TObjectPtr<AActor> mBuildEffectComponentActor;

	UPROPERTY()
	TArray<TObjectPtr<AQPLightweightBuildableRepProxy>> mAllLightweightReplicationProxies;
	UPROPERTY()
	TObjectPtr<AQPLightweightBuildableRepProxy> mCachedLocalRepProxy;
	TMap<FLightweightBuildableID, FAwaitedBuildable> mAwaited;
	/** Blueprints for which this client has not received all buildings yet */
	TArray<TWeakObjectPtr<AQPBlueprintProxy>> mPendingBlueprintProxyAssignments;
};
