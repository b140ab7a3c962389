// Placing of items in the world

#include "Components/StaticMeshComponent.h"
#include "Engine/Engine.h"
#include "Engine/OverlapResult.h"
#include "Engine/StaticMesh.h"
#include "Engine/World.h"
#include "Environment/QPDecorationActor.h"
#include "Equipment/QPBoomBoxPlayer.h"
#include "HAL/PlatformTime.h"
#include "Inventory/QPInventoryComponent.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/PuttingDown.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Math/RotationMatrix.h"
#include "Misc/CoreGlobals.h"
#include "Player/QPPlayerState.h"
#include "Resources/QPPortableMiner.h"
#include "Resources/QPResourceSettings.h"
#include "Settings/QPFactorySettings.h"
#include "Storage/QPCrate.h"
#include "TimerManager.h"
#include "VarnholtLog.h"
#include "Vehicles/QPVehicle.h"

namespace
{
	/** Dropped items join other dropped items of the same type within this distance, in cm. */
	constexpr float JoinRadius = 50.f;
	/** Depth below the given location at which the search for ground ends, in cm. */
	constexpr double GroundDepth = 2000.;
	/** Height above the given location at which the search for ground starts, in cm. */
	constexpr double GroundStartHeight = 200.;
	/** Largest number that FMath::Rand returns. */
	constexpr float RandomMax = 32767.f;

	// Both functions return a class even if the settings contain none. Otherwise, the items would get lost.

	TSubclassOf<AQPItemPickup_Spawnable> GetDropClass(TSubclassOf<AQPItemPickup_Spawnable> wanted)
	{
		const TSubclassOf<AQPItemPickup_Spawnable> type =
			IsValid(wanted.Get())
				? wanted
				: TSubclassOf<AQPItemPickup_Spawnable>(UQPResourceSettings::Get()->mItemDropClass.LoadSynchronous());
		return type ? type : TSubclassOf<AQPItemPickup_Spawnable>(AQPItemPickup_Spawnable::StaticClass());
	}

	TSubclassOf<AQPCrate> GetCrateClass(TSubclassOf<AQPCrate> wanted)
	{
		const TSubclassOf<AQPCrate> type = IsValid(wanted.Get()) ? wanted : UQPFactorySettings::Get()->mInventoryDropCrate;
		return type ? type : TSubclassOf<AQPCrate>(AQPCrate::StaticClass());
	}

	/** Returns the rotation of an object that lies on ground with this normal. */
	FRotator GetGroundRotation(const FVector& normal)
	{
		const FVector size = normal.GetAbs();
		const FVector axis = size.Z > size.X && size.Z > size.Y ? FVector(1, 0, 0) : FVector(0, 0, 1);
		const FVector y = (axis - normal * (axis | normal)).GetSafeNormal();
		return FRotationMatrix::MakeFromXY(y ^ normal, y).Rotator();
	}

	bool TraceGround(
		const UWorld& world, FHitResult& hit, const FVector& start, const FVector& end, const TArray<AActor*>& ignored)
	{
		FCollisionQueryParams params;
		params.AddIgnoredActors(ignored);
		return TraceForPutDown(world, hit, start, end, ECC_WorldStatic, params);
	}

