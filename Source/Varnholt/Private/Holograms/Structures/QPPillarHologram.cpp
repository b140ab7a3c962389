#include "Holograms/Structures/QPPillarHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "Math/Plane.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"
#include "Railways/QPBuildableRailroadTrack.h"

AQPPillarHologram::AQPPillarHologram()
{
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
	mInstancedMeshComponent = CreateDefaultSubobject<UInstancedStaticMeshComponent>(TEXT("Instanced Mesh Component"));
	mInstancedMeshComponent->SetupAttachment(RootComponent);
	SetupPreviewMesh(mInstancedMeshComponent);
}

void AQPPillarHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPillarHologram, mBuildStep);
	DOREPLIFETIME(AQPPillarHologram, mCurrentZoop);
}

void AQPPillarHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(AQPBuildableFoundation::StaticClass());
	AddValidHitClass(AQPBuildableWall::StaticClass());
	AddValidHitClass(AQPBuildableRailroadTrack::StaticClass());
	if (const AQPBuildablePillar* const pillar = GetDefaultBuildable<AQPBuildablePillar>())
	{
		mCachedSize = pillar->mSize;
	}
	ForEachComponent<UStaticMeshComponent>(false,
		[this](UStaticMeshComponent* mesh)
		{
			if (!mMeshComponent && !mesh->IsA<UInstancedStaticMeshComponent>() && mesh->ComponentHasTag(HOLOGRAM_MESH_TAG))
			{
				mMeshComponent = mesh;
			}
		});
	checkf(mMeshComponent, TEXT("Make sure we actually find a mesh!"));
	mInstancedMeshComponent->SetStaticMesh(mMeshComponent->GetStaticMesh());
	OnRep_CurrentZoop();
	SetMaterialState(mPlacementMaterialState);
}

// Build modes and build steps

void AQPPillarHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBuildModeZoop)
	{
		out_buildmodes.AddUnique(mBuildModeZoop);
	}
}

bool AQPPillarHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return mBuildStep == EPillarHologramBuildStep::PHBS_Zoop || Super::IsValidHitResult(hitResult);
}

bool AQPPillarHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep != EPillarHologramBuildStep::PHBS_Placement || !CanBeZooped() || !mBuildModeZoop ||
		!IsCurrentBuildMode(mBuildModeZoop))
	{
		return true;
	}
	SetIsChanged(true);
	mZoopStartLocation = GetActorLocation();
	mBuildStep = EPillarHologramBuildStep::PHBS_Zoop;
	return false;
}

void AQPPillarHologram::OnBuildModeChanged(TSubclassOf<UQPHologramBuildModeDescriptor> buildMode)
{
	if (mBuildStep == EPillarHologramBuildStep::PHBS_Zoop && buildMode != mBuildModeZoop)
	{
		SetZoop(0);
		mBuildStep = EPillarHologramBuildStep::PHBS_Placement;
		SetIsChanged(false);
	}
}

// Placement of the first pillar in a stack

void AQPPillarHologram::AdjustForGround(FVector& out_adjustedLocation, FRotator& out_adjustedRotation)
{
	Super::AdjustForGround(out_adjustedLocation, out_adjustedRotation);
	if (mSnappedBuilding)
	{
		out_adjustedLocation += out_adjustedRotation.RotateVector(FVector(0, 0, mCachedSize.Z * 0.5));
	}
}

void AQPPillarHologram::StandOn(const FVector& foot, const FQuat& rotation)
{
	SetActorLocationAndRotation(foot + rotation.RotateVector(FVector(0, 0, mCachedSize.Z * 0.5)), rotation.Rotator());
}

bool AQPPillarHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep == EPillarHologramBuildStep::PHBS_Zoop)
	{
		return false;
	}
	Unsnap();
	mBlockZoopDown = false;
	mBlockZoopUp = false;
	if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(hitResult.GetActor()))
	{
		return SnapToAimedFoundation(foundation, hitResult);
	}
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(hitResult.GetActor()))
	{
		SnapToAimedWall(wall, hitResult);
		return true;
	}
	if (AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(hitResult.GetActor()))
	{
		HangUnderTrack(track, hitResult);
		return true;
	}
	return Super::TrySnapToActor(hitResult);
}

