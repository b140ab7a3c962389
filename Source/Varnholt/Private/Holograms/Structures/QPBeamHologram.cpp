#include "Holograms/Structures/QPBeamHologram.h"

#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "BuildGun/QPBuildGunStateBuild.h"
#include "Components/StaticMeshComponent.h"
#include "Decor/QPBuildableBeam.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Math/Plane.h"
#include "Math/RotationMatrix.h"
#include "Net/Replication.h"

static constexpr double Metre = 100.;
/** Minimum Z component of a direction that counts as vertical. Vertical beams need another up vector than FVector::UpVector. */
static constexpr double Steep = 0.99;

AQPBeamHologram::AQPBeamHologram()
{
	mNeedsValidFloor = false;
	mAllowEdgePlacementInDesignerEvenOnIntersect = true;
}

void AQPBeamHologram::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPBeamHologram, mBuildStep);
	DOREPLIFETIME(AQPBeamHologram, mCurrentLength);
}

void AQPBeamHologram::BeginPlay()
{
	Super::BeginPlay();
	ForEachComponent<UStaticMeshComponent>(false,
		[this](UStaticMeshComponent* mesh)
		{
			if (mesh->ComponentHasTag(HOLOGRAM_MESH_TAG))
			{
				mBeamMeshes.Add(mesh);
			}
		});
	if (const AQPBuildableBeam* const beam = GetDefaultBuildable<AQPBuildableBeam>())
	{
		mCachedSize = beam->GetSize();
		mCachedDefaultLength = FMath::Max(beam->GetDefaultLength(), 1.f);
		// If the class defines no maximum length, the beam cannot become longer than its default length.
		mCachedMaxLength = beam->GetMaxLength() > 0 ? beam->GetMaxLength() : mCachedDefaultLength;
	}
	if (mCurrentLength <= 0)
	{
		mCurrentLength = mCachedDefaultLength;
	}
	OnRep_CurrentLength();
}

void AQPBeamHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	for (const TSubclassOf<UQPHologramBuildModeDescriptor>& mode : {mBuildModeDiagonal, mBuildModeFreeForm})
	{
		if (mode)
		{
			out_buildmodes.AddUnique(mode);
		}
	}
}

// Build steps

void AQPBeamHologram::PostConstructMessageDeserialization()
{
	Super::PostConstructMessageDeserialization();
	mBuildStep = EBeamHologramBuildStep::BHBS_Zoop; // only finished previews are sent
}

bool AQPBeamHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	const AActor* const actor = hitResult.GetActor();
	const bool canStartThere =
		actor && (actor->IsA<AQPBuildableFoundation>() || actor->IsA<AQPBuildableWall>() || actor->IsA<AQPBuildableBeam>());
	return mBuildStep == EBeamHologramBuildStep::BHBS_Zoop || canStartThere || Super::IsValidHitResult(hitResult);
}

bool AQPBeamHologram::DoMultiStepPlacement(bool isInputFromARelease)
{
	if (mBuildStep == EBeamHologramBuildStep::BHBS_Zoop)
	{
		return true;
	}
	mStartLocation = GetActorLocation();
	mStartRotation = GetActorRotation();
	SetIsChanged(true);
	mBuildStep = EBeamHologramBuildStep::BHBS_Zoop;
	return false;
}

bool AQPBeamHologram::ScrollPart(int32 degrees)
{
	if (mBuildStep == EBeamHologramBuildStep::BHBS_Placement)
	{
		return false;
	}
	mRoll = (mRoll + degrees) % 360;
	return true;
}

int32 AQPBeamHologram::GetRotationStep() const
{
	return mBuildStep == EBeamHologramBuildStep::BHBS_Zoop ? 15 : mSnappedBuilding ? 90 : 10;
}

void AQPBeamHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	if (mBuildStep == EBeamHologramBuildStep::BHBS_Placement)
	{
		Super::SetHologramLocationAndRotation(hitResult);
	}
	else if (mBuildModeFreeForm && IsCurrentBuildMode(mBuildModeFreeForm))
	{
		CreateFreeformBeam(hitResult);
	}
	else
	{
		CreateVerticalBeam(hitResult, mBuildModeDiagonal && IsCurrentBuildMode(mBuildModeDiagonal));
	}
}

// Choosing the end point of the beam

/** Returns the point at which the player aims, or the end of the trace if there is nothing. */
static FVector GetAim(const FHitResult& hitResult)
{
	return hitResult.IsValidBlockingHit() ? hitResult.Location : hitResult.TraceEnd;
}

