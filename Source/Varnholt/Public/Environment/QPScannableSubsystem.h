#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Environment/QPScannableDetails.h"
#include "Misc/Guid.h"
#include "Templates/SubclassOf.h"
#include "QPScannableSubsystem.generated.h"

class AQPBuildableRadarTower;
class AQPCreatureSpawner;
class AQPDropPod;
class UQPItemDescriptor;

/** Data of an actor in a map of the world. The actor need not be loaded. */
USTRUCT()
struct VARNHOLT_API FWorldScannableData
{
	GENERATED_BODY()

	UPROPERTY()
	TSoftObjectPtr<AActor> Actor;
	UPROPERTY()
	FGuid ActorGuid;
	UPROPERTY()
	TSubclassOf<AActor> ActorClass;
	UPROPERTY()
	FVector ActorLocation = FVector::ZeroVector;
};

/**
 * Lists all objects in the world that scanners and radar towers can find. Server only.
 *
 * Objects of the maps are listed once, when the world begins. Later changes are recorded and saved. Creatures are listed only while their
 * spawner is loaded and at least one of them is alive.
 */
UCLASS()
class VARNHOLT_API AQPScannableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	static AQPScannableSubsystem* Get(const UObject* worldContext);
	bool ShouldSave_Implementation() const override { return true; }

	/** Identifies a placed actor in saves if it has no id of its own. Calculated from its level and name. */
	static FGuid GetGuidOfPlacedActor(const FSoftObjectPath& actor);

	/** Finds the closest object of this kind that still exists. Returns false if there is none. */
	bool FindClosestObject(TSubclassOf<UQPItemDescriptor> kind, const FVector& from, FScannableActorDetails& out_object) const;

	// Item pickups that are placed in the maps. Includes those already picked up, for which DoesPickupExist returns false.

	const TArray<FWorldScannableData>& GetAvailableItemPickups() const { return mAvailableItemPickups; }
	bool DoesPickupExist(const FGuid& pickup) const { return !mDestroyedPickups.Contains(pickup); }

	// Drop pods. GetAvailableDropPods also returns those that were looted already

	const TArray<FWorldScannableData>& GetAvailableDropPods() const { return mAvailableDropPods; }
	bool HasDropPodBeenLooted(const FGuid& dropPod) const { return mLootedDropPods.Contains(dropPod); }
	void OnDropPodLooted(AQPDropPod* dropPod);

	// Creatures, reported by their spawners

	const TArray<TObjectPtr<AQPCreatureSpawner>>& GetScannableCreatureSpawners() const { return mScannableCreatureSpawners; }
	void SetIsCreatureSpawnerScannable(AQPCreatureSpawner* spawner, bool isScannable);

	// Radar towers. They are notified when scannable objects appear or disappear.

	void RegisterRadarTower(AQPBuildableRadarTower* tower) { mRadarTowers.Add(tower); }
	void UnRegisterRadarTower(AQPBuildableRadarTower* tower) { mRadarTowers.Remove(tower); }

private:
	void OnLevelPlacedActorDestroyed(AActor* actor);
	void ReadMaps();

	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPBuildableRadarTower>> mRadarTowers;
	UPROPERTY(Transient)
	TArray<FWorldScannableData> mAvailableItemPickups;
	UPROPERTY(Transient)
	TArray<FWorldScannableData> mAvailableDropPods;
	UPROPERTY(SaveGame)
	TSet<FGuid> mDestroyedPickups;
	UPROPERTY(SaveGame)
	TSet<FGuid> mLootedDropPods;
	UPROPERTY(Transient)
	TArray<TObjectPtr<AQPCreatureSpawner>> mScannableCreatureSpawners;
};
