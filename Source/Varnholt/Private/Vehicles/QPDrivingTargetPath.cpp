#include "Components/SplineComponent.h"
#include "Engine/World.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPWheeledVehicle.h"

// The path through the points, and the driving time from one point to the next

void AQPDrivingTargetList::DestroyLocalActors()
{
	mPath = nullptr;
	if (AActor* const actor = Exchange(mPathActor, nullptr); IsValid(actor))
	{
		actor->Destroy();
	}
	mPathTime = 0.f;
	mPathLength = 0.f;
}

void AQPDrivingTargetList::DestroyPath_Server()
{
	mTargetCount = 0;
	DestroyLocalActors();
}

/** Returns the speed between two points, in cm/s. */
static float GetSegmentSpeed(const AQPTargetPoint& from, const AQPTargetPoint& to)
{
	constexpr float SpeedBetweenStops = 500.f;
	if (from.IsTargetSpeedStill() && to.IsTargetSpeedStill())
	{
		return SpeedBetweenStops;
	}
	const float speed = (from.GetForwardVelocity() + to.GetForwardVelocity()) / 2;
	return to.IsDockingTarget() ? FMath::Clamp(speed, 300.f, SpeedBetweenStops) : speed;
}

void AQPDrivingTargetList::CreatePath()
{
	DestroyLocalActors();
	if (HasAuthority() && mTargetCount == 0 && IsComplete())
	{
		CalculateTargetCount();
	}
	if (!IsComplete() || !HasData())
	{
		return;
	}
	TArray<AQPTargetPoint*> targets;
	for (AQPTargetPoint* target = mFirst; target; target = target->GetNext())
	{
		// Needed on clients, where a point may not refer to this route yet, because each point is replicated separately.
		target->SetOwningList(this);
		targets.Add(target);
	}
	const int32 count = targets.Num();

	// Repeats two points at the start and one at the end, so that the loop closes smoothly.
	TArray<FSplinePoint> points;
	const int32 first = count > 1 ? -2 : -1;
	for (int32 key = first; key <= count; ++key)
	{
		const AQPTargetPoint* const target = targets[(key + 2 * count) % count];
		FSplinePoint& point = points.AddDefaulted_GetRef();
		point.InputKey = float(key);
		point.Position = target->GetActorLocation() + FVector(0, 0, PathHeight);
		point.ArriveTangent = target->GetActorForwardVector();
		point.LeaveTangent = point.ArriveTangent;
		point.Rotation = target->GetActorRotation();
		point.Type = ESplinePointType::Curve;
	}
	mPathActor = GetWorld()->SpawnActor<AActor>();
	mPath = NewObject<USplineComponent>(mPathActor.Get());
	mPathActor->SetRootComponent(mPath);
	mPath->RegisterComponent();
	mPath->ClearSplinePoints(false);
	mPath->AddPoints(points);

	const auto getDistance = [this, first](int32 key) { return mPath->GetDistanceAlongSplineAtSplinePoint(key - first); };
	for (int32 index = 0; index < count; ++index)
	{
		const AQPTargetPoint& from = *targets[index];
		AQPTargetPoint& to = *targets[(index + 1) % count];
		float length = getDistance(index + 1) - getDistance(index);
		const float straight = float(FVector::Dist(from.GetActorLocation(), to.GetActorLocation()));
		if (straight * 0.99f > length)
		{
			UE_LOG(LogGame, Error,
				TEXT("%s: Straight distance is longer than spline distance, using straight distance %.2f %.2f"),
				*GetNameSafe(GetOwner()), straight, length);
			length = straight;
		}
		// The time has a minimum, because two points may be at the same location.
		constexpr float ShortestTime = 0.05f;
		const float time = FMath::Max(length / GetSegmentSpeed(from, to), ShortestTime);
		to.mCachedPreviousSplineKey = float(index);
		to.mCachedTargetDistance = length;
		to.mCachedTargetTime = time;
		to.mCachedTimeToPrevious = mPathTime;
		mPathLength += length;
		mPathTime += time;
	}
	const AQPWheeledVehicle* const vehicle = mVehicleType.GetDefaultObject();
	SetPathFuelConsumption(
		mPathFuelConsumption == 0.f && vehicle ? mPathTime * vehicle->GetFuelConsumption() : mPathFuelConsumption);
}

void AQPDrivingTargetList::SetPathFuelConsumption(float consumption)
{
	mPathFuelConsumption = consumption;
	mFuelConsumptionRate = mPathTime > 0.f ? consumption / mPathTime : 0.f;
}
