#include "Holograms/Structures/QPLadderHologram.h"

#include "Components/InstancedStaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableLadder.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Net/Replication.h"

/** Half the depth of a ladder, in cm */
static constexpr double HalfDepth = 5.;

AQPLadderHologram::AQPLadderHologram()
{
	mInstancedMeshComponent = CreateDefaultSubobject<UInstancedStaticMeshComponent>(TEXT("Instanced Mesh Component"));
	mInstancedMeshComponent->SetupAttachment(RootComponent);
	SetupPreviewMesh(mInstancedMeshComponent);
}

void AQPLadderHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPLadderHologram, mBuildStep);
	DOREPLIFETIME(AQPLadderHologram, mTargetSegmentHeight);
}

void AQPLadderHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableWall::StaticClass());
	AddValidHitClass(AQPBuildableLadder::StaticClass());
	if (const AQPBuildableLadder* const ladder = GetDefaultBuildable<AQPBuildableLadder>())
	{
		mMeshHeight = ladder->GetLadderMeshHeight();
		mWidth = ladder->GetLadderWidth();
		mMaxSegmentCount = ladder->GetMaxLadderSegmentCount();
		mInstancedMeshComponent->SetStaticMesh(ladder->GetLadderSegmentMesh());
	}
	OnRep_TargetSegmentHeight();
	SetMaterialState(mPlacementMaterialState);
}

// Build steps

void AQPLadderHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mBuildStep = ELadderHologramBuildStep::LHBS_AdjustHeight; // only finished previews are sent
}

bool AQPLadderHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mBuildStep == ELadderHologramBuildStep::LHBS_AdjustHeight || Super::IsValidHitResult(hitResult);
}

bool AQPLadderHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep == ELadderHologramBuildStep::LHBS_AdjustHeight)
	{
		return true;
	}
	mBuildStep = ELadderHologramBuildStep::LHBS_AdjustHeight;
	mPlacementPosition = GetActorLocation();
	SetIsChanged(true);
	return false;
}

void AQPLadderHologram::CheckValidFloor()
{
	if (mBuildStep != ELadderHologramBuildStep::LHBS_AdjustHeight)
	{
		Super::CheckValidFloor();
	}
	const FVector top = GetActorLocation() + FVector(0, 0, (FMath::Abs(mTargetSegmentHeight) + 1) * mMeshHeight);
	if (IsBuried(GetActorLocation(), top, GetActorQuat().RotateVector(FVector(HalfDepth, mWidth * 0.5, 0))))
	{
		AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
	}
}

// Placing the first segment

bool AQPLadderHologram::TrySnapToActor(const FHitResult& hitResult)
{
	constexpr double FromWall = 50.;
	if (mBuildStep != ELadderHologramBuildStep::LHBS_SnapToActor)
	{
		return false;
	}
	Unsnap();
	mCanDragDown = true;
	mCanDragUp = true;

	AActor* const actor = hitResult.GetActor();
	FVector location = hitResult.Location;
	FRotator rotation = FRotator::ZeroRotator;
	bool hasSnapped = false;
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		hasSnapped = FMath::IsNearlyZero(wall->mAngularDepth);
		if (hasSnapped)
		{
			SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, EAxis::X, FVector(FromWall, 0, 0),
				0.f, location, rotation);
		}
	}
	else if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		hasSnapped = SnapToAimedFoundation(foundation, hitResult, location, rotation);
	}
	else
	{
		hasSnapped = SnapToLadder(actor, hitResult, location, rotation);
	}
	if (hasSnapped)
	{
		mSnappedBuilding = CastChecked<AQPBuildable>(actor);
		SetActorLocationAndRotation(location, rotation);
	}
	return hasSnapped;
}

