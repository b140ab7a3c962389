#pragma once

#include "Engine/TimerHandle.h"
#include "GameFramework/Actor.h"
#include "Saving/QPSaveInterface.h"
#include "Templates/SubclassOf.h"
#include "QPCreatureSpawner.generated.h"

class AQPCreature;

/** One creature of a spawner, and how it fared. */
USTRUCT()
struct VARNHOLT_API FSpawnData
{
	GENERATED_BODY()

	/** While it is in the world. */
	UPROPERTY(SaveGame)
	TObjectPtr<AQPCreature> Creature;
	UPROPERTY(SaveGame)
	bool WasKilled = false;
	UPROPERTY(SaveGame)
	int32 NumTimesKilled = 0;
	UPROPERTY(SaveGame)
	int32 KilledOnDayNr = -1;
};

/**
 * The place where creatures of a kind live: they are there while players are near. One that was killed comes back after some days, unless
 * people have built there.
 */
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

	/** Null while the rules want none. */
	UFUNCTION(BlueprintPure)
	TSubclassOf<AQPCreature> GetCreatureToSpawn() const;
	/** Server: all of them, if a player is near. */
	void SpawnNow();

private:
	void Update();
	/** There is something to find as long as one of them lives. */
	void TellScanners();
	bool IsPlayerWithin(double distance) const;
	bool IsNearBase() const;
	void Spawn(FSpawnData& creature);
	UFUNCTION()
	void OnCreatureDied(AActor* deadActor);

	UPROPERTY(EditAnywhere)
	TSubclassOf<AQPCreature> mCreatureClass;
	/** In its place where players do not want to see such creatures; null for none. */
	UPROPERTY(EditAnywhere)
	TSubclassOf<AQPCreature> mArachnidAlternativeClass;
	UPROPERTY(EditAnywhere)
	int32 mNumberOfCreatures = 1;
	/** How far from it they stand at first. */
	UPROPERTY(EditAnywhere)
	float mSpawnRadius = 300.f;
	/** How near players come before they are there. */
	UPROPERTY(EditAnywhere)
	float mActivationDistance = 10000.f;
	/** 0 = they never come back. */
	UPROPERTY(EditAnywhere)
	int32 mRespawnTimeInDays = 3;

	UPROPERTY(SaveGame)
	TArray<FSpawnData> mSpawnData;
	FTimerHandle mUpdateTimer;
};
