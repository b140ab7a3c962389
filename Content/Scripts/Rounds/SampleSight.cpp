#include "SampleSight.h"

#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "BuildGun/QPBuildGun.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Components/SplineComponent.h"
#include "Conveyors/QPBuildableConveyorLift.h"
#include "Decor/QPBuildableDoor.h"
#include "Framework/CollisionChannels.h"
#include "Power/QPBuildableWire.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Resources/QPResourceNodeBase.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "Vehicles/QPVehicle.h"

FBox GetBuildingBox(const AQPBuildable& building, const FTransform& place)
{
	// The walls of buildings are a little larger than their clearance box.
	constexpr double BeyondClearance = 10.;
	const FBox clearance = building.GetCombinedClearanceBox();
	const FBox shape = clearance.IsValid ? clearance.ExpandBy(BeyondClearance) : FBox(FVector::ZeroVector, FVector::ZeroVector);
	return shape.TransformBy(place);
}

FBox GetThingBox(const AActor& thing)
{
	const FBox box = thing.GetComponentsBoundingBox();
	const AQPBuildable* const building = Cast<AQPBuildable>(&thing);
	if (building && (!box.IsValid || box.GetSize().IsNearlyZero()))
	{
		return GetBuildingBox(*building, thing.GetActorTransform());
	}
	return box.IsValid ? box : FBox(thing.GetActorLocation(), thing.GetActorLocation());
}

FVector GetNearestPoint(const AActor& thing, const FVector& from)
{
	const auto* const line = Cast<IQPSplineBuildableInterface>(&thing);
	const auto* const lift = Cast<AQPBuildableConveyorLift>(&thing);
	const auto* const wire = Cast<AQPBuildableWire>(&thing);
	const FVector place = thing.GetActorLocation();
	const FVector top = lift ? thing.GetActorTransform().TransformPosition(lift->GetTopTransform().GetLocation()) : place;
	return line   ? line->GetSplineComponent()->FindLocationClosestToWorldLocation(from, ESplineCoordinateSpace::World)
		   : wire ? FMath::ClosestPointOnSegment(from, wire->GetConnectionLocation(0), wire->GetConnectionLocation(1))
				  : FMath::ClosestPointOnSegment(from, place, top);
}

const UPrimitiveComponent* FindTrunk(const AActor& thing)
{
	const UPrimitiveComponent* trunk = nullptr;
	if (const AQPVehicle* const vehicle = Cast<AQPVehicle>(&thing))
	{
		vehicle->ForEachComponent<UPrimitiveComponent>(
			false, [&](const UPrimitiveComponent* part) { trunk = vehicle->IsWorkBench(part) ? part : trunk; });
	}
	return trunk;
}

/** Returns the bounds of all parts that block the channel. For hollow objects, they leave out the empty space. */
static TArray<FBox> GetSolidParts(const AActor& thing, ECollisionChannel channel)
{
	TArray<FBox> parts;
	thing.ForEachComponent<UPrimitiveComponent>(false,
		[&](const UPrimitiveComponent* part)
		{
			const bool isSolid =
				part->IsCollisionEnabled() && part->GetCollisionResponseToChannels().GetResponse(channel) != ECR_Ignore;
			if (isSolid && !part->Bounds.GetBox().GetSize().IsZero())
			{
				parts.Add(part->Bounds.GetBox());
			}
		});
	return parts.IsEmpty() ? TArray<FBox>{GetThingBox(thing)} : parts;
}

/**
 * Returns points to look at: the center of the part, and two points near the eyes, in case something covers the center. The first of these
 * two keeps away from the top, because a wall may stand on the edge of a floor.
 */
static TArray<FVector> GetAims(const FBox& part, const FVector& eyes)
{
	constexpr double Inside = 10.;
	const FVector edge = FVector::Min(part.GetExtent() / 2, FVector(Inside));
	const FVector side(edge.X, edge.Y, part.GetExtent().Z / 2);
	return {part.GetCenter(), part.ExpandBy(-side).GetClosestPointTo(eyes), part.ExpandBy(-edge).GetClosestPointTo(eyes)};
}