	/** Finds a dropped item within `radius` that can take the whole stack. Items with a state are never combined. */
	AQPItemPickup_Spawnable* FindDropToJoin(
		const UWorld& world, const FVector& location, float radius, const FInventoryStack& item)
	{
		TArray<FOverlapResult> overlaps;
		world.OverlapMultiByObjectType(overlaps, location, FQuat::Identity,
			FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllDynamicObjects), FCollisionShape::MakeSphere(radius));
		const int32 stackSize = UQPItemDescriptor::GetStackSize(item.Item.GetItemClass());
		for (const FOverlapResult& overlap : overlaps)
		{
			AQPItemPickup_Spawnable* const drop = Cast<AQPItemPickup_Spawnable>(overlap.GetActor());
			if (drop && drop->GetPickupItemClass() == item.Item.GetItemClass() &&
				drop->GetNumItems() + item.NumItems <= stackSize && !item.Item.HasState() &&
				!drop->GetPickupItems().Item.HasState())
			{
				return drop;
			}
		}
		return nullptr;
	}

	template <typename T>
	T* SpawnDeferred(UWorld& world, TSubclassOf<T> type, const FVector& location, const FRotator& rotation,
		ULevel* level = nullptr, FName name = FName())
	{
		FActorSpawnParameters parameters;
		parameters.Name = name;
		parameters.NameMode = FActorSpawnParameters::ESpawnActorNameMode::Requested;
		parameters.OverrideLevel = level;
		parameters.bDeferConstruction = true;
		parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AdjustIfPossibleButAlwaysSpawn;
		return world.SpawnActor<T>(type, location, rotation, parameters);
	}

	bool CanPlaceItems(const UWorld* world, int32 num)
	{
		if (!IsValid(world))
		{
			UE_LOG(LogGame, Warning, TEXT("CreateItemDropsInCylinder: Trying to create a %i item drops in a invalid world"), num);
			return false;
		}
		if (world->IsNetMode(NM_Client))
		{
			UE_LOG(LogGame, Warning, TEXT("CreateItemDropsInCylinder: Trying to spawn a %i item drops on client"), num);
			return false;
		}
		return true;
	}

	/** Removes and returns a random entry of the locations. If there is none left, returns a random location in the circle. */
	FVector TakeRandomPlace(TArray<FVector>& places, const FVector& center, float radius)
	{
		const float random = float(FMath::Rand()) / RandomMax;
		if (!places.IsEmpty())
		{
			const int32 index = FMath::Min(int32(random * float(places.Num())), places.Num() - 1);
			const FVector place = places[index];
			places.RemoveAtSwap(index);
			return place;
		}
		const float angle = float(FMath::Rand()) / RandomMax * 2.f * UE_PI;
		return center + FVector(FMath::Cos(angle), FMath::Sin(angle), 0) * (random * radius);
	}

	/** Start and end of the fall of a dropped object. */
	struct FDropPath
	{
		FVector Start;
		FVector End;
	};

	/** Finds room for dropped items in front of the actor, then diagonally, then beside it. Otherwise, uses the actor's location. */
	FDropPath FindWayDown(const AActor& actor, const FVector& eyes, double length)
	{
		constexpr int32 Attempts = 6;
		constexpr float LeastRoom = 120.f;
		const FVector up(0, 0, 160);
		FVector forward = actor.GetActorForwardVector();
		FVector right = actor.GetActorRightVector();
		FVector end = eyes + length * forward + up;
		for (int32 attempt = 1; attempt <= Attempts; ++attempt)
		{
			FHitResult hit;
			if (!TraceGround(*actor.GetWorld(), hit, eyes, end, {const_cast<AActor*>(&actor)}))
			{
				return {0.9 * end + 0.1 * eyes, end};
			}
			if (hit.Distance >= LeastRoom)
			{
				const FVector inFront = hit.ImpactPoint + 20. * hit.ImpactNormal;
				return {inFront, inFront};
			}
			end = eyes + 0.7 * length * (forward + right) + up;
			right = -right;
			if (attempt >= 3)
			{
				forward *= 0.4;
			}
		}
		return {eyes, eyes - 5. * actor.GetActorForwardVector()};
	}
}

AQPItemPickup_Spawnable* AQPItemPickup_Spawnable::CreateItemDrop(UQPInventoryComponent* sourceInventory,
	const FInventoryStack& item, const FVector& spawnLocation, const FRotator& spawnRotation,
	TSubclassOf<AQPItemPickup_Spawnable> itemDropClass, ULevel* levelOverride, FName nameOverride)
{
	AQPItemPickup_Spawnable* const drop = CreateItemDrop(sourceInventory ? sourceInventory->GetWorld() : nullptr, item,
		spawnLocation, spawnRotation, itemDropClass, levelOverride, nameOverride);
	if (drop)
	{
		drop->SetLastPlayerToHoldThisItem(sourceInventory->GetOwningPlayerState());
	}
	return drop;
}

