#include "Holograms/Logistics/QPPipeAttachmentHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildablePoleBase.h"
#include "BuildGun/QPBuildGun.h"
#include "Components/SplineComponent.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Decor/QPBuildableWalkway.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Holograms/ConnectionQueries.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"
#include "Pipes/QPBuildablePipeBase.h"
#include "Pipes/QPPipeConnectionComponentBase.h"

const FName AQPPipeAttachmentHologram::mConnection0 = TEXT("Connection0");
const FName AQPPipeAttachmentHologram::mConnection1 = TEXT("Connection1");

/** The preview snaps to connections within this distance of the point at which the player aims, in cm. */
static constexpr float SnapRadius = 300.f;

AQPPipeAttachmentHologram::AQPPipeAttachmentHologram()
{
	mNeedsValidFloor = false;
}

void AQPPipeAttachmentHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPPipeAttachmentHologram, mSnappedPipe);
	DOREPLIFETIME(AQPPipeAttachmentHologram, mSnappedPipeOffset);
	DOREPLIFETIME(AQPPipeAttachmentHologram, mSnappedConnectionComponent);
	DOREPLIFETIME(AQPPipeAttachmentHologram, mSnapConnectionIndex);
}

void AQPPipeAttachmentHologram::BeginPlay()
{
	Super::BeginPlay();
	AddValidHitClass(mBasePipeClass.Get());
	AddValidHitClass(AQPBuildableWall::StaticClass());
	GetComponents(mPipeConnectionComponents);
	check(!mPipeConnectionComponents.IsEmpty());
	if (const AQPBuildGun* const gun = GetBuildGun())
	{
		mFirstAimStart = gun->GetHitResult().TraceStart;
		mFirstAimEnd = gun->GetHitResult().TraceEnd;
	}
}

UQPPipeConnectionComponentBase* AQPPipeAttachmentHologram::FindConnection(const AActor* attachment, FName name)
{
	UQPPipeConnectionComponentBase* found = nullptr;
	attachment->ForEachComponent<UQPPipeConnectionComponentBase>(
		false, [&](UQPPipeConnectionComponentBase* connection) { found = connection->GetFName() == name ? connection : found; });
	return found;
}

UQPPipeConnectionComponentBase* AQPPipeAttachmentHologram::FindSnappingConnection(const AActor* built) const
{
	return FindConnection(built, mPipeConnectionComponents[mSnapConnectionIndex]->GetFName());
}

// Placement in each frame

bool AQPPipeAttachmentHologram::IsClickedAgain(const FHitResult& hitResult) const
{
	/** After an attachment was built, clicks count as accidental until the player's aim has moved this far, in cm. */
	constexpr double Unsteady = 30.;
	const AActor* const actor = hitResult.GetActor();
	return actor && actor->GetClass() == mBuildClass && actor->GetGameTimeSinceCreation() <= GetGameTimeSinceCreation() &&
		   FMath::PointDistToSegment(hitResult.Location, mFirstAimStart, mFirstAimEnd) < Unsteady;
}

bool AQPPipeAttachmentHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	if (mBuildStep == EPipeAttachmentBuildStep::PABS_AdjustRotation)
	{
		return true;
	}
	if (IsClickedAgain(hitResult))
	{
		return false;
	}
	// On another attachment, the player has to aim at a connection or at the top side.
	constexpr double UprightFace = 0.7;
	const AActor* const actor = hitResult.GetActor();
	const bool hasEnds =
		actor && mPipeAttachmentInterfaceClass && actor->GetClass()->ImplementsInterface(mPipeAttachmentInterfaceClass);
	const bool isInTheWay = hasEnds ? !FindEnd(hitResult.Location, SnapRadius) : actor && actor->GetClass() == mBuildClass;
	return (hasEnds || Super::IsValidHitResult(hitResult)) && (!isInTheWay || hitResult.ImpactNormal.Z > UprightFace);
}

void AQPPipeAttachmentHologram::ResetSnapping()
{
	Unsnap();
	mSnappedPipe = nullptr;
	mSnappedPipeOffset = 0.f;
	mSnappedConnectionComponent = nullptr;
}

