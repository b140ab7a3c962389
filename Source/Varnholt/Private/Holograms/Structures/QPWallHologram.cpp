#include "Holograms/Structures/QPWallHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Decor/QPBuildableCornerWall.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/BuildingQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Math/Plane.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipe.h"

AQPWallHologram::AQPWallHologram()
{
	mPlacementRequirements = EFactoryBuildingPlacementRequirements::FBPR_MustSnap;
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
}

void AQPWallHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPWallHologram, mUpgradeTarget);
	DOREPLIFETIME(AQPWallHologram, mVariantIndex);
}

void AQPWallHologram::BeginPlay()
{
	const TSubclassOf<AQPBuildable> chosen = mRecipe ? AQPBuildable::GetBuildableClassFromRecipe(mRecipe) : nullptr;
	mOriginalBuildClass = chosen ? chosen : TSubclassOf<AQPBuildable>(mBuildClass);
	CopySizes();
	Super::BeginPlay();
	for (UClass* const hitClass : {AQPBuildableWall::StaticClass(), AQPBuildableFoundation::StaticClass(),
			 AQPBuildableCornerWall::StaticClass(), AQPBuildableBlueprintDesigner::StaticClass()})
	{
		AddValidHitClass(hitClass);
	}
}

void AQPWallHologram::CopySizes()
{
	if (const AQPBuildableWall* const wall = GetDefaultBuildable<AQPBuildableWall>())
	{
		mCachedWidth = wall->mWidth;
		mCachedHeight = wall->mHeight;
		mCachedElevation = wall->mElevation;
		mCachedAngularDepth = wall->mAngularDepth;
		mCachedWallType = wall->mWallType;
		mLocalSnapOffset = FVector(mCachedAngularDepth, 0, mCachedHeight);
	}
}

int32 AQPWallHologram::GetRotationStep() const
{
	return mUpgradeTarget || (mIsSnapped && IsValid(mSnappedBuilding.Get())) ? 180 : Super::GetRotationStep();
}

void AQPWallHologram::ScrollRotate(int32 delta, int32 step)
{
	Super::ScrollRotate(delta, step);
	mVariantCycleIndex += delta;
}

bool AQPWallHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	constexpr float SameSize = 1.f;
	constexpr double SameDirection = 0.99;
	const AQPBuildableWall* const other = Cast<AQPBuildableWall>(actor);
	if (!other || !Super::IsHologramIdenticalToActor(actor, hologramLocationOffset) ||
		FMath::Abs(other->mAngularDepth - mCachedAngularDepth) > SameSize ||
		FMath::Abs(other->mElevation - mCachedElevation) > SameSize)
	{
		return false;
	}
	const double alignment = GetActorForwardVector() | other->GetActorForwardVector();
	if (mCachedAngularDepth > SameSize && alignment <= SameDirection)
	{
		// The walls stand at the same location, but lean in different directions.
		return false;
	}
	// A normal wall counts as identical to walls of all other types except frames, even if they face in different directions.
	const bool isFrame = mCachedWallType == EBuildableWallType::BWT_Frame;
	const bool isNormal = mCachedWallType == EBuildableWallType::BWT_Normal;
	if (!isFrame &&
		(other->mWallType == EBuildableWallType::BWT_Normal || (isNormal && other->mWallType != EBuildableWallType::BWT_Frame)))
	{
		return true;
	}
	if (other->mWallType != mCachedWallType)
	{
		return false;
	}
	if (other->mAngularDepth > 0)
	{
		return FMath::Abs(other->mHeight - mCachedHeight) <= SameSize && alignment > SameDirection;
	}
	const bool hasDirection = isFrame || mCachedWallType == EBuildableWallType::BWT_DiagonalUp ||
							  mCachedWallType == EBuildableWallType::BWT_DiagonalDown;
	return (hasDirection ? alignment : FMath::Abs(alignment)) > SameDirection;
}

// Rows and stacks

FVector AQPWallHologram::GetZoopStep(int32 axis) const
{
	// Walls along a rising ramp cannot be stacked.
	return axis == 1                            ? FVector(0, mCachedWidth, mCachedElevation)
		   : axis == 2 && mCachedElevation <= 0 ? mLocalSnapOffset
												: FVector::ZeroVector;
}