/**
 * Returns points near the left and right sides of the largest part. They are visible even if something narrow stands in front of the
 * object.
 */
static TArray<FVector> GetSides(const TArray<FBox>& parts, const FVector& eyes)
{
	const FBox* largest = nullptr;
	for (const FBox& part : parts)
	{
		largest = largest && largest->GetVolume() >= part.GetVolume() ? largest : &part;
	}
	TArray<FVector> sides;
	if (largest)
	{
		const FVector middle = largest->GetCenter(), extent = largest->GetExtent();
		const FVector right = FRotator(0, 90, 0).RotateVector((middle - eyes).GetSafeNormal2D()) * FMath::Min(extent.X, extent.Y);
		// Several distances, because the outer points miss an object that is rotated in its bounds.
		for (const double aside : {0.65, -0.65, 0.95, -0.95})
		{
			sides.Add(middle + right * aside + FVector(0, 0, extent.Z * 0.9));
			sides.Add(middle + right * aside - FVector(0, 0, extent.Z * 0.8));
		}
	}
	return sides;
}

bool FSampleSight::FindUse(const AActor& thing, bool isForTrunk, FVector& outAim) const
{
	const AQPVehicle* const vehicle = Cast<AQPVehicle>(&thing);
	// Only accepts the trunk itself, because beside it the use key would take the seat.
	const UPrimitiveComponent* const trunk = isForTrunk ? FindTrunk(thing) : nullptr;
	const TArray<FBox> parts = trunk ? TArray<FBox>{trunk->Bounds.GetBox()} : GetSolidParts(thing, InteractChannel);
	for (const FBox& part : parts)
	{
		TArray<FVector> aims = GetAims(part, Eyes);
		if (thing.IsA<AQPResourceNodeBase>())
		{
			// A building beside the resource may leave only its edge visible.
			aims.Append(GetSides({part}, Eyes));
		}
		if (thing.IsA<AQPBuildableDoor>())
		{
			// The middle of a door may be open, but not the part above it.
			constexpr double AboveOpening = 0.6;
			aims.Add(part.GetCenter() + FVector(0, 0, part.GetExtent().Z * AboveOpening));
		}
		for (const FVector& aim : aims)
		{
			FHitResult hit;
			if (Body.FindUsableFrom(Eyes, (aim - Eyes).GetSafeNormal(), Body.GetUseDistance(), hit) == &thing &&
				(!vehicle || vehicle->IsWorkBench(hit.GetComponent()) == isForTrunk))
			{
				outAim = aim;
				return true;
			}
		}
	}
	return false;
}

bool FSampleSight::FindAim(const AActor& thing, FVector& outPlace) const
{
	const AQPCharacterPlayer* const person = Cast<AQPCharacterPlayer>(&thing);
	if (person && !person->IsAliveAndWell() && FindUse(thing, false, outPlace))
	{
		// The bounds of a player who lies on the ground are mostly above the body.
		return true;
	}
	if (const AQPBlueprintProxy* const blueprint = Cast<AQPBlueprintProxy>(&thing))
	{
		// The center of a blueprint may be empty ground.
		for (const AQPBuildable* const building : blueprint->GetBuildables())
		{
			if (building && FindAim(*building, outPlace))
			{
				return true;
			}
		}
	}
	constexpr int32 Parts = 8;
	const FBox box = GetThingBox(thing);
	outPlace = box.GetCenter();
	// The center of a curved belt is beside it.
	TArray<FVector> places = {outPlace, GetNearestPoint(thing, Eyes)};
	const AQPBuildableWire* const wire = Cast<AQPBuildableWire>(&thing);
	for (int32 part = 1; part < Parts; ++part)
	{
		const double share = double(part) / Parts;
		places.Add(wire ? FMath::Lerp(wire->GetConnectionLocation(0), wire->GetConnectionLocation(1), share)
						: FVector(outPlace.X, outPlace.Y, FMath::Lerp(box.Min.Z, box.Max.Z, share)));
	}
	const TArray<FBox> solidParts = wire ? TArray<FBox>() : GetSolidParts(thing, BuildGunChannel);
	for (const FBox& part : solidParts)
	{
		places.Append(GetAims(part, Eyes));
	}
	return FindAim(&thing, false, solidParts, places, outPlace);
}