AQPItemPickup_Spawnable* AQPItemPickup_Spawnable::CreateItemDrop(UWorld* world, const FInventoryStack& item,
	const FVector& spawnLocation, const FRotator& spawnRotation, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass,
	ULevel* levelOverride, FName nameOverride)
{
	const TSubclassOf<UQPItemDescriptor> itemClass = item.Item.GetItemClass();
	const FString name = GetPathNameSafe(itemClass);
	if (!itemClass)
	{
		UE_LOG(LogGame, Warning, TEXT("CreateItemDrop: Trying to create a item drop with a invalid item (%s)"), *name);
		return nullptr;
	}
	if (!IsValid(world))
	{
		UE_LOG(LogGame, Warning, TEXT("CreateItemDrop: Trying to create a item drop (%s) in a invalid world"), *name);
		return nullptr;
	}
	if (world->IsNetMode(NM_Client))
	{
		UE_LOG(LogGame, Warning, TEXT("CreateItemDrop: Trying to spawn a item drop (%s) on client"), *name);
		return nullptr;
	}
	AQPItemPickup_Spawnable* const drop =
		SpawnDeferred(*world, GetDropClass(itemDropClass), spawnLocation, spawnRotation, levelOverride, nameOverride);
	if (drop)
	{
		drop->SetPickupItems_Direct(item);
		drop->UpdateMesh();
		drop->FinishSpawning(FTransform(spawnRotation, spawnLocation));
	}
	return drop;
}

AQPItemPickup_Spawnable* AQPItemPickup_Spawnable::AddItemToWorldStackAtLocation(UQPInventoryComponent* sourceInventory,
	const FInventoryStack& item, const FVector& spawnLocation, const FRotator& spawnRotation,
	TSubclassOf<AQPItemPickup_Spawnable> itemDropClass)
{
	const FString name = GetPathNameSafe(item.Item.GetItemClass());
	const UWorld* const world = sourceInventory ? sourceInventory->GetWorld() : nullptr;
	if (!item.Item.IsValid())
	{
		UE_LOG(LogGame, Warning, TEXT("AddItemToWorldStackAtLocation: Trying to create a item drop with a invalid item (%s)"),
			*name);
		return nullptr;
	}
	if (!IsValid(world))
	{
		UE_LOG(
			LogGame, Warning, TEXT("AddItemToWorldStackAtLocation: Trying to create a item drop (%s) in a invalid world"), *name);
		return nullptr;
	}
	if (world->IsNetMode(NM_Client))
	{
		UE_LOG(LogGame, Warning, TEXT("AddItemToWorldStackAtLocation: Trying to spawn a item drop (%s) on client"), *name);
		return nullptr;
	}
	if (AQPItemPickup_Spawnable* const drop = FindDropToJoin(*world, spawnLocation, JoinRadius, item))
	{
		drop->SetNumItems(drop->GetNumItems() + item.NumItems);
		return drop;
	}
	return CreateItemDrop(sourceInventory, item, spawnLocation, spawnRotation, itemDropClass);
}

bool AQPItemPickup_Spawnable::GenerateSpheresInCapsule(
	const FVector& center, float capsuleRadius, float sphereRadius, TArray<FVector>& out_locations)
{
	if (sphereRadius > capsuleRadius)
	{
		return false;
	}
	if (sphereRadius <= 0.f)
	{
		return true;
	}
	const double r = sphereRadius;
	const auto add = [&center, &out_locations](double x, double y) { out_locations.Add(center + FVector(x, y, 0)); };
	const int32 fitting = int32(capsuleRadius / sphereRadius);
	switch (fitting)
	{
	case 1:
		add(0, 0);
		return true;
	case 2:
		add(-r, 0);
		add(r, 0);
		add(0, -r);
		add(0, r);
		return true;
	case 3:
		add(-r, -r);
		add(r, -r);
		add(-1.5 * r, 0);
		add(0, 0);
		add(1.5 * r, 0);
		add(-r, r);
		add(r, r);
		return true;
	}
	// Places one row of spheres through the middle, and shorter rows on both sides of it.
	const double d = 2. * r;
	for (int32 index = 0; index < fitting; ++index)
	{
		add(index * d - (fitting * d / 2. - r), 0);
	}
	for (int32 row = 1, length = fitting - 1; length >= 3 && row * d + r <= capsuleRadius; ++row, --length)
	{
		for (int32 index = 0; index < length; ++index)
		{
			const double x = index * d - (length * d / 2. - r);
			add(x, row * d);
			add(x, -row * d);
		}
	}
	return true;
}

