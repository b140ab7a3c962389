#include "Splines/QPSplineMeshGenerationLibrary.h"

#include "Components/BoxComponent.h"
#include "GameFramework/Actor.h"
#include "Math/RotationMatrix.h"

bool UQPSplineMeshGenerationLibrary::GetNextDistanceExceedingTolerance(const USplineComponent* spline,
	const FVector& startLocation, float startDistance, float stepLength, float tolerance, float& out_distance,
	FVector& out_location, float& out_length, uint8 maxIterations, float endMarginSteps, ESplineCoordinateSpace::Type space)
{
	const float length = spline->GetSplineLength();
	const float margin = stepLength * endMarginSteps;
	const auto getLocation = [spline, space](float distance)
	{ return spline->GetLocationAtSplineInputKey(spline->GetInputKeyAtDistanceAlongSpline(distance), space); };
	const auto answer = [&](float distance, const FVector& location)
	{
		out_distance = distance;
		out_location = location;
		out_length = float(FVector::Dist(location, startLocation));
	};

	float distance = startDistance + margin;
	if (distance >= length - margin)
	{
		answer(length, getLocation(length));
		return false;
	}
	const FVector direction = (getLocation(distance) - startLocation).GetSafeNormal();
	FVector location;
	float step = stepLength;
	int32 misses = 0;
	// Each time the line is left, it goes back and on again with half the step, until it is close to the bend.
	do
	{
		distance = FMath::Min(distance + step, length);
		location = getLocation(distance);
		const FVector way = location - startLocation;
		if ((way - direction * FVector::DotProduct(way, direction)).SizeSquared() > FMath::Square(tolerance))
		{
			if (++misses > maxIterations)
			{
				break;
			}
			distance -= step;
			step /= 2;
		}
	} while (distance < length);

	const bool foundBend = distance <= length - margin;
	answer(foundBend ? distance : length, foundBend ? location : getLocation(length));
	return foundBend;
}

void UQPSplineMeshGenerationLibrary::BuildSplineCollisionBoxes(TArray<UBoxComponent*>& out_boxes, USplineComponent* spline,
	const FVector& extent, float width, const FVector& offset, FName collisionProfile, USceneComponent* parent)
{
	constexpr float Tolerance = 0.7f;
	constexpr float Step = 22.f;
	constexpr double Steep = 0.8;
	check(spline);
	if (spline->GetSplineLength() <= 0)
	{
		return;
	}
	USceneComponent* const holder = parent ? parent : spline;
	FVector start = spline->GetLocationAtSplinePoint(0, ESplineCoordinateSpace::World);
	FVector lastDirection = spline->GetDirectionAtSplinePoint(0, ESplineCoordinateSpace::World);
	float distance = 0.f;
	bool isMore = true;
	for (int32 index = 0; isMore; ++index)
	{
		FVector end;
		float length = 0.f;
		isMore = GetNextDistanceExceedingTolerance(spline, start, distance, Step, width * Tolerance, distance, end, length);
		const FVector direction = (end - start).GetSafeNormal();
		// Boxes that meet at an angle reach into each other, so that no gap opens at the outer side.
		const double overlap = FMath::Acos(FMath::Clamp(FVector::DotProduct(direction, lastDirection), -1., 1.)) * extent.Y;

		const FName name = parent ? NAME_None : FName(*FString::Printf(TEXT("SplineCollision_%i"), index));
		UBoxComponent* const box = NewObject<UBoxComponent>(holder->GetOwner(), name);
		check(box);
		box->SetMobility(holder->Mobility);
		box->SetupAttachment(holder);
		box->SetNetAddressable();
		box->SetBoxExtent(FVector((length + overlap / 2) / 2 - 0.05, extent.Y, extent.Z), false);
		box->SetCollisionProfileName(collisionProfile);
		const FMatrix turn = FMath::Abs(direction.Z) < Steep ? FRotationMatrix::MakeFromXZ(direction, FVector::UpVector)
															 : FRotationMatrix::MakeFromX(direction);
		const FTransform world(turn.ToQuat(), (start + end) / 2 - direction * (overlap / 2));
		FTransform relative = world.GetRelativeTransform(holder->GetComponentTransform());
		relative.AddToTranslation(offset);
		relative.SetScale3D(FVector::OneVector);
		box->SetRelativeTransform(relative);
		box->RegisterComponent();
		out_boxes.Add(box);

		start = end;
		lastDirection = direction;
	}
}
