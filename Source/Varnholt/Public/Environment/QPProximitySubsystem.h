#pragma once

#include "Containers/Map.h"
#include "GameFramework/Actor.h"
#include "Math/IntVector.h"
#include "QPProximitySubsystem.generated.h"

class AQPPlayerController;
class UDecalComponent;
class UMaterialInterface;
class UParticleSystem;
class UQPMapArea;

/** What floats in the air of some areas. */
USTRUCT()
struct FMapAreaParticleCollection
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<TSubclassOf<UQPMapArea>> Areas;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> Particle;
};

/** A building of a base: read by four at a time, as it lies. */
struct FProximityEntry
{
	bool operator==(const FProximityEntry&) const = default;

	float X;
	float Y;
	float Z;
	float Weight;
};

/**
 * Tells whether a place is near a base, and follows the player at this machine, for content that happens around the player.
 *
 * Each machine has one of its own, made on first use. Game thread.
 */
UCLASS()
class VARNHOLT_API AQPProximitySubsystem : public AActor
{
	GENERATED_BODY()
public:
	AQPProximitySubsystem();

	UFUNCTION(BlueprintCallable, meta = (WorldContext = "World"))
	static AQPProximitySubsystem* GetProximitySubsystem(const UObject* World);
	void PostInitializeComponents() override;
	void EndPlay(const EEndPlayReason::Type reason) override;

	// Bases: places with many buildings. How much each of them counts is its weight.

	UFUNCTION(BlueprintCallable)
	static void StaticRegisterFactoryBuildingToProximitySystem(const AActor* Actor, float Weight);
	UFUNCTION(BlueprintCallable)
	static void StaticRemoveFactoryBuildingToProximitySystem(const AActor* Actor, float Weight);
	UFUNCTION(BlueprintCallable)
	void RegisterFactoryBuildingToProximitySystem(FVector Location, float Weight);
	/** The same values as before. */
	UFUNCTION(BlueprintCallable)
	void RemoveFactoryBuildingToProximitySystem(FVector Location, float Weight);
	/** Whether the buildings nearer than `Range` weigh enough. */
	UFUNCTION(BlueprintPure)
	bool IsNearBase(const FVector& Location, float Range, int32 MinimumRequiredBuildables, bool bIgnoreWeight) const;

	// The player at this machine, who is the owner.

	void SetupPlayerBinds(AQPPlayerController* playerController);
	UFUNCTION(BlueprintNativeEvent)
	void OnPawnChanged(APawn* newPawn);
	virtual void OnPawnChanged_Implementation(APawn* newPawn);
	UFUNCTION(BlueprintNativeEvent)
	void OnEnteredMapArea(AQPPlayerController* playerController, TSubclassOf<UQPMapArea> newArea);
	virtual void OnEnteredMapArea_Implementation(AQPPlayerController* playerController, TSubclassOf<UQPMapArea> newArea) {}

	/** The first that names the area; null when none does. */
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetParticleSystemFromMapArea(TSubclassOf<UQPMapArea> inArea) const;

	/** A mark on the ground. When there are too many, the oldest one goes there. */
	void SpawnPooledDecal(
		UMaterialInterface* material, const FVector& size, const FVector& location, const FRotator& rotation, float lifeSpan);

private:
	static AQPProximitySubsystem* Find(const UWorld* world);
	FIntVector LocationToGrid(const FVector& location) const;

	/** By the middle of the cell. */
	TMap<FIntVector, TArray<FProximityEntry>> mProximityCells;
	/** Edge of a cell. */
	UPROPERTY(EditDefaultsOnly)
	float mRegionSize = 25000.f;

	UPROPERTY(EditDefaultsOnly)
	TArray<FMapAreaParticleCollection> mMapAreaParticleCollection;

	/** Oldest first. */
	UPROPERTY()
	TArray<TObjectPtr<UDecalComponent>> mPooledDecals;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumDecals = 20;
};
