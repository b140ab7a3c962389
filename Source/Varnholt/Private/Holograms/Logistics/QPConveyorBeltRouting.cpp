#include "Buildables/QPBuildable.h"
#include "Components/SplineMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Engine/HitResult.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/Logistics/QPConveyorBeltHologram.h"
#include "Holograms/Logistics/QPConveyorPoleHologram.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Splines/QPSplineMeshGenerationLibrary.h"
#include "Splines/SplineBuilder.h"
#include "Splines/SplineUtils.h"

// Finds location and normal of both belt ends, then a route between them. Normals point from the connected building toward the belt.

void AQPConveyorBeltHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	const FHitResult& aim = UpdateAim(hitResult);
	if (!IsPlacingStart())
	{
		RouteBelt(aim);
	}
	else if (!IsValid(mUpgradedConveyorBelt.Get()))
	{
		RouteStub(aim);
	}
}

void AQPConveyorBeltHologram::RouteStub(const FHitResult& hitResult)
{
	constexpr double StubLength = 200;
	FVector start;
	FVector normal;
	if (GetSnappedConnection(0))
	{
		start = mSnappedConnectionComponents[0]->GetConnectorLocation();
		normal = GetNormalTowards(*mSnappedConnectionComponents[0], hitResult.Location);
	}
	else if (const UQPFactoryConnectionComponent* const hold = FindSupportConnection(0))
	{
		const bool isReversed = mReverseWallPoleDirection && FindSupport(0) == mChildWallPoleHologram[0];
		start = hold->GetConnectorLocation();
		normal = isReversed ? hold->GetConnectorNormal() : -hold->GetConnectorNormal();
	}
	else
	{
		return;
	}
	SetActorLocationAndRotation(start, FRotator::ZeroRotator);
	Route(start, normal, start + normal * StubLength, -normal.GetSafeNormal2D());
}

void AQPConveyorBeltHologram::RouteBelt(const FHitResult& hitResult)
{
	const UQPFactoryConnectionComponent* const hold = FindSupportConnection(0);
	const FVector startNormal = GetSnappedConnection(0) ? GetNormalTowards(*mSnappedConnectionComponents[0], FindGoal(hitResult))
														: -(hold ? hold : mConnectionComponents[0].Get())->GetConnectorNormal();
	const FVector start = mConnectionComponents[0]->GetConnectorLocation();
	const AQPBuildableHologram* const support = FindSupport(1);
	if (GetSnappedConnection(1))
	{
		Route(start, startNormal, mSnappedConnectionComponents[1]->GetConnectorLocation(),
			GetNormalTowards(*mSnappedConnectionComponents[1], hitResult.Location));
	}
	else if (!support || !FindSupportConnection(1))
	{
		return;
	}
	else if (support == mChildWallPoleHologram[1])
	{
		RouteToWallPole(start, startNormal);
	}
	else if (support == mChildCeilingPoleHologram[1])
	{
		RouteToCeilingPole(start, startNormal);
	}
	else
	{
		RouteToFloorPole(start, startNormal);
	}
}

void AQPConveyorBeltHologram::RouteToWallPole(const FVector& start, FVector startNormal)
{
	constexpr double NearlyZero = 0.5;
	const UQPFactoryConnectionComponent* const hold = mChildWallPoleSnapConnection[1];
	const FVector end = hold->GetConnectorLocation();
	const FVector way = (end - start).GetSafeNormal();
	const FVector normal = hold->GetConnectorNormal();
	// A belt can end at either side of the wall pole. Uses the side that faces the start of the belt.
	const FVector along = (normal * (normal | way)).GetSafeNormal();
	FVector endNormal = along.GetAbsMax() <= NearlyZero ? normal : -along;
	if (FindSupport(0) && FindSupport(0) == mChildWallPoleHologram[0])
	{
		startNormal *= startNormal | way;
	}
	else if (mReverseWallPoleDirection)
	{
		endNormal = -endNormal;
	}
	Route(start, startNormal, end, endNormal);
}

void AQPConveyorBeltHologram::RouteToCeilingPole(const FVector& start, const FVector& startNormal)
{
	const UQPFactoryConnectionComponent* const hold = mChildCeilingPoleSnapConnection[1];
	const bool isKept = IsEndDirectionKept();
	Route(start, startNormal, hold->GetConnectorLocation(), isKept ? -hold->GetConnectorNormal() : FVector::ZeroVector);
	if (!isKept)
	{
		HangCeilingPoleAtEnd();
	}
}