void AQPItemPickup_Spawnable::CreateItemDropsInCylinder(UObject* worldContext, const TArray<FInventoryStack>& items,
	const FVector& aroundLocation, float sphereRadius, const TArray<AActor*>& actorsToIgnore,
	TArray<AQPItemPickup_Spawnable*>& out_itemDrops, TSubclassOf<AQPItemPickup_Spawnable> itemDropClass)
{
	UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	if (!CanPlaceItems(world, items.Num()))
	{
		return;
	}
	float itemRadius = -1.f;
	for (const FInventoryStack& item : items)
	{
		if (const UStaticMesh* const mesh =
				item.Item.IsValid() ? UQPItemDescriptor::GetItemMesh(item.Item.GetItemClass()) : nullptr)
		{
			itemRadius = FMath::Max(itemRadius, float(mesh->GetBounds().SphereRadius));
		}
	}
	TArray<FVector> places;
	GenerateSpheresInCapsule(aroundLocation, sphereRadius, itemRadius, places);

	for (const FInventoryStack& item : items)
	{
		if (!item.Item.IsValid())
		{
			UE_LOG(LogGame, Warning,
				TEXT("CreateItemDropsInCylinder: Trying to create a item drops with a invalid item (%s), ignoring that instance"),
				*GetPathNameSafe(item.Item.GetItemClass()));
			continue;
		}
		FVector location = TakeRandomPlace(places, aroundLocation, sphereRadius);
		FRotator rotation = FRotator::ZeroRotator;
		TArray<AActor*> ignored(out_itemDrops);
		ignored.Append(actorsToIgnore);
		FindGroundLocationAndRotation(world, location, ignored, location, rotation);

		AQPItemPickup_Spawnable* const drop = SpawnDeferred(*world, GetDropClass(itemDropClass), location, rotation);
		if (drop)
		{
			drop->SetPickupItems_Direct(item);
			drop->mPlaySpawnEffect = true;
			drop->FinishSpawning(FTransform(rotation, location));
		}
		out_itemDrops.Add(drop);
	}
}

void AQPItemPickup_Spawnable::SpawnInventoryCrate(UWorld* world, const TArray<FInventoryStack>& items,
	const FVector& spawnLocation, const TArray<AActor*>& actorsToIgnore, AQPCrate*& out_crate, EQPCrateType crateType,
	TSubclassOf<AQPCrate> crateClass)
{
	out_crate = nullptr;
	if (!CanPlaceItems(world, items.Num()))
	{
		return;
	}
	FVector location;
	FRotator rotation = FRotator::ZeroRotator;
	FindGroundLocationAndRotation(world, spawnLocation, actorsToIgnore, location, rotation);
	AQPCrate* const crate = SpawnDeferred(*world, GetCrateClass(crateClass), location, rotation);
	if (!crate)
	{
		return;
	}
	TArray<FInventoryStack> joined = items;
	UQPInventoryLibrary::ConsolidateInventoryItems(joined);
	// In a damaged save, a single slot can contain billions of items. The crate loses what does not fit.
	constexpr int32 MostSlots = 1000000;
	crate->GetInventory()->SetDefaultSize(FMath::Min(UQPInventoryLibrary::GetMinNumSlotsForItems(joined), MostSlots));
	crate->SetCrateType(crateType);
	crate->FinishSpawning(FTransform(rotation, location));

	crate->SetAllowAddingItems(true);
	crate->GetInventory()->AddStacks(items);
	crate->SetAllowAddingItems(false);
	out_crate = crate;
}

// Ground and falling objects

void AQPItemPickup_Spawnable::FindGroundLocationAndRotation(UObject* worldContext, const FVector& fromLocation,
	const TArray<AActor*>& actorsToIgnore, FVector& out_location, FRotator& out_rotation)
{
	const FVector from = fromLocation;
	out_location = from;
	const UWorld* const world = GEngine->GetWorldFromContextObject(worldContext, EGetWorldErrorMode::ReturnNull);
	FHitResult hit;
	if (world &&
		TraceGround(*world, hit, from + FVector(0, 0, GroundStartHeight), from - FVector(0, 0, GroundDepth), actorsToIgnore))
	{
		out_location = hit.ImpactPoint;
		out_rotation = GetGroundRotation(hit.ImpactNormal);
	}
}

