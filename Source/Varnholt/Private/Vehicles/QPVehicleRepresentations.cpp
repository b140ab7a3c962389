#include "Vehicles/QPVehicleRepresentations.h"

#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

static bool Warn(bool isWrong, FLinearColor& out_color)
{
	out_color = isWrong ? FLinearColor(1.f, 0.5f, 0.f) : out_color;
	return isWrong;
}

bool UQPVehicleDockingStationRepresentation::IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
{
	const AQPDockingStationInfo* const station = Cast<AQPDockingStationInfo>(actor);
	return Warn(station && station->GetStationStatus() != EDockingStationStatus::DSS_Operational, out_color);
}

bool UQPWheeledVehicleRepresentation::IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
{
	const AQPWheeledVehicleInfo* const truck = Cast<AQPWheeledVehicleInfo>(actor);
	return Warn(truck && truck->GetVehicleStatus() != EVehicleStatus::VS_Operational, out_color);
}
