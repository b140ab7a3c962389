#include "Holograms/BuildingQueries.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "CollisionShape.h"
#include "Containers/Set.h"
#include "Decor/QPBuildableCornerWall.h"
#include "Decor/QPBuildableFoundation.h"
#include "Decor/QPBuildablePillar.h"
#include "Engine/HitResult.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Pipes/QPBuildablePassthroughBase.h"
#include "ProxmeshManager.h"

FCollisionResponseParams IgnoreBlueprintBoxes()
{
	FCollisionResponseParams response;
	response.CollisionResponse.SetResponse(BlueprintProxyChannel, ECR_Ignore);
	return response;
}

template <typename T>
static AActor* FindActor(const T& found, bool (AProxmeshManager::*resolve)(const T&, FInstanceHandle&) const)
{
	AActor* const actor = found.GetActor();
	const AProxmeshManager* const instances = Cast<AProxmeshManager>(actor);
	FInstanceHandle handle;
	return !instances ? actor : (instances->*resolve)(found, handle) ? handle.GetOwner() : nullptr;
}

AActor* FindActorOf(const FHitResult& hit)
{
	return FindActor(hit, &AProxmeshManager::ResolveHit);
}

AActor* FindActorOf(const FOverlapResult& overlap)
{
	return FindActor(overlap, &AProxmeshManager::ResolveOverlap);
}

TArray<AActor*> FindActorsWithClearance(
	const UWorld* world, const FVector& center, const FQuat& rotation, const FVector& halfExtent)
{
	TArray<FOverlapResult> overlaps;
	world->OverlapMultiByProfile(overlaps, center, rotation, TEXT("Clearance"), FCollisionShape::MakeBox(halfExtent));
	TArray<AActor*> actors;
	TSet<const AActor*> seen;
	for (const FOverlapResult& overlap : overlaps)
	{
		AActor* const actor = FindActorOf(overlap);
		bool isKnown = false;
		seen.Add(actor, &isKnown);
		if (IsValid(actor) && !isKnown)
		{
			actors.Add(actor);
		}
	}
	return actors;
}

TArray<AQPBuildable*> FindBuildingsAround(const UWorld* world, const FVector& location, float radius)
{
	TArray<FOverlapResult> overlaps;
	world->OverlapMultiByChannel(overlaps, location, FQuat::Identity, ECC_WorldDynamic, FCollisionShape::MakeSphere(radius));
	TArray<AQPBuildable*> buildings;
	for (const FOverlapResult& overlap : overlaps)
	{
		AQPBuildable* const building = Cast<AQPBuildable>(FindActorOf(overlap));
		if (IsValid(building))
		{
			buildings.AddUnique(building);
		}
	}
	return buildings;
}

bool IsPartnerAt(const UQPConnectionComponent* partner, const FVector& place, double reach)
{
	return IsValid(partner) && partner->GetOwner()->IsA<AQPBuildable>() &&
		   FVector::Dist(partner->GetComponentLocation(), place) <= reach;
}

bool IsWallOnEdge(const FTransform& wall, const FTransform& floor, double depth, double width)
{
	constexpr double SameDirection = 0.99;
	constexpr double Reach = 10.;
	const FVector place = floor.InverseTransformPosition(wall.GetLocation());
	const FVector facing = floor.InverseTransformVectorNoScale(wall.GetUnitAxis(EAxis::X));
	return (FMath::Abs(facing.X) > SameDirection && FMath::IsNearlyEqual(FMath::Abs(place.X), depth / 2, Reach)) ||
		   (FMath::Abs(facing.Y) > SameDirection && FMath::IsNearlyEqual(FMath::Abs(place.Y), width / 2, Reach));
}

bool DoesCarryFloor(const AActor* support, const FTransform& supportPlace, const AActor* floor, const FTransform& floorPlace)
{
	constexpr double Upright = 0.99;
	constexpr double SameHeight = 10.;
	const AQPBuildableFoundation* const foundation = Cast<AQPBuildableFoundation>(floor);
	const AQPBuildablePillar* const pillar = Cast<AQPBuildablePillar>(support);
	const AQPBuildableCornerWall* const corner = Cast<AQPBuildableCornerWall>(support);
	if (!foundation || (!pillar && !corner) || FMath::Abs(supportPlace.GetUnitAxis(EAxis::Z).Z) < Upright)
	{
		return false;
	}
	const double height = pillar ? pillar->mSize.Z : corner->mHeight;
	const double top = supportPlace.GetLocation().Z + (pillar ? height / 2 : height);
	return height > foundation->mHeight + SameHeight &&
		   FMath::IsNearlyEqual(top, floorPlace.GetLocation().Z + foundation->mHeight / 2, SameHeight);
}

void AddSharersOfHole(const AQPBuildablePassthroughBase* hole, TArray<AActor*>& inout_actors)
{
	TArray<AQPBuildable*> buildings;
	hole->GetIgnoredBuildablesForClearance(buildings);
	for (AQPBuildable* const building : buildings)
	{
		inout_actors.AddUnique(building);
	}
}
