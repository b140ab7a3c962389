#pragma once

#include "Framework/QPSubsystem.h"
#include "HAL/CriticalSection.h"
#include "QPDroneSubsystem.generated.h"

class AQPBuildableDroneStation;
class AQPDroneStationInfo;
class AQPDroneVehicle;
class FPhysScene;
class UQPDroneMovementComponent;

/** A port as another one's window lists it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDroneStationData
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPDroneStationInfo> Station;
	/** The other one itself. */
	UPROPERTY(BlueprintReadOnly)
	bool IsOrigin = false;
	/** Its drone flies to the other one. */
	UPROPERTY(BlueprintReadOnly)
	bool IsPairedToOrigin = false;
	/** The other one's drone flies here. */
	UPROPERTY(BlueprintReadOnly)
	bool IsPairedFromOrigin = false;
	/** Metres. */
	UPROPERTY(BlueprintReadOnly)
	float Distance = 0.f;
};

/** Knows all drones and their ports, gives new ports a name, pairs them, and moves all drones that fly. */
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

	// Who there is. All come and go by themselves.

	UFUNCTION(BlueprintPure)
	TArray<AQPDroneStationInfo*> GetAllStations() const { return TArray<AQPDroneStationInfo*>(mStations); }
	UFUNCTION(BlueprintPure)
	TArray<AQPDroneVehicle*> GetAllDrones() const { return TArray<AQPDroneVehicle*>(mDrones); }
	/** Gives it a name, unless it has one. */
	void AddStation(AQPBuildableDroneStation* station);
	/** Its info goes with it. */
	void RemoveStation(AQPBuildableDroneStation* station);
	void RegisterDrone(AQPDroneVehicle* drone) { mDrones.AddUnique(drone); }
	void UnregisterDrone(AQPDroneVehicle* drone) { mDrones.Remove(drone); }

	// Names.

	FText GenerateStationName() const;
	/** Whatever the case. */
	bool IsStationNameAvailable(const FString& stationName) const;
	/** Server. */
	void SetStationName(AQPDroneStationInfo* info, const FString& stationName);

	/**
	 * Ports whose names have all the words: the one whose window is open comes first, then the partner of the origin if wanted, then all
	 * others from near to far. Appends. An empty entry in front stands for no port at all.
	 */
	UFUNCTION(BlueprintCallable)
	void SearchStations(AQPDroneStationInfo* origin, AQPDroneStationInfo* host, const FString& textFilter, bool connectionsOnly,
		bool excludeOrigin, bool pairedFirst, bool includeEmptyStation, TArray<FDroneStationData>& out_result) const;
	/** Null parts it from its partner. Server; nothing happens elsewhere. */
	UFUNCTION(BlueprintCallable)
	void Server_PairStations(AQPDroneStationInfo* origin, AQPDroneStationInfo* target);

	// Flying.

	/** Until it says itself that it does not tick. Any thread. */
	void AddTickingMovement(UQPDroneMovementComponent* movement);
	void RemoveTickingMovement(UQPDroneMovementComponent* movement);
	/** All that fly, side by side on workers. Then they are moved. */
	void TickDroneMovement(float deltaTime);

private:
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPDroneStationInfo>> mStations;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<AQPDroneVehicle>> mDrones;

	/** Factory workers add to it. */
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
	/** Kept for its memory. */
	TArray<FMovement> mMovements;
};