void AQPBeamHologram::CreateVerticalBeam(const FHitResult& hitResult, bool isDiagonal)
{
	constexpr double Sight = 100000.;
	constexpr double Near = 400.;
	const FVector eye = hitResult.TraceStart;
	const FVector sight = (hitResult.TraceEnd - eye).GetSafeNormal();
	const FVector aim = GetAim(hitResult);
	FVector forward = mStartRotation.Vector();
	if (FMath::Abs(forward.Z) >= Steep)
	{
		forward = mStartRotation.RotateVector(FVector::UpVector);
	}
	const FVector right = mStartRotation.RotateVector(FVector::RightVector);

	// The beam lies in one of two vertical planes. Chooses the one at which the player aims.
	struct FCandidate
	{
		FVector Normal;
		FVector Heading;
		FVector Place = FVector::ZeroVector;
		bool IsLookedAt = false;
	} candidates[] = {{right, forward}, {forward, right}};
	for (FCandidate& candidate : candidates)
	{
		FVector crossing;
		candidate.IsLookedAt =
			FMath::SegmentPlaneIntersection(eye, eye + sight * Sight, FPlane(mStartLocation, candidate.Normal), crossing);
		candidate.Place = FVector::PointPlaneProject(aim, mStartLocation, candidate.Normal);
		if (candidate.IsLookedAt && FVector::DistSquared(candidate.Place, eye) >= FVector::DistSquared(crossing, eye))
		{
			candidate.Place = crossing;
		}
	}
	const auto isNear = [eye](const FCandidate& candidate)
	{ return FVector::DistSquared(candidate.Place, eye) <= FMath::Square(Near); };
	// The score is higher for planes that face the player, and for planes in which the beam would be longer.
	const auto getScore = [&](const FCandidate& candidate)
	{
		const double longest = FMath::Square(double(mCachedMaxLength));
		const double length = FVector::DistSquared(candidate.Place, mStartLocation);
		return FMath::Min(length, longest) / longest + FMath::Abs(sight.GetSafeNormal2D() | candidate.Normal);
	};
	const FCandidate& first = candidates[0];
	const FCandidate& second = candidates[1];
	bool isFirst = getScore(first) >= getScore(second);
	if (first.IsLookedAt != second.IsLookedAt)
	{
		isFirst = first.IsLookedAt;
	}
	else if (first.IsLookedAt && isNear(first) != isNear(second))
	{
		isFirst = isNear(second);
	}
	const FCandidate& chosen = isFirst ? first : second;

	const FQuat plane = FRotationMatrix::MakeFromXZ(chosen.Heading, FVector::UpVector).ToQuat();
	const FVector local = plane.UnrotateVector(chosen.Place - mStartLocation);
	FVector offset(FMath::GridSnap(local.X, Metre), 0, FMath::GridSnap(local.Z, Metre));
	if (!isDiagonal)
	{
		// Rounds away from zero to whole meters, so that the beam reaches the location at which the player aims.
		const auto roundOut = [](double value)
		{ return value == 0 ? 0. : (FMath::FloorToDouble(value / Metre) + (value > 0 ? 1 : 0)) * Metre; };
		offset = FMath::Abs(local.X) >= FMath::Abs(local.Z) ? FVector(roundOut(local.X), 0, 0) : FVector(0, 0, roundOut(local.Z));
	}
	DrawTo(mStartLocation + plane.RotateVector(offset), forward);
}

FVector AQPBeamHologram::GetPlaceOnBeam(const AQPBuildableBeam* beam, const FVector& location)
{
	const double along = (location - beam->GetActorLocation()) | beam->GetActorForwardVector();
	return beam->GetActorLocation() +
		   beam->GetActorForwardVector() * FMath::Clamp(FMath::GridSnap(along, Metre), 0., double(beam->GetLength()));
}

void AQPBeamHologram::CreateFreeformBeam(const FHitResult& hitResult)
{
	const AActor* const actor = hitResult.GetActor();
	const FVector aim = GetAim(hitResult);
	FVector end;
	if (const AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(actor))
	{
		end = GetPlaceOnBeam(beam, aim);
	}
	else
	{
		// Snaps to the grid of the building at which the player aims, or else to that of the start. The preview's current rotation is not
		// used, because it changes with each result.
		const bool isOnBuilding = actor && actor->IsA<AQPBuildable>();
		const FVector origin = isOnBuilding ? actor->GetActorLocation() : mStartLocation;
		const FQuat rotation = isOnBuilding ? actor->GetActorQuat() : mStartRotation.Quaternion();
		FVector local = rotation.UnrotateVector(aim - origin).GridSnap(Metre);
		if (const AQPBuildableFoundation* const floor = Cast<AQPBuildableFoundation>(actor))
		{
			const FVector half = FVector(floor->mDepth, floor->mWidth, floor->mHeight) * 0.5;
			local = local.ComponentMin(half).ComponentMax(-half);
		}
		end = origin + rotation.RotateVector(local);
	}
	const FVector forward = mStartRotation.Vector();
	DrawTo(end, FMath::Abs(forward.Z) >= Steep ? mStartRotation.RotateVector(FVector::UpVector) : forward);
}

