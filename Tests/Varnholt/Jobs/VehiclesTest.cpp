// What players use the vehicles and stations in Content/Vehicles for

#include "Content/ContentClassBuilder.h"
#include "Grove.h"
#include "SampleTruckWay.h"
#include "TypingPlayers.h"
#include "Vehicles/QPBuildableDockingStation.h"

namespace
{
	const FJob Jobs[] = {
		{"CartComesOutOfItsCaseAndGoesBack", {},
			{{"Equipment/Desc_CartCase", 1}, {"Items/Desc_Coal", 50}, {"Items/Desc_IronOre", 50}},
			{{"Tab"}, {"Hold Cart Case"}, {"Close"}, {"Turn 0 -10"}, {"Click"}, {"LookAt Trunk of Cart", "use the trunk"},
				{"E", "Tank: empty. Fill it with wood"}, {"Put Iron Ore"}, {"Refuel with Coal"}, {"Close"}, {"WalkTo Cart"},
				{"E", "50 Coal in the tank; carries 50 Iron Ore"}, {"Hold W 1"}, {"Hold Space Bar 1"}, {"E"}, {"F"},
				{"LookAt Cart"}, {"Hold Click 1"}, {"F"}, {"Tab", "1 Cart Case\" [Hold"}}},
		{"PipeLayerLaysTheChosenPipe", {{"Vehicles/Build_PipeLayer", {6, -4}}}, {},
			{{"WalkTo Pipe Layer"}, {"E", "begins a Pipe"}, {"Mouse Wheel Up", "begins a Wide Pipe"},
				{"Click", "lays a pipe to the place where you look"}, {"Turn 30 -15"}, {"Click"}, {"Wait 4"}, {"E"},
				{"LookAt Wide Pipe", "Wide Pipe: empty"}}},
		{"TruckStationLoadsParkedTruckOnceItHasPower",
			{{"Vehicles/Build_TruckStation", {16, -6}}, {"Vehicles/Build_Truck", {5, 0}}, {"Power/Build_WoodBurner", {16, -14}}},
			{{"Items/Desc_Coal", 200}, {"Items/Desc_IronOre", 200}},
			{{"WalkTo Truck Station"}, {"E"}, {"Put half of Iron Ore", "\"100 Iron Ore\" [Put Iron Ore]"}, {"Close"},
				{"WalkTo Trunk of Truck"}, {"E"}, {"Refuel with half of Coal"}, {"Close"}, {"WalkTo Truck"}, {"E"},
				{"DriveTo Truck Station"}, {"R"}, {"Load here"}, {"Close"}, {"E"}, {"WalkTo Wood Burner"}, {"E"}, {"Put Coal"},
				{"Close"}, {"N Power Line"}, {"LookAt Wood Burner"}, {"Click"}, {"LookAt Truck Station"}, {"Click"}, {"Q"},
				{"Wait 5"}, {"WalkTo Trunk of Truck"}, {"E", "100 Iron Ore\" [Take"}}},
		{"DronePortLeadsToAnotherAndBack",
			{{"Vehicles/Build_DronePort", {14, -10}}, {"Vehicles/Build_DronePort", {14, 14}}, {"Power/Build_LowPole", {14, 26}}},
			{{"Items/Desc_Coal", 5}},
			{{"WalkTo Drone Port"}, {"E"}, {"Rename Mine", "Name: Mine"}, {"Close"}, {"WalkTo Low Pole"}, {"WalkTo Drone Port"},
				{"E"}, {"Fly to Mine", "[Disconnect from Mine]"}, {"Disconnect from Mine", "[Fly to Mine]"},
				{"Send Coal", "[Take back Coal]"}, {"Take back Coal", "[Send Coal]"},
				{"Fly to Mine", "With Coal as fuel, a flight there and back takes "}}},
		{"DroneNeedsFuel", {{"Vehicles/Build_DronePort", {14, 0}}}, {{"Items/Desc_Coal", 5}},
			{{"WalkTo Drone Port"}, {"N Drone", "Builds Drone"}, {"Click"}, {"Q"}, {"E", "needs Dry Wood or Coal"},
				{"Refuel with Coal", "[Drain Coal]"}}},
		{"TruckStationTellsWhatIsInItsDock", {{"Machines/Build_SmallContainer", {19, 6}}}, {},
			{{"N Truck Station"}, {"Turn 0 -5", "Small Container 1 is in its dock. Dismantle it, or place the station elsewhere"},
				{"Click", "Truck Station: Small Container 1 is in its dock. Dismantle it"}}},
		{"PreviewsTellWhereTrucksStop", {}, {},
			{{"N Truck Station"}, {"Turn 0 -5", "its dock, where trucks stop, faces to the right"}, {"Click"},
				{"N Small Smelter"}, {"Turn 20 -5", "stands in the dock of Truck Station"}}},
		{"FuelInletHasAName", {{"Vehicles/Build_TruckStation", {20, 0}}}, {},
			{{"N Slow Belt"}, {"WalkTo Inlet of Truck Station", "connects to the inlet of Truck Station"},
				{"WalkTo Fuel Inlet of Truck Station", "connects to the fuel inlet of Truck Station"}}},
		// A building on top of a truck would push it into the ground.
		{"TruckKeepsItsPlaceFree", {{"Vehicles/Build_Truck", {10, 1.5}}}, {},
			{{"N Truck Station"}, {"Turn 0 -9", "A vehicle is in the way; in the way: Truck"}}},
	};

