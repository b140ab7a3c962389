#include "TransportWorld.h"

using Transports = FTransportWorldTest;

TEST_F(Transports, WorkSideBySide)
{
	// Trucks carry ore from one station to the next, and drones from port to port: 50 of each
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
