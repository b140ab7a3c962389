#pragma once

#include "Environment/Foliage/QPFoliageRecords.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Framework/QPSubsystem.h"
#include "Saving/QPSaveInterface.h"
#include "Engine/TimerHandle.h"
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
 * Finds plants, takes them away, and remembers which are gone: however often their level comes and goes, and in saves.
 *
 * Plants are instances of meshes below foliage actors, one of which stands in each cell of the world. Every machine has a subsystem of
 * its own. What the server removes is gone; its clients hear of it through an AQPFoliageStateRepProxy each. What a client removes by
 * itself is hidden, and comes back unless the server soon removes it, too. Game thread.
 */
UCLASS()
class VARNHOLT_API AQPFoliageRemovalSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPFoliageRemovalSubsystem();
	~AQPFoliageRemovalSubsystem() override;

	/** Null for a world that is missing, going down, or not the game's. */
	static AQPFoliageRemovalSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPFoliageRemovalSubsystem* GetFoliageRemovalSubsystem(const UObject* worldContext);

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	// Saving (QPFoliageSaving.cpp).

	void Serialize(FArchive& archive) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;
	/** From old saves: these plants are gone, of whatever type has that name where they stood. */
	void RecordUnregisteredRemovalLocations(const TSet<FVector>& locations, const FName& foliageTypeName);

	// Who is who.

	static uint32 HashFoliageInstanceLocation(const FVector& location);
	static FIntVector GetFoliageCellForLocation(const FVector& location, uint32 gridSize);
	FIntVector GetFoliageCellForIFA(const AInstancedFoliageActor* foliageActor) const;
	uint32 GetFoliageGridSize() const { return mFoliageGridSize; }
	/** Null for what is no plant of a level that is here. */
	UFoliageType* GetFoliageType(const UHierarchicalInstancedStaticMeshComponent* component) const;
	/** Null while its cell is away, or when that has no such plants. */
	UHierarchicalInstancedStaticMeshComponent* GetHISM(const FFoliageInstanceStableId& id) const;
	UHierarchicalInstancedStaticMeshComponent* GetHISM(const FIntVector& cell, const UFoliageType* type) const;
	FFoliageInstanceStableId GetStableInstanceId(
		const UHierarchicalInstancedStaticMeshComponent* component, const FTransform& worldTransform) const;
	FFoliageInstanceStableId GetStableInstanceId(
		const UHierarchicalInstancedStaticMeshComponent* component, int32 instanceIndex) const;
	static int32 FindInstanceByTransform(const FTransform& transform, const UHierarchicalInstancedStaticMeshComponent* component);
	/** Ascending. */
	static TArray<int32> FindInstanceIdsForHashes(
		const UHierarchicalInstancedStaticMeshComponent* component, const TSet<uint32>& hashes);
	/** Players can get something for it. */
	static bool IsRemovable(const UFoliageType* type);
	static bool HasIdentifier(
		const UHierarchicalInstancedStaticMeshComponent* component, TSubclassOf<UQPFoliageIdentifier> identifier);

	// Taking plants away. On clients only until the server agrees. The player may be null, and is who the statistics praise.

	bool RemoveFoliageInstance(
		UHierarchicalInstancedStaticMeshComponent* component, int32 instanceId, FTransform* outTransform = nullptr);
	bool RemoveFoliageInstances(APlayerController* instigator, UHierarchicalInstancedStaticMeshComponent* component,
		const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms = nullptr);
	/** Also in a cell that is away: then it goes when that comes. */
	bool RemoveFoliageInstance(APlayerController* instigator, const FFoliageInstanceStableId& id);
	/** What the server has said, or somebody who knows that these are gone. */
	void RemoveFoliageInstanceHashes(
		APlayerController* instigator, const FIntVector& cell, const UFoliageType* type, const TSet<uint32>& hashes);
	/** Whatever grows in the sphere and counts as one of these kinds. For explosions and the like. Returns what went, and where. */
	TArray<FPickedUpInstance> RemoveFoliageWithinRadius(APlayerController* instigator, const FVector& location, float radius,
		const TArray<TSubclassOf<UQPFoliageIdentifier>>& identifiers);

	// Searching (QPFoliageQueries.cpp). Not by two at once.

	/** Adds to the lists, which belong together; places only when asked for. False if they are empty then. */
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
	/** Any one, by chance. */
	UFUNCTION(BlueprintCallable)
	bool GetFoliageAroundLocationOfGivenTypes(const FVector& location, float maxDistance,
		TSubclassOf<UQPFoliageIdentifier> foliageIdentifier, const TArray<EProximityEffectTypes>& desiredTypes,
		UHierarchicalInstancedStaticMeshComponent*& out_component, int32& out_instanceId, FVector& out_instanceLocation,
		EProximityEffectTypes& out_Type) const;
	/** The first one on the way or beside it, also if nothing can hit it. */
	bool GetLookAtFoliage(const FVector& start, const FVector& end, TSubclassOf<UQPFoliageIdentifier> identifier,
		UHierarchicalInstancedStaticMeshComponent*& out_component, int32& out_instanceId, FVector& out_instanceLocation) const;

	// What is gone.

	const TMap<FIntVector, FFoliageRemovalSaveDataPerCell>& GetSaveData() const { return mSaveData; }
	const FFoliageRemovalSaveDataForFoliageType* GetSaveDataForCellForFoliageType(
		const FIntVector& cell, const UFoliageType* type) const;
	/** A batch of plants has gone. */
	DECLARE_MULTICAST_DELEGATE_ThreeParams(
		FOnFoliageBucketRemoved, const FIntVector& /* cell */, const UFoliageType* /* type */, int32 /* bucketId */);
	FOnFoliageBucketRemoved mOnFoliageBucketRemoved;
	int32 Stat_NumRemovedInstances() const;