TArray<FVector> AQPWallHologram::GetZoopOffsets() const
{
	TArray<FVector> offsets = Super::GetZoopOffsets();
	for (int32 across = 1; across <= FMath::Abs(mDesiredZoop.Y) && !GetZoopStep(2).IsZero(); ++across)
	{
		for (int32 up = 1; up <= FMath::Abs(mDesiredZoop.Z); ++up)
		{
			offsets.Add(
				GetZoopStep(1) * (FMath::Sign(mDesiredZoop.Y) * across) + GetZoopStep(2) * (FMath::Sign(mDesiredZoop.Z) * up));
		}
	}
	return offsets;
}

void AQPWallHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (mBuildStep != EFactoryBuildingHologramBuildStep::FBHBS_Zoop)
	{
		Super::SetHologramLocationAndRotation(hitResult);
		return;
	}
	if (!IsValid(mSnappedBuilding.Get()))
	{
		mBlockedZoopDirections = mDefaultBlockedZoopDirections;
	}
	const FTransform& place = GetActorTransform();
	const FVector normal = place.GetUnitAxis(EAxis::Y) ^ place.TransformVector(mLocalSnapOffset).GetSafeNormal();
	FVector aim;
	if (!FMath::SegmentPlaneIntersection(hitResult.TraceStart, hitResult.TraceEnd, FPlane(place.GetLocation(), normal), aim))
	{
		aim = FVector::PointPlaneProject(hitResult.TraceEnd, place.GetLocation(), normal);
	}
	aim = FVector::PointPlaneProject(LimitAim(hitResult, aim), place.GetLocation(), normal);

	const FVector local = place.GetRotation().UnrotateVector(aim - place.GetLocation());
	FIntVector zoop(0, CountCopies(local.Y, mCachedWidth), CountCopies(local.Z - mCachedHeight * 0.5, mCachedHeight));
	zoop.Z = GetZoopStep(2).IsZero() ? 0 : zoop.Z;
	ApplyMaxZoopClamp(zoop);
	if (mOnlyAllowLineZoop)
	{
		(FMath::Abs(zoop.Y) > FMath::Abs(zoop.Z) ? zoop.Z : zoop.Y) = 0;
	}
	SetZoopAmount(zoop);
}

bool AQPWallHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	return mUpgradeTarget ? !isInputFromARelease : Super::DoMultiStepPlacement(isInputFromARelease);
}

// Variants for slopes

TSubclassOf<AActor> AQPWallHologram::GetVariant(int32 index) const
{
	const AQPBuildableWall* const chosen = Cast<AQPBuildableWall>(mOriginalBuildClass.GetDefaultObject());
	return chosen && chosen->mAngledVariants.IsValidIndex(index) ? TSubclassOf<AActor>(chosen->mAngledVariants[index])
																 : TSubclassOf<AActor>(mOriginalBuildClass);
}

int32 AQPWallHologram::FindVariantForElevation(float elevation) const
{
	constexpr float Tolerance = 0.1f;
	const AQPBuildableWall* const chosen = Cast<AQPBuildableWall>(mOriginalBuildClass.GetDefaultObject());
	TArray<int32> fitting;
	for (int32 index = 0; chosen && elevation != 0 && index < chosen->mAngledVariants.Num(); ++index)
	{
		const AQPBuildableWall* const variant = chosen->mAngledVariants[index].GetDefaultObject();
		if (variant && FMath::Abs(variant->mElevation - elevation) <= Tolerance)
		{
			fitting.Add(index);
		}
	}
	if (fitting.IsEmpty())
	{
		return INDEX_NONE;
	}
	const int32 count = fitting.Num();
	return fitting[(mVariantCycleIndex % count + count) % count];
}

void AQPWallHologram::SelectVariant(int32 index)
{
	mVariantIndex = index;
	OnRep_VariantIndex();
}

