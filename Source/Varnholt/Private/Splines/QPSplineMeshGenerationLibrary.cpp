#include "Splines/QPSplineMeshGenerationLibrary.h"

#include "Components/BoxComponent.h"
#include "Components/CapsuleComponent.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "GameFramework/Actor.h"
#include "Math/RotationMatrix.h"
#include "VarnholtLog.h"

static constexpr ESplineCoordinateSpace::Type World = ESplineCoordinateSpace::World;

/** Creates a shape that is attached to the holder but not registered yet. */
template <typename T>
static T* CreateCollisionShape(USceneComponent* holder, FName name, FName collisionProfile)
{
	T* const shape = NewObject<T>(holder->GetOwner(), name);
	check(shape);
	shape->SetMobility(holder->Mobility);
	shape->SetupAttachment(holder);
	shape->SetNetAddressable();
	shape->SetCollisionProfileName(collisionProfile);
	return shape;
}

static FName GetCollisionName(int32 index)
{
	return FName(*FString::Printf(TEXT("SplineCollision_%i"), index));
}

/** Places the shape at a world transform, with a relative scale of 1. The offset is in the parent component's space. */
static void PlaceCollisionShape(USceneComponent* shape, const FTransform& world, const FVector& offset)
{
	FTransform relative = world.GetRelativeTransform(shape->GetAttachParent()->GetComponentTransform());
	relative.AddToTranslation(offset);
	relative.SetScale3D(FVector::OneVector);
	shape->SetRelativeTransform(relative);
}

int32 UQPSplineMeshGenerationLibrary::GetNumPieces(float splineLength, float pieceLength, int32 fewest)
{
	if (!(pieceLength > 0))
	{
		static bool isFirst = true;
		UE_CLOG(isFirst, LogGame, Warning, TEXT("Pieces of length %f cannot follow a spline, so it gets none."), pieceLength);
		isFirst = false;
		return 0;
	}
	return FMath::Max(FMath::RoundToInt(splineLength / pieceLength), fewest);
}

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
	// If the spline is too far from the straight line along `direction`, goes back one step and halves the step size.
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
	constexpr float StepShare = 0.7f;
	constexpr float Tolerance = 22.f;
	constexpr double Steep = 0.8;
	check(spline);
	if (spline->GetSplineLength() <= 0)
	{
		return;
	}
	USceneComponent* const holder = parent ? parent : spline;
	FVector start = spline->GetLocationAtSplinePoint(0, World);
	FVector lastDirection = spline->GetDirectionAtSplinePoint(0, World);
	float distance = 0.f;
	bool isMore = true;
	for (int32 index = 0; isMore; ++index)
	{
		FVector end;
		float length = 0.f;
		isMore = GetNextDistanceExceedingTolerance(spline, start, distance, StepShare * width, Tolerance, distance, end, length);
		const FVector direction = (end - start).GetSafeNormal();
		// Boxes at an angle overlap, so that there is no gap on the outer side.
		const double overlap = FMath::Acos(FMath::Clamp(FVector::DotProduct(direction, lastDirection), -1., 1.)) * extent.Y;

		UBoxComponent* const box =
			CreateCollisionShape<UBoxComponent>(holder, parent ? NAME_None : GetCollisionName(index), collisionProfile);
		box->SetBoxExtent(FVector((length + overlap / 2) / 2 - 0.05, extent.Y, extent.Z), false);
		const FMatrix turn = FMath::Abs(direction.Z) < Steep ? FRotationMatrix::MakeFromXZ(direction, FVector::UpVector)
															 : FRotationMatrix::MakeFromX(direction);
		PlaceCollisionShape(box, FTransform(turn.ToQuat(), (start + end) / 2 - direction * (overlap / 2)), offset);
		box->RegisterComponent();
		out_boxes.Add(box);

		start = end;
		lastDirection = direction;
	}
}

void UQPSplineMeshGenerationLibrary::BuildSplineCollisionBoxesWithFixedSteps_DEPRECATED(
	USplineComponent* spline, const FVector& boxExtent, float spacing, const FVector& offset, FName collisionProfile)
{
	check(spline);
	const float length = spline->GetSplineLength();
	const int32 numBoxes = GetNumPieces(length, spacing, 0);
	for (int32 index = 0; index < numBoxes; ++index)
	{
		const float distance = (index + 0.5f) * (length / numBoxes);
		UBoxComponent* const box = CreateCollisionShape<UBoxComponent>(spline, GetCollisionName(index), collisionProfile);
		box->SetBoxExtent(boxExtent, false);
		const FQuat rotation = spline->GetTangentAtDistanceAlongSpline(distance, World).ToOrientationQuat();
		PlaceCollisionShape(box, FTransform(rotation, spline->GetLocationAtDistanceAlongSpline(distance, World)), offset);
		box->RegisterComponent();
	}
}