	class Vehicles : public FJobsTest
	{
	};
	class FallenVehicles : public FTypingPlayersTest
	{
	};
	class Drivers : public FTypingPlayersTest
	{
	};
}

TEST_P(Vehicles, DoTheirJobs)
{
	PlayJob();
}
INSTANTIATE_TEST_SUITE_P(Jobs, Vehicles, testing::ValuesIn(Jobs), FJobsTest::GetName);

TEST_F(FallenVehicles, CanBeTurnedUpright)
{
	AActor* const truck = Build("Vehicles/Build_Truck", {6, -4});
	Bench.Step(Second);
	truck->SetActorLocationAndRotation(
		truck->GetActorLocation() + FVector(0, 0, 250), FRotator(0, 0, 180), false, nullptr, ETeleportType::TeleportPhysics);
	Bench.Step(2 * Second);
	ASSERT_LT(truck->GetActorUpVector().Z, 0);
	Play({{"WalkTo Trunk of Truck"}, {"E", "The vehicle has fallen over"}, {"Turn it over"}, {"Wait 2"}});
	EXPECT_GT(truck->GetActorUpVector().Z, 0.9);
}

TEST_F(Drivers, CanLookAround)
{
	for (const auto& [type, command] :
		{std::pair("Vehicles/Build_Truck", "WalkTo Truck"), {"Vehicles/Build_PipeLayer", "WalkTo Pipe Layer"}})
	{
		AActor* const vehicle = Build(type, {6, -4});
		Play({{command}, {"E", "Get out"}, {"Wait 1"}});
		EXPECT_TRUE(CanLook()) << type;
		Play({{"E", "E: Use"}});
		vehicle->Destroy();
		Bench.Settle(Second);
	}
}

TEST_F(Drivers, CanLoseTheirTruckAndTheirBodyAtOnce)
{
	AActor* const truck = Build("Vehicles/Build_Truck", {6, 0});
	Build("Machines/Build_SmallContainer", {150, 0});
	Give("Items/Desc_Coal", 20);
	Play({{"WalkTo Trunk of Truck"}, {"E"}, {"Refuel with Coal"}, {"Close"}, {"WalkTo Truck"}, {"E", "Truck: 0 km/h"}});
	constexpr float SomeMeters = 3;
	truck->SetLifeSpan(SomeMeters);
	AQPCharacterPlayer::FindBody(FindOnServer(TEXT("Ann"))->GetPawn())->SetLifeSpan(SomeMeters);
	Play({{"DriveTo Small Container", "no way was found"}});
}

TEST_F(Drivers, AreToldIfATreeBlocksADock)
{
	const auto* const station = CastChecked<AQPBuildableDockingStation>(Build("Vehicles/Build_TruckStation", {20, 0}));
	// The trees of the grove begin 10 m beside its location.
	const FVector dock = station->GetWorldDockPosition() * FVector(1, 1, 0);
	for (UWorld* const world : {Bench.Server.GetWorld(), Ann.GetWorld()})
	{
		FGrove::Plant(world, dock - FVector(0, 1000, 0));
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return TellWhatShutsDock(*station).StartsWith(TEXT("A tree is in its dock")); }));
	Play({{"F"}, {"WalkTo Tree"}, {"Hold Click 1", "a tree is no building. Cut it down with a chainsaw"}});

	// The preview of a station inherits the dock from the parent class.
	const UClass* const type = FContentClassBuilder(TEXT("/Test/LargeStation"), station->GetClass()).Load();
	EXPECT_EQ(TellWhatShutsDock(*type->GetDefaultObject<AQPBuildableDockingStation>(), station), TellWhatShutsDock(*station));
}
