#include "Holograms/Structures/QPRoadHologram.h"

#include "CollisionShape.h"
#include "Components/SplineMeshComponent.h"
#include "Decor/QPBuildableRoad.h"
#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Splines/QPSplineComponent.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineUtils.h"
#include "Vehicles/QPRoadConnectionComponent.h"

bool AQPRoadHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	SetIsChanged(true);
	if (mStep > 0)
	{
		return true;
	}
	mStep = 1;
	KeepAimOfStart();
	return false;
}

UQPRoadConnectionComponent* AQPRoadHologram::FindOverlappingConnectionComponent(
	const FVector& location, float radius, const UQPRoadConnectionComponent* ignored) const
{
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByChannel(overlaps, location, FQuat::Identity, ECC_WorldDynamic, FCollisionShape::MakeSphere(radius));
	UQPRoadConnectionComponent* nearest = nullptr;
	double best = FMath::Square(double(radius));
	for (const FOverlapResult& overlap : overlaps)
	{
		const AQPBuildable* const building = Cast<AQPBuildable>(overlap.GetActor());
		if (!IsValid(building))
		{
			continue;
		}
		building->ForEachComponent<UQPRoadConnectionComponent>(false,
			[&](UQPRoadConnectionComponent* connection)
			{
				const double distance = FVector::DistSquared(connection->GetComponentLocation(), location);
				if (distance < best && connection != ignored)
				{
					nearest = connection;
					best = distance;
				}
			});
	}
	return nearest;
}

void AQPRoadHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	constexpr float Reach = 500.f;
	FVector location = hitResult.Location;
	FVector direction = -FRotator(0, ApplyScrollRotationTo(0), 0).Vector();
	UQPRoadConnectionComponent* const other =
		FindOverlappingConnectionComponent(location, Reach, mStep > 0 ? mSnappedConnectionComponents[0].Get() : nullptr);
	if (Exchange(mSnappedConnectionComponents[mStep], other) != other && other)
	{
		OnSnap();
	}
	if (other)
	{
		location = other->GetComponentLocation();
		direction = other->GetForwardVector();
	}
	if (mStep == 0)
	{
		PlaceStart(location, direction);
	}
	else
	{
		const FTransform& place = GetActorTransform();
		PlaceEnd(place.InverseTransformPosition(location), place.InverseTransformVector(direction),
			place.InverseTransformVector(hitResult.Normal));
	}
	OnRep_SplineData();
}

void AQPRoadHologram::CheckValidPlacement()
{
	constexpr float Shortest = 100.f;
	Super::CheckValidPlacement();
	CheckIdenticalBuilding();
	if ((mStep > 0 && IsStillAimedAtStart()) || mSplineComponent->GetSplineLength() < Shortest)
	{
		AddConstructDisqualifier(UQPCDRoadTooShort::StaticClass());
	}
}

void AQPRoadHologram::PlaceStart(const FVector& location, const FVector& direction)
{
	constexpr double ShownLength = 200.;
	SetActorLocation(location);
	const FVector tangent = GetActorTransform().InverseTransformVector(direction) * ShownLength;
	mSplineData[0] = {FVector::ZeroVector, tangent, tangent};
	mSplineData[1] = {tangent, tangent, tangent};
}

void AQPRoadHologram::PlaceEnd(const FVector& location, const FVector& direction, const FVector& normal)
{
	FSplinePointData& start = mSplineData[0];
	FSplinePointData& end = mSplineData[1];
	if (const UQPRoadConnectionComponent* const other = mSnappedConnectionComponents[0])
	{
		start.ArriveTangent = start.LeaveTangent = GetActorTransform().InverseTransformVector(other->GetForwardVector());
	}
	const double length = FVector::Dist(start.Location, end.Location);
	end.Location = location;
	if (mSnappedConnectionComponents[1])
	{
		// The connection points out of the other road, but the new road has to lead into it.
		start.ArriveTangent = start.LeaveTangent = start.ArriveTangent.GetSafeNormal() * length;
		end.ArriveTangent = end.LeaveTangent = -direction * length;
	}
	else if (mSnappedConnectionComponents[0])
	{
		// Limits the curve. Otherwise, aiming directly behind the start would create a circle around the whole map.
		constexpr double MostBent = 2.5;
		const double longest = MostBent * FVector::Dist(start.Location, location);
		const FVector heading = start.LeaveTangent;
		FSplineUtils::CalcAutoCurveSpline(start, end);
		start.ArriveTangent = start.LeaveTangent = heading * FMath::Min(start.LeaveTangent.Size(), longest);
		// The end of the road follows the slope of the ground.
		const FVector sideways = FVector::UpVector ^ end.ArriveTangent.GetSafeNormal();
		end.ArriveTangent = end.LeaveTangent = (sideways ^ normal) * FMath::Min(end.ArriveTangent.Size(), longest);
	}
	else
	{
		const FVector sideways = FVector::UpVector ^ (location - start.Location).GetSafeNormal();
		start.ArriveTangent = start.LeaveTangent = (sideways ^ FVector::UpVector) * length;
		end.ArriveTangent = end.LeaveTangent = (sideways ^ normal) * length;
	}
}

void AQPRoadHologram::UpdateSplineComponent()
{
	Super::UpdateSplineComponent();
	if (const AQPBuildableRoad* const road = GetDefaultBuildable<AQPBuildableRoad>())
	{
		UpdateSplineMeshes(road->GetSplineComponent()->GetSplineMesh(), road->GetSplineComponent()->GetSplineMeshLength(),
			mSplineComponent->GetSplineLength());
	}
}

bool AQPRoadHologram::AreMessageMembersSound() const
{
	// Limits the length and number of roads that a client can send, because longer roads need more meshes. No preview has roads as parts.
	constexpr double Farthest = 150'000.;
	const auto isFar = [](const FSplinePointData& point)
	{ return FMath::Max3(point.Location.Size(), point.ArriveTangent.Size(), point.LeaveTangent.Size()) > Farthest; };
	return !GetParentHologram() && mSplineData.Num() == 2 && !mSplineData.ContainsByPredicate(isFar);
}

void AQPRoadHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	// Skips the check of the aim, which the client has done. The server may have received both clicks only after the aim had moved on.
	mStep = 0;
}

void AQPRoadHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableRoad>(inBuildable)->SetSplineData(mSplineData);
}
