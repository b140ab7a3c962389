#pragma once

#include "Common/QPSubsystem.h"
#include "HAL/CriticalSection.h"
#include "QPDroneSubsystem.generated.h"

class AQPBuildableDroneStation;
class AQPDroneStationInfo;
class AQPDroneVehicle;
class FPhysScene;
class UQPDroneMovementComponent;

/** A drone station in a list that is made for one of the stations, the origin. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDroneStationData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPDroneStationInfo> Station;
	/** True if this station is the origin, which was passed to SearchStations. */
	UPROPERTY(BlueprintReadOnly)
	bool IsOrigin = false;
	/** True if this station sends its drone to the origin. */
	UPROPERTY(BlueprintReadOnly)
	bool IsPairedToOrigin = false;
	/** True if the origin sends its drone to this station. */
	UPROPERTY(BlueprintReadOnly)
	bool IsPairedFromOrigin = false;
	/** Distance to the origin, in meters. */
	UPROPERTY(BlueprintReadOnly)
	float Distance = 0.f;
};

/** Lists all drones and drone stations, and moves all flying drones. Also pairs the stations and sets their names. */
UCLASS()
class VARNHOLT_API AQPDroneSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
public:
	AQPDroneSubsystem();
	void BeginPlay() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	static AQPDroneSubsystem* Get(const UWorld* world);
	UFUNCTION(BlueprintPure, meta = (WorldContext = "worldContext"))
	static AQPDroneSubsystem* Get(const UObject* worldContext);

	// Stations and drones. Both register and unregister themselves.

	UFUNCTION(BlueprintPure)
	TArray<AQPDroneStationInfo*> GetAllStations() const { return TArray<AQPDroneStationInfo*>(mStations); }
	UFUNCTION(BlueprintPure)
	TArray<AQPDroneVehicle*> GetAllDrones() const { return TArray<AQPDroneVehicle*>(mDrones); }
	/** Gives the station a name unless it has one. */
	void AddStation(AQPBuildableDroneStation* station);
	/** Also destroys the station's info. */
	void RemoveStation(AQPBuildableDroneStation* station);
	void RegisterDrone(AQPDroneVehicle* drone) { mDrones.AddUnique(drone); }
	void UnregisterDrone(AQPDroneVehicle* drone) { mDrones.Remove(drone); }

	FText GenerateStationName() const;
	/** Ignores case. */
	bool IsStationNameAvailable(const FString& stationName) const;
	/** Server only. */
	void SetStationName(AQPDroneStationInfo* info, const FString& stationName);

	/**
	 * Appends the stations whose names contain all words of textFilter, sorted by distance.
	 *
	 * @param host   station that comes before all others, or null
	 * @param connectionsOnly   true to append only the origin and the stations that are paired with it
	 * @param pairedFirst   true to put the station to which the origin sends its drone before the others
	 * @param includeEmptyStation   true to begin with an empty entry, which stands for "no station"
	 */
	UFUNCTION(BlueprintCallable)
	void SearchStations(AQPDroneStationInfo* origin, AQPDroneStationInfo* host, const FString& textFilter, bool connectionsOnly,
		bool excludeOrigin, bool pairedFirst, bool includeEmptyStation, TArray<FDroneStationData>& out_result) const;
	/** If `target` is null, removes the pairing. Does nothing on clients. */
	UFUNCTION(BlueprintCallable)
	void Server_PairStations(AQPDroneStationInfo* origin, AQPDroneStationInfo* target);

	/** From now on, ticks the component in each frame, until its IsTicking() returns false. Can be called on any thread. */
	void AddTickingMovement(UQPDroneMovementComponent* movement);
	void RemoveTickingMovement(UQPDroneMovementComponent* movement);
	/** Calculates the steps of all flying drones in parallel on worker threads, then moves the drones. */
	void TickDroneMovement(float deltaTime);

private:
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPDroneStationInfo>> mStations;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPDroneVehicle>> mDrones;

	/** Guards mTickingMovementComponents, because worker threads add components to it. */
	FCriticalSection mTickingLock;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UQPDroneMovementComponent>> mTickingMovementComponents;
	int32 mNumSteps = 0;
	struct FMovement
	{
		UQPDroneMovementComponent* Component;
		float Time;
		FVector Location;
		FRotator Rotation;
	};
	/** Movements of the flying drones in the current tick. A member, so that the memory is reused. */
	TArray<FMovement> mMovements;
};