bool AQPPillarHologram::SnapToAimedFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult)
{
	const auto [side, outwards] = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal));
	if (side == EFoundationSide::Invalid || foundation->mDisableAttachmentSnapOn.GetValueForSide(side))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
		return false;
	}
	mSnappedBuilding = foundation;
	mBlockZoopDown = true;
	FVector location = hitResult.Location;
	FRotator ignored = FRotator::ZeroRotator;
	SnapToFoundationSide(foundation, outwards, EAxis::X, location, ignored);
	// The pillar points away from the face. The player can rotate it around its long axis.
	const FVector up = foundation->GetActorQuat().RotateVector(outwards);
	const bool isUpright = side >= EFoundationSide::FoundationTop;
	const FVector heading = isUpright ? foundation->GetActorForwardVector() : foundation->GetActorUpVector();
	const FVector axis = isUpright ? foundation->GetActorUpVector() : up;
	StandOn(location, FRotationMatrix::MakeFromZX(up, heading.RotateAngleAxis(ApplyScrollRotationTo(0), axis)).ToQuat());
	return true;
}

void AQPPillarHologram::SnapToAimedWall(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	mSnappedBuilding = wall;
	mBlockZoopDown = true;
	const float turn = float(FMath::GridSnap(ApplyScrollRotationTo(0), float(GetRotationStep())));
	FVector location;
	FRotator rotation = FRotator::ZeroRotator;
	SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, EAxis::Z, FVector::ZeroVector, turn, location,
		rotation);
	StandOn(location, rotation.Quaternion());
}

void AQPPillarHologram::HangUnderTrack(AQPBuildableRailroadTrack* track, const FHitResult& hitResult)
{
	mSnappedBuilding = track;
	mBlockZoopUp = true;
	FVector place;
	FVector direction;
	track->FindTrackPositionClosestToWorldLocation(hitResult.Location).GetWorldLocationAndDirection(place, direction);
	const FVector heading = direction.GetSafeNormal2D().RotateAngleAxis(ApplyScrollRotationTo(0), FVector::UpVector);
	StandOn(place - FVector(0, 0, mCachedSize.Z), FRotationMatrix::MakeFromZX(FVector::UpVector, heading).ToQuat());
}

// Snapping to other pillars

void AQPPillarHologram::FilterAttachmentPoints(
	TArray<const FQPAttachmentPoint*>& out_points, const AQPBuildable* pBuildable, const FHitResult& hitResult) const
{
	constexpr double SameWay = 0.7;
	constexpr double Upright = 0.9;
	Super::FilterAttachmentPoints(out_points, pBuildable, hitResult);
	const AQPBuildablePillar* const pillar = Cast<AQPBuildablePillar>(pBuildable);
	if (!pillar || !hitResult.bBlockingHit || hitResult.bStartPenetrating)
	{
		return;
	}
	const FVector normal = GetLocalNormal(pillar, hitResult.Normal);
	const double height = pillar->GetActorQuat().UnrotateVector(hitResult.Location - pillar->GetActorLocation()).Z;
	const bool isNearEnd = FMath::Abs(height) > mForceVerticalSnapThreshold * pillar->mSize.Z * 0.5;
	out_points.RemoveAll(
		[&](const FQPAttachmentPoint* point)
		{
			const FVector outwards = point->RelativeTransform.GetUnitAxis(EAxis::X);
			return mSnapToGuideLines ? (outwards | normal) <= SameWay : isNearEnd && FMath::Abs(outwards.Z) <= Upright;
		});
}

void AQPPillarHologram::CreateAttachmentPointTransform(FTransform& out_transform, const FHitResult& hitResult,
	AQPBuildable* pBuildable, const FQPAttachmentPoint& targetPoint, const FQPAttachmentPoint& ownPoint)
{
	constexpr double Step = 50.;
	Super::CreateAttachmentPointTransform(out_transform, hitResult, pBuildable, targetPoint, ownPoint);
	const bool isLevel = FMath::IsNearlyZero(targetPoint.RelativeTransform.GetUnitAxis(EAxis::X).Z);
	if (mSnapToGuideLines && isLevel && pBuildable->IsA<AQPBuildablePillar>())
	{
		const FQuat rotation = pBuildable->GetActorQuat();
		const double height = rotation.UnrotateVector(hitResult.Location - pBuildable->GetActorLocation()).Z;
		out_transform.AddToTranslation(rotation.RotateVector(FVector(0, 0, FMath::GridSnap(height, Step))));
	}
}

// Stack of pillars

void AQPPillarHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	constexpr double Sight = 100000.;
	if (mBuildStep == EPillarHologramBuildStep::PHBS_Placement)
	{
		Super::SetHologramLocationAndRotation(hitResult);
		return;
	}
	if (!IsValid(mSnappedBuilding.Get()))
	{
		mBlockZoopDown = false;
		mBlockZoopUp = false;
	}
	// Projects the aim onto the plane that contains the axis of the stack and faces the player.
	const FVector eye = hitResult.TraceStart;
	const FVector sight = (hitResult.TraceEnd - eye).GetSafeNormal();
	const FVector normal = FRotationMatrix::MakeFromZX(GetActorUpVector(), sight).GetUnitAxis(EAxis::X);
	const bool hasHit = hitResult.IsValidBlockingHit();
	FVector aim = FVector::PointPlaneProject(hasHit ? hitResult.Location : hitResult.TraceEnd, mZoopStartLocation, normal);
	FVector crossing;
	if (FMath::SegmentPlaneIntersection(eye, eye + sight * Sight, FPlane(mZoopStartLocation, normal), crossing) &&
		(!hitResult.bBlockingHit || FVector::DistSquared(crossing, eye) <= FVector::DistSquared(aim, eye)))
	{
		aim = crossing;
	}
	const double height = (aim - mZoopStartLocation) | GetActorUpVector();
	const int32 zoop = mCachedSize.Z > 0 ? FMath::RoundToInt(height / mCachedSize.Z) : 0;
	SetZoop(FMath::Clamp(zoop, mBlockZoopDown ? 0 : -mMaxZoop, mBlockZoopUp ? 0 : mMaxZoop));
}

void AQPPillarHologram::SetZoop(int32 zoop)
{
	if (Exchange(mCurrentZoop, zoop) != zoop)
	{
		OnRep_CurrentZoop();
	}
}

void AQPPillarHologram::OnRep_CurrentZoop()
{
	if (!mMeshComponent)
	{
		return;
	}
	// Only a malicious server sends more than the maximum.
	mCurrentZoop = FMath::Clamp(mCurrentZoop, -mMaxZoop, mMaxZoop);
	mInstancedMeshComponent->ClearInstances();
	ForEachCopy(
		[this](int32 copy)
		{
			mInstancedMeshComponent->AddInstance(
				mMeshComponent->GetRelativeTransform() * FTransform(FVector(0, 0, mCachedSize.Z * copy)));
		});
	if (UQPBuildGunStateBuild* const state = GetBuildState())
	{
		state->OnZoopUpdated(float(mCurrentZoop), float(mMaxZoop), GetActorLocation() + GetZoopOffset(mCurrentZoop));
	}
}

bool AQPPillarHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mCurrentZoop >= -mMaxZoop && mCurrentZoop <= mMaxZoop;
}

AActor* AQPPillarHologram::Construct(TArray<AActor*>& out_children, FNetConstructionID constructionID)
{
	AActor* const first = Super::Construct(out_children, constructionID);
	AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetWorld());
	const FVector start = GetActorLocation();
	ForEachCopy(
		[&](int32 copy)
		{
			FNetConstructionID id;
			buildables->GetNewNetConstructionID(id);
			SetActorLocation(start + GetZoopOffset(copy));
			out_children.Add(Super::Construct(out_children, id));
		});
	return first;
}

// Placement checks

void AQPPillarHologram::CheckValidPlacement()
{
	Super::CheckValidPlacement();
	ForEachCopy([this](int32 copy) { CheckClearance(GetZoopOffset(copy)); });
	const FVector last = GetActorLocation() + GetZoopOffset(mCurrentZoop);
	const FVector toTop = GetActorUpVector() * mCachedSize.Z * 0.5;
	if (IsBuried(last - toTop, last + toTop, GetActorQuat().RotateVector(FVector(mCachedSize.X, mCachedSize.Y, 0) * 0.5)))
	{
		AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
	}
}

bool AQPPillarHologram::CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const
{
	return designer->IsLocationInsideDesigner(GetActorLocation()) &&
		   designer->IsLocationInsideDesigner(GetActorLocation() + GetActorUpVector() * mCachedSize.Z * 0.5);
}

bool AQPPillarHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	constexpr double SameDirection = 0.99;
	return actor->IsA<AQPBuildablePillar>() && Super::IsHologramIdenticalToActor(actor, hologramLocationOffset) &&
		   FMath::Abs(GetActorUpVector() | actor->GetActorUpVector()) > SameDirection &&
		   FMath::Abs(GetActorForwardVector() | actor->GetActorForwardVector()) > SameDirection;
}
