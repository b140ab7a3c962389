#include "Conveyors/QPConveyorBeltVisibilityMesh.h"

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorItemSubsystem.h"

static constexpr float PlaceDistance = 30.f;

UQPConveyorBeltVisibilityMesh::UQPConveyorBeltVisibilityMesh()
{
	SetCollisionEnabled(ECollisionEnabled::NoCollision);
	ComponentTags.Add(TEXT("HologramIgnore"));
}

AQPBuildableConveyorBase* UQPConveyorBeltVisibilityMesh::GetConveyor() const
{
	AQPBuildableConveyorBase* const conveyor = Cast<AQPBuildableConveyorBase>(GetOwner());
	return IsValid(conveyor) ? conveyor : nullptr;
}

FBoxSphereBounds UQPConveyorBeltVisibilityMesh::CalcBounds(const FTransform& localToWorld) const
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	if (!conveyor)
	{
		return FBoxSphereBounds(localToWorld.GetLocation(), FVector::ZeroVector, 0);
	}
	constexpr int32 NumSamples = 8;
	FBox box(ForceInit);
	for (int32 index = 0; index <= NumSamples; ++index)
	{
		FVector location;
		FVector direction;
		conveyor->GetLocationAndDirectionAtOffset(conveyor->GetLength() * float(index) / NumSamples, location, direction);
		box += location;
	}
	return FBoxSphereBounds(box.ExpandBy(60));
}

void UQPConveyorBeltVisibilityMesh::ReportVisibility()
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	AQPConveyorItemSubsystem* const items = AQPConveyorItemSubsystem::Get(GetWorld());
	if (conveyor && items && !conveyor->GetBlueprintDesigner())
	{
		items->ReportVisibleBelt(this);
		mIsRelevant = true;
	}
}

FTransform UQPConveyorBeltVisibilityMesh::GetPlace(float offset)
{
	const AQPBuildableConveyorBase* const conveyor = GetConveyor();
	if (mPlaces.IsEmpty())
	{
		const int32 count = FMath::CeilToInt(conveyor->GetLength() / PlaceDistance) + 1;
		for (int32 index = 0; index < count; ++index)
		{
			FVector location;
			FVector direction;
			conveyor->GetLocationAndDirectionAtOffset(
				FMath::Min(float(index) * PlaceDistance, conveyor->GetLength()), location, direction);
			// Items stand upright in a lift.
			mPlaces.Emplace(conveyor->GetIsConveyorLift() ? conveyor->GetActorQuat() : direction.ToOrientationQuat(), location);
		}
	}
	const float place = FMath::Clamp(offset / PlaceDistance, 0.f, float(mPlaces.Num() - 1));
	const int32 before = FMath::FloorToInt(place);
	const FTransform& from = mPlaces[before];
	const FTransform& to = mPlaces[FMath::Min(before + 1, mPlaces.Num() - 1)];
	const float part = place - float(before);
	return FTransform(FQuat::Slerp(from.GetRotation(), to.GetRotation(), part),
		FMath::Lerp(from.GetLocation(), to.GetLocation(), double(part)));
}