bool AQPPipeAttachmentHologram::TrySnapToActor(const FHitResult& hitResult)
{
	if (mBuildStep == EPipeAttachmentBuildStep::PABS_AdjustRotation)
	{
		const FVector forward = GetActorForwardVector();
		const FVector up = mRotationStepUpVector.RotateAngleAxis(mRoll, forward);
		SetActorRotation(FRotationMatrix::MakeFromXZ(forward, up).ToQuat());
		return false;
	}
	ResetSnapping();
	AActor* const actor = hitResult.GetActor();
	if (AQPBuildablePipeBase* const pipe = Cast<AQPBuildablePipeBase>(actor); pipe && mBasePipeClass && pipe->IsA(mBasePipeClass))
	{
		SnapToPipe(pipe, hitResult);
		return true;
	}
	if (actor && mPipeAttachmentInterfaceClass && actor->GetClass()->ImplementsInterface(mPipeAttachmentInterfaceClass))
	{
		return SnapToBuilding(hitResult);
	}
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		SnapToWallAt(wall, hitResult);
		return true;
	}
	if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		SnapToFoundationAt(foundation, hitResult);
		return true;
	}
	return false;
}

UQPPipeConnectionComponentBase* AQPPipeAttachmentHologram::FindEnd(const FVector& location, float radius) const
{
	return UQPPipeConnectionComponentBase::FindCompatibleOverlappingConnection(
		mPipeConnectionComponents[mSnapConnectionIndex], location, nullptr, radius);
}

void AQPPipeAttachmentHologram::PlaceConnection(const FVector& location, const FQuat& rotation)
{
	const FTransform own =
		mPipeConnectionComponents[mSnapConnectionIndex]->GetComponentTransform().GetRelativeTransform(GetActorTransform());
	SetActorTransform(own.Inverse() * FTransform(rotation, location));
}

FQuat AQPPipeAttachmentHologram::MakeRotationInPipe(const FVector& direction, const FVector& up) const
{
	const float angle = ApplyScrollRotationTo(0);
	const FQuat rotation = FRotationMatrix::MakeFromXZ(direction, up).ToQuat();
	switch (mRotationAxis)
	{
	case EAxis::X:
		return (rotation.Rotator() + FRotator(angle, 0, 0)).Quaternion();
	case EAxis::Y:
		return (rotation.Rotator() + FRotator(0, 0, angle)).Quaternion();
	default:
		const bool isTurning = !mSnappedConnectionComponent || !mIncrementSnappedConnectionOnScroll;
		return isTurning ? FRotationMatrix::MakeFromX(direction.RotateAngleAxis(angle, rotation.GetUpVector())).ToQuat()
						 : rotation;
	}
}

void AQPPipeAttachmentHologram::SnapToPipe(AQPBuildablePipeBase* pipe, const FHitResult& hitResult)
{
	constexpr float EndRadius = 50.f;
	constexpr double Vertical = 1e-8;
	mSnappedPipe = pipe;
	mSnappedPipeOffset = pipe->FindOffsetClosestToLocation(hitResult.Location);
	FVector location;
	FVector direction;
	pipe->GetLocationAndDirectionAtOffset(mSnappedPipeOffset, location, direction);
	// A snap-only connection belongs to a support that holds the pipe, and not to an end of the pipe.
	UQPPipeConnectionComponentBase* const end = FindEnd(location, EndRadius);
	if (end && end->GetPipeConnectionType() != EPipeConnectionType::PCT_SNAP_ONLY)
	{
		mSnappedConnectionComponent = end;
		location = end->GetConnectorLocation();
		direction = -end->GetConnectorNormal();
	}
	else if (mSnapToGuideLines)
	{
		mGuidelineSnapResult = SnapLocationToGuidelines(location);
		if (mGuidelineSnapResult.mDidSnap)
		{
			mSnappedPipeOffset = pipe->FindOffsetClosestToLocation(mGuidelineSnapResult.mSnappedLocation);
			pipe->GetLocationAndDirectionAtOffset(mSnappedPipeOffset, location, direction);
		}
	}
	const bool isVertical = FMath::Abs(FMath::Abs(direction.Z) - 1) <= Vertical;
	const FVector up = isVertical ? pipe->GetSplineComponent()->GetUpVectorAtDistanceAlongSpline(
										mSnappedPipeOffset, ESplineCoordinateSpace::World)
								  : FVector::UpVector;
	const FQuat rotation = MakeRotationInPipe(direction, up);
	if (mSnappedConnectionComponent)
	{
		PlaceConnection(location, rotation);
	}
	else
	{
		SetActorLocationAndRotation(location, rotation);
	}
}

bool AQPPipeAttachmentHologram::SnapToBuilding(const FHitResult& hitResult)
{
	mSnappedConnectionComponent = FindEnd(hitResult.Location, SnapRadius);
	if (!mSnappedConnectionComponent)
	{
		return false;
	}
	const FVector location = mSnappedConnectionComponent->GetConnectorLocation();
	FVector direction = -mSnappedConnectionComponent->GetConnectorNormal();
	if (mSnappedConnectionComponent->GetPipeConnectionType() == EPipeConnectionType::PCT_SNAP_ONLY &&
		((hitResult.Location - location) | direction) >= 0)
	{
		direction = -direction;
	}
	PlaceConnection(location, FRotationMatrix::MakeFromX(direction).ToQuat());
	return true;
}

