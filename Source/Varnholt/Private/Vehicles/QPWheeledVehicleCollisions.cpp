#include "Character/QPCharacterPlayer.h"
#include "Components/BoxComponent.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Components/SkeletalMeshComponent.h"
#include "DrawDebugHelpers.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageIdentifier.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "Equipment/QPDestructibleActor.h"
#include "HAL/IConsoleManager.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleDestroyableInterface.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleAIController.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

// Collisions of a moving vehicle with objects in front of it

static TAutoConsoleVariable<int32> DebugVehicles(
	TEXT("QPWheeledVehicle.Debug"), 0, TEXT("Whenever to enable QPWheeledVehicle debugging\n"));

void AQPWheeledVehicle::TickPendingVehicleCollisions(float deltaSeconds)
{
	// Looks three frames ahead, but at most 1/15 s. Looks at least one frame ahead, because the vehicle could otherwise drive through
	// objects.
	const float time = FMath::Max(FMath::Min(3 * deltaSeconds, 1.f / 15), deltaSeconds);
	const FVector velocity = mMesh->GetPhysicsLinearVelocity();
	const auto* const pilot = Cast<AQPWheeledVehicleAIController>(GetController());
	if (pilot && DebugVehicles.GetValueOnGameThread() != 0)
	{
		DrawDebugString(GetWorld(), GetActorLocation(), pilot->GetStateText(), nullptr, FColor::White, 0.f);
	}
	constexpr double Standing = 10;
	if (velocity.SizeSquared() < FMath::Square(Standing))
	{
		return;
	}
	const FVector from = mFoliageCollideBox->GetComponentLocation();
	FCollisionObjectQueryParams types;
	types.AddObjectTypesToQuery(ECC_WorldStatic);
	types.AddObjectTypesToQuery(ECC_WorldDynamic);
	types.AddObjectTypesToQuery(ECC_Pawn);
	TArray<FHitResult> hits;
	GetWorld()->SweepMultiByObjectType(hits, from, from + velocity * time, GetActorQuat(), types,
		FCollisionShape::MakeBox(mFoliageCollideBox->GetScaledBoxExtent()), FCollisionQueryParams(TEXT("RunOver"), false, this));
	if (DebugVehicles.GetValueOnGameThread() != 0)
	{
		GEngine->AddOnScreenDebugMessage(-1, -1.f, FColor::Blue, FString::Printf(TEXT("Number of overlaps: %d"), hits.Num()));
		for (const AQPTargetPoint* point = mTargetList ? mTargetList->GetFirstTarget() : nullptr; point; point = point->GetNext())
		{
			point->DrawTargetDebug(mInfo, true, point == mInfo->GetTarget());
		}
	}
	CrushPlants(hits);
	mBrokenActors.RemoveAll([&hits](const TWeakObjectPtr<AActor>& broken)
		{ return !hits.ContainsByPredicate([&broken](const FHitResult& hit) { return broken == hit.GetActor(); }); });
	for (const FHitResult& hit : hits)
	{
		AActor* const actor = hit.GetActor();
		if (!IsValid(actor))
		{
			continue;
		}
		if (actor->Implements<UQPVehicleDestroyableInterface>())
		{
			Break(*actor, velocity);
		}
		else if (AQPCharacterBase* const character = HasAuthority() ? Cast<AQPCharacterBase>(actor) : nullptr)
		{
			RunOver(*character, -hit.ImpactNormal, hit.ImpactPoint, velocity, float(mSpeedInKMH));
		}
	}
}

void AQPWheeledVehicle::CrushPlants(const TArray<FHitResult>& hits)
{
	// Collects all instances first, because removing one changes the index of another.
	TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>> crushed;
	for (const FHitResult& hit : hits)
	{
		auto* const plants = Cast<UHierarchicalInstancedStaticMeshComponent>(hit.GetComponent());
		if (AQPFoliageRemovalSubsystem::HasIdentifier(plants, UQPFoliageIdentifier_VehicleDestroyable::StaticClass()))
		{
			crushed.FindOrAdd(plants).AddUnique(hit.Item);
		}
	}
	AQPFoliageRemovalSubsystem* const foliage = AQPFoliageRemovalSubsystem::Get(GetWorld());
	for (const auto& [plants, instances] : foliage ? crushed : TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>>())
	{
		const UQPFoliageResourceUserData* const data = UQPFoliageResourceUserData::Find(plants->GetStaticMesh());
		TArray<FTransform> places;
		foliage->RemoveFoliageInstances(nullptr, plants, instances, &places);
		for (const FTransform& place : GetNetMode() != NM_DedicatedServer ? places : TArray<FTransform>())
		{
			Client_PlayFoliageDestroyedEffect(data->mPickupEffect, data->mPickupEvent, place.GetLocation());
		}
	}
}

void AQPWheeledVehicle::Break(AActor& actor, const FVector& velocity)
{
	if (velocity.Size() < IQPVehicleDestroyableInterface::Execute_GetForceThreshold(&actor))
	{
		return;
	}
	if (GetNetMode() != NM_DedicatedServer && !mBrokenActors.Contains(&actor))
	{
		mBrokenActors.Add(&actor);
		Client_PlayFoliageDestroyedEffect(IQPVehicleDestroyableInterface::Execute_GetDestroyEffect(&actor),
			IQPVehicleDestroyableInterface::Execute_GetDestroyAudioEvent(&actor), actor.GetActorLocation());
	}
	if (AQPDestructibleActor* const destructible = Cast<AQPDestructibleActor>(&actor))
	{
		destructible->Fracture(GetActorLocation(), float(velocity.Size()));
	}
	else
	{
		actor.Destroy();
	}
}
