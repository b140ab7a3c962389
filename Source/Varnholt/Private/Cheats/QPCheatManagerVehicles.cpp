#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Environment/QPWorldGridSubsystem.h"
#include "Framework/QPEngineCommon.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Railways/QPRailroadVehicle.h"
#include "VarnholtLog.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "Vehicles/QPDroneVehicle.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"

void UQPCheatManager::Server_Vehicle_BringIdleDrones_Implementation()
{
	const AQPDroneSubsystem* const drones = AQPDroneSubsystem::Get(GetWorld());
	const AQPCharacterPlayer* const body = GetBody();
	if (!drones || !body)
	{
		return;
	}
	for (AQPDroneVehicle* const drone : drones->GetAllDrones())
	{
		if (IsValid(drone) && !drone->GetHomeStation() && drone->IsDroneIdle())
		{
			drone->TravelToLocation(body->GetActorLocation());
		}
	}
}

static void Flip(AQPWheeledVehicle& vehicle)
{
	constexpr double Lift = 400.;
	vehicle.SetActorLocationAndRotation(vehicle.GetActorLocation() + FVector(0, 0, Lift),
		vehicle.GetActorRotation() + FRotator(0, 0, 180), false, nullptr, ETeleportType::TeleportPhysics);
}

void UQPCheatManager::Vehicle_FlipDrivenVehicle()
{
	if (AQPWheeledVehicle* const vehicle = GetOuterAPlayerController()->GetPawn<AQPWheeledVehicle>())
	{
		Server_Vehicle_FlipDrivenVehicle(vehicle);
		if (IsClient())
		{
			// The server uses the location that the driver's computer sends. So the vehicle has to be flipped there, too.
			Flip(*vehicle);
		}
	}
}

void UQPCheatManager::Server_Vehicle_FlipDrivenVehicle_Implementation(AQPWheeledVehicle* vehicle)
{
	if (vehicle)
	{
		Flip(*vehicle);
	}
}

void UQPCheatManager::Server_Vehicle_ResetDeadlocks_Implementation()
{
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->ResetAllDeadlocks();
	}
}

void UQPCheatManager::Server_Vehicle_ResetTheChosenVehicle_Implementation()
{
	if (AQPVehicleSubsystem* const vehicles = AQPVehicleSubsystem::Get(GetWorld()))
	{
		vehicles->ResetBeingTheChosenWheeledVehicle(vehicles->GetTheChosenWheeledVehicle());
	}
}

namespace
{
	class FVehicleFilter : public IQPCheatBoardParameterFilter
	{
	public:
		bool IsClassFilteredOut(UClass* type) const override { return type->IsChildOf(AQPRailroadVehicle::StaticClass()); }
	};
}

void UQPCheatManager::Vehicle_SpawnNew(TSubclassOf<AQPVehicle> vehicleClass, int32 numToSpawn)
{
	if (vehicleClass && FVehicleFilter().IsClassFilteredOut(vehicleClass))
	{
		UE_LOG(LogCheatManager, Warning, TEXT("Vehicle_SpawnNew: %s needs a track. Build it there."), *vehicleClass->GetName());
	}
	else if (vehicleClass && numToSpawn >= 1)
	{
		Server_Vehicle_SpawnNew(vehicleClass, numToSpawn);
	}
}

FQPCheatBoardParameterFilter UQPCheatManager::Vehicle_SpawnNew_ParamFilter(FName) const
{
	return {MakeShared<FVehicleFilter>()};
}

void UQPCheatManager::Server_Vehicle_SpawnNew_Implementation(TSubclassOf<AQPVehicle> vehicleClass, int32 numToSpawn)
{
	if (!vehicleClass || FVehicleFilter().IsClassFilteredOut(vehicleClass))
	{
		return;
	}
	const USkeletalMeshComponent* const mesh = vehicleClass.GetDefaultObject()->GetMesh();
	const double radius = mesh ? mesh->CalcLocalBounds().BoxExtent.Size() : 0.;
	const AQPWorldGridSubsystem* const grid =
		vehicleClass->IsChildOf(AQPDroneVehicle::StaticClass()) ? AQPWorldGridSubsystem::Get(this) : nullptr;
	SpawnAround(vehicleClass, numToSpawn, radius,
		[grid](FVector& place)
		{
			if (grid)
			{
				place.Z = grid->GetCellElevationFromWorldLocation(place);
			}
		});
}

void UQPCheatManager::Vehicle_DumpInfoAboutLookedAtVehicle()
{
	constexpr double Sight = 5000.;
	for (const AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(GetWorld()))
	{
		if (!body->IsLocallyControlled())
		{
			continue;
		}
		const FVector start = body->GetPawnViewLocation();
		FHitResult hit;
		GetWorld()->LineTraceSingleByChannel(hit, start, start + body->GetBaseAimRotation().Vector() * Sight, ECC_Vehicle,
			FCollisionQueryParams(TEXT("LookedAtVehicle"), false, body));
		const AQPWheeledVehicle* const vehicle = Cast<AQPWheeledVehicle>(hit.GetActor());
		if (!vehicle)
		{
			UE_LOG(LogCheatManager, Log, TEXT("No vehicle within trace distance"));
			continue;
		}
		UE_LOG(LogCheatManager, Log, TEXT("############### VEHICLE INFO ##########"));
		TArray<FInventoryStack> fuel;
		vehicle->GetFuelInventory()->GetInventoryStacks(fuel);
		for (const FInventoryStack& stack : fuel)
		{
			UE_LOG(LogCheatManager, Log, TEXT("Fuel: %s"), *GetFullNameSafe(stack.Item.GetItemClass().Get()));
		}
		UE_LOG(LogCheatManager, Log, TEXT("Driver: %s"), *GetFullNameSafe(vehicle->GetController()));
	}
}