void AQPPipeAttachmentHologram::SnapToWallAt(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	constexpr double OutOfWall = 200;
	mSnappedBuilding = wall;
	const float step = float(GetRotationStep());
	const float angle = FMath::FloorToFloat(ApplyScrollRotationTo(0) / step + 0.5f) * step;
	FVector location = hitResult.Location;
	FRotator rotation = FRotator::ZeroRotator;
	SnapToWall(wall, hitResult.TraceStart - hitResult.Location, hitResult.Location, EAxis::Z,
		FVector(OutOfWall, mWallSnapOffset.X, mWallSnapOffset.Y), angle, location, rotation);
	SetActorLocationAndRotation(location, rotation);
}

void AQPPipeAttachmentHologram::SnapToFoundationAt(AQPBuildableFoundation* foundation, const FHitResult& hitResult)
{
	mSnappedBuilding = foundation;
	FVector location = hitResult.Location;
	FRotator rotation = FRotator::ZeroRotator;
	SnapToFoundationSide(foundation, GetLocalNormal(foundation, hitResult.ImpactNormal), EAxis::Z, location, rotation);
	const FQuat face = rotation.Quaternion();
	const FVector up = face.GetUpVector();
	const FVector forward = face.GetForwardVector().RotateAngleAxis(ApplyScrollRotationTo(0), up);
	SetActorLocationAndRotation(location + up * GetHologramHoverHeight(), FRotationMatrix::MakeFromZX(up, forward).ToQuat());
}

void AQPPipeAttachmentHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (mBuildStep != EPipeAttachmentBuildStep::PABS_PlacementAndDirection)
	{
		return;
	}
	const float angle = ApplyScrollRotationTo(0);
	FVector location = hitResult.Location;
	FRotator rotation = mRotationAxis == EAxis::X ? FRotator(angle, 0, 0) : FRotator(0, angle, 0);
	if (mSnapToGuideLines)
	{
		mGuidelineSnapResult = SnapLocationToGuidelines(location);
		if (mGuidelineSnapResult.mDidSnap)
		{
			location = mGuidelineSnapResult.mSnappedLocation;
			rotation = GetActorRotation();
		}
	}
	AQPBuildable* const floor = Cast<AQPBuildable>(hitResult.GetActor());
	const bool canStandOn =
		floor && (floor->IsA<AQPBuildableBlueprintDesigner>() || floor->IsA<AQPBuildableFoundation>() ||
					 floor->IsA<AQPBuildablePillar>() || floor->IsA<AQPBuildableBeam>() || floor->IsA<AQPBuildableWalkway>());
	mSnappedBuilding = canStandOn ? floor : nullptr;
	mSnappedFloor = nullptr;
	if (canStandOn)
	{
		SnapToFloor(floor, location, rotation);
	}
	AdjustForGround(location, rotation);
	SetActorLocationAndRotation(location, rotation);
}

bool AQPPipeAttachmentHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep == EPipeAttachmentBuildStep::PABS_AdjustRotation)
	{
		return !isInputFromARelease;
	}
	if (!mSnappedPipe || !mHasPipeRotationBuildStep)
	{
		return true;
	}
	SetIsChanged(true);
	mRotationStepUpVector = GetActorUpVector();
	mBuildStep = EPipeAttachmentBuildStep::PABS_AdjustRotation;
	return false;
}

void AQPPipeAttachmentHologram::ScrollRotate(int32 delta, int32 step)
{
	Super::ScrollRotate(delta, step);
	if (mBuildStep == EPipeAttachmentBuildStep::PABS_PlacementAndDirection && mIncrementSnappedConnectionOnScroll)
	{
		mSnapConnectionIndex = (mSnapConnectionIndex + 1) % mPipeConnectionComponents.Num();
	}
}

bool AQPPipeAttachmentHologram::ScrollPart(int32 degrees)
{
	if (mBuildStep == EPipeAttachmentBuildStep::PABS_PlacementAndDirection)
	{
		return false;
	}
	mRoll = (mRoll + degrees) % 360;
	return true;
}

int32 AQPPipeAttachmentHologram::GetRotationStep() const
{
	if (mBuildStep == EPipeAttachmentBuildStep::PABS_PlacementAndDirection)
	{
		if (mSnappedPipe || mSnappedConnectionComponent)
		{
			return 180;
		}
		if (mSnappedBuilding)
		{
			return 45;
		}
	}
	return Super::GetRotationStep();
}

bool AQPPipeAttachmentHologram::CanNudgeHologram() const
{
	return !IsValid(mSnappedConnectionComponent.Get()) && !IsValid(mSnappedPipe.Get()) && Super::CanNudgeHologram();
}

