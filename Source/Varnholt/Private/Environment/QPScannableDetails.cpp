#include "Environment/QPScannableDetails.h"

#include "Creatures/QPCreature.h"
#include "Creatures/QPCreatureSpawner.h"
#include "Environment/QPScannableSubsystem.h"
#include "Items/QPItemPickup.h"
#include "Settings/QPScannableSettings.h"

/** Finds the closest object that belongs to the class and that `isThere` accepts. */
static bool FindClosest(const TArray<FWorldScannableData>& objects, const UClass& classToScanFor, const FVector& from,
	FScannableActorDetails& out_object, TFunctionRef<bool(const FWorldScannableData&)> isThere)
{
	const FWorldScannableData* closest = nullptr;
	double least = DBL_MAX;
	for (const FWorldScannableData& object : objects)
	{
		const double distance = FVector::DistSquared(object.ActorLocation, from);
		if (distance < least && object.ActorClass && object.ActorClass->IsChildOf(&classToScanFor) && isThere(object))
		{
			closest = &object;
			least = distance;
		}
	}
	if (closest)
	{
		out_object.Actor = closest->Actor;
		out_object.ActorLocation = closest->ActorLocation;
	}
	return closest != nullptr;
}

bool UQPScannableDetails::FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor, const FVector& from,
	FScannableActorDetails& out_object) const
{
	return FindClosest(world.GetAvailableItemPickups(), classToScanFor, from, out_object,
		[&world](const FWorldScannableData& pickup) { return world.DoesPickupExist(pickup.ActorGuid); });
}

bool UQPScannableDetailsHarddrive::FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor,
	const FVector& from, FScannableActorDetails& out_object) const
{
	return FindClosest(world.GetAvailableDropPods(), classToScanFor, from, out_object,
		[&world](const FWorldScannableData& pod) { return !world.HasDropPodBeenLooted(pod.ActorGuid); });
}

bool UQPScannableDetailsRegrowingPickups::FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor,
	const FVector& from, FScannableActorDetails& out_object) const
{
	return FindClosest(world.GetAvailableItemPickups(), classToScanFor, from, out_object,
		[&world](const FWorldScannableData& pickup)
		{
			const AQPItemPickup* const loaded = Cast<AQPItemPickup>(pickup.Actor.Get());
			return world.DoesPickupExist(pickup.ActorGuid) && (!loaded || !loaded->IsPickedUp());
		});
}

bool UQPScannableDetailsHostileCreature::FindClosestObject(const AQPScannableSubsystem& world, const UClass& classToScanFor,
	const FVector& from, FScannableActorDetails& out_object) const
{
	double least = DBL_MAX;
	for (AQPCreatureSpawner* const spawner : world.GetScannableCreatureSpawners())
	{
		const UClass* const creature = spawner->GetCreatureToSpawn();
		const bool isHostile =
			creature && (creature->IsChildOf(&classToScanFor) || UQPScannableSettings::IsAdditionalHostileCreature(creature));
		const double distance = FVector::DistSquared(spawner->GetActorLocation(), from);
		if (isHostile && distance < least)
		{
			least = distance;
			out_object.Actor = spawner;
			out_object.ActorLocation = spawner->GetActorLocation();
		}
	}
	return least < DBL_MAX;
}
