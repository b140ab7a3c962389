#include "Vehicles/QPVehicleRepresentations.h"

#include "Settings/QPCompassMaterialSettings.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

/** Returns true if the status differs from `operational`. Sets the color if `colors` contains one for the status. */
template <typename Status>
static bool Warn(Status status, Status operational, const TMap<Status, FLinearColor>& colors, FLinearColor& out_color)
{
	const FLinearColor* const color = colors.Find(status);
	out_color = color ? *color : out_color;
	return status != operational;
}

bool UQPVehicleDockingStationRepresentation::IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
{
	const AQPDockingStationInfo* const station = Cast<AQPDockingStationInfo>(actor);
	return station && Warn(station->GetStationStatus(), EDockingStationStatus::DSS_Operational,
						  UQPCompassMaterialSettings::Get()->mDockingStationWarningColors, out_color);
}

bool UQPWheeledVehicleRepresentation::IsWarningIndicatorVisible(const AActor* actor, FLinearColor& out_color) const
{
	const AQPWheeledVehicleInfo* const truck = Cast<AQPWheeledVehicleInfo>(actor);
	return truck && Warn(truck->GetVehicleStatus(), EVehicleStatus::VS_Operational,
						UQPCompassMaterialSettings::Get()->mVehicleStatusWarningColors, out_color);
}
