#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Engine/TimerHandle.h"
#include "Environment/Foliage/QPFoliageRecords.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Templates/SubclassOf.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "QPFoliageRemovalSubsystem.generated.h"

class AInstancedFoliageActor;
class APlayerController;
class FFoliageComponentOctree;
class ULevel;
class UHierarchicalInstancedStaticMeshComponent;
class UQPFoliageIdentifier;
class UStaticMesh;

/**
 * Finds and removes plants. Records removed plants, so that they stay removed when a level or a save is loaded.
 *
 * Plants are mesh instances of foliage actors, which belong to cells of the world. The server removes plants permanently, and reports this
 * to each client through an AQPFoliageStateRepProxy. A client only hides plants. They reappear unless the server also removes them within a
 * few seconds. Game thread only.
 */
UCLASS()
class VARNHOLT_API AQPFoliageRemovalSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPFoliageRemovalSubsystem();
	~AQPFoliageRemovalSubsystem() override;

	/** Returns null if the world is null, is being destroyed, or is not a game world. */
	static AQPFoliageRemovalSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPFoliageRemovalSubsystem* GetFoliageRemovalSubsystem(const UObject* worldContext);

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	// Saving (QPFoliageSaving.cpp)

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** For old saves. Records removed plants by their locations and the name of their foliage type. */
	void RecordUnregisteredRemovalLocations(const TSet<FVector>& locations, const FName& foliageTypeName);

	// Identifying plants

	static uint32 HashFoliageInstanceLocation(const FVector& location);
	static FIntVector GetFoliageCellForLocation(const FVector& location, uint32 gridSize);
	FIntVector GetFoliageCellForIFA(const AInstancedFoliageActor* foliageActor) const;
	uint32 GetFoliageGridSize() const { return mFoliageGridSize; }
	/** Returns null if the component does not belong to the foliage of a loaded level. */
	UFoliageType* GetFoliageType(const UHierarchicalInstancedStaticMeshComponent* component) const;
	/** Returns the component that contains the plant. Null if the cell is not loaded or does not contain this foliage type. */
	UHierarchicalInstancedStaticMeshComponent* GetHISM(const FFoliageInstanceStableId& id) const;
	UHierarchicalInstancedStaticMeshComponent* GetHISM(const FIntVector& cell, const UFoliageType* type) const;
	FFoliageInstanceStableId GetStableInstanceId(
		const UHierarchicalInstancedStaticMeshComponent* component, const FTransform& worldTransform) const;
	FFoliageInstanceStableId GetStableInstanceId(
		const UHierarchicalInstancedStaticMeshComponent* component, int32 instanceIndex) const;
	static int32 FindInstanceByTransform(const FTransform& transform, const UHierarchicalInstancedStaticMeshComponent* component);
	/** Returns the indices of the instances whose locations have these hashes, in ascending order. */
	static TArray<int32> FindInstanceIdsForHashes(
		const UHierarchicalInstancedStaticMeshComponent* component, const TSet<uint32>& hashes);
	/** Returns true if players can remove plants of this type. */
	static bool IsRemovable(const UFoliageType* type);
	static bool HasIdentifier(
		const UHierarchicalInstancedStaticMeshComponent* component, TSubclassOf<UQPFoliageIdentifier> identifier);

	// Removing plants. Clients only hide them until the server confirms the removal. The instigator is for gameplay events and may be null

	bool RemoveFoliageInstance(
		UHierarchicalInstancedStaticMeshComponent* component, int32 instanceId, FTransform* outTransform = nullptr);
	bool RemoveFoliageInstances(APlayerController* instigator, UHierarchicalInstancedStaticMeshComponent* component,
		const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms = nullptr);
	/** Removes a plant permanently. If its cell is not loaded, the plant is removed as soon as the cell is loaded. */
	bool RemoveFoliageInstance(APlayerController* instigator, const FFoliageInstanceStableId& id);
	/** Removes plants permanently. On a client, called for plants that the server has removed. */
	void RemoveFoliageInstanceHashes(
		APlayerController* instigator, const FIntVector& cell, const UFoliageType* type, const TSet<uint32>& hashes);
	/** Removes plants in the sphere that have one of the identifiers. Returns the removed meshes and their locations. */
	TArray<FPickedUpInstance> RemoveFoliageWithinRadius(APlayerController* instigator, const FVector& location, float radius,
		const TArray<TSubclassOf<UQPFoliageIdentifier>>& identifiers);

	// Searching (QPFoliageQueries.cpp). Only one thread at a time may call these functions

	/**
	 * Appends the plants within the radius. Entries with the same index belong together. Returns false if the arrays are empty afterwards.
	 */
	UFUNCTION(BlueprintCallable)
	bool GetFoliageWithinRadius(const FVector& location, float radius, TArray<int32>& out_instanceArray,
		TArray<FVector>& out_locationArray, TArray<UHierarchicalInstancedStaticMeshComponent*>& out_componentArray,
		bool includeLocations);
	bool GetFoliageWithinRadius(
		const FVector& location, float radius, TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>>& out_instances);
	UFUNCTION(BlueprintCallable)
	int32 GetFoliageCountWithinRadius(const FVector& location, float radius) const;
	bool GetClosestFoliage(const FVector& location, float radius, TSubclassOf<UQPFoliageIdentifier> identifier,
		UHierarchicalInstancedStaticMeshComponent*& out_component, int32& out_instanceId, FVector& out_instanceLocation,
		EProximityEffectTypes& out_type) const;
	/** Finds a random plant with the identifier and one of the effect types. Returns false if there is none. */
	UFUNCTION(BlueprintCallable)
	bool GetFoliageAroundLocationOfGivenTypes(const FVector& location, float maxDistance,
		TSubclassOf<UQPFoliageIdentifier> foliageIdentifier, const TArray<EProximityEffectTypes>& desiredTypes,
		UHierarchicalInstancedStaticMeshComponent*& out_component, int32& out_instanceId, FVector& out_instanceLocation,
		EProximityEffectTypes& out_Type) const;
	/** Finds the first plant whose bounding box the line crosses. The plant needs no collision. */
	bool GetLookAtFoliage(const FVector& start, const FVector& end, TSubclassOf<UQPFoliageIdentifier> identifier,
		UHierarchicalInstancedStaticMeshComponent*& out_component, int32& out_instanceId, FVector& out_instanceLocation) const;

	// Records of removed plants

	const TMap<FIntVector, FFoliageRemovalSaveDataPerCell>& GetSaveData() const { return mSaveData; }
	const FFoliageRemovalSaveDataForFoliageType* GetSaveDataForCellForFoliageType(
		const FIntVector& cell, const UFoliageType* type) const;
	/**
	 * Called when plants have been removed. `bucketId` is an index in FFoliageRemovalSaveDataForFoliageType::RemovalBuckets. The bucket
	 * contains the locations of these plants.
	 */
	DECLARE_MULTICAST_DELEGATE_ThreeParams(
		FOnFoliageBucketRemoved, const FIntVector& /* cell */, const UFoliageType* /* type */, int32 /* bucketId */);
	FOnFoliageBucketRemoved mOnFoliageBucketRemoved;
	int32 Stat_NumRemovedInstances() const;

