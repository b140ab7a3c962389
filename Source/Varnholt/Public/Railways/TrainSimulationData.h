#pragma once

#include "Railways/RailroadTrackPosition.h"
#include "TrainSimulationData.generated.h"

class AQPRailroadVehicle;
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

/** Where the server has a train. */
USTRUCT()
struct VARNHOLT_API FTrainReplicatedSimulationData
{
	GENERATED_BODY()

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& out_success);
	bool operator==(const FTrainReplicatedSimulationData& other) const
	{
		return FirstVehicle == other.FirstVehicle && FirstVehiclePosition == other.FirstVehiclePosition &&
			   Velocity == other.Velocity;
	}

	/** When a client heard of it, in its own time. Not sent. */
	double ReceiveTime = 0;
	UPROPERTY()
	TObjectPtr<AQPRailroadVehicle> FirstVehicle;
	FRailroadTrackPosition FirstVehiclePosition;
	float Velocity = 0;
};

template <>
struct TStructOpsTypeTraits<FTrainReplicatedSimulationData> : TStructOpsTypeTraitsBase2<FTrainReplicatedSimulationData>
{
	enum
	{
		WithNetSerializer = true,
		WithIdenticalViaEquality = true
	};
};