void AQPWallHologram::OnRep_VariantIndex()
{
	const TSubclassOf<AActor> wanted = GetVariant(mVariantIndex);
	if (wanted && wanted != mBuildClass && HasActorBegunPlay())
	{
		ChangeBuildClass(wanted);
		CopySizes();
		UpdateZoop();
	}
}

bool AQPWallHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mDesiredZoop.X == 0 &&
		   (mVariantIndex == INDEX_NONE || GetVariant(mVariantIndex) != mOriginalBuildClass);
}

// Replacing another wall

AActor* AQPWallHologram::GetUpgradedActor() const
{
	return mUpgradeTarget;
}

bool AQPWallHologram::CanReplace(const AActor* actor, TSubclassOf<AActor> buildClass) const
{
	const AQPBuildableWall* const old = Cast<AQPBuildableWall>(actor);
	const AQPBuildableWall* const own = Cast<AQPBuildableWall>(buildClass.GetDefaultObject());
	return IsValid(old) && own && old->GetClass() != buildClass && old->mWidth == own->mWidth && old->mHeight == own->mHeight &&
		   old->mAngularDepth == own->mAngularDepth && old->mElevation == own->mElevation;
}

bool AQPWallHologram::CanTakePlaceOf(const AActor* wall) const
{
	const AQPBuildableWall* const old = Cast<AQPBuildableWall>(wall);
	return old && mBuildStep == EFactoryBuildingHologramBuildStep::FBHBS_PlacementAndRotation &&
		   CanReplace(old, GetVariant(FindVariantForElevation(old->mElevation)));
}

bool AQPWallHologram::TryUpgrade(const FHitResult& hitResult)
{
	mUpgradeTarget = nullptr;
	AQPBuildableWall* const wall = mSnapToGuideLines ? Cast<AQPBuildableWall>(hitResult.GetActor()) : nullptr;
	if (!CanTakePlaceOf(wall))
	{
		return false;
	}
	SelectVariant(FindVariantForElevation(wall->mElevation));
	mUpgradeTarget = wall;
	mSnappedBuilding = nullptr;
	const FVector up = wall->GetActorUpVector();
	SetActorLocationAndRotation(
		wall->GetActorLocation(), FRotationMatrix::MakeFromXZ(TurnByPlayer(wall->GetActorForwardVector(), up), up).Rotator());
	return true;
}

void AQPWallHologram::CheckValidPlacement()
{
	constexpr double SamePlace = 10.;
	Super::CheckValidPlacement();
	// Another player may have dismantled or replaced the wall since the player aimed at it.
	if (mUpgradeTarget &&
		(!CanReplace(mUpgradeTarget, mBuildClass) || !mUpgradeTarget->GetActorLocation().Equals(GetActorLocation(), SamePlace)))
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
	if (IsWallBuried())
	{
		AddConstructDisqualifier(UQPCDInvalidFloor::StaticClass());
	}
}

bool AQPWallHologram::IsWallBuried() const
{
	const AQPBuildable* const other = mSnappedBuilding;
	const bool isBelow = other && !other->IsA<AQPBuildableFoundation>() && GetActorLocation().Z < other->GetActorLocation().Z - 1;
	// Upright walls may cover a rock or the side of a floor. They are only hidden below other walls.
	if (!other || (!isBelow && FMath::IsNearlyZero(mCachedAngularDepth)))
	{
		return false;
	}
	const FVector foot = GetActorLocation();
	const FVector top = foot + GetActorTransform().TransformVector(mLocalSnapOffset);
	return IsBuried(foot, top, GetActorRightVector() * mCachedWidth * 0.5);
}

EClearanceOverlapResult AQPWallHologram::TestClearanceOverlap(
	const FQPClearanceData& ownData, const FQPClearanceData& otherData, const AActor* otherActor, const FTransform& place) const
{
	const AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(otherActor);
	return floor && IsWallOnEdge(place, floor->GetActorTransform(), floor->mDepth, floor->mWidth)
			   ? EClearanceOverlapResult::COR_None
			   : Super::TestClearanceOverlap(ownData, otherData, otherActor, place);
}

void AQPWallHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	inBuildable->SetOriginalBuildableVariant(mOriginalBuildClass);
}