void AQPItemPickup_Spawnable::FindGroundLocationInfrontOfActor(
	AActor* sourceActor, float offsetLength, const FInventoryStack& item, FVector& out_location, FRotator& out_rotation)
{
	const FString name = GetPathNameSafe(item.Item.GetItemClass());
	if (!item.Item.IsValid())
	{
		UE_LOG(LogGame, Warning, TEXT("FindGroundLocationInfrontOfActor: Trying to create a item drop with a invalid item (%s)"),
			*name);
		return;
	}
	if (!IsValid(sourceActor))
	{
		UE_LOG(LogGame, Warning, TEXT("FindGroundLocationInfrontOfActor: Trying to create a item drop (%s) in a invalid world"),
			*name);
		return;
	}
	const UWorld& world = *sourceActor->GetWorld();
	const double length = offsetLength;
	FVector origin;
	FVector extent;
	sourceActor->GetActorBounds(true, origin, extent);
	origin = origin.IsZero() ? sourceActor->GetActorLocation() : origin;

	const FVector reach = origin - FVector(0, 0, 0.2 * extent.Z + 0.14 * length);
	if (const AQPItemPickup_Spawnable* const drop = FindDropToJoin(world, reach, offsetLength + JoinRadius, item))
	{
		out_location = drop->GetActorLocation();
		out_rotation = drop->GetActorRotation();
		return;
	}

	const FVector eyes(origin.X, origin.Y, origin.Z + 0.8 * extent.Z);
	const FDropPath path = FindWayDown(*sourceActor, eyes, length);
	const double depth = GroundDepth - (origin.Z - 0.2 * extent.Z - sourceActor->GetActorLocation().Z) + (path.Start.Z - eyes.Z);
	out_location = eyes;
	FHitResult hit;
	if (TraceGround(world, hit, path.Start, path.End - FVector(0, 0, depth), {sourceActor}))
	{
		out_location = hit.ImpactPoint;
		out_rotation = GetGroundRotation(hit.ImpactNormal);
	}
}

static bool FallsToGround(const AActor* thing)
{
	// Items in a drop pod have the pod as their owner, and do not fall out of it.
	const bool isDrop = thing && thing->IsA<AQPItemPickup_Spawnable>() && !thing->GetOwner();
	const AQPBoomBoxPlayer* const music = Cast<AQPBoomBoxPlayer>(thing);
	return isDrop || (thing && (thing->IsA<AQPCrate>() || thing->IsA<AQPDecorationActor>() || thing->IsA<AQPPortableMiner>())) ||
		   (music && music->GetMode() == EBoomBoxMode::Static);
}

/** Finds the ground below an object. */
static bool FindGroundBelow(AActor& thing, FHitResult& hit)
{
	constexpr double AboveIt = 20.;
	// Depth of the search in cm. Larger than the height of all buildings.
	constexpr double DeepestFall = 20000.;
	const UWorld& world = *thing.GetWorld();
	const FVector location = thing.GetActorLocation();
	const auto liesOnIt = [&location](const AActor* other)
	{ return FallsToGround(other) && other->GetActorLocation().Z > location.Z; };
	TArray<AActor*> ignored = {&thing};
	while (TraceGround(world, hit, location + FVector(0, 0, AboveIt), location - FVector(0, 0, DeepestFall), ignored))
	{
		if (!liesOnIt(hit.GetActor()))
		{
			return true;
		}
		// Ignores an object that lies on `thing`, because it is not the ground.
		ignored.Add(hit.GetActor());
		if (ignored.Num() == 2)
		{
			// Finds the others at once. In a heap of thousands of items, a trace for each of them would take seconds.
			TArray<FOverlapResult> overlaps;
			world.OverlapMultiByObjectType(overlaps, location + FVector(0, 0, AboveIt / 2), FQuat::Identity,
				FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllDynamicObjects),
				FCollisionShape::MakeBox(FVector(1, 1, AboveIt / 2)));
			for (const FOverlapResult& overlap : overlaps)
			{
				if (liesOnIt(overlap.GetActor()))
				{
					ignored.Add(overlap.GetActor());
				}
			}
		}
	}
	return false;
}