void UQPSplineMeshGenerationLibrary::BuildSplineCollisionCapsules(
	USplineComponent* spline, float radius, float stepLength, const FVector& offset, FName collisionProfile)
{
	constexpr float Tolerance = 20.f;
	check(spline);
	if (spline->GetSplineLength() <= 0)
	{
		return;
	}
	FVector start = spline->GetLocationAtSplinePoint(0, World);
	float distance = 0.f;
	bool isMore = true;
	for (int32 index = 0; isMore; ++index)
	{
		FVector end;
		float length = 0.f;
		isMore = GetNextDistanceExceedingTolerance(spline, start, distance, stepLength, Tolerance, distance, end, length);
		const FVector direction = (end - start).GetSafeNormal();
		FVector center = (start + end) / 2;
		float halfHeight = length / 2 + radius;
		// At both ends of the spline, lets the capsules protrude only half a radius.
		const bool isFirst = index == 0;
		if (isFirst || !isMore)
		{
			halfHeight -= radius / 4;
			center += direction * (radius / 4 * (int32(isFirst) - int32(!isMore)));
		}
		UCapsuleComponent* const capsule =
			CreateCollisionShape<UCapsuleComponent>(spline, GetCollisionName(index), collisionProfile);
		capsule->SetCapsuleSize(radius, halfHeight, false);
		PlaceCollisionShape(capsule, FTransform(FRotationMatrix::MakeFromZ(direction).ToQuat(), center), offset);
		capsule->RegisterComponent();
		start = end;
	}
}

UInstancedStaticMeshComponent* UQPSplineMeshGenerationLibrary::BuildSplineMeshCollisionWithDistanceFieldProxies(
	USplineComponent* spline, const FVector& collisionExtent, float stepLength, const FVector& offset, FName collisionProfile,
	UStaticMesh* proxyMesh, USceneComponent* attachParent)
{
	constexpr float Tolerance = 22.f;
	constexpr float StepShare = 0.8f;
	constexpr double ProxySize = 100;
	check(spline);
	USceneComponent* const holder = attachParent ? attachParent : spline;
	UInstancedStaticMeshComponent* const proxies = NewObject<UInstancedStaticMeshComponent>(holder->GetOuter());
	proxies->SetStaticMesh(proxyMesh);
	proxies->SetMobility(holder->Mobility);
	proxies->SetupAttachment(holder);
	proxies->SetCollisionProfileName(collisionProfile);
	proxies->SetVisibility(false, true);
	proxies->SetAffectDistanceFieldLighting(true);
	proxies->bAffectDynamicIndirectLighting = true;
	proxies->bUseAsOccluder = true;

	FVector start = spline->GetLocationAtSplinePoint(0, World);
	FVector lastDirection = spline->GetDirectionAtSplinePoint(0, World);
	float distance = 0.f;
	bool isMore = spline->GetSplineLength() > 0;
	while (isMore)
	{
		const float startDistance = distance;
		FVector end;
		float length = 0.f;
		isMore =
			GetNextDistanceExceedingTolerance(spline, start, distance, StepShare * stepLength, Tolerance, distance, end, length);
		const FVector direction = (end - start).GetSafeNormal();
		const double overlap = FMath::Acos(direction | lastDirection) * collisionExtent.Y;
		const FVector right = spline->GetRightVectorAtDistanceAlongSpline((startDistance + distance) / 2, World);
		const FVector halfExtent((length + overlap / 2) / 2 - 0.05, collisionExtent.Y, collisionExtent.Z);
		proxies->AddInstance(FTransform(FRotationMatrix::MakeFromXY(direction, right).ToQuat(),
								 (start + end) / 2 - direction * (overlap / 2) + offset, halfExtent * (2 / ProxySize)),
			true);
		lastDirection = direction;
		start = end;
	}
	proxies->RegisterComponent();
	return proxies;
}