protected:
	void TryResolveOldSavedRemovals(const TSet<FIntVector>& cells);
	void TryResolveDeprecatedTypesInSaves(const TSet<FIntVector>& cells);

private:
	/** Gone on this machine until the server agrees. */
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
	/** Another one may still bring plants of a cell. */
	bool HasLevelsToCome() const;
	/** All that stand in the cell. */
	TArray<AInstancedFoliageActor*> FindFoliageActors(const FIntVector& cell) const;
	/** In the order of the tree. */
	TArray<UHierarchicalInstancedStaticMeshComponent*> FindComponents(const FVector& location, double extent) const;

	void TryResolveRemovalHashes(APlayerController* instigator, const TSet<FIntVector>& cells);
	/** For good. */
	bool Remove(APlayerController* instigator, UHierarchicalInstancedStaticMeshComponent* component,
		const TArray<int32>& instanceIds, TArray<FTransform>* outTransforms);
	bool MayOnlyHide() const;
	bool Hide(UHierarchicalInstancedStaticMeshComponent* component, const TArray<int32>& instanceIds,
		TArray<FTransform>* outTransforms);
	void PutBackHidden();

	void RebuildSaveData(int32 oldGridSize, int32 newGridSize);
	FFoliageRemovalSaveDataForFoliageType& GetOrCreateSaveDataForCellForFoliageType(
		const FIntVector& cell, const UFoliageType* type);

	/** Of the components that are here. */
	TUniquePtr<FFoliageComponentOctree> mFoliageComponentOctree;
	TMap<FIntVector, TArray<TWeakObjectPtr<AInstancedFoliageActor>>> mCellToLoadedIFAMap;
	TMap<TWeakObjectPtr<const UHierarchicalInstancedStaticMeshComponent>, TWeakObjectPtr<UFoliageType>>
		mFoliageComponentTypeMapping;

	/** The length of a cell, the same as that by which maps give out foliage actors. */
	UPROPERTY(EditDefaultsOnly)
	uint32 mFoliageGridSize = 0;
	/** The one that the saved data was filed by. */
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
