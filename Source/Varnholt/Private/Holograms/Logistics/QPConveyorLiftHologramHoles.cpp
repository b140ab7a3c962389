// Lifts through holes in floors

#include "Conveyors/QPBuildableConveyorLift.h"
#include "Engine/HitResult.h"
#include "Holograms/Logistics/QPConveyorLiftHologram.h"
#include "Pipes/QPBuildablePassthrough.h"

UQPFactoryConnectionComponent* AQPConveyorLiftHologram::GetPartnerInHole(
	const AQPBuildablePassthrough* hole, const FVector& direction)
{
	return Cast<UQPFactoryConnectionComponent>(
		direction.Z > 0 ? hole->GetBottomSnappedConnection() : hole->GetTopSnappedConnection());
}

AQPBuildablePassthrough* AQPConveyorLiftHologram::FindHole(const FHitResult& hitResult)
{
	if (const AQPBuildableConveyorLift* const lift = Cast<AQPBuildableConveyorLift>(hitResult.GetActor()))
	{
		const double middle = lift->GetActorLocation().Z + lift->GetTopTransform().GetTranslation().Z / 2;
		for (AQPBuildablePassthrough* const hole : lift->GetSnappedPassthroughs())
		{
			const double height = hole ? hole->GetActorLocation().Z : middle;
			if ((hitResult.Location.Z - height) * (middle - height) < 0)
			{
				return hole;
			}
		}
	}
	return Cast<AQPBuildablePassthrough>(hitResult.GetActor());
}

bool AQPConveyorLiftHologram::TrySnapToActor(const FHitResult& hitResult)
{
	const AQPBuildablePassthrough* const last = GetPassthrough(mPlacementStep);
	mSnappedPassthroughs[mPlacementStep] = nullptr;
	// Removes the passthrough of a lift at which the player has aimed before. TakeShapeOf sets it for both ends.
	mSnappedPassthroughs[1] = nullptr;
	AQPBuildablePassthrough* const hole = FindHole(hitResult);
	if (!hole || hole->GetConnectionClass() != mConnectionComponents[0]->GetClass())
	{
		return false;
	}
	if (IsPlacingTop())
	{
		PutTopIntoHole(hole);
	}
	else
	{
		PutFootIntoHole(hole, hitResult);
	}
	if (GetPassthrough(mPlacementStep) != last)
	{
		OnSnap();
	}
	UpdateConnectionDirections();
	return GetPassthrough(mPlacementStep) != nullptr;
}

void AQPConveyorLiftHologram::PutFootIntoHole(AQPBuildablePassthrough* hole, const FHitResult& hitResult)
{
	FVector direction;
	if (!hole->GetValidAttachDirection(direction))
	{
		return;
	}
	if (direction.IsZero())
	{
		direction = hitResult.Location.Z < hole->GetActorLocation().Z ? FVector::DownVector : FVector::UpVector;
	}
	mSnappedPassthroughDirection = direction;
	mSnappedBuilding = hole;
	mSnappedPassthroughs[0] = hole;
	const FRotator facing = hole->GetActorForwardVector().ToOrientationRotator();
	SetActorLocationAndRotation(
		hole->GetActorLocation(), FRotator(facing.Pitch, facing.Yaw + ApplyScrollRotationTo(0), facing.Roll));
	UpdateTopTransform(hitResult, FRotator::ZeroRotator);
	mConnectionComponents[0]->SetRelativeTransform(FTransform(FVector::UpVector.ToOrientationQuat()));
	mSnappedConnectionComponents[0] = GetPartnerInHole(hole, direction);
	OnRep_TopTransform();
}

void AQPConveyorLiftHologram::PutTopIntoHole(AQPBuildablePassthrough* hole)
{
	constexpr double SideTolerance = 1.e-4;
	const FVector way = GetActorLocation() - hole->GetActorLocation();
	FVector direction;
	const bool isUpright = FMath::Abs(FMath::Abs(way.GetSafeNormal().Z) - 1) <= SideTolerance;
	// The top of the lift fits only into a hole exactly above or below its foot. The hole's side toward the foot must be free.
	if (hole == GetPassthrough(0) || !isUpright || !hole->GetValidAttachDirection(direction) || way.Z * direction.Z < 0)
	{
		return;
	}
	UQPFactoryConnectionComponent* const partner = GetPartnerInHole(hole, direction);
	mTopTransform = FTransform(FRotator(0, ApplyScrollRotationTo(0), 0), -way);
	mConnectionComponents[1]->SetRelativeTransform(mTopTransform);
	if (partner && partner->GetDirection() == mConnectionComponents[1]->GetDirection())
	{
		return;
	}
	mSnappedConnectionComponents[1] = partner;
	mSnappedPassthroughs[1] = hole;
	OnRep_TopTransform();
}
