// Server frame with everything in one world: 100,000 buildings, a million items on belts, trains, trucks, drones, machines with power and
// pipes, and eight players. "longest" is the longest frame in ms; the printed table shows the time of each subsystem.

#include "BarePlayers.h"
#include "BeltLine.h"
#include "LargeFactory.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeConnectionComponent.h"
#include "Pipes/QPPipeSubsystem.h"
#include "RailwayRing.h"
#include "RoomClock.h"
#include "TestMeshes.h"
#include "TransportWorld.h"

namespace
{
	/** Has a separate area for each subject. The world measures several kilometers from end to end. */
	class FOneWorld : public FLargeFactory
	{
	public:
		FOneWorld() : Camp(Bench.Server, FTransform::Identity), Yard(Bench.Server)
		{
			LayGround();
			SendTrains();
			SendTrucks();
			SendDrones();
			BuildWorks();
			FillBelts();
			Frame();
			for (const AQPBuildablePipeReservoir* const tank : Tanks)
			{
				const auto* const port = tank->FindComponentByClass<UQPPipeConnectionComponent>();
				AQPPipeSubsystem::Get(Bench.Server)
					->TrySetNetworkFluidDescriptor(
						port->GetPipeNetworkID(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water")));
			}
		}

		/** Places of the players: three in the factory, the others among machines, belts, trains, trucks and drones. */
		const FVector Sights[8] = {{-30000, -30000, 9000}, {0, 0, 9000}, {30000, 30000, 9000}, {-30000, 75000, 200},
			{85000, 0, 200}, {0, -139000, 200}, {-110000, 0, 200}, {-150000, 120000, 200}};

	private:
		void LayGround()
		{
			AActor* const actor = Bench.Server->SpawnActor<AActor>();
			UStaticMeshComponent* const ground = NewObject<UStaticMeshComponent>(actor);
			ground->SetStaticMesh(MakeTestMesh(FBox(FVector(-500000, -500000, -1000), FVector(500000, 500000, 0))));
			ground->SetCollisionProfileName(TEXT("BlockAll"));
			actor->SetRootComponent(ground);
			ground->RegisterComponent();
		}

		void SendTrains()
		{
			constexpr int32 numTrains = 100;
			FRailwayRing(Bench.Server, numTrains / 6 * 2, 0, nullptr, FVector(0, -150000, 0)).AddTrains(numTrains, 4);
		}

		void SendTrucks()
		{
			constexpr int32 numRoutes = 20;
			constexpr int32 trucksOnRoute = 10;
			for (int32 number = 0; number < numRoutes; ++number)
			{
				const FVector2D corner(-100000 - number % 5 * 35000, (number / 5 - 2) * 25000);
				const TArray<FVector> places = FTransportYard::MakeLoop(corner, FVector2D(30000, 20000));
				AQPDrivingTargetList* const route = Camp.LayRoute(places);
				for (int32 truck = 0; truck < trucksOnRoute; ++truck)
				{
					Yard.SendTruck(places[truck * places.Num() / trucksOnRoute], route);
				}
			}
		}

		void SendDrones()
		{
			constexpr int32 numDrones = 100;
			for (int32 index = 0; index < numDrones; ++index)
			{
				const FVector place(-150000 - index % 10 * 6000, 90000 + index / 10 * 6000, 0);
				const AQPBuildableDroneStation* const port = Yard.BuildPort(place);
				const AQPBuildableDroneStation* const partner = Yard.BuildPort(place - FVector(100000, 0, 0), false);
				FTransportYard::Fill(port->GetInputInventory(), TEXT("Items/Desc_IronOre"), 500);
				FTransportYard::Fill(port->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
				port->GetInfo()->PairStation(partner->GetInfo());
			}
		}

		/** Builds smelters that work, and tanks between which water flows. */
		void BuildWorks()
		{
			constexpr int32 numWorks = 1000;
			for (int32 index = 0; index < numWorks; ++index)
			{
				const FVector place(index % 50 * 4000 - 100000, 70000 + index / 50 * 3000, 0);
				const AQPBuildableStorage* const ore = Camp.BuildContainer(place);
				FCampBuilder::Fill(ore->GetStorageInventory(), TEXT("Desc_IronOre"), 400);
				const AActor* const smelter =
					Camp.BuildMaker(TEXT("Build_SmallSmelter"), TEXT("Recipe_SmeltIron"), place + FVector(1000, 0, 0));
				Camp.AddBelt(ore, smelter);
				Camp.AddBelt(smelter, Camp.BuildContainer(place + FVector(2000, 0, 0)));
				auto* const burner = Camp.Build<AQPBuildableGeneratorFuel>(
					TEXT("Power"), TEXT("Build_WoodBurner"), place + FVector(1000, 1000, 0));
				FCampBuilder::Fill(burner->GetFuelInventory(), TEXT("Desc_Coal"), 100);
				Camp.AddWires(
					Camp.Build<AActor>(TEXT("Power"), TEXT("Build_LowPole"), place + FVector(1000, 500, 0)), {burner, smelter});

				const AActor* last = nullptr;
				for (const double way : {0, 1000, 2000, 3000})
				{
					auto* const tank =
						Camp.Build<AQPBuildablePipeReservoir>(TEXT("Pipes"), TEXT("Build_Tank"), place + FVector(way, 2000, 0));
					if (last)
					{
						Camp.AddPipe(last, tank);
					}
					else
					{
						tank->GetFluidBox()->Content = 400;
						Tanks.Add(tank);
					}
					last = tank;
				}
			}
		}

		/** Builds belts from container to container, so that their items keep moving. */
		void FillBelts()
		{
			constexpr int32 numLines = 2500;
			constexpr int32 beltsOfLine = 10;
			constexpr int32 itemsOnBelt = 40;
			constexpr double distance = AQPBuildableConveyorBase::ITEM_SPACING;
			constexpr double length = itemsOnBelt * distance;
			UClass* const type = LoadSample<AQPBuildable>(TEXT("Conveyors/Build_SlowBelt"));
			const TSubclassOf<UQPItemDescriptor> ore = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"));
			for (int32 line = 0; line < numLines; ++line)
			{
				const FVector place(60000 + line % 5 * (length * beltsOfLine + 4000), (line / 5 - 250) * 300, 0);
				const AQPBuildableStorage* const source = Camp.BuildContainer(place);
				FCampBuilder::Fill(source->GetStorageInventory(), TEXT("Desc_IronOre"), 400);
				const AQPBuildableConveyorBelt* first = nullptr;
				const AQPBuildableConveyorBelt* last = nullptr;
				for (int32 belt = 0; belt < beltsOfLine; ++belt)
				{
					last = AddFullBelt(Bench.Server, type, last, place + FVector(1000 + belt * length, 0, 100), length, ore,
						itemsOnBelt, distance);
					first = first ? first : last;
				}
				Camp.AddBelt(source, first);
				Camp.AddBelt(last, Camp.BuildContainer(place + FVector(2000 + beltsOfLine * length, 0, 0)));
			}
		}

		const FCampBuilder Camp;
		const FTransportYard Yard;
		TArray<AQPBuildablePipeReservoir*> Tanks;
	};

	void ServerFrame(benchmark::State& state)
	{
		FOneWorld& world = *new FOneWorld;
		FBarePlayers players(world, int32(std::size(world.Sights)));
		for (const FVector& sight : world.Sights)
		{
			if (!players.Join(sight))
			{
				state.SkipWithError("A player does not get in");
				return;
			}
		}
		// Waits until the players have received the actors around them.
		for (int32 frame = 0; frame < 600; ++frame)
		{
			world.Frame();
			players.Step();
		}
		FRoomClock clock;
		double longest = 0;
		for (auto _ : state)
		{
			clock.BeginFrame();
			const double time = world.Frame(true);
			clock.EndFrame();
			players.Step();
			longest = FMath::Max(longest, time);
			state.SetIterationTime(time / 1000);
		}
		state.counters["longest"] = longest;
		clock.Print();
	}
	// One minute, long enough for a garbage collection.
	BENCHMARK(ServerFrame)->UseManualTime()->Iterations(1800)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
