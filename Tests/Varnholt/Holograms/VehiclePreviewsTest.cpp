#include "Holograms/QPConstructDisqualifiers.h"
#include "LinesBench.h"
#include "Vehicles/QPBuildableDroneStation.h"
#include "Vehicles/QPDroneVehicle.h"
#include "Vehicles/QPWheeledVehicle.h"

TEST(VehiclePreviews, PutOneDroneOntoEachPort)
{
	FLinesBench bench;
	TArray<AActor*> children;
	const auto hold = [&](AActor* port)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildDrone"));
		bench.AimAt(*hologram, port ? port->GetActorLocation() + FVector(150, 0, 100) : FVector(3000, 3000, 0), port);
		return hologram;
	};
	EXPECT_TRUE(IsRefusedFor(*hold(nullptr), UQPCDMustSnapStation::StaticClass()));
	for (const double x : {0., 2000.})
	{
		AQPBuildableDroneStation* const port =
			Cast<AQPBuildableDroneStation>(bench.Build(TEXT("/Game/Recipes/Recipe_BuildDronePort"), FVector(x, 0, 0)));
		ASSERT_TRUE(port);
		AQPHologram* const first = hold(port);
		bench.AimAt(*first, FVector(3000, 3000, 0));
		EXPECT_TRUE(IsRefusedFor(*first, UQPCDMustSnapStation::StaticClass())) << "the player has only passed the port";
		bench.AimAt(*first, port->GetActorLocation() + FVector(150, 0, 100), port);
		EXPECT_TRUE(first->GetActorLocation().Equals(port->GetDroneDockingLocation(), 1)) << first->GetActorLocation();
		const AQPDroneVehicle* const drone = bench.Construct<AQPDroneVehicle>(*first, children);
		EXPECT_EQ(port->GetStationDrone(), drone);
		EXPECT_TRUE(IsRefusedFor(*hold(port), UQPCDDroneStationHasDrone::StaticClass()));
		port->SetStationDrone(nullptr);
		EXPECT_TRUE(IsRefusedFor(*hold(port), UQPCDOccupiedStation::StaticClass())) << "the drone on its pad has another home";
	}
}

TEST(VehiclePreviews, TrucksCanBeRotatedButNotStacked)
{
	FLinesBench bench;
	TArray<AActor*> children;
	const auto hold = [&](const FVector& place, int32 steps)
	{
		AQPHologram* const hologram = bench.HoldRecipe(TEXT("/Game/Recipes/Recipe_BuildTruck"));
		hologram->Scroll(steps);
		bench.AimAt(*hologram, place);
		return hologram;
	};
	for (const int32 steps : {3, -3})
	{
		const FVector place(0, 1000 * steps, 0);
		const AQPWheeledVehicle* const truck = bench.Construct<AQPWheeledVehicle>(*hold(place, steps), children);
		ASSERT_TRUE(truck);
		EXPECT_NEAR(truck->GetActorRotation().Yaw, 10 * steps, 0.1);
		bench.World.Step(1.f / 64, 3);
		EXPECT_FALSE(hold(place + FVector(0, 50, 0), 0)->CanConstruct());
		EXPECT_TRUE(hold(place + FVector(0, 1000, 0), 0)->CanConstruct());
	}
}
