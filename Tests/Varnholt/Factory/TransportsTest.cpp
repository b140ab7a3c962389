#include "Cheats/QPBuildableCheatFluidSpawner.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "RailwayBench.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "TransportWorld.h"

using Transports = FTransportWorldTest;

TEST_F(Transports, ManyTrucksAndDronesDeliverAtOnce)
{
	// Trucks carry ore between stations, and drones between ports: 50 of each
	constexpr int32 numPairs = 25;
	TArray<const UQPInventoryComponent*> arrived;
	const FCampBuilder builder(World, FTransform::Identity);
	for (int32 pair = 0; pair < numPairs; ++pair)
	{
		const FVector2D corner(pair % 5 * 8000 - 20000, pair / 5 * 5000 - 20000);
		AQPBuildableDockingStation* const mine = Yard.BuildStation(FVector(corner.X + 2000, corner.Y - 500, 0));
		AQPBuildableDockingStation* const works = Yard.BuildStation(FVector(corner.X + 4000, corner.Y - 500, 0));
		works->SetIsInLoadMode(false);
		Yard.SendTruck(Yard.MakeLoop(corner, {6000, 3000}));
		arrived.Add(works->GetInventory());

		const FVector place(corner.X, corner.Y + 60000, 0);
		AQPBuildableDroneStation* const port = Yard.BuildPort(place);
		AQPBuildableDroneStation* const partner = Yard.BuildPort(place + FVector(4000, 0, 0), false);
		Yard.Fill(port->GetFuelInventory(), TEXT("Items/Desc_Coal"), 50);
		port->GetInfo()->PairStation(partner->GetInfo());
		arrived.Add(partner->GetOutputInventory());

		for (AActor* const start : TArray<AActor*>{mine, port})
		{
			const AQPBuildableStorage* const ore = builder.BuildContainer(start->GetActorLocation() - FVector(1000, 100, 0));
			Yard.Fill(ore->GetStorageInventory(), TEXT("Items/Desc_IronOre"), 100);
			builder.AddBelt(ore, start);
		}
	}
	EXPECT_TRUE(StepUntil(
		[&] { return !arrived.ContainsByPredicate([](const UQPInventoryComponent* goods) { return goods->IsEmpty(); }); }, 120));
}

TEST_F(Transports, ManyTrainPlatformsLoadAndUnloadAtOnce)
{
	// 50 platforms. At each station, one loads a car from a belt or pipe, and another one unloads a car.
	constexpr int32 numStations = 25;
	const FRailwayBench railway(World);
	const FCampBuilder builder(World, FTransform::Identity);
	TArray<const UQPInventoryComponent*> arrived;
	TArray<AQPBuildablePipeReservoir*> tanks;
	for (int32 index = 0; index < numStations; ++index)
	{
		const bool isLiquid = index % 2 == 1;
		const TCHAR* const item = isLiquid ? TEXT("Items/Desc_Water") : TEXT("Items/Desc_IronOre");
		AQPBuildableRailroadStation* const station =
			railway.AddStation(FVector(index % 5 * 8000, index / 5 * 4000, 0), FVector::ForwardVector, 2,
				LoadSample<AQPBuildable>(isLiquid ? TEXT("Railways/Build_TankPlatform") : TEXT("Railways/Build_GoodsPlatform")));
		const TArray<AQPBuildableTrainPlatform*> platforms = FRailwayBench::GetPlatforms(station);
		CastChecked<AQPBuildableTrainPlatformCargo>(platforms[1])->SetIsInLoadMode(false);
		AQPTrain* const train = railway.AddTrain(station->GetRailroadTrack(), 800, 2);
		arrived.Add(CastChecked<AQPFreightWagon>(train->GetConsist().Vehicles[1])->GetFreightInventory());
		Yard.Fill(CastChecked<AQPFreightWagon>(train->GetLastVehicle())->GetFreightInventory(), item, 1000);

		const FVector source = platforms[0]->GetActorLocation() + FVector(-400, 1400, 0);
		const FVector target = platforms[1]->GetActorLocation() + FVector(400, 1400, 0);
		if (isLiquid)
		{
			builder.AddPipe(builder.Build<AActor>(TEXT("Cheats"), TEXT("Build_FluidSource"), source, -90), platforms[0]);
			tanks.Add(builder.Build<AQPBuildablePipeReservoir>(TEXT("Pipes"), TEXT("Build_Tank"), target, 90));
			builder.AddPipe(platforms[1], tanks.Last());
		}
		else
		{
			const AQPBuildableStorage* const goods = builder.BuildContainer(source, -90);
			Yard.Fill(goods->GetStorageInventory(), item, 100);
			builder.AddBelt(goods, platforms[0]);
			const AQPBuildableStorage* const store = builder.BuildContainer(target, 90);
			builder.AddBelt(platforms[1], store);
			arrived.Add(store->GetStorageInventory());
		}
		// The train waits some seconds for goods. Then the platform loads what has arrived.
		EXPECT_TRUE(FRailwayBench::Dock(train, station, {ETrainDockingDefinition::TDD_FullyLoadUnload, 30}));
	}
	World.Step(0.05f, 3);
	for (AQPBuildableCheatFluidSpawner* const well : TActorRange<AQPBuildableCheatFluidSpawner>(World))
	{
		well->SetResourceType(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water")));
	}
	EXPECT_TRUE(StepUntil(
		[&]
		{
			return !arrived.ContainsByPredicate([](const UQPInventoryComponent* goods) { return goods->IsEmpty(); }) &&
				   !tanks.ContainsByPredicate([](AQPBuildablePipeReservoir* tank) { return tank->GetFluidBox()->Content <= 0; });
		}));
}
