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

/** Particles in the air of some map areas. */
USTRUCT()
struct FMapAreaParticleCollection
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TArray<TSubclassOf<UQPMapArea>> Areas;
	UPROPERTY(EditAnywhere)
	TObjectPtr<UParticleSystem> Particle;
};

/** Location and weight of a factory building. Buildings with a higher weight count more when bases are detected. */
struct FProximityEntry
{
	bool operator==(const FProximityEntry&) const = default;

	float X;
	float Y;
	float Z;
	float Weight;
};

/**
 * Determines whether a location is near a base, a place with many buildings. Also handles events of the local player, such as entering a
 * map area.
 *
 * Each computer has its own instance. Game thread only.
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

	// Detection of bases: places with many buildings. Buildings with a higher weight count more

	UFUNCTION(BlueprintCallable)
	static void StaticRegisterFactoryBuildingToProximitySystem(const AActor* Actor, float Weight);
	UFUNCTION(BlueprintCallable)
	static void StaticRemoveFactoryBuildingToProximitySystem(const AActor* Actor, float Weight);
	UFUNCTION(BlueprintCallable)
	void RegisterFactoryBuildingToProximitySystem(FVector Location, float Weight);
	/** Location and weight have to be the same as when the building was registered. */
	UFUNCTION(BlueprintCallable)
	void RemoveFactoryBuildingToProximitySystem(FVector Location, float Weight);
	/**
	 * Returns true if the weights of the buildings within `Range` reach MinimumRequiredBuildables. With bIgnoreWeight, each building counts
	 * as 1.
	 */
	UFUNCTION(BlueprintPure)
	bool IsNearBase(const FVector& Location, float Range, int32 MinimumRequiredBuildables, bool bIgnoreWeight) const;

	// Events of the local player

	void SetupPlayerBinds(AQPPlayerController* playerController);
	UFUNCTION(BlueprintNativeEvent)
	void OnPawnChanged(APawn* newPawn);
	virtual void OnPawnChanged_Implementation(APawn* newPawn);
	UFUNCTION(BlueprintNativeEvent)
	void OnEnteredMapArea(AQPPlayerController* playerController, TSubclassOf<UQPMapArea> newArea);
	virtual void OnEnteredMapArea_Implementation(AQPPlayerController* playerController, TSubclassOf<UQPMapArea> newArea) {}

	/** Returns the particles that mMapAreaParticleCollection contains for the area, or null. */
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetParticleSystemFromMapArea(TSubclassOf<UQPMapArea> inArea) const;

	/** If there are too many decals, the oldest one is reused. */
	void SpawnPooledDecal(
		UMaterialInterface* material, const FVector& size, const FVector& location, const FRotator& rotation, float lifeSpan);

private:
	static AQPProximitySubsystem* Find(const UWorld* world);
	FIntVector LocationToGrid(const FVector& location) const;

	/** Buildings in each cell. The key is the center of the cell. */
	TMap<FIntVector, TArray<FProximityEntry>> mProximityCells;
	/** Edge length of a cell, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mRegionSize = 25000.f;

	UPROPERTY(EditDefaultsOnly)
	TArray<FMapAreaParticleCollection> mMapAreaParticleCollection;

	/** Decals that SpawnPooledDecal has spawned, the oldest first. */
	UPROPERTY()
	TArray<TObjectPtr<UDecalComponent>> mPooledDecals;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxNumDecals = 20;
};
