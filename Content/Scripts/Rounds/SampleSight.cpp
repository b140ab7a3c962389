#include "SampleSight.h"

#include "BuildGun/QPBuildGun.h"
#include "Buildables/QPBuildable.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/PrimitiveComponent.h"
#include "Framework/CollisionChannels.h"
#include "Power/QPBuildableWire.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "Vehicles/QPVehicle.h"

FBox GetBuildingBox(const AQPBuildable& building, const FTransform& place)
{
	// Walls stand out of their clearance a little.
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

/** Those of its parts that can be met on that channel. Of a hollow thing, they are where something is. */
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

/** Its middle may be hidden: then there is what is nearest. */
static TArray<FVector> GetAims(const FBox& part, const FVector& eyes)
{
	constexpr double Inside = 10.;
	const FVector edge = FVector::Min(part.GetExtent() / 2, FVector(Inside));
	return {part.GetCenter(), part.ExpandBy(-edge).GetClosestPointTo(eyes)};
}

/** What shows of the largest part to the left and right of something narrow that hides the rest. */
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
		// Of a thing that is turned within its box, the outer ones miss it.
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
	// Past the edge of the trunk, one would take the seat.
	const UPrimitiveComponent* const trunk = isForTrunk ? FindTrunk(thing) : nullptr;
	for (const FBox& part : trunk ? TArray<FBox>{trunk->Bounds.GetBox()} : GetSolidParts(thing, InteractChannel))
	{
		for (const FVector& aim : GetAims(part, Eyes))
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
	constexpr int32 Parts = 8;
	const FBox box = GetThingBox(thing);
	outPlace = box.GetCenter();
	TArray<FVector> places = {outPlace};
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
	return FindAim(&thing, solidParts, places, outPlace);
}

bool FSampleSight::FindAim(const FBox& thing, FVector& outPlace) const
{
	// People look onto a floor, not into it.
	const FVector size = thing.GetSize();
	const bool isFlat = size.Z < FMath::Min(size.X, size.Y);
	outPlace = isFlat ? FVector(thing.GetCenter().X, thing.GetCenter().Y, thing.Max.Z) : thing.GetCenter();
	TArray<FVector> places = {outPlace};
	places.Append(GetAims(thing, Eyes));
	// Plants are in nobody's way.
	return size.IsZero() || FindAim(nullptr, {thing}, places, outPlace);
}

bool FSampleSight::FindAim(const AActor* thing, const TArray<FBox>& parts, const TArray<FVector>& places, FVector& outPlace) const
{
	constexpr double OnIt = 1.;
	constexpr double Behind = 100.;
	const bool isWire = thing && thing->IsA<AQPBuildableWire>();
	const auto isOn = [](const FBox& part, const FVector& place) { return part.ExpandBy(OnIt).IsInside(place); };
	// Best where the thing itself is met. Buildings without actors are not, but something is met where they stand.
	TArray<FVector> placesOfItself = places;
	placesOfItself.Append(thing ? GetSides(parts, Eyes) : TArray<FVector>());
	for (const bool wantsItself : {true, false})
	{
		for (const FVector& place : wantsItself ? placesOfItself : places)
		{
			// Ore and the like let the gun through, to the ground below.
			const FHitResult hit = TraceWithGun(place, Behind, isWire);
			// What stands in a hollow thing is something else.
			const bool isThere =
				!hit.bBlockingHit || parts.ContainsByPredicate([&](const FBox& part) { return isOn(part, hit.ImpactPoint); });
			if ((thing && hit.GetActor() == thing) || (!wantsItself && isThere))
			{
				outPlace = place;
				return true;
			}
		}
	}
	return false;
}

bool FSampleSight::SeesEnd(const FVector& end) const
{
	constexpr double OnIt = 100.;
	const FHitResult hit = TraceWithGun(end, 0., false);
	// Nothing can be joined to a platform but by its track.
	return !hit.bBlockingHit || (FVector::Dist(hit.ImpactPoint, end) < OnIt && !Cast<AQPBuildableTrainPlatform>(hit.GetActor()));
}

FHitResult FSampleSight::TraceWithGun(const FVector& place, double beyond, bool isForWire) const
{
	const AQPBuildGun* const gun = Body.GetBuildGun();
	const FVector way = place - Eyes;
	// Whoever looks before they take the gun out may want to take something down: then wires are in the way.
	return gun ? gun->TraceFrom(Body, Eyes, way.GetSafeNormal(), way.Size() + beyond,
					 isForWire || !gun->IsEquipped() || gun->IsRayWireMeshHitAllowed())
			   : FHitResult();
}
