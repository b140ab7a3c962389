#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "GameFramework/PlayerStart.h"
#include "GameFramework/WorldSettings.h"
#include "Vehicles/QPVehicle.h"

// Vehicles that have fallen off the land are moved back onto it with all their contents. This also applies to vehicles from old saves.

namespace
{
	/** Finds the lowest surface above or below the location on which vehicles can stand. Skips roofs, and the walls around the land. */
	bool FindLand(const AQPVehicle& vehicle, const FVector& place, FVector& outLand)
	{
		constexpr double Sky = 100000;
		const UWorld& world = *vehicle.GetWorld();
		TArray<FHitResult> hits;
		world.LineTraceMultiByObjectType(hits, FVector(place.X, place.Y, Sky),
			FVector(place.X, place.Y, world.GetWorldSettings()->KillZ),
			FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllStaticObjects),
			FCollisionQueryParams(TEXT("VehicleLand"), false, &vehicle));
		const int32 found = hits.FindLastByPredicate([](const FHitResult& hit)
			{ return hit.GetComponent() && CollisionEnabledHasPhysics(hit.GetComponent()->GetCollisionEnabled()); });
		outLand = found == INDEX_NONE ? place : hits[found].ImpactPoint;
		return found != INDEX_NONE;
	}

	/** Moves the vehicle to the first free place on land on the way to the nearest player start. */
	bool PutBackOnLand(AQPVehicle& vehicle)
	{
		constexpr double Step = 500;
		/** Enough for 10 km. Vehicles that are further away are moved in longer steps. */
		constexpr double MaxSteps = 2000;
		constexpr int32 StepsFromTheEdge = 2;
		constexpr double Gap = 20;
		const FVector fallen = vehicle.GetActorLocation();
		const AActor* home = nullptr;
		for (const APlayerStart* const start : TActorRange<APlayerStart>(vehicle.GetWorld()))
		{
			home = !home || vehicle.GetDistanceTo(start) < vehicle.GetDistanceTo(home) ? start : home;
		}
		if (!home)
		{
			return false;
		}
		const FVector above(0, 0, Gap - vehicle.CalculateComponentsBoundingBoxInLocalSpace().Min.Z);
		const FRotator upright(0, vehicle.GetActorRotation().Yaw, 0);
		const FVector way = (home->GetActorLocation() - fallen) * FVector(1, 1, 0);
		const int32 numSteps = FMath::CeilToInt(FMath::Min(way.Size() / Step, MaxSteps));
		int32 numOnLand = 0;
		for (int32 step = 0; step < numSteps; ++step)
		{
			FVector land;
			numOnLand = FindLand(vehicle, fallen + way * step / numSteps, land) ? numOnLand + 1 : 0;
			if (numOnLand > StepsFromTheEdge && !vehicle.GetWorld()->EncroachingBlockingGeometry(&vehicle, land + above, upright))
			{
				return vehicle.TeleportTo(land + above, upright, false, true);
			}
		}
		return vehicle.TeleportTo(home->GetActorLocation() + above, upright, false, true);
	}
}

void AQPVehicle::FellOutOfWorld(const UDamageType& damageType)
{
	if (GetDriver())
	{
		// Only the vehicle is put back on land. The players get out and keep falling.
		KickAllPlayers();
	}
	if (!PutBackOnLand(*this))
	{
		Super::FellOutOfWorld(damageType);
		return;
	}
	mMesh->SetPhysicsLinearVelocity(FVector::ZeroVector);
	mMesh->SetPhysicsAngularVelocityInDegrees(FVector::ZeroVector);
}
