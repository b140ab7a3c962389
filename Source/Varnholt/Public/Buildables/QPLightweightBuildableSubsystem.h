#pragma once

#include "Buildables/QPNetConstructionID.h"
#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Framework/QPSubsystem.h"
#include "Math/IntVector.h"
#include "Saving/QPSaveInterface.h"
#include "QPLightweightBuildableSubsystem.generated.h"

class AQPBuildable;
class AQPBuildEffectActor;
class AQPLightweightBuildableRepProxy;
class UQPMaterialEffectComponent;
class UQPMaterialEffect_Build;
struct FLightweightBuildableReplicationItem;

DECLARE_MULTICAST_DELEGATE_OneParam(FOnLightweightBuildableChanged, const FLightweightBuildableID& /* id */);

/** Buildings around this actor stand as actors. */
USTRUCT()
struct FInstanceConverterInstigator
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AActor> Instigator;
	float InfluenceRadius = 0;
	/** The actor was made for it, and goes with it. */
	bool OwnsInstigator = false;
};

/**
 * Keeps simple buildings (floors, walls, beams) as records, without an actor each.
 *
 * A new building hands itself over when it begins to play, and its actor ends. Its meshes stay, as instances that lead to this
 * subsystem. Where somebody aims at them, an instance converter puts a temporary actor in the building's place, which can be looked at,
 * painted and taken down like any other, and which changes the record. Each machine has a subsystem of its own; clients get the
 * server's records through an AQPLightweightBuildableRepProxy.
 *
 * Game thread. Pointers to records hold until the next one is added.
 */