protected:
	void TryResolveOldSavedRemovals(const TSet<FIntVector>& cells);
	void TryResolveDeprecatedTypesInSaves(const TSet<FIntVector>& cells);

private:
	/** A plant that a client has hidden, until the server confirms its removal. */
	struct FHiddenInstance
	{
		FFoliageInstanceStableId Id;
		TWeakObjectPtr<UHierarchicalInstancedStaticMeshComponent> Component;
		FTransform RelativeTransform;
		FVector Location;
		double PutBackAt;
	};

	void OnLevelAddedToWorld(ULevel* inLevel, UWorld* world);
	void OnPreLevelRemovedFromWorld(ULevel* inLevel, UWorld* world);
	void LevelFound(ULevel* level);
	void CacheFoliageHISMsForLevel(ULevel* level);
	void ApplyInitialRemovals(AInstancedFoliageActor* foliageActor);
	void RemoveComponentsInLevel(ULevel* level);
	/** Returns true if further levels may be loaded later. The plants of a cell can be in several levels. */
	bool HasLevelsToCome() const;
	/** Returns all loaded foliage actors of the cell. */
	TArray<AInstancedFoliageActor*> FindFoliageActors(const FIntVector& cell) const;
	/** Returns the loaded components whose bounds overlap a cube around the location. `extent` is half the edge length of the cube. */
	TArray<UHierarchicalInstancedStaticMeshComponent*> FindComponents(const FVector& location, double extent) const;

	void TryResolveRemovalHashes(APlayerController* instigator, const TSet<FIntVector>& cells);
	/** Removes plants permanently. */
	bool Remove(APlayerController* instigator, UHierarchicalInstancedStaticMeshComponent* component,
		const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms);
	bool MayOnlyHide() const;
	bool Hide(UHierarchicalInstancedStaticMeshComponent* component, const TArray<int32>& instanceIds,
		TArray<FTransform>* outTransforms);
	void PutBackHidden();

	void RebuildSaveData(int32 oldGridSize, int32 newGridSize);
	FFoliageRemovalSaveDataForFoliageType& GetOrCreateSaveDataForCellForFoliageType(
		const FIntVector& cell, const UFoliageType* type);

	/** Contains the components of loaded levels. */
	TUniquePtr<FFoliageComponentOctree> mFoliageComponentOctree;
	TMap<FIntVector, TArray<TWeakObjectPtr<AInstancedFoliageActor>>> mCellToLoadedIFAMap;
	TMap<TWeakObjectPtr<const UHierarchicalInstancedStaticMeshComponent>, TWeakObjectPtr<UFoliageType>>
		mFoliageComponentTypeMapping;

	/** Edge length of a cell. Has to match the cells into which the plants in the level files are divided. */
	UPROPERTY(EditDefaultsOnly)
	uint32 mFoliageGridSize = 0;
	/** Cell size of mSaveData. If it differs from mFoliageGridSize after loading, the data is grouped again. */
	UPROPERTY(SaveGame, VisibleAnywhere)
	uint32 mSavedFoliageGridSize = 0;
	UPROPERTY(SaveGame)
	TMap<FIntVector, FFoliageRemovalSaveDataPerCell> mSaveData;
	UPROPERTY(SaveGame)
	TMap<FIntVector, FFoliageRemovalUnresolvedSaveDataPerCell> mUnresolvedSaveData;
	UPROPERTY(SaveGame)
	TMap<FIntVector, FFoliagePendingRemovalsPerCell> mPendingRemovalHashes;

	TArray<FHiddenInstance> mHiddenInstances;
	FTimerHandle mHiddenTimer;
};
