#include "Decor/QPBuildableFoundation.h"
#include "Engine/HitResult.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/Logistics/QPPipelineHologram.h"
#include "Holograms/Logistics/QPPipelineSupportHologram.h"
#include "Holograms/Structures/QPWallAttachmentHologram.h"
#include "Math/RotationMatrix.h"
#include "Pipes/QPBuildablePassthrough.h"
#include "Pipes/QPBuildablePipeline.h"
#include "Pipes/QPPipeConnectionComponentBase.h"
#include "VarnholtLog.h"

// Placement of the start and the end in each frame, and the directions of the pipe there

void AQPPipelineHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	AQPPipelineSupportHologram* const stand = mChildPoleHologram[1];
	if (mBuildStep == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding && IsValid(mChildPoleHologram[1].Get()) &&
		!IsEndTiltKept(hitResult))
	{
		stand->ResetVerticalRotation();
		stand->UpdateSupportLengthRelativeLoc();
	}
	Super::SetHologramLocationAndRotation(hitResult);
}

void AQPPipelineHologram::PostHologramPlacement(const FHitResult& hitResult)
{
	Super::PostHologramPlacement(hitResult);
	const FHitResult& aim = UpdateAim(hitResult);
	if (!IsPlacingStart())
	{
		RoutePipe(aim);
	}
	else if (!IsValid(mUpgradedPipeline.Get()))
	{
		RouteStub(aim);
	}
}

// Start of the pipe

AQPPipelineHologram::FPipeEnd AQPPipelineHologram::GetHoleEnd(const AQPBuildablePassthrough* hole, const FVector& direction) const
{
	constexpr float Inside = 25;
	return {hole->GetActorLocation() + direction * (hole->GetSnappedBuildingThickness() / 2 - Inside), direction};
}

AQPPipelineHologram::FPipeEnd AQPPipelineHologram::FindStart(const FHitResult& hitResult) const
{
	if (const AQPBuildablePassthrough* const hole = GetPassthrough(0))
	{
		return GetHoleEnd(hole, mPassthroughSnapDirection);
	}
	if (GetSnappedConnection(0))
	{
		return {mSnappedConnectionComponents[0]->GetConnectorLocation(),
			GetNormalTowards(*mSnappedConnectionComponents[0], FindGoal(hitResult))};
	}
	const UQPPipeConnectionComponentBase* const hold = FindSupportConnection(0);
	const UQPPipeConnectionComponentBase* const from = hold ? hold : mConnectionComponents[0].Get();
	return {from->GetConnectorLocation(), -from->GetConnectorNormal()};
}

void AQPPipelineHologram::RouteStub(const FHitResult& hitResult)
{
	constexpr double StubLength = 200;
	if (!IsEndHeld(0) && !FindSupportConnection(0))
	{
		return;
	}
	const FPipeEnd start = FindStart(hitResult);
	SetActorLocationAndRotation(
		GetPassthrough(0) ? GetPassthrough(0)->GetActorLocation() : start.Location, FRotator::ZeroRotator);
	RouteSelectedSplineMode(start, {start.At(StubLength), -start.Normal}, !IsEndHeld(0));
}

// Routing the pipe from its start to its end

void AQPPipelineHologram::RoutePipe(const FHitResult& hitResult)
{
	const FPipeEnd start = FindStart(hitResult);
	const AQPBuildableHologram* const support = FindSupport(1);
	FPipeEnd end;
	if (support)
	{
		end = support == mChildPoleHologram[1] ? FindEndOnStand(start, hitResult) : FindEndOnWall(start);
	}
	else if (GetPassthrough(1))
	{
		end = FindEndInHole(hitResult);
	}
	else if (GetSnappedConnection(1))
	{
		end = {mSnappedConnectionComponents[1]->GetConnectorLocation(),
			GetNormalTowards(*mSnappedConnectionComponents[1], hitResult.Location)};
	}
	else
	{
		UE_LOG(LogHologram, Warning, TEXT("AQPPipelineHologram::PostHologramPlacement - Endpoint not set."));
		return;
	}
	RouteSelectedSplineMode(start, end);
	if (mBuildStep == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding && support && !IsEndDirectionKept())
	{
		TurnSupportToEnd(end);
	}
}

void AQPPipelineHologram::TurnSupportToEnd(const FPipeEnd& end)
{
	if (FindSupport(1) == mChildPoleHologram[1])
	{
		mChildPoleHologram[1]->SnapToConnection(mConnectionComponents[1], this);
	}
	else if (!end.Normal.IsZero())
	{
		AQPWallAttachmentHologram* const support = mChildWallPoleHologram[1];
		support->SetActorRotation(FRotationMatrix::MakeFromXY(support->GetActorForwardVector(), -end.Normal).ToQuat());
	}
}

