// Placement of a blueprint preview: snapping to placed blueprints, floors and walls

#include "Blueprints/QPBlueprintHologram.h"
#include "Blueprints/QPBlueprintProxy.h"
#include "CollisionShape.h"
#include "Components/BoxComponent.h"
#include "Components/SplineComponent.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildableWall.h"
#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Holograms/QPConstructDisqualifiers.h"
#include "Holograms/QPHologramHelpers.h"
#include "ProxmeshManager.h"
#include "Railways/QPBuildableRailroadTrack.h"

static constexpr double Metre = 100.;

/** Returns the vertical grid size for blueprints placed beside a building of this height. Both in cm. */
static double GetHeightStep(double height)
{
	return FMath::Clamp(height / 2, 1., 100.);
}

static FVector SignedAxis(EAxis::Type axis, double value)
{
	const FVector direction = axis == EAxis::X ? FVector::ForwardVector : FVector::RightVector;
	return direction * FMath::Sign(value);
}

/** Returns the outward normal of the side that is nearest to the point `local`. Ignores top and bottom. */
static FVector FindNearestSide(const FVector& local, const FVector& halfSize)
{
	return halfSize.Y - FMath::Abs(local.Y) <= halfSize.X - FMath::Abs(local.X) ? SignedAxis(EAxis::Y, local.Y)
																				: SignedAxis(EAxis::X, local.X);
}

static double GetExtent(const FVector& direction, const FVector& halfSize)
{
	return direction.GetAbs() | halfSize;
}

/** Returns the center of the bottom of a placed blueprint. */
static FVector GetBase(const AQPBlueprintProxy& proxy)
{
	const FVector center = proxy.GetBoundingBox()->GetComponentLocation();
	return FVector(center.X, center.Y, proxy.GetActorLocation().Z);
}

double AQPBlueprintHologram::GetExtentAlong(const FVector& direction, const FQuat& rotation) const
{
	return GetExtent(rotation.UnrotateVector(direction), mBlueprintBounds.GetExtent());
}

void AQPBlueprintHologram::MoveTo(const FVector& location, const FQuat& rotation)
{
	SetActorLocationAndRotation(location, rotation.Rotator());
	OnHologramTransformUpdated();
}

void AQPBlueprintHologram::GetSupportedBuildModes_Implementation(
	TArray<TSubclassOf<UQPHologramBuildModeDescriptor>>& out_buildmodes) const
{
	Super::GetSupportedBuildModes_Implementation(out_buildmodes);
	if (mBlueprintSnapBuildMode)
	{
		out_buildmodes.AddUnique(mBlueprintSnapBuildMode);
	}
}

bool AQPBlueprintHologram::IsValidHitResult(const FHitResult& hitResult) const
{
	return AQPBlueprintProxy::Find(hitResult.GetActor()) || Super::IsValidHitResult(hitResult);
}

void AQPBlueprintHologram::PreHologramPlacement(const FHitResult& hitResult)
{
	Super::PreHologramPlacement(hitResult);
	mGuidelineSnapResult = FQPHologramGuidelineSnapResult();
	mSnappedProxy = nullptr;
	mSnappedBuilding = nullptr;
	mNeedsValidFloor = false;
}

int32 AQPBlueprintHologram::GetRotationStep() const
{
	return IsValid(mSnappedProxy.Get()) ? 90 : Super::GetRotationStep();
}

bool AQPBlueprintHologram::ShouldActorBeConsideredForGuidelines(const AActor* actor) const
{
	return IsValid(actor) && actor->IsA<AQPBlueprintProxy>();
}

TArray<AActor*> AQPBlueprintHologram::FindActorsForGuidelines(float reach) const
{
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, GetActorLocation(), FQuat::Identity,
		FCollisionObjectQueryParams(BlueprintProxyChannel), FCollisionShape::MakeSphere(reach));
	TArray<AActor*> blueprints;
	for (const FOverlapResult& overlap : overlaps)
	{
		blueprints.AddUnique(overlap.GetActor());
	}
	return blueprints;
}

bool AQPBlueprintHologram::CanSnapToClearanceOf(const AActor& actor) const
{
	const AQPBuildable* const building = Cast<AQPBuildable>(&actor);
	return !building || !building->GetBlueprintProxy();
}

bool AQPBlueprintHologram::TrySnapToActor(const FHitResult& hitResult)
{
	AActor* const actor = hitResult.GetActor();
	AQPBlueprintProxy* const proxy = ShouldBuildGunHitBlueprintProxies() ? AQPBlueprintProxy::Find(actor) : nullptr;
	if (proxy)
	{
		SnapToProxy(proxy, hitResult);
		return true;
	}
	if (AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(actor))
	{
		SnapToFoundation(foundation, hitResult);
		return true;
	}
	if (AQPBuildableWall* const wall = Cast<AQPBuildableWall>(actor))
	{
		SnapToWall(wall, hitResult);
		return true;
	}
	return Super::TrySnapToActor(hitResult);
}

