#include "CollisionQueryParams.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/CollisionProfile.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

// All queries of a world call one of four functions of the scene: SweepSingle, SweepMulti, OverlapMulti and OverlapTest. A line trace is
// the sweep of a point.

namespace
{
	FCollisionFilter MakeFilter(ECollisionChannel channel, const FCollisionResponseParams& response)
	{
		return FCollisionFilter(channel, response.CollisionResponse);
	}

	/** Filter that finds the bodies which a body with this collision profile would hit. */
	struct FProfileFilter
	{
		const FCollisionResponseTemplate* Profile;

		explicit FProfileFilter(FName name) : Profile(UCollisionProfile::Get()->FindProfile(name)) {}
		explicit operator bool() const { return Profile != nullptr; }
		FCollisionFilter operator*() const { return FCollisionFilter(Profile->ObjectType, Profile->ResponseToChannels); }
	};

	const FCollisionPart& GetPoint()
	{
		static const FCollisionPart Point{FCollisionShape()};
		return Point;
	}
}

bool UWorld::LineTraceSingleByChannel(FHitResult& outHit, const FVector& start, const FVector& end, ECollisionChannel channel,
	const FCollisionQueryParams& params, const FCollisionResponseParams& response) const
{
	return PhysicsScene->SweepSingle(outHit, {GetPoint()}, FTransform(start), end, MakeFilter(channel, response), params);
}

bool UWorld::LineTraceMultiByChannel(TArray<FHitResult>& outHits, const FVector& start, const FVector& end,
	ECollisionChannel channel, const FCollisionQueryParams& params, const FCollisionResponseParams& response) const
{
	return PhysicsScene->SweepMulti(outHits, {GetPoint()}, FTransform(start), end, MakeFilter(channel, response), params);
}

bool UWorld::LineTraceTestByChannel(const FVector& start, const FVector& end, ECollisionChannel channel,
	const FCollisionQueryParams& params, const FCollisionResponseParams& response) const
{
	FHitResult hit;
	return LineTraceSingleByChannel(hit, start, end, channel, params, response);
}

bool UWorld::SweepSingleByChannel(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
	ECollisionChannel channel, const FCollisionShape& shape, const FCollisionQueryParams& params,
	const FCollisionResponseParams& response) const
{
	return PhysicsScene->SweepSingle(
		outHit, {FCollisionPart(shape)}, FTransform(rotation, start), end, MakeFilter(channel, response), params);
}

bool UWorld::SweepMultiByChannel(TArray<FHitResult>& outHits, const FVector& start, const FVector& end, const FQuat& rotation,
	ECollisionChannel channel, const FCollisionShape& shape, const FCollisionQueryParams& params,
	const FCollisionResponseParams& response) const
{
	return PhysicsScene->SweepMulti(
		outHits, {FCollisionPart(shape)}, FTransform(rotation, start), end, MakeFilter(channel, response), params);
}

bool UWorld::LineTraceSingleByObjectType(FHitResult& outHit, const FVector& start, const FVector& end,
	const FCollisionObjectQueryParams& types, const FCollisionQueryParams& params) const
{
	return PhysicsScene->SweepSingle(outHit, {GetPoint()}, FTransform(start), end, FCollisionFilter(types), params);
}

bool UWorld::LineTraceMultiByObjectType(TArray<FHitResult>& outHits, const FVector& start, const FVector& end,
	const FCollisionObjectQueryParams& types, const FCollisionQueryParams& params) const
{
	return PhysicsScene->SweepMulti(outHits, {GetPoint()}, FTransform(start), end, FCollisionFilter(types), params);
}

bool UWorld::SweepSingleByObjectType(FHitResult& outHit, const FVector& start, const FVector& end, const FQuat& rotation,
	const FCollisionObjectQueryParams& types, const FCollisionShape& shape, const FCollisionQueryParams& params) const
{
	return PhysicsScene->SweepSingle(
		outHit, {FCollisionPart(shape)}, FTransform(rotation, start), end, FCollisionFilter(types), params);
}

bool UWorld::SweepMultiByObjectType(TArray<FHitResult>& outHits, const FVector& start, const FVector& end, const FQuat& rotation,
	const FCollisionObjectQueryParams& types, const FCollisionShape& shape, const FCollisionQueryParams& params) const
{
	return PhysicsScene->SweepMulti(
		outHits, {FCollisionPart(shape)}, FTransform(rotation, start), end, FCollisionFilter(types), params);
}

bool UWorld::OverlapMultiByChannel(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
	ECollisionChannel channel, const FCollisionShape& shape, const FCollisionQueryParams& params,
	const FCollisionResponseParams& response) const
{
	return PhysicsScene->OverlapMulti(
		outOverlaps, {FCollisionPart(shape)}, FTransform(rotation, position), MakeFilter(channel, response), params);
}

bool UWorld::OverlapMultiByObjectType(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
	const FCollisionObjectQueryParams& types, const FCollisionShape& shape, const FCollisionQueryParams& params) const
{
	return PhysicsScene->OverlapMulti(
		outOverlaps, {FCollisionPart(shape)}, FTransform(rotation, position), FCollisionFilter(types), params);
}

bool UWorld::OverlapMultiByProfile(TArray<FOverlapResult>& outOverlaps, const FVector& position, const FQuat& rotation,
	FName profile, const FCollisionShape& shape, const FCollisionQueryParams& params) const
{
	const FProfileFilter filter(profile);
	outOverlaps.Reset();
	return filter &&
		   PhysicsScene->OverlapMulti(outOverlaps, {FCollisionPart(shape)}, FTransform(rotation, position), *filter, params);
}

