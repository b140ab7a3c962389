#include "Vehicles/QPVehicleSubsystem.h"

#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "GameFramework/PlayerController.h"
#include "Vehicles/QPVehicle.h"

AQPVehicleSubsystem::AQPVehicleSubsystem()
{
	PrimaryActorTick.bCanEverTick = true;
	bReplicates = true;
	bAlwaysRelevant = true;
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
	if (HasAuthority())
	{
		TickVehicleSimulation();
	}
}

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

// With physics or without.

void AQPVehicleSubsystem::TickVehicleSimulation()
{
	const int32 count = FMath::Min(mMaxVehicleIterationsPerTick, mVehicles.Num());
	for (int32 looked = 0; looked < count; ++looked)
	{
		mVehicleSimulationIndex = (mVehicleSimulationIndex + 1) % mVehicles.Num();
		AQPVehicle* const vehicle = mVehicles[mVehicleSimulationIndex];
		check(IsValid(vehicle));
		vehicle->SetSimulated(FindClosestPlayerSq(vehicle) > FMath::Square(GetEffectiveSimulationDistance(vehicle)));
	}
}

float AQPVehicleSubsystem::GetEffectiveSimulationDistance(const AQPVehicle* vehicle) const
{
	// Else it would change at each step of a player who stands there.
	constexpr float Margin = 1000.f;
	return vehicle->GetSimulationDistance() + (vehicle->IsSimulated() ? 0.f : Margin);
}

float AQPVehicleSubsystem::FindClosestPlayerSq(const AQPVehicle* vehicle) const
{
	constexpr float Nobody = 7.737125e25f;
	const FVector place = vehicle->GetVehicleRealActorLocation();
	double closest = Nobody;
	for (FConstPlayerControllerIterator player = GetWorld()->GetPlayerControllerIterator(); player; ++player)
	{
		if (player->Get()->GetPawn())
		{
			FVector eyes;
			FRotator view;
			player->Get()->GetPlayerViewPoint(eyes, view);
			closest = FMath::Min(closest, FVector::DistSquared(eyes, place));
		}
	}
	return float(closest);
}