void AQPBlueprintHologram::SnapToProxy(AQPBlueprintProxy* proxy, const FHitResult& hitResult)
{
	constexpr double Steep = 0.7;
	// Fractions of the top's length and width. Beyond them, near the edges, the preview snaps beside the blueprint.
	constexpr double RimX = 0.75;
	constexpr double RimY = 0.5;
	mSnappedProxy = proxy;
	const FQuat space = proxy->GetBoundingBox()->GetComponentQuat();
	const FVector half = proxy->GetBoundingBox()->GetScaledBoxExtent();
	const FVector base = GetBase(*proxy);
	const FVector local = space.UnrotateVector(hitResult.Location - base);
	const FQuat rotation = FRotator(0, ApplyScrollRotationTo(float(proxy->GetActorRotation().Yaw)), 0).Quaternion();

	bool isBeside = FMath::Abs(hitResult.Normal.Z) < Steep;
	if (!mSnapToGuideLines)
	{
		isBeside = isBeside ? FMath::Abs(half.Z - local.Z) <= half.Z / 2
							: FMath::Abs(local.X) >= RimX * half.X || FMath::Abs(local.Y) >= RimY * half.Y;
	}
	if (isBeside)
	{
		const FVector side = FindNearestSide(local, half);
		const FVector direction = space.RotateVector(side);
		MoveTo(base + direction * (GetExtent(side, half) + GetExtentAlong(direction, rotation)), rotation);
	}
	else
	{
		const double height = local.Z > half.Z ? half.Z * 2 : -mBlueprintBounds.GetSize().Z;
		MoveTo(base + FVector(0, 0, height), rotation);
	}
}

void AQPBlueprintHologram::SetHologramLocationAndRotation(const FHitResult& hitResult)
{
	Super::SetHologramLocationAndRotation(hitResult);
	if (AQPBlueprintProxy* const proxy = mSnapToGuideLines ? FindProxyToAlignWith() : nullptr)
	{
		AlignWithProxy(proxy, hitResult);
	}
}

AQPBlueprintProxy* AQPBlueprintHologram::FindProxyToAlignWith() const
{
	constexpr double Margin = 10.;
	const FVector center = GetActorTransform().TransformPositionNoScale(mBlueprintBounds.GetCenter());
	TArray<FOverlapResult> overlaps;
	GetWorld()->OverlapMultiByObjectType(overlaps, center, GetActorQuat(), FCollisionObjectQueryParams(BlueprintProxyChannel),
		FCollisionShape::MakeBox((mBlueprintBounds.GetExtent() - FVector(Margin)).ComponentMax(FVector::OneVector)));
	AQPBlueprintProxy* nearest = nullptr;
	double best = TNumericLimits<double>::Max();
	for (const FOverlapResult& overlap : overlaps)
	{
		AQPBlueprintProxy* const proxy = AQPBlueprintProxy::Find(overlap.GetActor());
		const double distance = proxy ? FVector::DistSquared(proxy->GetBoundingBox()->GetComponentLocation(), center) : best;
		if (distance < best)
		{
			nearest = proxy;
			best = distance;
		}
	}
	return nearest;
}

void AQPBlueprintHologram::AlignWithProxy(AQPBlueprintProxy* proxy, const FHitResult& hitResult)
{
	mSnappedProxy = proxy;
	mGuidelineSnapResult = FQPHologramGuidelineSnapResult();
	const FQuat space = proxy->GetBoundingBox()->GetComponentQuat();
	const FVector half = proxy->GetBoundingBox()->GetScaledBoxExtent();
	const FVector base = GetBase(*proxy);
	const FVector local = space.UnrotateVector(hitResult.Location - base);
	const FQuat rotation = space * FRotator(0, ApplyScrollRotationTo(0), 0).Quaternion();

	const FVector side = FindNearestSide(local, half);
	const FVector along = FVector::UpVector ^ side;
	const FVector direction = space.RotateVector(side);
	const FVector tangent = space.RotateVector(along);
	// Limits the offset, so that the shorter of the two touching sides does not extend beyond the longer one.
	const double limit = FMath::Abs(GetExtentAlong(tangent, rotation) - GetExtent(along, half));
	const double slide = FMath::Clamp(FMath::GridSnap(local | along, Metre), -limit, limit);
	MoveTo(base + direction * (GetExtent(side, half) + GetExtentAlong(direction, rotation)) + tangent * slide, rotation);
}

