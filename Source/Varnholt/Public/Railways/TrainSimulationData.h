#pragma once

#include "Railways/RailroadTrackPosition.h"
#include "TrainSimulationData.generated.h"

class AQPRailroadVehicle;
class AQPTrain;
class UQPLocomotiveMovementComponent;
class UQPRailroadVehicleMovementComponent;

/** A train as it moves: one body with one speed. Forces in kg cm/s². */
USTRUCT()
struct VARNHOLT_API FTrainSimulationData
{
	GENERATED_BODY()

	/** From the first vehicle to the last. Filled in every frame. */
	UPROPERTY()
	TArray<TObjectPtr<AQPRailroadVehicle>> SimulatedVehicles;
	UPROPERTY()
	TArray<TObjectPtr<UQPRailroadVehicleMovementComponent>> SimulatedMovements;
	FVector BoundsCenter = FVector::ZeroVector;
	float BoundsRadius = 0;
	/** Those that it might meet in this frame. */
	TArray<AQPTrain*> NearTrains;
	/** Whose levers drive it; null without. */
	UPROPERTY()
	TObjectPtr<UQPLocomotiveMovementComponent> MasterMovement;
	/** The one in front, whichever way the train goes. */
	UPROPERTY()
	TObjectPtr<AQPRailroadVehicle> FirstVehicle;

	float GravitationalForce = 0;
	float TractiveForce = 0;
	float GradientForce = 0;
	float ResistiveForce = 0;
	float AirBrakingForce = 0;
	float DynamicBrakingForce = 0;
	/** Below 0 it goes backwards. */
	UPROPERTY(SaveGame)
	float Velocity = 0;
	/** How far before the end of its track it comes to rest; below 0 it need not. */
	float CatchStopOffset = -1;
};

/** Where the server has a train. Its members travel one by one, so that a vehicle or track which comes later is filled in. */
USTRUCT()
struct VARNHOLT_API FTrainReplicatedSimulationData
{
	GENERATED_BODY()

	/** Known, with all that it names. */
	bool IsValid() const;

	/** When a client heard of it, in its own time. Not sent. */
	double ReceiveTime = 0;
	UPROPERTY()
	TObjectPtr<AQPRailroadVehicle> FirstVehicle;
	UPROPERTY()
	FRailroadTrackPosition FirstVehiclePosition;
	UPROPERTY()
	float Velocity = 0;
	/** On the track of that position. */
	UPROPERTY()
	float CatchStopOffset = -1;
};
