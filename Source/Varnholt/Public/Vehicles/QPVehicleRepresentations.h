#pragma once

#include "Map/QPWarningIndicatorRepresentation.h"
#include "QPVehicleRepresentations.generated.h"

/** Map marker of a truck station. Warns if a truck that docks there cannot complete its route with a full tank of the station's fuel. */
UCLASS()
class VARNHOLT_API UQPVehicleDockingStationRepresentation : public UQPWarningIndicatorRepresentation
{
	GENERATED_BODY()
protected:
	bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const override;
};

/** Map marker of a truck. Warns if the truck is deadlocked or has no fuel. */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleRepresentation : public UQPWarningIndicatorRepresentation
{
	GENERATED_BODY()
protected:
	bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const override;
};

/** Map marker of a drone. */
UCLASS()
class VARNHOLT_API UQPDroneRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
};
