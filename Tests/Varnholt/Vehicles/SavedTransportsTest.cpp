#include "Async/TaskGraphInterfaces.h"
#include "Core/TestHooks.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "TransportWorld.h"
#include "Vehicles/QPSavedWheeledVehiclePath.h"

namespace
{
	constexpr int32 NumOre = 200;
	constexpr int32 NumPlates = 150;

	/** A server without players. */
	class FSavedYard
	{
	public:
		explicit FSavedYard(const TCHAR* options = TEXT(""))
			: Bench({.Map = TEXT("FlatGround"), .Options = options, .GameInstance = UQPGameInstance::StaticClass()})
			, Yard(Bench.Server.GetWorld())
		{
		}

		/** Counts these items in all inventories and on the ground. */
		int32 CountAll(const TCHAR* item) const
		{
			int32 count = 0;
			for (const AActor* const actor : TActorRange<AActor>(Bench.Server))
			{
				actor->ForEachComponent<UQPInventoryComponent>(false, [&](const UQPInventoryComponent* inventory)
					{ count += inventory->GetNumItems(LoadSample<UQPItemDescriptor>(item)); });
			}
			return count;
		}
		/**
		 * Describes everything that must not change between a save and its load, including the energy of burning fuel in whole megajoules.
		 */
		std::string WriteBooks() const
		{
			double energy = 0;
			for (const AQPWheeledVehicle* const truck : TActorRange<AQPWheeledVehicle>(Bench.Server))
			{
				energy += truck->GetTotalFuelEnergy();
			}
			return testing::PrintToString(std::vector<int32>{CountAll(TEXT("Items/Desc_IronPlate")),
				CountAll(TEXT("Items/Desc_IronOre")), CountAll(TEXT("Items/Desc_Coal")), FMath::RoundToInt(energy)});
		}
		/** Returns the actor of this type with the largest X. */
		template <typename T>
		T* FindLast() const
		{
			T* last = nullptr;
			for (T* const actor : TActorRange<T>(Bench.Server))
			{
				last = !last || actor->GetActorLocation().X > last->GetActorLocation().X ? actor : last;
			}
			return last;
		}
		void Save()
		{
			Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Yard"));
			WaitForBackgroundTasks();
		}

		FNetBench Bench;
		FTransportYard Yard;
	};
}

TEST(SavedTransports, ContinueWhereTheyWereSaved)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	std::string books;
	{
		FSavedYard first;
		const FTransportYard& yard = first.Yard;
		AQPBuildableDockingStation* const mine = yard.BuildStation(FVector(3000, -500, 0));
		yard.Fill(mine->GetInventory(), TEXT("Items/Desc_IronPlate"), NumPlates);
		yard.Fill(mine->GetFuelInventory(), TEXT("Items/Desc_Coal"), 40);
		yard.BuildStation(FVector(7000, -500, 0))->SetIsInLoadMode(false);
		const AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({0, 0}, {10000, 4000}));
		AQPBuildableDroneStation* const ports[] = {yard.BuildPort({0, 10000, 0}), yard.BuildPort({0, 30000, 0})};
		const AQPBuildableDroneStation* const works = yard.BuildPort({20000, 20000, 0}, false);
		// Two drones share one landing pad.
		for (AQPBuildableDroneStation* const port : ports)
		{
			yard.Fill(port->GetInputInventory(), TEXT("Items/Desc_IronOre"), NumOre / 2);
			yard.Fill(port->GetFuelInventory(), TEXT("Items/Desc_Coal"), 50);
			port->GetInfo()->PairStation(works->GetInfo());
		}
		ASSERT_TRUE(first.Bench.StepUntil([&] { return Count(truck->GetStorageInventory()) > 0; }, 30));
		books = first.WriteBooks();
		first.Save();
	}
	// The saves happen while drones dock, refuel, take off, fly, wait for the pad, and are unloaded.
	for (const int32 seconds : {1, 1, 1, 2, 2, 3, 3, 4, 5, 6})
	{
		FSavedYard next(TEXT("?loadgame=Yard"));
		EXPECT_EQ(next.WriteBooks(), books);
		int32 numPartners = 0;
		int32 numConnected = 0;
		for (const AQPDroneStationInfo* const port : TActorRange<AQPDroneStationInfo>(next.Bench.Server))
		{
			const TArray<FQPDroneFuelInformation> fuels = port->GetDroneFuelInformation();
			EXPECT_EQ(fuels.IsEmpty(), !port->GetPairedStation());
			// A trip costs 50, and 1 for each of the 224 m there and back.
			const float coal = UQPItemDescriptor::GetEnergyValue(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal")));
			EXPECT_TRUE(fuels.IsEmpty() || FMath::IsNearlyEqual(fuels.Last().SingleTripFuelCost, 497 / coal, 0.1f))
				<< fuels.Last().SingleTripFuelCost;
			numPartners += port->GetPairedStation() != nullptr;
			numConnected += port->GetConnectedStations().Num();
		}
		EXPECT_EQ(numPartners, 2);
		EXPECT_EQ(numConnected, 2) << "the port of the works lists both";
		next.Bench.Step(seconds * FNetBench::Second);
		books = next.WriteBooks();
		next.Save();
	}
	FSavedYard last(TEXT("?loadgame=Yard"));
	const UQPInventoryComponent& plates = *last.FindLast<AQPBuildableDockingStation>()->GetInventory();
	const UQPInventoryComponent& ore = *last.FindLast<AQPBuildableDroneStation>()->GetOutputInventory();
	EXPECT_TRUE(last.Bench.StepUntil([&] { return Count(&plates) == NumPlates && Count(&ore) == NumOre; }, 120));
	EXPECT_EQ(last.CountAll(TEXT("Items/Desc_IronPlate")), NumPlates);
	EXPECT_EQ(last.CountAll(TEXT("Items/Desc_IronOre")), NumOre);
}