bool AQPLadderHologram::SnapToLadder(
	const AActor* actor, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	const AQPBuildableLadder* const ladder = Cast<AQPBuildableLadder>(actor);
	if (!ladder)
	{
		return false;
	}
	const FVector foot = ladder->GetActorLocation();
	const float height = ladder->GetLadderHeight();
	const bool goesOnTop = hitResult.Location.Z - foot.Z > height * mLadderBottomSnapThreshold;
	(goesOnTop ? mCanDragDown : mCanDragUp) = false;
	out_location = foot + FVector(0, 0, goesOnTop ? height : -mMeshHeight);
	out_rotation = ladder->GetActorRotation();
	return true;
}

bool AQPLadderHologram::SnapToAimedFoundation(
	AQPBuildableFoundation* foundation, const FHitResult& hitResult, FVector& out_location, FRotator& out_rotation)
{
	constexpr double FromSide = 10.;
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	if (side == EFoundationSide::FoundationTop)
	{
		// A ladder does not snap to the top side of a foundation. It stands there as on normal ground.
		mCanDragDown = false;
		return false;
	}
	if (side == EFoundationSide::Invalid || foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
	{
		return false;
	}
	SnapToFoundationSide(foundation, outwards, EAxis::X, out_location, out_rotation);
	out_location.Z -= mMeshHeight;
	if (side == EFoundationSide::FoundationBottom)
	{
		out_rotation = (foundation->GetActorQuat() * FRotator(0, ApplyScrollRotationTo(0), 0).Quaternion()).Rotator();
		mCanDragUp = false;
	}
	else
	{
		out_location += foundation->GetActorTransform().TransformVector(outwards) * FromSide;
	}
	return true;
}

// Length

void AQPLadderHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	constexpr double Tolerance = 0.01;
	if (mBuildStep == ELadderHologramBuildStep::LHBS_SnapToActor)
	{
		Super::SetHologramLocationAndRotation(hitResult);
		return;
	}
	const double height = FHologramHelpers::CalcVisibleHeight(hitResult, mPlacementPosition);
	const int32 segments = mMeshHeight > 0 ? FMath::FloorToInt((height + Tolerance) / mMeshHeight) : 0;
	const int32 target = FMath::Clamp(segments, mCanDragDown ? 1 - mMaxSegmentCount : 0, mCanDragUp ? mMaxSegmentCount - 1 : 0);
	if (Exchange(mTargetSegmentHeight, target) != target)
	{
		OnRep_TargetSegmentHeight();
	}
	SetActorLocation(mPlacementPosition + FVector(0, 0, FMath::Min(mTargetSegmentHeight, 0) * mMeshHeight));
}

bool AQPLadderHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mTargetSegmentHeight > -mMaxSegmentCount && mTargetSegmentHeight < mMaxSegmentCount;
}

void AQPLadderHologram::OnRep_TargetSegmentHeight()
{
	const AQPBuildableLadder* const ladder = GetDefaultBuildable<AQPBuildableLadder>();
	mInstancedMeshComponent->ClearInstances();
	// Only a malicious server sends more than the maximum.
	const int32 last = ladder ? FMath::Min(FMath::Abs(mTargetSegmentHeight), ladder->GetMaxLadderSegmentCount()) : INDEX_NONE;
	for (int32 segment = 0; segment <= last; ++segment)
	{
		mInstancedMeshComponent->AddInstance(ladder->GetSegmentTransform(segment));
	}
	UpdateClearance();
}

void AQPLadderHologram::UpdateClearance()
{
	const double others = FMath::Abs(mTargetSegmentHeight) * mMeshHeight * 0.5;
	const FVector center(0, 0, mMeshHeight * 0.5 + others);
	const FVector room(HalfDepth, mWidth * 0.45, mMeshHeight * 0.45 + others);
	mLadderClearanceData.ClearanceBox = FBox(center - room, center + room);
}

void AQPLadderHologram::GetClearanceData(TArray<const FQPClearanceData*>& out_ClearanceData) const
{
	Super::GetClearanceData(out_ClearanceData);
	out_ClearanceData.Add(&mLadderClearanceData);
}

void AQPLadderHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	CastChecked<AQPBuildableLadder>(inBuildable)->SetNumSegments(FMath::Abs(mTargetSegmentHeight) + 1, true);
}
