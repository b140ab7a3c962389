#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Math/Box.h"
#include "Math/Quat.h"
#include "Math/Rotator.h"
#include "Math/Vector.h"
#include "Misc/Optional.h"

class AActor;
class AQPBuildableDockingStation;
class AQPWheeledVehicle;
class UWorld;

/** A location on a truck's route, and whether the truck drives there backwards. */
struct FTruckPlace
{
	FTruckPlace() = default;
	explicit FTruckPlace(const AQPWheeledVehicle& truck);

	/** Location of the rear axle, because its wheels always roll in the direction of the truck. */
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
	/** Maximum distance between the object and the end of the route. */
	double Reach = 0.;
	/** Distance at which the truck stops. 0 if it does not have to stop there. */
	double StopsWithin = 0.;
	/** Station whose dock is the goal. Null for other goals. */
	const AQPBuildableDockingStation* Station = nullptr;
	/** Required direction of a dock, in degrees. The truck may also stand the other way round. Unset for other goals. */
	TOptional<double> Yaw;

	double GetDistance(const FTruckPlace& place) const
	{
		return FVector::Dist2D(Thing.GetClosestPointTo(place.GetMiddle()), place.GetMiddle());
	}
	bool IsReached(const FTruckPlace& place) const;
};

/**
 * Finds a route for a truck around obstacles, with room for its turns. Turns back and forth where it is narrow.
 *
 * The first location is the truck's own. For a distant goal, only returns the beginning of the route. If the goal cannot be reached, the
 * route ends as near as possible. Empty if the truck has no room to move.
 *
 * @param shutWay   direction in which the truck was just blocked: true for backwards, false for forwards
 */
TArray<FTruckPlace> FindTruckWay(const AQPWheeledVehicle& truck, const FTruckGoal& goal, TOptional<bool> shutWay = {});

/** Returns the station whose dock is nearest to the location. Null if there is none within `distance` cm. */
const AQPBuildableDockingStation* FindNearestDock(const UWorld* world, const FVector& place, double distance);

/**
 * Describes what trucks would touch in this box: "Pipe 2 is in its dock. Dismantle it". Empty for the ground and for vehicles.
 *
 * @param place     name of the box in the returned text, such as "dock"
 */
FString TellObstacleInBox(const UWorld& world, const FVector& middle, const FQuat& rotation, const FVector& halfSize,
	const TCHAR* place, const AActor* ignored = nullptr);

/**
 * Returns what blocks the station's dock, such as "Pipe 2 is in its dock. Dismantle it". Empty if the dock is free.
 *
 * @param preview   if not null, the station is the default object of its class, and is tested at the place of this preview
 */
SAMPLESCRIPTS_API FString TellWhatShutsDock(const AQPBuildableDockingStation& station, const AActor* preview = nullptr);
