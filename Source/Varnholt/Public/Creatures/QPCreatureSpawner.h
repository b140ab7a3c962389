#pragma once

#include "Common/QPSaveInterface.h"
#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "Templates/SubclassOf.h"
#include "QPCreatureSpawner.generated.h"

class AQPCreature;

/** State of one creature of a spawner. */
USTRUCT()
struct VARNHOLT_API FSpawnData
{
	GENERATED_BODY()

	/** Null while the creature is not in the world. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPCreature> Creature;
	UPROPERTY(SaveGame)
	bool WasKilled = false;
	UPROPERTY(SaveGame)
	int32 NumTimesKilled = 0;
	UPROPERTY(SaveGame)
	int32 KilledOnDayNr = -1;
};

/** Spawns creatures near players. Killed creatures come back unless there is a base nearby. */
UCLASS()
class VARNHOLT_API AQPCreatureSpawner : public AActor, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	AQPCreatureSpawner();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	bool ShouldSave_Implementation() const override { return true; }
	bool NeedTransform_Implementation() override { return true; }

	/** Returns the class of the creatures to spawn, according to the current game rules. Null if the rules allow no creature. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<AQPCreature> GetCreatureToSpawn() const;
	/** Server: spawns all creatures that are missing or dead. Does nothing if no player is near. */
	void SpawnNow();

private:
	void Update();
	/** Reports to object scanners whether the spawner still has a creature that was not killed. Scanners only find such spawners. */
	void TellScanners();
	bool IsPlayerWithin(double distance) const;
	bool IsNearBase() const;
	void Spawn(FSpawnData& creature);
	UFUNCTION()
	void OnCreatureDied(AActor* deadActor);

	UPROPERTY(EditAnywhere)
	TSubclassOf<AQPCreature> mCreatureClass;
	/** Class that is spawned if the game rules forbid spider-like creatures and mCreatureClass is one. If null, nothing is spawned. */
	UPROPERTY(EditAnywhere)
	TSubclassOf<AQPCreature> mArachnidAlternativeClass;
	UPROPERTY(EditAnywhere)
	int32 mNumberOfCreatures = 1;
	/** Largest distance from the spawner at which creatures appear, in cm. */
	UPROPERTY(EditAnywhere)
	float mSpawnRadius = 300.f;
	/** Creatures appear when a player is nearer than this distance, in cm. */
	UPROPERTY(EditAnywhere)
	float mActivationDistance = 10000.f;
	/** 0 if killed creatures never come back. */
	UPROPERTY(EditAnywhere)
	int32 mRespawnTimeInDays = 3;

	UPROPERTY(SaveGame)
	TArray<FSpawnData> mSpawnData;
	FTimerHandle mUpdateTimer;
};
