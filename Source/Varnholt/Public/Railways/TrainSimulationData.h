#pragma once

#include "Railways/RailroadTrackPosition.h"
#include "TrainSimulationData.generated.h"

class AQPRailroadVehicle;
class AQPTrain;
class UQPLocomotiveMovementComponent;
class UQPRailroadVehicleMovementComponent;

/** Simulation data of a train, which moves as one body with one speed. Forces are in kg cm/s². */
USTRUCT()
struct VARNHOLT_API FTrainSimulationData
{
	GENERATED_BODY()

	/** Vehicles of the train, from the first to the last. Updated each frame. */
	UPROPERTY()
	TArray<TObjectPtr<AQPRailroadVehicle>> SimulatedVehicles;
	UPROPERTY()
	TArray<TObjectPtr<UQPRailroadVehicleMovementComponent>> SimulatedMovements;
	FVector BoundsCenter = FVector::ZeroVector;
	float BoundsRadius = 0;
	/** Trains with which this train could collide in this frame. */
	TArray<AQPTrain*> NearTrains;
	/** Movement component of the locomotive that controls the train (the master). Null if there is none. */
	UPROPERTY()
	TObjectPtr<UQPLocomotiveMovementComponent> MasterMovement;
	/** Leading vehicle in the current direction of travel. */
	UPROPERTY()
	TObjectPtr<AQPRailroadVehicle> FirstVehicle;

	float GravitationalForce = 0;
	float TractiveForce = 0;
	float GradientForce = 0;
	float ResistiveForce = 0;
	float AirBrakingForce = 0;
	float DynamicBrakingForce = 0;
	/** In cm/s. Negative when driving backwards. */
	UPROPERTY(SaveGame)
	float Velocity = 0;
	/** The train has to stop this far before the end of its current track, in cm. Negative if it need not stop. */
	float CatchStopOffset = -1;
};

/** Position of a train on the server. On clients, the references are null until vehicle and track have been replicated. */
USTRUCT()
struct VARNHOLT_API FTrainReplicatedSimulationData
{
	GENERATED_BODY()

	/** True if data was received, and its vehicle and track exist. */
	bool IsValid() const;

	/** Local world time at which a client received the data. Not replicated. */
	double ReceiveTime = 0;
	UPROPERTY()
	TObjectPtr<AQPRailroadVehicle> FirstVehicle;
	UPROPERTY()
	FRailroadTrackPosition FirstVehiclePosition;
	UPROPERTY()
	float Velocity = 0;
	/** The train has to stop this far before the end of its current track, in cm. Negative if it need not stop. */
	UPROPERTY()
	float CatchStopOffset = -1;
};
