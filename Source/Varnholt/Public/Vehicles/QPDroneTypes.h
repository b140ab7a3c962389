#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "QPDroneTypes.generated.h"

class UQPItemDescriptor;

UENUM(BlueprintType)
enum class EDroneDockingState : uint8
{
	DS_UNDOCKED = 0,
	DS_DOCKING = 1,
	DS_DOCKED = 2,
	DS_TAKEOFF = 3
};

/** Status of a station's own drone. */
UENUM(BlueprintType)
enum class EDroneStatus : uint8
{
	EDS_NO_DRONE = 0,
	EDS_DOCKED = 1,
	EDS_LOADING = 2,
	EDS_TAKEOFF = 3,
	EDS_EN_ROUTE = 4,
	EDS_DOCKING = 5,
	EDS_UNLOADING = 6,
	EDS_NOT_ENOUGH_FUEL = 7,
	EDS_CANNOT_UNLOAD = 8
};

/** A fuel that drones accept, and the speeds of drones that use this fuel, in cm/s. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDroneFuelType
{
	GENERATED_BODY()

	/** Returns the object name of the fuel item. Returns NAME_None for the default fuel type, which has no item. */
	FName GetName() const;

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> Item;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FColor ThrusterColor = FColor::White;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FColor ThrusterEndColor = FColor::White;
	/** Speed near stations, for example while climbing and descending, in cm/s. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float FlightSpeed = 1000.f;
	/** Speed between stations. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float TravelSpeed = 7000.f;
};

/** Energy that a drone has stored from one kind of fuel, in MJ. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FQPDroneFuelRuntimeData
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	FName FuelTypeName;
	UPROPERTY(SaveGame)
	float EnergyLevel = 0.f;
};

USTRUCT()
struct VARNHOLT_API FDroneDockingStateInfo
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	EDroneDockingState State = EDroneDockingState::DS_UNDOCKED;
	/** Server time, in seconds. */
	UPROPERTY()
	double StateStartTime = 0.;
};

/** Round trip of a drone. Outgoing items go from its home station to the paired station, incoming items back. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FDroneTripInformation
{
	GENERATED_BODY()

	/** Seconds. */
	UPROPERTY(SaveGame, BlueprintReadOnly)
	float TripDuration = 0.f;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 IncomingItemCount = 0;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	int32 OutgoingItemCount = 0;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	float IncomingItemStacks = 0.f;
	UPROPERTY(SaveGame, BlueprintReadOnly)
	float OutgoingItemStacks = 0.f;
};
