#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Box.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"
#include "Misc/Optional.h"

class AQPBuildableDockingStation;
class AQPWheeledVehicle;

/** Where a truck stands on its way, and whether it comes there backwards. */
struct FTruckPlace
{
	FTruckPlace() = default;
	explicit FTruckPlace(const AQPWheeledVehicle& truck);

	/** Of its rear axle: wheels that do not turn go where the truck looks. */
	FVector Location = FVector::ZeroVector;
	double Yaw = 0.;
	bool IsBackwards = false;

	FVector GetForward() const { return FRotator(0, Yaw, 0).Vector(); }
	FVector GetMiddle() const { return Location + GetForward() * AxleBehindMiddle; }

	static constexpr double AxleBehindMiddle = 160.;
};

struct FTruckGoal
{
	FBox Thing;
	double Reach = 0.;
	/** For a dock, which has two ends. */
	TOptional<double> Yaw;

	double GetDistance(const FTruckPlace& place) const
	{
		return FVector::Dist2D(Thing.GetClosestPointTo(place.GetMiddle()), place.GetMiddle());
	}
	bool IsReached(const FTruckPlace& place) const;
};

/**
 * The way of a truck around whatever stands there, with the room that it needs to turn, and to and fro where that is narrow. The first place
 * is its own. Of a long way it is the beginning; where none leads there, it ends as near as one comes. Empty for a truck that is shut in.
 *
 * @param shutWay   whether the truck has tried to go backwards or forwards just now, and something held it
 */
TArray<FTruckPlace> FindTruckWay(const AQPWheeledVehicle& truck, const FTruckGoal& goal, TOptional<bool> shutWay = {});

/** "Pipe lies in its dock: take it down". Empty where trucks can stand there. */
FString TellWhatShutsDock(const AQPBuildableDockingStation& station);