bool AQPPipelineHologram::IsEndTiltKept(const FHitResult& hitResult) const
{
	return sPreserveEndPoleVerticalAngle && !Cast<AQPBuildableFoundation>(hitResult.GetActor());
}

FVector AQPPipelineHologram::FindLevelNormal(const FPipeEnd& start, const FVector& end) const
{
	constexpr double Vertical = 1e-8;
	const FVector way = (start.At(2 * mBendRadius) - end).GetSafeNormal();
	return FMath::Abs(FMath::Abs(float(way.Z)) - 1) > Vertical ? way.GetSafeNormal2D() : -start.Normal;
}

FVector AQPPipelineHologram::FindMainDirection(const FPipeEnd& start, const FVector& aim) const
{
	constexpr double TooClose = 50;
	constexpr double Steep = 0.9;
	constexpr double Sideways = 0.7072;
	const FVector way = aim - start.At(-mBendRadius);
	if (way.Size() <= TooClose)
	{
		return FVector::ZeroVector;
	}
	const FQuat frame = mConnectionComponents[0]->GetComponentQuat();
	const FVector local = frame.UnrotateVector(way.GetSafeNormal());
	const FVector axis = FMath::Abs(local.Z) >= Steep      ? FVector(0, 0, local.Z)
						 : FMath::Abs(local.Y) >= Sideways ? FVector(0, local.Y, 0)
														   : FVector(local.X, 0, 0);
	return frame.RotateVector(axis.GetSafeNormal());
}

AQPPipelineHologram::FPipeEnd AQPPipelineHologram::FindEndOnStand(const FPipeEnd& start, const FHitResult& hitResult) const
{
	constexpr float NoTilt = 0.1f;
	const AQPPipelineSupportHologram* const stand = mChildPoleHologram[1];
	const UQPPipeConnectionComponentBase* const hold = stand->GetSnapConnection();
	const bool isTilted = FMath::Abs(stand->GetVerticalAngle()) > NoTilt;
	const bool isKept = IsEndDirectionKept();
	FPipeEnd end{hold->GetConnectorLocation(), isTilted || isKept ? -hold->GetConnectorNormal() : FVector::ZeroVector};
	if (mBuildStep == ESplineHologramBuildStep::SHBS_PlacePoleOrSnapEnding && !isKept && IsCurrentBuildMode(mBuildModeHorzToVert))
	{
		const FVector direction = FindMainDirection(start, hitResult.Location);
		end.Normal = direction.IsZero() ? end.Normal : -direction;
	}
	if (!isTilted && !IsEndTiltKept(hitResult))
	{
		end.Normal = isKept ? end.Normal.GetSafeNormal2D() : FindLevelNormal(start, end.Location);
	}
	return end;
}

AQPPipelineHologram::FPipeEnd AQPPipelineHologram::FindEndOnWall(const FPipeEnd& start) const
{
	const FVector location = mChildWallPoleConnection[1]->GetConnectorLocation();
	if (IsEndDirectionKept())
	{
		return {location, -mChildWallPoleConnection[1]->GetConnectorNormal()};
	}
	const FVector way = start.At(2 * mBendRadius) - location;
	return {location, FVector::VectorPlaneProject(way, mChildWallPoleHologram[1]->GetActorForwardVector()).GetSafeNormal()};
}

AQPPipelineHologram::FPipeEnd AQPPipelineHologram::FindEndInHole(const FHitResult& hitResult) const
{
	const AQPBuildablePassthrough* const hole = GetPassthrough(1);
	const bool isAbove = GetSnappedConnection(1) ? mSnappedConnectionComponents[1] == hole->GetBottomSnappedConnection()
												 : hitResult.Location.Z >= hole->GetActorLocation().Z;
	return GetHoleEnd(hole, isAbove ? FVector::UpVector : FVector::DownVector);
}

// Rotation of the supports

void AQPPipelineHologram::Scroll(int32 delta)
{
	if (!IsChoosingPlace())
	{
		if (AQPSupportHologram* const stand = GetStandingSupport(GetActiveEnd()))
		{
			stand->Scroll(delta);
		}
		return;
	}
	if (!IsPlacingStart() && !Exchange(mHasScrolledEndPole, true))
	{
		// So far, the routing has rotated the support. From now on, the player rotates it, starting from its current rotation.
		if (AQPBuildableHologram* const support = FindSupport(1))
		{
			support->UpdateRotationValuesFromTransform();
		}
		if (AQPPipelineSupportHologram* const stand = mChildPoleHologram[1]; stand && IsValid(stand) && !stand->IsDisabled())
		{
			stand->ResetVerticalRotation();
		}
	}
	for (AQPBuildableHologram* const support : GetSupports(GetActiveEnd()))
	{
		support->Scroll(delta);
	}
}
