#pragma once

#include "Common/QPConstructDisqualifier.h"
#include "QPRailwayDismantleDisqualifiers.generated.h"

// Reasons why tracks, stations and railway vehicles cannot be dismantled. The texts are in the string table "Messages_UI".

UCLASS()
class VARNHOLT_API UQPDDRailroadPlatformHasVehicles : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDRailroadPlatformHasVehicles()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/OccupiedTrainPlatform/VehiclesOnIt"))
	{
	}
};

UCLASS()
class VARNHOLT_API UQPDDRailroadStationDocking : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDRailroadStationDocking()
		: UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/OccupiedTrainPlatform/TrainDocking"))
	{
	}
};

UCLASS()
class VARNHOLT_API UQPDDRailwayHasVehicles : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDRailwayHasVehicles() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/OccupiedRailwaySegment")) {}
};

UCLASS()
class VARNHOLT_API UQPDDRailwayVehicleDerailed : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDRailwayVehicleDerailed() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/DerailedVehicle")) {}
};

UCLASS()
class VARNHOLT_API UQPDDRailwayVehicleIsDocked : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDRailwayVehicleIsDocked() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/DockingVehicle")) {}
};

UCLASS()
class VARNHOLT_API UQPDDRailwayVehicleIsMoving : public UQPConstructDisqualifier
{
	GENERATED_BODY()
	UQPDDRailwayVehicleIsMoving() : UQPConstructDisqualifier(TEXT("ConstructDisqualifiers/DismantleMode/MovingVehicle")) {}
};
