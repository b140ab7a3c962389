#include "Vehicles/QPVehicleSubsystem.h"

#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "GameFramework/PlayerState.h"
#include "LandscapeProxy.h"
#include "Net/Replication.h"
#include "Vehicles/QPBuildableDockingStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicle.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

AQPVehicleSubsystem::AQPVehicleSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	bReplicates = true;
	bAlwaysRelevant = true;
}

void AQPVehicleSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPVehicleSubsystem, mWheeledVehicles);
	DOREPLIFETIME(AQPVehicleSubsystem, mSavedPaths);
}

AQPVehicleSubsystem* AQPVehicleSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetVehicleSubsystem() : nullptr;
}

AQPVehicleSubsystem* AQPVehicleSubsystem::Get(const UObject* worldContext)
{
	return Get(worldContext ? worldContext->GetWorld() : nullptr);
}

void AQPVehicleSubsystem::Tick(float deltaSeconds)
{
	Super::Tick(deltaSeconds);
	if (!HasAuthority())
	{
		return;
	}
	if (!mIsInitialized)
	{
		Initialize();
	}
	if (!mWheeledVehicles.IsEmpty())
	{
		mRescueIndex = (mRescueIndex + 1) % mWheeledVehicles.Num();
		TryRescueVehicle(mWheeledVehicles[mRescueIndex]);
	}
	DetectDeadlocks();
	TickVehicleSimulation();
}

void AQPVehicleSubsystem::Initialize()
{
	// Only points that have not begun play yet stay in the list.
	mLoadedTargetPoints.RemoveAll(
		[](const TWeakObjectPtr<AQPTargetPoint>& point) { return !point.IsValid() || point->HasActorBegunPlay(); });
	if (!mLoadedTargetPoints.IsEmpty())
	{
		return;
	}
	mIsInitialized = true;
	for (AQPDrivingTargetList* const list : TArray<AQPDrivingTargetList*>(mTargetLists))
	{
		UpdateTargetList(list);
	}
	AssignVehicleTargets();
}

// Registered vehicles, route points and stations

void AQPVehicleSubsystem::AddVehicle(AQPVehicle* vehicle)
{
	check(vehicle);
	mVehicles.Add(vehicle);
}

void AQPVehicleSubsystem::RemoveVehicle(AQPVehicle* vehicle)
{
	check(vehicle);
	mVehicles.Remove(vehicle);
}

void AQPVehicleSubsystem::AddTargetList(AQPDrivingTargetList* list)
{
	mTargetLists.AddUnique(list);
}

void AQPVehicleSubsystem::RemoveTargetList(AQPDrivingTargetList* list)
{
	mTargetLists.Remove(list);
}

void AQPVehicleSubsystem::AddTargetPoint(AQPTargetPoint* point)
{
	mTargetPlaces.Set(point, FBox(point->GetActorLocation(), point->GetActorLocation()));
	if (AQPBuildableDockingStation* const station = FindDockingStation(point->GetActorLocation()))
	{
		station->AttachTarget(point);
	}
}

void AQPVehicleSubsystem::ExpectLoadedTargetPoint(AQPTargetPoint* point)
{
	mLoadedTargetPoints.Add(point);
}

void AQPVehicleSubsystem::AddDockingStation(AQPBuildableDockingStation* station)
{
	mDockingStations.AddUnique(station);
	AQPDockingStationInfo* const info = station->GetInfo();
	if (info && !info->HasOwnName())
	{
		IQPBuildingTagInterface::Execute_SetBuildingTag(info, FindStationName(*station));
	}
}

FString AQPVehicleSubsystem::FindStationName(const AQPBuildableDockingStation& station) const
{
	FString name;
	int32 number = mDockingStations.Num();
	const auto isTaken = [&name](const AQPBuildableDockingStation* other)
	{ return other->GetInfo() && other->GetInfo()->GetBuildingTag_Implementation().Equals(name, ESearchCase::IgnoreCase); };
	do
	{
		name = FString::Printf(TEXT("%s %d"), *station.mDisplayName.ToString(), number++);
	} while (mDockingStations.ContainsByPredicate(isTaken));
	return name;
}

void AQPVehicleSubsystem::RemoveDockingStation(AQPBuildableDockingStation* station)
{
	mDockingStations.Remove(station);
}

AQPBuildableDockingStation* AQPVehicleSubsystem::FindDockingStation(const FVector& location) const
{
	const TObjectPtr<AQPBuildableDockingStation>* const found = mDockingStations.FindByPredicate(
		[&location](const AQPBuildableDockingStation* station) { return station->IsInDockArea(location); });
	return found ? found->Get() : nullptr;
}

void AQPVehicleSubsystem::AddWheeledVehicle(AQPWheeledVehicleInfo* info)
{
	check(info);
	mWheeledVehicles.AddUnique(info);
	UpdateSavedPaths();
}

void AQPVehicleSubsystem::RemoveWheeledVehicle(AQPWheeledVehicleInfo* info)
{
	mWheeledVehicles.Remove(info);
	ResetBeingTheChosenWheeledVehicle(info);
	for (AQPBuildableDockingStation* const station : mDockingStations)
	{
		station->RemoveDockingVehicle(info->GetVehicle());
	}
	if (AQPDrivingTargetList* const list = info->GetTargetList())
	{
		DestroyUnusedTargetList(list);
	}
	UpdateSavedPaths();
}