/** Returns true if another foundation touches this one at localEdge, the middle of one of its edges. */
static bool HasNeighbour(const AQPBuildableFoundation& foundation, const FVector& localEdge)
{
	constexpr float Radius = 25.f;
	TArray<FOverlapResult> overlaps;
	foundation.GetWorld()->OverlapMultiByChannel(overlaps, foundation.GetActorTransform().TransformPosition(localEdge),
		FQuat::Identity, ECC_Pawn, FCollisionShape::MakeSphere(Radius));
	return overlaps.ContainsByPredicate(
		[&foundation](const FOverlapResult& overlap)
		{
			const AProxmeshManager* const instances = Cast<AProxmeshManager>(overlap.GetActor());
			FInstanceHandle handle;
			if (!instances || !instances->ResolveOverlap(overlap, handle) || handle.GetOwner() == &foundation)
			{
				return false;
			}
			// Also checks the class, because lightweight foundations have no actor.
			const UClass* const type = handle.GetOwnerClass();
			return Cast<AQPBuildableFoundation>(handle.GetOwner()) || (type && type->IsChildOf<AQPBuildableFoundation>());
		});
}

void AQPBlueprintHologram::SnapToFoundation(AQPBuildableFoundation* foundation, const FHitResult& hitResult)
{
	constexpr double Rim = 0.5;
	mSnappedBuilding = foundation;
	const FTransform& space = foundation->GetActorTransform();
	const FVector half(foundation->mDepth / 2, foundation->mWidth / 2, foundation->mHeight / 2);
	const FVector local = space.InverseTransformPosition(hitResult.Location);
	const FQuat rotation = SnapYawToDirection(foundation->GetActorForwardVector(), true).Quaternion();
	const double height = mBlueprintBounds.GetSize().Z;

	FVector side = FQPHologramHelpers::FindClosestAxisDirection(GetLocalNormal(foundation, hitResult.Normal)).Direction;
	const bool isFlat = side.Z != 0;
	bool isAtRim = false;
	if (isFlat && !mSnapToGuideLines)
	{
		const FVector2D share = FVector2D(local).GetAbs() / FVector2D(half);
		const FVector edge = share.X <= share.Y ? SignedAxis(EAxis::Y, local.Y) : SignedAxis(EAxis::X, local.X);
		isAtRim = share.GetMax() > Rim && !HasNeighbour(*foundation, edge * half + FVector(0, 0, half.Z));
		side = isAtRim ? edge : side;
	}
	FVector place;
	if (isFlat && !isAtRim)
	{
		place =
			FVector(FMath::GridSnap(local.X, Metre), FMath::GridSnap(local.Y, Metre), local.Z > 0 ? half.Z : -half.Z - height);
	}
	else
	{
		const FVector along = FVector::UpVector ^ side;
		const double bottom = isAtRim || (mSnapToGuideLines && local.Z <= 0) ? -half.Z
							  : mSnapToGuideLines                            ? half.Z - height
												  : FMath::GridSnap(local.Z, GetHeightStep(half.Z * 2));
		place = side * (GetExtent(side, half) + GetExtentAlong(space.GetRotation().RotateVector(side), rotation)) +
				along * FMath::GridSnap(local | along, Metre) + FVector(0, 0, bottom);
	}
	MoveTo(space.TransformPosition(place), rotation);
}

void AQPBlueprintHologram::SnapToWall(AQPBuildableWall* wall, const FHitResult& hitResult)
{
	mSnappedBuilding = wall;
	const FTransform& space = wall->GetActorTransform();
	const FVector local = space.InverseTransformPosition(hitResult.Location);
	const FVector side = SignedAxis(EAxis::X, space.InverseTransformPosition(hitResult.TraceStart).X);
	const FQuat rotation = space.GetRotation() * FRotator(0, ApplyScrollRotationTo(0), 0).Quaternion();
	const double bottom = !mSnapToGuideLines             ? FMath::GridSnap(local.Z, GetHeightStep(wall->mHeight))
						  : local.Z <= wall->mHeight / 2 ? 0.
														 : wall->mHeight - mBlueprintBounds.GetSize().Z;
	const FVector place = side * GetExtentAlong(space.GetRotation().RotateVector(side), rotation) +
						  FVector(0, FMath::GridSnap(local.Y, Metre), bottom);
	MoveTo(space.TransformPosition(place), rotation);
}

TSubclassOf<UQPConstructDisqualifier> AQPBlueprintHologram::GetConstructDisqualifierFromClearanceOverlap(
	EClearanceOverlapResult overlapResult, const AActor* actor) const
{
	constexpr double WidthOfTracks = 240.;
	const AQPBuildableRailroadTrack* const track = Cast<AQPBuildableRailroadTrack>(actor);
	const auto isOnTrack = [track](const USceneComponent* platform)
	{
		const FVector place = platform->GetComponentLocation();
		const FVector rails =
			track->GetSplineComponent()->FindLocationClosestToWorldLocation(place, ESplineCoordinateSpace::World);
		return FVector::Dist(rails, place) < WidthOfTracks;
	};
	if (track && mPlatformRoots.ContainsByPredicate(isOnTrack))
	{
		return UQPCDEncroachingClearance::StaticClass();
	}
	return Super::GetConstructDisqualifierFromClearanceOverlap(overlapResult, actor);
}