void AQPBeamHologram::DrawTo(const FVector& end, const FVector& uprightUp)
{
	// If the player aims back at the start, the beam keeps its direction and gets the minimum length.
	const FVector direction = (end - mStartLocation).GetSafeNormal();
	if (!direction.IsZero())
	{
		const FVector up = FMath::Abs(direction.Z) >= Steep ? uprightUp : FVector::UpVector;
		FRotator rotation = FRotationMatrix::MakeFromXZ(direction, up).Rotator();
		rotation.Roll += mRoll;
		SetActorRotation(rotation);
	}
	SetCurrentLength(FMath::Max(float(FVector::Dist(end, mStartLocation)), ShortestLength));
}

// Length

void AQPBeamHologram::SetCurrentLength(float length)
{
	constexpr float Noticeable = 0.1f;
	const float allowed = FMath::Min(mCachedMaxLength, length);
	if (FMath::Abs(mCurrentLength - allowed) > Noticeable)
	{
		mCurrentLength = allowed;
		OnRep_CurrentLength();
	}
}

void AQPBeamHologram::OnRep_CurrentLength()
{
	for (UStaticMeshComponent* const mesh : mBeamMeshes)
	{
		mesh->SetRelativeScale3D(FVector(1, 1, mCurrentLength / mCachedDefaultLength));
	}
	const FVector half(mCurrentLength * 0.5, mCachedSize * 0.5, mCachedSize * 0.5);
	for (FQPClearanceData& clearance : mClearanceData)
	{
		clearance.ClearanceBox = FBox(-half, half);
		clearance.RelativeTransform.SetLocation(FVector(half.X, 0, 0));
	}
	if (UQPBuildGunStateBuild* const state = GetBuildState())
	{
		state->OnZoopUpdated(mCurrentLength, mCachedMaxLength, GetActorLocation() + GetActorForwardVector() * mCurrentLength);
	}
}

bool AQPBeamHologram::AreMessageMembersSound() const
{
	return Super::AreMessageMembersSound() && mCurrentLength > 0 && mCurrentLength <= mCachedMaxLength;
}

int32 AQPBeamHologram::GetCostMultiplier(float length, float defaultLength) const
{
	constexpr float Tolerance = 10.f;
	const int32 pieces = defaultLength > 0 ? FMath::CeilToInt((length - Tolerance) / defaultLength) : 1;
	return FMath::TruncToInt(FMath::Max(float(pieces) * mCostMultiplier, 1.f));
}

void AQPBeamHologram::ConfigureActor(AQPBuildable* inBuildable) const
{
	Super::ConfigureActor(inBuildable);
	if (AQPBuildableBeam* const beam = Cast<AQPBuildableBeam>(inBuildable))
	{
		beam->SetLength(mCurrentLength);
	}
}

// Placement checks

bool AQPBeamHologram::CanIntersectWithDesigner(const AQPBuildableBlueprintDesigner* designer) const
{
	return designer->IsLocationInsideDesigner(GetActorLocation()) &&
		   (mBuildStep == EBeamHologramBuildStep::BHBS_Placement ||
			   designer->IsLocationInsideDesigner(GetActorLocation() + GetActorForwardVector() * mCurrentLength));
}

bool AQPBeamHologram::IsHologramIdenticalToActor(const AActor* actor, const FVector& hologramLocationOffset) const
{
	constexpr double SamePlace = 10.;
	const AQPBuildableBeam* const other = Cast<AQPBuildableBeam>(actor);
	if (!other || mBuildStep != EBeamHologramBuildStep::BHBS_Zoop)
	{
		return false;
	}
	const FVector start = GetActorLocation() + hologramLocationOffset;
	const FVector direction = other->GetActorForwardVector();
	const double alignment = GetActorForwardVector() | direction;
	if (FVector::DistSquared(other->GetActorLocation(), start) <= FMath::Square(SamePlace))
	{
		return alignment > Steep;
	}
	// The other beam may have been built from the opposite end.
	const FVector end = other->GetActorLocation() + direction * other->GetLength();
	return FVector::DistSquared(end, start) <= FMath::Square(SamePlace) && alignment < -Steep;
}