static void FallToGround(AActor* thing)
{
	constexpr double LeastFall = 10.;
	FHitResult hit;
	// A player may have picked up the object since its fall was scheduled.
	if (!FallsToGround(thing) || !FindGroundBelow(*thing, hit) || thing->GetActorLocation().Z - hit.ImpactPoint.Z < LeastFall)
	{
		return;
	}
	if (const AQPItemPickup_Spawnable* const drop = Cast<AQPItemPickup_Spawnable>(thing))
	{
		// Dropped items are replaced by new ones, because their mesh is static.
		AQPItemPickup_Spawnable* const fallen = AQPItemPickup_Spawnable::CreateItemDrop(
			thing->GetWorld(), drop->GetPickupItems(), hit.ImpactPoint, GetGroundRotation(hit.ImpactNormal), drop->GetClass());
		if (fallen)
		{
			fallen->SetLastPlayerToHoldThisItem(drop->GetLastPlayerToHoldThisItem());
			thing->Destroy();
		}
		return;
	}
	const FBox from = thing->GetComponentsBoundingBox();
	thing->SetActorLocation(hit.ImpactPoint);
	if (AQPCrate* const crate = Cast<AQPCrate>(thing))
	{
		crate->SetActorRotation(GetGroundRotation(hit.ImpactNormal));
		crate->UpdateRepresentation();
	}
	// Crates and decorations do not replicate their movement before they fall.
	thing->SetReplicateMovement(true);
	thing->FlushNetDormancy();
	AQPItemPickup_Spawnable::LetFall(thing->GetWorld(), from);
	AQPItemPickup_Spawnable::LetFallFromVehicle(thing);
}

/** Objects that fall in the next ticks. Each is listed once, although all falling items of a heap report all others. */
static TSet<TWeakObjectPtr<AActor>>& GetFalling()
{
	static TSet<TWeakObjectPtr<AActor>> falling;
	return falling;
}

/** Lets an object fall in the next tick, or later if many others fall. A heap of thousands of items would stop the server otherwise. */
static void FallSoon(const UWorld& world, TWeakObjectPtr<AActor> thing)
{
	world.GetTimerManager().SetTimerForNextTick(
		[thing]
		{
			constexpr double MaxSecondsPerFrame = 0.01;
			static uint64 frame = 0;
			static double seconds = 0.;
			seconds = Exchange(frame, GFrameCounter) == GFrameCounter ? seconds : 0.;
			if (thing.IsValid() && seconds > MaxSecondsPerFrame)
			{
				FallSoon(*thing->GetWorld(), thing);
				return;
			}
			const double start = FPlatformTime::Seconds();
			GetFalling().Remove(thing);
			FallToGround(thing.Get());
			seconds += FPlatformTime::Seconds() - start;
		});
}

static void WaitOnVehicle(AActor* thing, bool wasOnVehicle)
{
	constexpr float Interval = 1.f;
	FHitResult hit;
	if (!FallsToGround(thing))
	{
		return;
	}
	if (FindGroundBelow(*thing, hit) && Cast<AQPVehicle>(hit.GetActor()))
	{
		FTimerHandle handle;
		thing->GetWorldTimerManager().SetTimer(
			handle, FTimerDelegate::CreateWeakLambda(thing, [thing] { WaitOnVehicle(thing, true); }), Interval, false);
	}
	else if (wasOnVehicle)
	{
		FallToGround(thing);
	}
}

void AQPItemPickup_Spawnable::LetFallFromVehicle(AActor* thing)
{
	// Waits one frame, because the vehicle below the object may not exist yet while a save is being loaded.
	thing->GetWorldTimerManager().SetTimerForNextTick(
		FTimerDelegate::CreateWeakLambda(thing, [thing] { WaitOnVehicle(thing, false); }));
}

void AQPItemPickup_Spawnable::LetFall(const UWorld* world, const FBox& from)
{
	constexpr double Beside = 20.;
	if (!IsValid(world) || world->bIsTearingDown || world->IsNetMode(NM_Client) || !from.IsValid)
	{
		return;
	}
	TArray<FOverlapResult> overlaps;
	world->OverlapMultiByObjectType(overlaps, from.GetCenter(), FQuat::Identity,
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllDynamicObjects),
		FCollisionShape::MakeBox(from.GetExtent() + FVector(Beside)));
	for (const FOverlapResult& overlap : overlaps)
	{
		if (FallsToGround(overlap.GetActor()) && !GetFalling().Contains(overlap.GetActor()))
		{
			GetFalling().Add(overlap.GetActor());
			FallSoon(*world, overlap.GetActor());
		}
	}
}