bool FSampleSight::FindAim(const FBox& thing, bool isBuilding, FVector& outPlace) const
{
	// Aims at the top of flat objects such as floors.
	const FVector size = thing.GetSize();
	const bool isFlat = size.Z < FMath::Min(size.X, size.Y);
	outPlace = isFlat ? FVector(thing.GetCenter().X, thing.GetCenter().Y, thing.Max.Z) : thing.GetCenter();
	TArray<FVector> places = {outPlace};
	places.Append(GetAims(thing, Eyes));
	// Plants have no size and do not block the view.
	return size.IsZero() || FindAim(nullptr, isBuilding, {thing}, places, outPlace);
}

/** Returns true if the hit object is a building without an actor. While players aim at such a building, it has a temporary one. */
static bool HitsRecord(const FHitResult& hit)
{
	const AQPBuildable* const building = Cast<AQPBuildable>(hit.GetActor());
	return building ? building->GetIsLightweightTemporary() : Cast<AQPLightweightBuildableSubsystem>(hit.GetActor()) != nullptr;
}

bool FSampleSight::FindAim(
	const AActor* thing, bool isBuilding, const TArray<FBox>& parts, const TArray<FVector>& places, FVector& outPlace) const
{
	constexpr double OnIt = 1.;
	constexpr double Behind = 100.;
	const bool isWire = thing && thing->IsA<AQPBuildableWire>();
	const auto isOn = [](const FBox& part, const FVector& place) { return part.ExpandBy(OnIt).IsInside(place); };
	// Tries first to hit the object itself, because a plant may stand in the middle of a floor.
	TArray<FVector> placesOfItself = places;
	placesOfItself.Append(thing || isBuilding ? GetSides(parts, Eyes) : TArray<FVector>());
	for (const bool wantsItself : {true, false})
	{
		for (const FVector& place : wantsItself ? placesOfItself : places)
		{
			// Traces a little farther, because the build gun ignores some objects, such as ore, and hits the ground below.
			const FHitResult hit = TraceWithGun(place, Behind, isWire);
			// Checks the parts, because inside a hollow object something else may have been hit.
			const bool isThere =
				!hit.bBlockingHit || parts.ContainsByPredicate([&](const FBox& part) { return isOn(part, hit.ImpactPoint); });
			const bool isItself =
				thing ? hit.GetActor() == thing : isBuilding && isThere && (!hit.bBlockingHit || HitsRecord(hit));
			if (isItself || (!wantsItself && isThere))
			{
				outPlace = place;
				return true;
			}
		}
	}
	return false;
}

/** Returns true if the hit is near enough to the end of a belt, pipe or track. The ends of a lift are in the middle of its shaft. */
static bool IsOnEnd(const FHitResult& hit, const FVector& end)
{
	return FVector::Dist(hit.ImpactPoint, end) < (Cast<AQPBuildableConveyorLift>(hit.GetActor()) ? 150. : 100.);
}

bool FSampleSight::SeesEnd(const FVector& end) const
{
	const FHitResult hit = TraceWithGun(end, 0., false);
	// On a platform, only its track can be connected.
	return !hit.bBlockingHit || (IsOnEnd(hit, end) && !Cast<AQPBuildableTrainPlatform>(hit.GetActor()));
}

bool FSampleSight::HitsEnd(const FVector& end) const
{
	constexpr double Behind = 100.;
	const FHitResult hit = TraceWithGun(end, Behind, false);
	return hit.bBlockingHit && IsOnEnd(hit, end);
}

FHitResult FSampleSight::TraceWithGun(const FVector& place, double beyond, bool isForWire) const
{
	const AQPBuildGun* const gun = Body.GetBuildGun();
	const FVector way = place - Eyes;
	// If the build gun is not equipped, wires also block the view, because the player may take out the gun to dismantle something.
	return gun ? gun->TraceFrom(Body, Eyes, way.GetSafeNormal(), way.Size() + beyond,
					 isForWire || !gun->IsEquipped() || gun->IsRayWireMeshHitAllowed())
			   : FHitResult();
}