// Simulation of vehicles far from players

void AQPVehicleSubsystem::TickVehicleSimulation()
{
	const int32 count = FMath::Min(mMaxVehicleIterationsPerTick, mVehicles.Num());
	const TArray<FVector> players = FindPlayers();
	for (int32 looked = 0; looked < count; ++looked)
	{
		mVehicleSimulationIndex = (mVehicleSimulationIndex + 1) % mVehicles.Num();
		AQPVehicle* const vehicle = mVehicles[mVehicleSimulationIndex];
		check(IsValid(vehicle));
		const float distanceSq = FindClosestPlayerSq(vehicle, players);
		if (AQPWheeledVehicle* const truck = Cast<AQPWheeledVehicle>(vehicle))
		{
			truck->SetClosestPlayerDistanceSq(distanceSq);
			truck->SetRefuelingStation(truck->IsFollowingPath() ? nullptr : FindDockingStation(truck->GetActorLocation()));
		}
		vehicle->SetSimulated(!mIsInitialized || distanceSq > FMath::Square(GetEffectiveSimulationDistance(vehicle)));
	}
}

float AQPVehicleSubsystem::GetEffectiveSimulationDistance(const AQPVehicle* vehicle) const
{
	// Vehicles with physics get a margin. Otherwise, their physics would be switched on and off constantly near the limit.
	constexpr float Margin = 1000.f;
	return vehicle->GetSimulationDistance() + (vehicle->IsSimulated() ? 0.f : Margin);
}

TArray<FVector> AQPVehicleSubsystem::FindPlayers() const
{
	// Iterates over player states, because each of the many self-driving trucks has a controller, too.
	TArray<FVector> players;
	for (const APlayerState* const state : GetWorld()->GetGameState()->PlayerArray)
	{
		const APlayerController* const player = IsValid(state) ? state->GetPlayerController() : nullptr;
		if (player && player->GetPawn())
		{
			FRotator view;
			player->GetPlayerViewPoint(players.AddDefaulted_GetRef(), view);
		}
	}
	return players;
}

float AQPVehicleSubsystem::FindClosestPlayerSq(const AQPVehicle* vehicle, const TArray<FVector>& players)
{
	constexpr float Nobody = 7.737125e25f;
	const FVector place = vehicle->GetVehicleRealActorLocation();
	double closest = Nobody;
	for (const FVector& player : players)
	{
		closest = FMath::Min(closest, FVector::DistSquared(player, place));
	}
	return float(closest);
}

// Rescuing trucks that have fallen through ground that was not loaded yet

void AQPVehicleSubsystem::TryRescueVehicle(AQPWheeledVehicleInfo* info)
{
	constexpr double SecondsUntilLoaded = 10;
	AQPWheeledVehicle* const vehicle = IsValid(info) ? info->GetVehicle() : nullptr;
	const double now = GetWorld()->GetTimeSeconds();
	if (!IsValid(vehicle) || now < vehicle->mNextRescueTime)
	{
		return;
	}
	vehicle->mNextRescueTime = now + SecondsBetweenRescues;
	const bool isHealthy = info->IsFollowingPath() && !info->GetSimulationMovement()->IsBlocked() && vehicle->HasFuel();
	if (!vehicle->IsSimulated() || isHealthy || vehicle->IsAboveSolidGround(info->GetActorTransform()))
	{
		return;
	}
	const FVector from =
		info->GetActorTransform().TransformPosition(info->GetBoundingBoxOffset() + FVector(0, 0, info->GetWheelRadius() / 2));
	const FVector to = from + FVector(0, 0, 1.5 * vehicle->GetSimulationDistance());
	TArray<FHitResult> hits;
	GetWorld()->LineTraceMultiByObjectType(hits, from, to,
		FCollisionObjectQueryParams(FCollisionObjectQueryParams::AllStaticObjects),
		FCollisionQueryParams(TEXT("VehicleRescue"), false, vehicle));
	const FHitResult* const ground =
		hits.FindByPredicate([](const FHitResult& hit) { return hit.GetActor() && hit.GetActor()->IsA<ALandscapeProxy>(); });
	if (!ground)
	{
		vehicle->mNextRescueTime = now + SecondsUntilLoaded;
		vehicle->SyncWithSimulation();
		vehicle->CheckStillInWorld();
		info->SetActorTransform(vehicle->GetActorTransform());
		vehicle->SyncWithSimulation();
		return;
	}
	constexpr double UsualStep = 100;
	const double step = info->GetBoundingBoxExtent().Z > 0 ? info->GetBoundingBoxExtent().Z : UsualStep;
	FTransform place(
		info->GetActorRotation(), FVector(info->GetActorLocation().X, info->GetActorLocation().Y, ground->ImpactPoint.Z));
	while (vehicle->IsOverlappingOther(place) && place.GetLocation().Z < to.Z)
	{
		place.AddToTranslation(FVector(0, 0, step));
	}
	info->SetActorTransform(place);
	vehicle->SyncWithSimulation();
}
