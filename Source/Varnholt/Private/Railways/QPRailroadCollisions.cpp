// Train collisions

#include "Algo/Sort.h"
#include "Engine/World.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "Railways/TrainConstants.h"
#include "WorldPartition/WorldPartition.h"

/** For collisions, a vehicle is a capsule along its track, with this radius in cm. */
constexpr double VehicleRadius = 250;

/** Returns the fraction of the way from `start` to `end` that is free. 1 if the vehicles do not touch. */
static float SweepRailroadPositions(double halfLength, const FRailroadTrackPosition& start, double sign,
	const FRailroadTrackPosition& end, double otherHalfLength, const FRailroadTrackPosition& other)
{
	FVector startLocation;
	FVector startDirection;
	FVector endLocation;
	FVector endDirection;
	FVector otherLocation;
	FVector otherDirection;
	start.GetWorldLocationAndDirection(startLocation, startDirection);
	end.GetWorldLocationAndDirection(endLocation, endDirection);
	other.GetWorldLocationAndDirection(otherLocation, otherDirection);
	const FVector lead = startDirection * (sign * (halfLength - VehicleRadius));
	const FVector otherReach = otherDirection * (otherHalfLength - VehicleRadius);
	const auto getRoom = [&](const FVector& point)
	{
		const FVector closest = FMath::ClosestPointOnSegment(point, otherLocation - otherReach, otherLocation + otherReach);
		return FVector::Dist(closest, point) - 2 * VehicleRadius;
	};
	const double roomBefore = getRoom(startLocation + lead);
	const double roomAfter = getRoom(endLocation + lead);
	return roomBefore < 0 ? 0.f : roomAfter >= 0 ? 1.f : float(roomBefore / (roomBefore - roomAfter));
}

void AQPRailroadSubsystem::FindNearTrains()
{
	// Trains with a larger gap cannot collide in this frame. The value is generous, because the bounds are estimates.
	constexpr double Margin = 6000;
	struct FTrainBounds
	{
		FVector Center;
		double Radius;
		AQPTrain* Train;
	};
	TArray<FTrainBounds> bounds;
	bounds.Reserve(mTrains.Num());
	FBox all(ForceInit);
	double largest = 0;
	for (AQPTrain* const train : mTrains)
	{
		if (train)
		{
			FTrainSimulationData& data = train->mSimulationData;
			data.NearTrains.Reset();
			bounds.Add({data.BoundsCenter, data.BoundsRadius, train});
			all += data.BoundsCenter;
			largest = FMath::Max(largest, double(data.BoundsRadius));
		}
	}
	// Sorts the trains along the axis with the largest spread. Only trains close together in this order can collide.
	const bool isAlongX = all.GetSize().X > all.GetSize().Y;
	const auto getPlace = [isAlongX](const FTrainBounds& train) { return isAlongX ? train.Center.X : train.Center.Y; };
	Algo::Sort(bounds, [&](const FTrainBounds& a, const FTrainBounds& b) { return getPlace(a) < getPlace(b); });
	for (int32 index = 0; index < bounds.Num(); ++index)
	{
		const FTrainBounds& train = bounds[index];
		const double farthest = getPlace(train) + train.Radius + largest + Margin;
		for (int32 next = index + 1; next < bounds.Num() && getPlace(bounds[next]) < farthest; ++next)
		{
			const FTrainBounds& other = bounds[next];
			if (FVector::DistSquared(train.Center, other.Center) < FMath::Square(train.Radius + other.Radius + Margin))
			{
				train.Train->mSimulationData.NearTrains.Add(other.Train);
				other.Train->mSimulationData.NearTrains.Add(train.Train);
			}
		}
	}
}

AQPRailroadSubsystem::FRailroadHitResult AQPRailroadSubsystem::SolveVehicleCollisions(const AQPTrain* train,
	const AQPRailroadVehicle* vehicle, const FRailroadTrackPosition& start, const FRailroadTrackPosition& end, float distance)
{
	FRailroadHitResult result;
	const FVector place = vehicle->GetActorLocation();
	const float length = vehicle->GetLength();
	const double sign = FMath::Sign(distance) * (vehicle->IsOrientationReversed() ? -1 : 1);
	for (const AQPTrain* const near : train->GetSimulationData().NearTrains)
	{
		for (AQPRailroadVehicle* const other : near->GetSimulationData().SimulatedVehicles)
		{
			if (FVector::DistSquared(other->GetActorLocation(), place) < FMath::Square(double(length + other->GetLength() / 2)))
			{
				const float time =
					SweepRailroadPositions(length / 2, start, sign, end, other->GetLength() / 2, other->GetTrackPosition());
				if (time < result.Time)
				{
					result = {time, other};
				}
			}
		}
	}
	return result;
}