bool UWorld::OverlapBlockingTestByChannel(const FVector& position, const FQuat& rotation, ECollisionChannel channel,
	const FCollisionShape& shape, const FCollisionQueryParams& params, const FCollisionResponseParams& response) const
{
	return PhysicsScene->OverlapTest(
		{FCollisionPart(shape)}, FTransform(rotation, position), MakeFilter(channel, response), params, ECR_Block);
}

bool UWorld::ComponentOverlapMulti(TArray<FOverlapResult>& outOverlaps, const UPrimitiveComponent* component,
	const FVector& position, const FQuat& rotation, const FComponentQueryParams& params,
	const FCollisionObjectQueryParams& types) const
{
	const TSharedPtr<const FCollisionGeometry> geometry = component->GetCollisionGeometry();
	outOverlaps.Reset();
	if (!geometry)
	{
		return false;
	}
	FComponentQueryParams others = params;
	others.AddIgnoredComponent(component);
	return PhysicsScene->OverlapMulti(outOverlaps, geometry->GetParts(),
		FTransform(rotation, position, component->GetComponentScale()), FCollisionFilter(types), others);
}

FTraceHandle UWorld::AsyncOverlapByChannel(const FVector& position, const FQuat& rotation, ECollisionChannel channel,
	const FCollisionShape& shape, const FCollisionQueryParams& params, const FCollisionResponseParams& response,
	FOverlapDelegate* callback, uint32 userData)
{
	FOverlapDatum datum;
	datum.Pos = position;
	datum.Rot = rotation;
	datum.TraceChannel = channel;
	datum.UserData = userData;
	return PhysicsScene->AskForNextFrame({MoveTemp(datum), shape, params, response, callback ? *callback : FOverlapDelegate()});
}

bool UWorld::IsTraceHandleValid(const FTraceHandle& handle, bool overlapTrace) const
{
	return overlapTrace && PhysicsScene->IsPending(handle);
}

// Checks whether an actor fits at a location. Also works for class default objects.

namespace
{
	/** Finds the body that the actor overlaps most. outAdjustment leads out of it. Returns false if the location is free. */
	bool FindWayOut(const FPhysScene& scene, const AActor* actor, const UPrimitiveComponent* root, const FTransform& transform,
		FVector& outAdjustment)
	{
		const TSharedPtr<const FCollisionGeometry> geometry = root->GetCollisionGeometry();
		if (!geometry)
		{
			return false;
		}
		TArray<FHitResult> hits;
		const FCollisionQueryParams params(NAME_None, false, actor);
		scene.SweepMulti(hits, geometry->GetParts(), transform, transform.GetLocation(),
			FCollisionFilter(root->GetCollisionObjectType(), root->GetCollisionResponseToChannels()), params);
		const FHitResult* deepest = nullptr;
		for (const FHitResult& hit : hits)
		{
			if (hit.bBlockingHit && (!deepest || hit.PenetrationDepth > deepest->PenetrationDepth))
			{
				deepest = &hit;
			}
		}
		if (deepest)
		{
			constexpr double Clearance = 0.1;
			outAdjustment = deepest->Normal * (deepest->PenetrationDepth + Clearance);
		}
		return deepest != nullptr;
	}
}

bool UWorld::EncroachingBlockingGeometry(const AActor* testActor, FVector location, FRotator rotation, FVector* adjustment)
{
	const UPrimitiveComponent* const root = testActor ? Cast<UPrimitiveComponent>(testActor->GetRootComponent()) : nullptr;
	if (!root || !CollisionEnabledHasQuery(root->BodyInstance.GetCollisionEnabled()))
	{
		return false;
	}
	FVector wayOut;
	const bool found =
		FindWayOut(*PhysicsScene, testActor, root, FTransform(rotation, location, root->GetComponentScale()), wayOut);
	if (adjustment)
	{
		*adjustment = found ? wayOut : FVector::ZeroVector;
	}
	return found;
}

bool UWorld::FindTeleportSpot(const AActor* testActor, FVector& location, FRotator rotation)
{
	const auto moveOut = [&](FVector place)
	{
		// Moving out of one body may lead into another one, for example in a corner. So several steps are tried.
		constexpr int32 maxSteps = 4;
		FVector adjustment;
		int32 step = 0;
		for (; step < maxSteps && EncroachingBlockingGeometry(testActor, place, rotation, &adjustment); ++step)
		{
			place += adjustment;
		}
		location = step < maxSteps ? place : location;
		return step < maxSteps;
	};
	if (moveOut(location))
	{
		return true;
	}

	// Moving out of one body may lead into the next. So this tries rings around the location.
	constexpr int32 numRings = 4;
	const double size = 2. * testActor->GetSimpleCollisionRadius();
	for (int32 ring = 1; ring <= numRings; ++ring)
	{
		const int32 numPlaces = 6 * ring;
		for (int32 index = 0; index < numPlaces; ++index)
		{
			const FVector place = location + FRotator(0, 360. * index / numPlaces, 0).Vector() * ring * size;
			FHitResult wall;
			if (!LineTraceSingleByObjectType(wall, location, place, FCollisionObjectQueryParams(ECC_WorldStatic)) &&
				moveOut(place))
			{
				return true;
			}
		}
	}
	return false;
}
