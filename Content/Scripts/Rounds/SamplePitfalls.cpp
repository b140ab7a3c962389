#include "SamplePitfalls.h"

#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"
#include "Decor/Portals/QPBuildablePortalBase.h"
#include "Decor/QPBuildableDoor.h"
#include "Decor/QPBuildableLadder.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/PhysicsVolume.h"

FSamplePitfalls::FSamplePitfalls(const AQPCharacterPlayer& body)
	: Params(TEXT("SampleWay"), false, &body), World(*body.GetWorld()), Start(body.GetActorLocation())
{
	float radius, halfHeight;
	body.GetCapsuleComponent()->GetScaledCapsuleSize(radius, halfHeight);
	for (const APhysicsVolume* const volume : TActorRange<APhysicsVolume>(body.GetWorld()))
	{
		if (volume->bWaterVolume)
		{
			Waters.Add({volume, volume->GetComponentsBoundingBox()});
		}
	}
	for (const AQPBuildableDoor* const door : TActorRange<AQPBuildableDoor>(body.GetWorld()))
	{
		// Such a door opens as soon as somebody is near. The leaves of other doors do not block players.
		if (door->CanBeLocked() && door->GetDoorState() == EDoorState::DS_Closed &&
			door->GetCurrentDoorConfiguration() == EDoorConfiguration::DC_Auto)
		{
			Params.AddIgnoredActor(door);
			Doors.Add(door->GetActorTransform());
		}
	}
	for (const AQPBuildableLadder* const ladder : TActorRange<AQPBuildableLadder>(body.GetWorld()))
	{
		Ladders.Add(ladder->GetComponentsBoundingBox().ExpandBy(FVector(radius, radius, 0)));
	}
	for (const AQPBuildablePortalBase* const portal : TActorRange<AQPBuildablePortalBase>(body.GetWorld()))
	{
		portal->ForEachComponent<UPrimitiveComponent>(false,
			[&](const UPrimitiveComponent* part)
			{
				const FBox box = part->Bounds.GetBox().ExpandBy(FVector(radius, radius, halfHeight));
				if (portal->IsPortalTraversable() && part->GetFName() == AQPBuildablePortalBase::SurfaceName &&
					!box.IsInside(body.GetActorLocation()))
				{
					Portals.Add(box);
				}
			});
	}
}

bool FSamplePitfalls::IsShut(const FVector& location) const
{
	constexpr double Middle = 150., HalfDoor = 450., Depth = 70., Height = 500.;
	const FBox middle(FVector(-Depth, -Middle, 0), FVector(Depth, Middle, Height));
	const FBox whole(FVector(-Depth, -HalfDoor, 0), FVector(Depth, HalfDoor, Height));
	const auto isAside = [&](const FTransform& door)
	{
		const FVector place = door.InverseTransformPosition(location);
		return whole.IsInside(place) && !middle.IsInside(place);
	};
	// Players climb a ladder as soon as they walk against it, but they can walk away from it.
	const auto isTowardLadder = [&](const FBox& box)
	{ return box.IsInside(location) && FVector::Dist2D(box.GetCenter(), location) < FVector::Dist2D(box.GetCenter(), Start); };
	return Ladders.ContainsByPredicate(isTowardLadder) ||
		   Portals.ContainsByPredicate([&location](const FBox& box) { return box.IsInside(location); }) ||
		   Doors.ContainsByPredicate(isAside);
}

TOptional<double> FSamplePitfalls::FindDeepWater(const FVector& location, double toFeet) const
{
	constexpr double Shallow = 30.;
	constexpr double Deep = 1000.;
	const auto isThere = [&](const FWater& water)
	{
		return location.X > water.Box.Min.X && location.X < water.Box.Max.X && location.Y > water.Box.Min.Y &&
			   location.Y < water.Box.Max.Y && location.Z > water.Box.Min.Z && location.Z - toFeet < water.Box.Max.Z;
	};
	const FWater* const found = Waters.FindByPredicate(isThere);
	if (!found)
	{
		return {};
	}
	FHitResult hit;
	const FVector bottom = location - FVector(0, 0, Deep);
	const bool hasFloor = World.LineTraceSingleByChannel(hit, location, bottom, ECC_Pawn, Params);
	const FVector knee = (hasFloor ? hit.ImpactPoint : bottom) + FVector(0, 0, Shallow);
	const bool isDeep = Waters.ContainsByPredicate([&knee](const FWater& water) { return water.Volume->EncompassesPoint(knee); });
	return isDeep ? TOptional<double>(found->Box.Max.Z) : TOptional<double>();
}