UCLASS()
class VARNHOLT_API AQPLightweightBuildableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPLightweightBuildableSubsystem();

	/** Null for a world that is missing, going down, or not the game's. */
	static AQPLightweightBuildableSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPLightweightBuildableSubsystem* Get(const UObject* worldContext);
	/** Off: all buildings stay actors. */
	static bool IsManagementAllowed();

	void BeginPlay() override;
	void Tick(float dt) override;
	/** Writes and reads the records (QPLightweightBuildableSaving.cpp). */
	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }

	// The records (QPLightweightBuildableSubsystem.cpp).

	/** Who builds it makes it appear with an effect. -1 when its class cannot be kept like this. */
	int32 AddFromBuildable(AQPBuildable* buildable, AActor* buildEffectInstigator, AQPBlueprintProxy* blueprintProxy);
	int32 AddFromBuildableInstanceData(TSubclassOf<AQPBuildable> buildableClass, FRuntimeBuildableInstanceData record,
		const FNetConstructionID& constructionID = {}, AActor* buildEffectInstigator = nullptr,
		int32 blueprintBuildEffectID = INDEX_NONE);
	/** Takes it down, with an effect. */
	void RemoveByInstanceIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** The same for one whose temporary is being taken down, and plays the effect itself. */
	void RemoveByBuildable(AQPBuildable* buildable);

	/** Null for an index that was never given. A record may be empty: ask it. */
	FRuntimeBuildableInstanceData* GetRuntimeDataForBuildableClassAndIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** Of the building that a temporary stands for; -1 for any other. */
	int32 GetRuntimeDataIndexForBuildable(const AQPBuildable* buildable) const;
	/** The building that an instance belongs to: for what was hit. */
	FRuntimeBuildableInstanceData* GetRuntimeDataForHandle(const FInstanceHandle& handle);
	/** Of the first one that there is. */
	TSubclassOf<UQPRecipe> GetBuiltWithRecipeForBuildableClass(TSubclassOf<AQPBuildable> buildableClass) const;
	/** All of a class, empty ones included. */
	TArrayView<const FRuntimeBuildableInstanceData> GetRecords(TSubclassOf<AQPBuildable> buildableClass) const;
	/** Those that there are. */
	TArray<TSubclassOf<AQPBuildable>> GetBuildableClasses() const;

	/** On every machine, once a building is there. */
	FOnLightweightBuildableChanged mOnBuildableAdded;
	/** On every machine, while its record is still there. */
	FOnLightweightBuildableChanged mOnBuildableRemoved;

	// Their colours.

	/** On this machine. */
	void SetCustomizationDataOnInstance(
		TSubclassOf<AQPBuildable> buildableClass, const FFactoryCustomizationData& customizationData, int32 index);
	/** Server: a temporary was painted, and so is the building, for everybody. */
	void CopyCustomizationDataFromTemporaryToInstance(AQPBuildable* temporary);
	/** The palette has changed. Buildings follow within the next frames. */
	void SetColorSlotDataDirty() { mColorSlotDataDirty = true; }

	// Actors in their place (QPLightweightTemporaries.cpp).

	/** Makes an actor of its own to carry it if there is none. The radius may be 0 for the usual one. Null while records are switched off. */
	AActor* AddInstanceConverterInstigator(float radius, AActor* instigator, const FTransform& transform);
	/** Its temporaries go by and by. */
	void RemoveInstanceConverterInstigator(AActor* instigator);
	void SetInstanceInstigatorLocation(AActor* instigator, const FVector& location);
	/** Null when there is no such building. */
	AQPBuildable* FindOrSpawnBuildableForRuntimeData(TSubclassOf<AQPBuildable> buildableClass, int32 index);
	/** For whoever has to find all buildings around a place in this frame already. */
	void SpawnTemporariesNear(const FVector& location, double reach);
	/** Null when the building has no actor now. */
	AQPBuildable* FindTemporaryByBuildableClassAndIndex(TSubclassOf<AQPBuildable> buildableClass, int32 index) const;

	// Effects and blueprints (QPLightweightEffects.cpp).

	/** The effect lets the building appear: it is not seen until that has ended. */
	void AddBuildEffectForRuntimeData(AQPBuildEffectActor* effect, const FLightweightBuildableID& id);
	void RemoveBuildEffectForRuntimeData(const FLightweightBuildableID& id);
	/** All buildings of a blueprint stand as actors, so that they can be taken down together. */
	void BlueprintProxyHoveredForDismantle(AQPBlueprintProxy* blueprintProxy);
	void BlueprintProxyStopHoveredForDismantle(AQPBlueprintProxy* blueprintProxy);
	/** Client: its buildings belong to the blueprint, those too that have not arrived yet. */
	void NotifyInstancesOfBlueprintProxy(AQPBlueprintProxy* blueprintProxy);

	// Server: whom to tell about every change.

	void RegisterReplicationProxy(AQPLightweightBuildableRepProxy* proxy) { mAllLightweightReplicationProxies.AddUnique(proxy); }
	void UnregisterReplicationProxy(AQPLightweightBuildableRepProxy* proxy) { mAllLightweightReplicationProxies.Remove(proxy); }

	// Client: what the server tells (QPLightweightReplication.cpp).

	/** Whether records can be shown. Until then the server keeps them. */
	bool IsReadyForReplicatedData() const;
	/** The proxy of the player at this machine is there. */
	void NotifyRepProxyCreated(AQPLightweightBuildableRepProxy* proxy);
	void NotifyGamestateReceived();
	/** The count is how many there will be. */
	void AddFromReplicatedData(TSubclassOf<AQPBuildable> buildableClass, const FLightweightBuildableReplicationItem& item,
		int32 expectedCount, AActor* buildEffectInstigator, int32 blueprintBuildEffectID);
	/** Some have arrived: blueprints may have been waiting for them. */
	void LinkBlueprintsToArrivedBuildings();
	/** Both may come before the building. */
	void RemoveReplicated(const FLightweightBuildableID& id);
	void CustomizeReplicated(const FLightweightBuildableID& id, const FFactoryCustomizationData& customizationData);
	/** Whether something that has come before its building still waits for it. */
	bool IsAwaitingBuildings() const { return !mAwaited.IsEmpty() || !mPendingBlueprintProxyAssignments.IsEmpty(); }