void AQPConveyorBeltHologram::HangCeilingPoleAtEnd()
{
	AQPWallAttachmentHologram* const pole = mChildCeilingPoleHologram[1];
	pole->SetActorTransform(
		mChildCeilingPoleSnapConnection[1]->GetRelativeTransform().Inverse() * mConnectionComponents[1]->GetComponentTransform());
	pole->UpdateRotationValuesFromTransform();
	if (const AQPBuildable* const ceiling = pole->GetSnappedBuilding(); IsValid(ceiling))
	{
		const double yaw = ceiling->GetActorRotation().Yaw - pole->GetScrollRotateValue();
		pole->SetScrollRotateValue(FMath::TruncToInt(FRotator::NormalizeAxis(yaw)));
	}
}

void AQPConveyorBeltHologram::RouteToFloorPole(const FVector& start, const FVector& startNormal)
{
	AQPConveyorPoleHologram* const pole = mChildPoleHologram[1];
	const UQPFactoryConnectionComponent* const hold = pole->GetSnapConnection();
	const bool isKept = IsEndDirectionKept();
	// Once the player has placed the pole, it stands at the end of the belt. Routes to where the player aimed, so that the pole stays there,
	// and returns there when the player changes the build mode and back.
	const bool isPlaced = IsHologramLocked() ? IsStraightMode() : !IsChoosingPlace();
	const FVector way = isPlaced ? mWayFromEndToAim : FVector::ZeroVector;
	const FVector end = hold->GetConnectorLocation() + way;
	const FVector endNormal = IsStraightMode() ? FVector::ZeroVector
							  : isKept         ? -hold->GetConnectorNormal()
											   : -(end - start).GetSafeNormal2D();
	Route(start, startNormal, end, endNormal);
	if (isKept)
	{
		if (!IsHologramLocked())
		{
			pole->SetActorLocation(pole->GetActorLocation() + way);
			mWayFromEndToAim = FVector::ZeroVector;
		}
		return;
	}
	mWayFromEndToAim = end - mConnectionComponents[1]->GetConnectorLocation();
	pole->SnapToConnection(mConnectionComponents[1], this);
	pole->UpdateRotationValuesFromTransform();
	if ((hold->GetConnectorNormal() | mConnectionComponents[1]->GetConnectorNormal()) < 0)
	{
		pole->SetActorRotation(pole->GetActorQuat() * FRotator(0, 180, 0).Quaternion());
		pole->SetScrollRotateValue(pole->GetScrollRotateValue() - 180);
	}
}

// Calculation of the route

void AQPConveyorBeltHologram::Route(
	const FVector& startPosition, const FVector& startNormal, const FVector& endPosition, const FVector& endNormal)
{
	AutoRouteSpline(startPosition, startNormal, endPosition, endNormal);
	UpdateSplineComponent();
}

float AQPConveyorBeltHologram::GetEndClearance(int32 end) const
{
	const UQPFactoryConnectionComponent* const connection =
		GetSnappedConnection(end) ? mSnappedConnectionComponents[end].Get() : FindSupportConnection(end);
	return connection ? connection->GetConnectorClearance() : 0;
}

void AQPConveyorBeltHologram::AutoRouteSpline(
	const FVector& startPosition, const FVector& startNormal, const FVector& endPosition, const FVector& endNormal)
{
	if (!FindCourse(mSplineData, {startPosition, startNormal, GetEndClearance(0)}, {endPosition, endNormal, GetEndClearance(1)}))
	{
		AddConstructDisqualifier(UQPCDConveyorInvalidShape::StaticClass());
	}
}

bool AQPConveyorBeltHologram::FindCourse(TArray<FSplinePointData>& out_points, const FEnd& from, const FEnd& to) const
{
	constexpr double InLine = 5;
	constexpr float Alignment = 0.999f;
	constexpr float LeastClearance = 0.0001f;
	const FTransform& space = GetActorTransform();
	const FVector start = space.InverseTransformPosition(from.Position);
	const FVector away = space.InverseTransformVector(from.Normal);
	const FVector end = space.InverseTransformPosition(to.Position);
	const FVector normal = space.InverseTransformVector(to.Normal);

	FSplineBuilder builder(out_points);
	builder.Start(start, away);
	if (FMath::Abs(end.Z - start.Z) < InLine && FMath::Abs((away ^ FVector::UpVector) | (end - start)) < InLine &&
		FSplineUtils::BuildStraightSpline2D(builder, end, normal, Alignment))
	{
		return true;
	}
	if (from.Clearance > LeastClearance)
	{
		builder.AddSegment(start + away * from.Clearance, away * (from.Clearance * 0.5));
	}
	// `normal` is zero if the end is not connected. Only connected ends get a straight part.
	const float endClearance = normal.IsZero() ? 0 : to.Clearance;
	const FVector target = end + normal * endClearance;
	const bool isSound = IsStraightMode()
							 ? FSplineUtils::Build90DegreeSpline2D(builder, mBendRadius, mBendRadius, target, normal)
							 : FSplineUtils::BuildStraightSpline2D(builder, target, normal, Alignment) ||
								   FSplineUtils::BuildBendStraightBendSpline2D(builder, mBendRadius, mBendRadius, target, normal);
	if (endClearance > LeastClearance)
	{
		builder.AddSegment(end, normal * (endClearance * -0.5));
	}
	return isSound;
}

