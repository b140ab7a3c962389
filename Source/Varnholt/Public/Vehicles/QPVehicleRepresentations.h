#pragma once

#include "Map/QPWarningIndicatorRepresentation.h"
#include "QPVehicleRepresentations.generated.h"

/** The mark of a truck station. It warns of fuel that is too weak for the routes. */
UCLASS()
class VARNHOLT_API UQPVehicleDockingStationRepresentation : public UQPWarningIndicatorRepresentation
{
	GENERATED_BODY()
protected:
	bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const override;
};

/** The mark of a truck. It warns when the truck is stuck or has no fuel. */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleRepresentation : public UQPWarningIndicatorRepresentation
{
	GENERATED_BODY()
protected:
	bool IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const override;
};

/** The mark of a drone. */
UCLASS()
class VARNHOLT_API UQPDroneRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
};