private:
	/** The place stands here too, so that a search reads nothing of those that are too far away. */
	struct FGridEntry
	{
		FLightweightBuildableID ID;
		FVector3f OffsetInCell;
	};
	/** What has come before its building. */
	struct FAwaitedBuildable
	{
		bool IsRemoved = false;
		FFactoryCustomizationData CustomizationData;
	};

	void MakeInstances(TSubclassOf<AQPBuildable> buildableClass, FRuntimeBuildableInstanceData& record);
	/** It is in its place, and has its instances: from now on it can be found. */
	void EnterRecord(const FLightweightBuildableID& id, FRuntimeBuildableInstanceData& record);
	/** Empties it, and tells everybody who may know it. */
	void ForgetRecord(const FLightweightBuildableID& id);
	void ShowCustomization(FRuntimeBuildableInstanceData& record) const;
	/** Also when it is gone again. */
	bool HasArrived(const FLightweightBuildableID& id);
	/** False when some are not there yet. */
	bool LinkToBlueprint(AQPBlueprintProxy& blueprintProxy);
	static FIntVector GetCell(const FVector& location);
	/** Those whose place is within that distance. The visitor may not add or remove any. */
	void ForEachNear(const FVector& location, double reach,
		TFunctionRef<void(const FLightweightBuildableID&, FRuntimeBuildableInstanceData&)> visitor);
	void RefreshColors();

	void ApplyLoadedRecords();
	/** All at once: making their instances one by one would take longer. */
	void ShowLoadedRecords(TSubclassOf<AQPBuildable> buildableClass);
	/** It is an ordinary building from now on. */
	void RevertToBuildable(TSubclassOf<AQPBuildable> buildableClass, const FRuntimeBuildableInstanceData& record);

	void UpdateTemporaries(float dt);
	void RemoveStaleTemporaryBuildables(const TSet<AQPBuildable*>& refreshed);
	void RemoveTemporary(AQPBuildable* temporary);
	/** Shows where somebody works, and what stands as an actor for it. */
	void DrawDebug() const;

	/** Nothing for one that nobody has built just now. Blueprints have an effect of their own. */
	void CreateBuildEffectForRuntimeData(const FLightweightBuildableID& id, AActor* instigator, int32 blueprintBuildEffectID);
	void CreateDismantleEffectForRuntimeData(const FLightweightBuildableID& id);
	void OnDismantleEffectFinished(UQPMaterialEffectComponent* effect);

	/** By class, in the order of their indices. */
	TMap<TSubclassOf<AQPBuildable>, TArray<FRuntimeBuildableInstanceData>> mBuildableClassToRuntimeData;
	/** Which of them stand in which cube of the world. */
	TMap<FIntVector, TArray<FGridEntry>> mInstanceGridHash;

	bool mColorSlotDataDirty = false;
	TArray<TSubclassOf<AQPBuildable>> mClassesPendingColorRefresh;
	/** Of the last of these classes. */
	int32 mColorRefreshResumeIndex = 0;

	UPROPERTY()
	TArray<FInstanceConverterInstigator> mActiveInstanceConverters;
	UPROPERTY()
	TArray<TObjectPtr<AQPBuildable>> mTemporaryBuildables;
	UPROPERTY()
	TArray<TObjectPtr<AQPBlueprintProxy>> mCurrentlyHoveredBlueprintProxies;
	float mTimeSinceLastStaleTemporaryCulling = 0;

	TMap<FLightweightBuildableID, TWeakObjectPtr<AQPBuildEffectActor>> mActiveBuildEffectToRuntimeData;
	/** Many may be taken down at once, and are heard once. */
	uint64 mLastDismantleSoundFrame = 0;
	/** Carries the meshes of buildings that are being taken down. */
	UPROPERTY()
	TObjectPtr<AActor> mBuildEffectComponentActor;

	UPROPERTY()
	TArray<TObjectPtr<AQPLightweightBuildableRepProxy>> mAllLightweightReplicationProxies;
	UPROPERTY()
	TObjectPtr<AQPLightweightBuildableRepProxy> mCachedLocalRepProxy;
	TMap<FLightweightBuildableID, FAwaitedBuildable> mAwaited;
	/** Those with buildings that have not arrived yet. */
	TArray<TWeakObjectPtr<AQPBlueprintProxy>> mPendingBlueprintProxyAssignments;
};