double AQPConveyorBeltHologram::FindMissingRoom() const
{
	const FTransform& space = GetActorTransform();
	return FindMissingRoom({space.TransformPosition(mSplineData[0].Location),
							   space.TransformVector(mSplineData[0].LeaveTangent.GetSafeNormal()), GetEndClearance(0)},
		{space.TransformPosition(mSplineData.Last().Location),
			space.TransformVector(-mSplineData.Last().ArriveTangent.GetSafeNormal()), GetEndClearance(1)});
}

double AQPConveyorBeltHologram::FindMissingRoom(
	const UQPFactoryConnectionComponent& from, const UQPFactoryConnectionComponent& to) const
{
	const auto getEnd = [](const UQPFactoryConnectionComponent& end) {
		return FEnd{end.GetComponentLocation(), end.GetForwardVector(), end.GetConnectorClearance()};
	};
	return FindMissingRoom(getEnd(from), getEnd(to));
}

double AQPConveyorBeltHologram::FindMissingRoom(const FEnd& start, const FEnd& end) const
{
	constexpr double Step = 50.;
	constexpr double Farthest = 1000.;
	const FVector away = (end.Position - start.Position).GetSafeNormal2D();
	TArray<FSplinePointData> points;
	for (double room = 0.; room <= Farthest; room += Step)
	{
		if (FindCourse(points, start, {end.Position + away * room, end.Normal, end.Clearance}))
		{
			return room;
		}
	}
	return 0.;
}

// Rotation of the supports

void AQPConveyorBeltHologram::Scroll(int32 delta)
{
	if (!IsChoosingPlace())
	{
		if (AQPSupportHologram* const pole = GetStandingSupport(GetActiveEnd()))
		{
			pole->Scroll(delta);
		}
		return;
	}
	if (!IsPlacingStart() && IsStraightMode())
	{
		return;
	}
	const int32 end = GetActiveEnd();
	AQPConveyorPoleHologram* const pole = IsValid(mChildPoleHologram[end].Get()) ? mChildPoleHologram[end].Get() : nullptr;
	AQPWallAttachmentHologram* const ceilingPole =
		IsValid(mChildCeilingPoleHologram[end].Get()) ? mChildCeilingPoleHologram[end].Get() : nullptr;
	if (!IsPlacingStart() && !Exchange(mEndSupportScrolled, true))
	{
		// When the player rotates the pole for the first time, the rotation continues from the one that was chosen automatically.
		if (pole)
		{
			pole->UpdateRotationValuesFromTransform();
		}
		if (ceilingPole && mChildCeilingPoleSnapConnection[1])
		{
			HangCeilingPoleAtEnd();
		}
	}
	for (AQPHologram* const support : std::initializer_list<AQPHologram*>{pole, ceilingPole})
	{
		if (support)
		{
			support->Scroll(delta);
		}
	}
	mReverseWallPoleDirection = !mReverseWallPoleDirection;
}

// Meshes and clearance

void AQPConveyorBeltHologram::UpdateSplineComponent()
{
	Super::UpdateSplineComponent();
	UpdateEnds(mConnectionComponents[0], mConnectionComponents[1]);
	UpdateSplineMeshes(mMesh, mBeltMeshLength, mMaxSplineLength);
	for (USplineMeshComponent* const mesh : mSplineMeshes)
	{
		mesh->SetForcedLodModel(1);
	}
}

void AQPConveyorBeltHologram::OnRep_SplineData()
{
	Super::OnRep_SplineData();
	if (mSplineData.Num() >= 2 && mConnectionComponents[0] && mConnectionComponents[1])
	{
		mConnectionComponents[0]->SetRelativeLocation(mSplineData[0].Location);
		mConnectionComponents[1]->SetRelativeLocation(mSplineData.Last().Location);
	}
}

void AQPConveyorBeltHologram::UpdateClearanceData()
{
	mClearanceData.Reset();
	AQPBuildableConveyorBelt::CreateClearanceData(
		mSplineComponent, mSplineData, GetActorTransform(), mClearanceData, mMaxSplineLength);
}
