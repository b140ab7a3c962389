// Frame while trucks follow their routes without physics and drones fly, with no player near. Measures the processor time of one thread.
// Runs with 500 and 1,000 to show whether the time grows linearly. "longest" is the longest frame in ms.

#include "BenchGame.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/NetConnection.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "HAL/IConsoleManager.h"
#include "TestMeshes.h"
#include "ThreadClock.h"
#include "TransportWorld.h"

namespace
{
	constexpr int32 TrucksOnRoute = 10;
	constexpr int32 PointsOfRoute = 100;
	constexpr float Step = 1.f / 30;

	/** Truck routes: closed loops in rows, with points as if recorded at 40 km/h. Beside them stands one pair of drone ports per truck. */
	class FTransports : public FTransportYard
	{
	public:
		FTransports(UWorld* world, int32 count) : FTransportYard(world), World(world)
		{
			IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"))->Set(false, ECVF_SetByConsole);
			for (int32 index = 0; index < count; ++index)
			{
				if (index % TrucksOnRoute == 0)
				{
					AddRoute();
				}
				const AQPTargetPoint* const start =
					Routes.Last()->FindTargetByIndex(index % TrucksOnRoute * PointsOfRoute / TrucksOnRoute);
				Trucks.Add(SendTruck(start->GetActorLocation(), Routes.Last()));
				AddDrone(index);
			}
		}

		/** Place between the nearest route and the nearest ports. */
		const FVector Middle{0, 171500, 100};
		TArray<AQPDrivingTargetList*> Routes;
		TArray<AQPWheeledVehicle*> Trucks;
		TArray<AQPBuildableDroneStation*> Ports;

	private:
		void AddRoute()
		{
			constexpr double distance = 1667;
			constexpr double radius = distance * PointsOfRoute / (2 * UE_PI);
			const int32 number = Routes.Num();
			const FVector middle(number % 10 * 55000., number / 10 * 55000. + 200000, 0);
			TArray<FVector> places;
			for (int32 index = 0; index < PointsOfRoute; ++index)
			{
				places.Add(middle + FRotator(0, 360. * index / PointsOfRoute, 0).RotateVector(FVector(0, -radius, 0)));
			}
			Routes.Add(FCampBuilder(World, FTransform::Identity).LayRoute(places));
		}

		void AddDrone(int32 index)
		{
			const FVector place((index % 40 - 20) * 3000., 170000 - index / 40 * 3000., 0);
			AQPBuildableDroneStation* const port = Ports.Add_GetRef(BuildPort(place));
			Fill(port->GetInputInventory(), TEXT("Items/Desc_IronOre"), 500);
			Fill(port->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
			port->GetInfo()->PairStation(BuildPort(place - FVector(150000, 0, 0), false)->GetInfo());
		}

		UWorld* const World;
	};

	class FLonelyTransports
	{
	public:
		explicit FLonelyTransports(int32 count) : Transports(World, count) { World.Step(Step, 300); }

		/** Returns the processor time of the frame in ms. */
		double Frame()
		{
			const double start = GetThreadMilliseconds();
			World.Step(Step, 1);
			return GetThreadMilliseconds() - start;
		}

		FTestWorld World{{.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}};
		FTransports Transports;
	};

	/** Measures frames. Calls `disturb` before each of them with the frame's number. */
	template <typename Function>
	void Run(benchmark::State& state, FLonelyTransports& world, Function&& disturb)
	{
		double longest = 0;
		int32 frame = 0;
		for (auto _ : state)
		{
			const double start = GetThreadMilliseconds();
			disturb(frame++);
			const double time = GetThreadMilliseconds() - start + world.Frame();
			longest = FMath::Max(longest, time);
			state.SetIterationTime(time / 1000);
		}
		state.counters["longest"] = longest;
		for (const AQPWheeledVehicle* const truck : world.Transports.Trucks)
		{
			state.counters["driving"] += truck->GetInfo()->GetSimulationMovement()->IsMoving();
		}
		for (const AQPBuildableDroneStation* const port : world.Transports.Ports)
		{
			state.counters["flying"] += port->GetInfo()->GetDroneStatus() == EDroneStatus::EDS_EN_ROUTE;
		}
	}

	void FarFromPlayers(benchmark::State& state)
	{
		FLonelyTransports world(int32(state.range(0)));
		Run(state, world, [](int32) {});
	}
	BENCHMARK(FarFromPlayers)->Arg(0)->Arg(500)->Arg(1000)->Iterations(900)->UseManualTime()->Unit(benchmark::kMillisecond);

	/** On a third of the routes, trucks queue behind one that has run out of fuel. */
	void InQueues(benchmark::State& state)
	{
		FLonelyTransports world(1000);
		for (int32 route = 0; route < 33; ++route)
		{
			world.Transports.Trucks[route * TrucksOnRoute]->GetFuelInventory()->Empty();
		}
		world.World.Step(Step, 200 * 30);
		Run(state, world, [](int32) {});
	}
	BENCHMARK(InQueues)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

	/** A player finishes the recording of a route three times per second. */
	void WhileRoutesChange(benchmark::State& state)
	{
		FLonelyTransports world(1000);
		Run(state, world,
			[&world](int32 frame)
			{
				if (frame % 10 == 0)
				{
					AQPVehicleSubsystem::Get(world.World)->UpdateTargetList(world.Transports.Routes[frame / 10]);
				}
			});
	}
	BENCHMARK(WhileRoutesChange)->Iterations(300)->UseManualTime()->Unit(benchmark::kMillisecond);

	/** Measures the kB per second sent to a player who stands among the vehicles. */
	void SentToPlayer(benchmark::State& state)
	{
		constexpr double size = 2'000'000;
		FBenchGame game;
		AActor* const ground = game.Bench.Server->SpawnActor<AActor>();
		UStaticMeshComponent* const mesh = NewObject<UStaticMeshComponent>(ground);
		mesh->SetStaticMesh(MakeTestMesh(FBox(FVector(-size, -size, -1000), FVector(size, size, 0))));
		mesh->SetCollisionProfileName(TEXT("BlockAll"));
		ground->SetRootComponent(mesh);
		mesh->RegisterComponent();
		const FTransports transports(game.Bench.Server, int32(state.range(0)));
		FNetMachine& client = game.Bench.AddClient();
		const UNetConnection& line = *game.Bench.GetConnection(client);
		game.Bench.StepUntil([&] { return line.PlayerController && line.PlayerController->GetPawn(); }, 60);
		line.PlayerController->GetPawn()->SetActorLocation(transports.Middle);
		// Waits until the client has received the actors around it
		for (int32 frame = 0; frame < 60 * 30; ++frame)
		{
			game.Frame();
		}
		const int64 before = line.GetBytesSent();
		for (auto _ : state)
		{
			game.Frame();
		}
		state.counters["kB/s"] =
			double(line.GetBytesSent() - before) / 1000 / (double(state.iterations()) * FBenchGame::FrameSeconds);
	}
	BENCHMARK(SentToPlayer)->Arg(0)->Arg(1000)->Iterations(900)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
