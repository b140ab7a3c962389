#pragma once

#include "Environment/QPScannableDetails.h"
#include "Framework/QPSubsystem.h"
#include "Misc/Guid.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPScannableSubsystem.generated.h"

class AQPBuildableRadarTower;
class AQPCreatureSpawner;
class AQPDropPod;
class UQPItemDescriptor;

/** An actor that the world's maps place, whether it is loaded or not. */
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
 * Knows what there is to find for scanners and radar towers, in all of the world. Server.
 *
 * What the maps place is read once, as the world begins; what became of it since is remembered, and saved. Creatures count only where
 * their spawner is loaded and one of them lives.
 */
UCLASS()
class VARNHOLT_API AQPScannableSubsystem : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	static AQPScannableSubsystem* Get(const UObject* worldContext);
	bool ShouldSave_Implementation() const override { return true; }

	/** By which saves know a placed actor that has none of its own: it follows from level and name. */
	static FGuid GetGuidOfPlacedActor(const FSoftObjectPath& actor);

	/** The nearest thing of that kind that is still there. False when there is none. */
	bool FindClosestObject(TSubclassOf<UQPItemDescriptor> kind, const FVector& from, FScannableActorDetails& out_object) const;

	// Items that lie in the world, also those that are gone.

	const TArray<FWorldScannableData>& GetAvailableItemPickups() const { return mAvailableItemPickups; }
	bool DoesPickupExist(const FGuid& pickup) const { return !mDestroyedPickups.Contains(pickup); }

	// Drop pods, also those that are empty.

	const TArray<FWorldScannableData>& GetAvailableDropPods() const { return mAvailableDropPods; }
	bool HasDropPodBeenLooted(const FGuid& dropPod) const { return mLootedDropPods.Contains(dropPod); }
	void OnDropPodLooted(AQPDropPod* dropPod);

	// Creatures: their spawners tell.

	const TArray<TObjectPtr<AQPCreatureSpawner>>& GetScannableCreatureSpawners() const { return mScannableCreatureSpawners; }
	void SetIsCreatureSpawnerScannable(AQPCreatureSpawner* spawner, bool isScannable);

	// They hear of every change.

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