bool AQPPipeAttachmentHologram::ShouldActorBeConsideredForGuidelines(const AActor* actor) const
{
	return Super::ShouldActorBeConsideredForGuidelines(actor) && !(mSnappedPipe && actor->IsA<AQPBuildablePoleBase>());
}

// Placement checks

void AQPPipeAttachmentHologram::GetIgnoredClearanceActors(TArray<AActor*>& ignoredActors) const
{
	Super::GetIgnoredClearanceActors(ignoredActors);
	if (mSnappedPipe)
	{
		ignoredActors.AddUnique(mSnappedPipe);
	}
	if (mSnappedConnectionComponent)
	{
		ignoredActors.AddUnique(mSnappedConnectionComponent->GetOwner());
	}
}

bool AQPPipeAttachmentHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mPipeConnectionComponents.IsValidIndex(mSnapConnectionIndex);
}

/** Maximum distance between the preview and the center line of its pipe, in cm */
static constexpr float InsidePipe = 10.f;

bool AQPPipeAttachmentHologram::IsInside(const AQPBuildablePipeBase* pipe, float offset) const
{
	FVector location;
	FVector direction;
	pipe->GetLocationAndDirectionAtOffset(offset, location, direction);
	return FVector::Dist(GetActorLocation(), location) <= InsidePipe;
}

void AQPPipeAttachmentHologram::FindNewPipe()
{
	if (!mSnappedPipe || IQPDismantleInterface::IsStillThere(mSnappedPipe))
	{
		return;
	}
	if (mSnappedConnectionComponent)
	{
		mSnappedPipe = Cast<AQPBuildablePipeBase>(mSnappedConnectionComponent->GetOwner());
		return;
	}
	for (AQPBuildable* const building : FindBuildingsAround(GetWorld(), GetActorLocation(), InsidePipe))
	{
		AQPBuildablePipeBase* const pipe = building->IsA(mBasePipeClass) ? CastChecked<AQPBuildablePipeBase>(building) : nullptr;
		const float offset = pipe ? pipe->FindOffsetClosestToLocation(GetActorLocation()) : 0.f;
		// If the pipe was cut at this place, another attachment is there now.
		const bool isCutHere = pipe && FMath::Min(offset, pipe->GetLength() - offset) < mMaxValidTurnOffset;
		if (pipe && !isCutHere && IsInside(pipe, offset))
		{
			mSnappedPipe = pipe;
			mSnappedPipeOffset = offset;
		}
	}
}

void AQPPipeAttachmentHologram::CheckValidPlacement()
{
	// Straight pipes always remain possible.
	constexpr float Straight = 0.1f;
	const bool isFree = SnapToNewLine(mPipeConnectionComponents[mSnapConnectionIndex], mSnappedConnectionComponent);
	FindNewPipe();
	Super::CheckValidPlacement();
	if (mSnappedConnectionComponent)
	{
		const UQPPipeConnectionComponentBase* const own = mPipeConnectionComponents[mSnapConnectionIndex];
		if (!isFree || !IsPartnerAt(mSnappedConnectionComponent, own->GetComponentLocation()) ||
			!own->CanSnapTo(mSnappedConnectionComponent) || mSnappedConnectionComponent->IsConnected())
		{
			AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
		}
		return;
	}
	// An altered client could send a tube as the pipe of a valve.
	const bool isPipeThere = IQPDismantleInterface::IsStillThere(mSnappedPipe) && mSnappedPipe->IsA(mBasePipeClass) &&
							 IQPDismantleInterface::Execute_CanDismantle(mSnappedPipe) &&
							 mSnappedPipeOffset <= mSnappedPipe->GetLength() && IsInside(mSnappedPipe, mSnappedPipeOffset);
	if (isPipeThere)
	{
		FVector location;
		FVector before;
		FVector after;
		mSnappedPipe->GetLocationAndDirectionAtOffset(mSnappedPipeOffset - mMaxValidTurnOffset, location, before);
		mSnappedPipe->GetLocationAndDirectionAtOffset(mSnappedPipeOffset + mMaxValidTurnOffset, location, after);
		const double turn = FMath::Acos(FMath::Clamp(before.GetSafeNormal() | after.GetSafeNormal(), -1., 1.));
		if (FMath::RadiansToDegrees(turn) >= FMath::Max(mMaxValidTurnAngle, Straight))
		{
			AddConstructDisqualifier(UQPCDPipeAttachmentTooSharpTurn::StaticClass());
		}
	}
	else if (mSnappedPipe || mSnappedPipeOffset > 0)
	{
		AddConstructDisqualifier(UQPCDInvalidPlacement::StaticClass());
	}
}
