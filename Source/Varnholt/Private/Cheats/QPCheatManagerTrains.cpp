#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTimeTable.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "VarnholtLog.h"

static TArray<AQPTrain*> FindTrains(const UWorld* world)
{
	TArray<AQPTrain*> trains;
	if (const AQPRailroadSubsystem* const railroads = AQPRailroadSubsystem::Get(world))
	{
		railroads->GetAllTrains(trains);
	}
	// PurgeAllTrainState leaves null entries.
	trains.RemoveAll([](const AQPTrain* train) { return !IsValid(train); });
	return trains;
}

void UQPCheatManager::Trains_DisableSelfDriving()
{
	for (AQPTrain* const train : FindTrains(GetWorld()))
	{
		train->SetSelfDrivingEnabled(false);
	}
}

void UQPCheatManager::Trains_EnableSelfDriving(bool requireValidTimeTable)
{
	for (AQPTrain* const train : FindTrains(GetWorld()))
	{
		if (!requireValidTimeTable || train->HasTimeTable())
		{
			train->SetSelfDrivingEnabled(true);
		}
	}
}

void UQPCheatManager::Trains_EnableSelfDrivingForTestCase(const FString& trainNameTag)
{
	if (trainNameTag.IsEmpty())
	{
		UE_LOG(LogRailroad, Warning, TEXT("Trains_EnableSelfDrivingForTestCase: Tag cannot be empty."));
		return;
	}
	for (AQPTrain* const train : FindTrains(GetWorld()))
	{
		if (train->GetTrainName().ToString().Contains(trainNameTag))
		{
			train->SetSelfDrivingEnabled(!train->IsSelfDrivingEnabled());
		}
	}
}

void UQPCheatManager::Server_Trains_EmptyAllFreightCars_Implementation()
{
	for (const AQPFreightWagon* const wagon : TActorRange<AQPFreightWagon>(GetWorld()))
	{
		if (wagon->GetFreightCargoType() == EFreightCargoType::FCT_Standard)
		{
			wagon->GetFreightInventory()->Empty();
		}
	}
}

void UQPCheatManager::Server_Trains_FillAllFreightCars_Implementation(float pct)
{
	Server_Trains_EmptyAllFreightCars_Implementation();
	const TSubclassOf<UQPItemDescriptor> item = UQPItemDescriptor::StaticClass();
	const int32 amount = FMath::RoundToInt(FMath::Clamp(pct, 0.f, 1.f) * float(UQPItemDescriptor::GetStackSize(item)));
	if (amount <= 0)
	{
		return;
	}
	for (const AQPFreightWagon* const wagon : TActorRange<AQPFreightWagon>(GetWorld()))
	{
		if (wagon->GetFreightCargoType() != EFreightCargoType::FCT_NONE)
		{
			continue;
		}
		UQPInventoryComponent* const inventory = wagon->GetFreightInventory();
		for (int32 slots = inventory->GetSizeLinear(); slots > 0; --slots)
		{
			inventory->AddStack(FInventoryStack(amount, item), true);
		}
	}
}

void UQPCheatManager::Server_Trains_RerailAll_Implementation()
{
	for (AQPTrain* const train : FindTrains(GetWorld()))
	{
		train->Rerail();
	}
}

void UQPCheatManager::Server_Trains_MarkTrackGraphsAsChanged_Implementation()
{
	if (AQPRailroadSubsystem* const railroads = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railroads->Debug_MarkAllGraphsAsChanged();
	}
}

void UQPCheatManager::Server_Trains_MarkTrackGraphsForRebuild_Implementation()
{
	if (AQPRailroadSubsystem* const railroads = AQPRailroadSubsystem::Get(GetWorld()))
	{
		railroads->Debug_MarkAllGraphsForFullRebuild();
	}
}

template <typename T>
static int32 DestroyAll(const UWorld* world)
{
	int32 count = 0;
	for (T* const actor : TActorRange<T>(world))
	{
		count += actor->Destroy();
	}
	return count;
}

void UQPCheatManager::Server_PurgeAllTrainState_Implementation()
{
	const int32 numTrains = DestroyAll<AQPTrain>(GetWorld());
	const int32 numTimeTables = DestroyAll<AQPRailroadTimeTable>(GetWorld());
	const int32 numStations = DestroyAll<AQPTrainStationIdentifier>(GetWorld());
	UE_LOG(LogCheatManager, Log, TEXT("PurgeAllTrainState, %d, %d, %d"), numTrains, numTimeTables, numStations);
}