/** Returns the difference between the two speeds in the direction of `velocity`. 0 if `velocity` is zero. */
static double GetClosingSpeed(const FVector& velocity, const FVector& otherVelocity)
{
	return velocity.IsNearlyZero() ? 0. : FMath::Abs(velocity.Size() - (otherVelocity | velocity.GetSafeNormal()));
}

void AQPRailroadSubsystem::OnTrainHit(AQPTrain* train, AQPRailroadVehicle* vehicle, const FRailroadHitResult& hit)
{
	constexpr float ShortestWay = 0.0001f;
	check(hit.Vehicle);
	AQPTrain* const hitTrain = hit.Vehicle->GetTrain();
	check(hitTrain);
	const float velocity = train->mSimulationData.Velocity;
	const float otherVelocity = hitTrain->mSimulationData.Velocity;
	const auto getVelocity = [](const AQPRailroadVehicle* of, float speed)
	{ return of->GetActorForwardVector() * (of->IsOrientationReversed() ? -speed : speed); };
	const FVector way = getVelocity(vehicle, velocity);
	const FVector otherWay = getVelocity(hit.Vehicle, otherVelocity);
	const double closingSpeed = FMath::Max(GetClosingSpeed(way, otherWay), GetClosingSpeed(otherWay, way));
	const bool doesDerail = closingSpeed > TrainConstants::MIN_SPEED_FOR_DERAILMENT;

	// If one train follows the other, slows only the one behind, so that touching trains can drive on.
	const float speedAhead = float(otherWay | way.GetSafeNormal());
	const bool isBehind = speedAhead >= 0 && !doesDerail;
	train->mSimulationData.Velocity = isBehind ? FMath::Clamp(velocity, -speedAhead, speedAhead) : 0.f;
	hitTrain->mSimulationData.Velocity = isBehind ? otherVelocity : 0.f;
	if (doesDerail)
	{
		train->SetPendingCollision();
		hitTrain->SetPendingCollision();
		mPendingCollisions.Add({vehicle->GetActorLocation(), vehicle, hit.Vehicle, velocity, otherVelocity});
		OnTrainsCollided(train, hitTrain);
	}
	else if (hit.Time >= ShortestWay && closingSpeed >= TrainConstants::KMH)
	{
		train->OnCollided(vehicle, velocity, hit.Vehicle, otherVelocity, false);
	}
}

static bool IsWorldThere(const UWorld* world, const FVector& location)
{
	const UWorldPartition* const partition = world->GetWorldPartition();
	const TArray<FWorldPartitionStreamingSource> sources = {{.Location = location}};
	return !partition || partition->IsStreamingCompleted(&sources);
}

void AQPRailroadSubsystem::TickPendingCollisions()
{
	const auto findTrain = [](const TWeakObjectPtr<AQPRailroadVehicle>& vehicle)
	{ return vehicle.IsValid() ? vehicle->GetTrain() : nullptr; };
	for (int32 index = mPendingCollisions.Num() - 1; index >= 0; --index)
	{
		const FPendingTrainCollisionEvent event = mPendingCollisions[index];
		AQPTrain* const train = findTrain(event.Vehicle);
		AQPTrain* const otherTrain = findTrain(event.OtherVehicle);
		const bool isComplete = train && otherTrain;
		if (isComplete && !train->IsSignificant() && !otherTrain->IsSignificant() && !IsWorldThere(GetWorld(), event.Location))
		{
			continue;
		}
		mPendingCollisions.RemoveAtSwap(index);
		if (isComplete)
		{
			train->OnCollided(event.Vehicle.Get(), event.Velocity, event.OtherVehicle.Get(), event.OtherVelocity, true);
		}
		for (AQPTrain* const part : {train, otherTrain})
		{
			// A train can be part of several collisions. It has a pending collision until all of them are handled.
			const bool isNamed = mPendingCollisions.ContainsByPredicate([&](const FPendingTrainCollisionEvent& other)
				{ return findTrain(other.Vehicle) == part || findTrain(other.OtherVehicle) == part; });
			if (part && !isNamed)
			{
				part->ClearPendingCollision();
			}
		}
	}
}