TEST(SavedTransports, KeepTheirPlaceInAQueue)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	constexpr int32 NumTrucks = 3;
	// Trucks are identified by their cargo.
	const auto findPlaces = [](FSavedYard& yard)
	{
		TMap<int32, double> places;
		for (const AQPWheeledVehicle* const truck : TActorRange<AQPWheeledVehicle>(yard.Bench.Server))
		{
			EXPECT_TRUE(truck->IsAutopilotEnabled());
			places.Add(Count(truck->GetStorageInventory()), truck->GetInfo()->GetRealActorLocation().X);
		}
		return places;
	};
	TMap<int32, double> before;
	{
		FSavedYard first;
		const FTransportYard& yard = first.Yard;
		yard.BuildStation(FVector(8000, -500, 0));
		AQPGameState::Find(first.Bench.Server.GetWorld())->SetCheatNoPower(false);
		// The last truck in the queue is loaded first.
		const TArray<FVector> loop = yard.MakeLoop({0, 0}, {10000, 4000});
		AQPDrivingTargetList* route = nullptr;
		for (int32 index = 0; index < NumTrucks; ++index)
		{
			AQPWheeledVehicle* const truck = route ? yard.SendTruck(loop[2 * index], route) : yard.SendTruck(loop);
			route = truck->FindTargetList();
			yard.Fill(truck->GetStorageInventory(), TEXT("Items/Desc_IronPlate"), index + 1);
		}
		first.Bench.Step(30 * FNetBench::Second);
		before = findPlaces(first);
		route->GetFirstTarget()->SetTargetSpeed(0);
		route->GetFirstTarget()->SetWaitTime(60);
		route->GetFirstTarget()->GetNext()->SetTargetSpeed(33);
		route->SetPathFuelConsumption(44);
		AQPWheeledVehicle* const last = first.FindLast<AQPWheeledVehicle>();
		last->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildTruck")));
		last->Server_SavePath_Implementation(TEXT("Round the pond"));
		first.Save();
	}
	FSavedYard next(TEXT("?loadgame=Yard"));
	AQPGameState::Find(next.Bench.Server.GetWorld())->SetCheatNoPower(false);
	const AQPDrivingTargetList& route = *next.FindLast<AQPDrivingTargetList>();
	EXPECT_EQ(route.GetFirstTarget()->GetWaitTime(), 60);
	EXPECT_EQ(route.GetFirstTarget()->GetNext()->GetTargetSpeed(), 33);
	EXPECT_EQ(route.GetPathFuelConsumption(), 44);
	AQPWheeledVehicle* const last = next.FindLast<AQPWheeledVehicle>();
	TArray<AQPSavedWheeledVehiclePath*> found;
	last->FindSavedPaths(TEXT("pond"), true, found);
	EXPECT_TRUE(found.Num() == 1 && found[0]->mPathName == TEXT("Round the pond") && found[0]->mTargetList == &route);
	TArray<FInventoryStack> refund;
	IQPDismantleInterface::Execute_GetDismantleRefund(last, refund, false);
	EXPECT_GT(refund.Num(), 2) << "its price, and not only what it holds";
	next.Bench.Step(FNetBench::Second);
	const TMap<int32, double> after = findPlaces(next);
	for (int32 load = 1; load <= NumTrucks; ++load)
	{
		EXPECT_NEAR(after.FindRef(load), before.FindRef(load), 100) << load;
		EXPECT_GT(before.FindRef(load), before.FindRef(load - 1)) << load;
	}
}

TEST(SavedTransports, KeepRecordingARouteWithoutPoints)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	{
		FSavedYard first;
		first.Yard.BuildTruck(FVector::ZeroVector)->Server_ToggleRecording_Implementation();
		first.Save();
	}
	const FSavedYard next(TEXT("?loadgame=Yard"));
	const AQPDrivingTargetList* const route = next.FindLast<AQPWheeledVehicle>()->FindTargetList();
	EXPECT_TRUE(route && route->IsRecording());
}
