// What a frame costs while trucks follow their routes by the clock, with nobody near. One thread. The half of them is there to see whether
// the cost grows faster than their number.

#include "BenchGame.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Inventory/QPInventoryComponent.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPSplinePathMovementComponent.h"
#include "Vehicles/QPTargetPoint.h"
#include "Vehicles/QPVehicleSubsystem.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Vehicles/QPWheeledVehicleInfo.h"

namespace
{
	constexpr int32 TrucksOnRoute = 10;
	constexpr int32 PointsOfRoute = 100;
	constexpr float Step = 1.f / 30;

	/** A ring. */
	AQPDrivingTargetList* MakeRoute(FTestWorld& world, const FVector& middle, double radius)
	{
		constexpr int32 Speed = 40;
		const TSubclassOf<AQPTargetPoint> type = LoadSample<AQPTargetPoint>(TEXT("Vehicles/Point_Route"));
		AQPDrivingTargetList* const route = world->SpawnActor<AQPDrivingTargetList>();
		for (int32 index = 0; index < PointsOfRoute; ++index)
		{
			const FRotator heading(0, 360. * index / PointsOfRoute, 0);
			AQPTargetPoint* const point =
				world->SpawnActor<AQPTargetPoint>(type, middle + heading.RotateVector(FVector(0, -radius, 0)), heading);
			point->SetTargetSpeed(Speed);
			route->InsertItem(point);
		}
		return route;
	}

	void FollowRoutes(benchmark::State& state)
	{
		FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
		IConsoleManager::Get().FindConsoleVariable(TEXT("t.UseParallelTick"))->Set(false, ECVF_SetByConsole);
		const TSubclassOf<AQPWheeledVehicle> type = LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck"));
		const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
		const int32 numTrucks = int32(state.range(0));
		TArray<AQPWheeledVehicle*> trucks;
		AQPDrivingTargetList* route = nullptr;
		for (int32 index = 0; index < numTrucks; ++index)
		{
			const int32 number = index / TrucksOnRoute;
			// One ring in another, ten metres apart
			const FVector middle(number % 5 * 18000. - 36000, number / 5 % 5 * 18000. - 36000, 0);
			route = index % TrucksOnRoute == 0 ? MakeRoute(world, middle, 8000 - number / 25 * 1000) : route;
			const AQPTargetPoint* const start = route->FindTargetByIndex(index % TrucksOnRoute * PointsOfRoute / TrucksOnRoute);
			AQPWheeledVehicle* const truck =
				world->SpawnActor<AQPWheeledVehicle>(type, start->GetActorLocation(), start->GetActorRotation());
			truck->GetFuelInventory()->AddStack(FInventoryStack(100, coal), true);
			truck->Server_LoadPath(route);
			truck->GetInfo()->SetIsFollowingPath(true);
			trucks.Add(truck);
		}
		world.Step(Step, 30);
		for (auto _ : state)
		{
			world.Step(Step, 1);
		}
		for (const AQPWheeledVehicle* const truck : trucks)
		{
			state.counters["moving"] += truck->GetInfo()->GetSimulationMovement()->IsMoving();
		}
	}
	BENCHMARK(FollowRoutes)->Arg(0)->Arg(500)->Arg(1000)->Unit(benchmark::kMillisecond);
}

int main(int argc, char** argv)
{
	RunGameBenchmarks(argc, argv);
}
