#include "Async/TaskGraphInterfaces.h"
#include "Character/QPCharacterPlayer.h"
#include "Core/TestHooks.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "SampleContent.h"
#include "Vehicles/QPDrivingTargetList.h"
#include "Vehicles/QPWheeledVehicle.h"

#include <gtest/gtest.h>

class SavedTrucks : public testing::TestWithParam<EHost>
{
};
INSTANTIATE_TEST_SUITE_P(Hosts, SavedTrucks, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());

TEST_P(SavedTrucks, KeepDriverCargoAndRouteRecordingAfterLoading)
{
	const bool isDedicated = GetParam() == EHost::Dedicated;
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FVector place;
	float fuel = 0;
	int32 numPoints = 0;
	const auto join = [](FNetBench& bench) -> FNetMachine&
	{
		FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
		EXPECT_TRUE(bench.StepUntil([&] { return ann.GetController()->GetPawn(); }, 30));
		return ann;
	};
	{
		FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = isDedicated});
		FNetMachine& ann = join(bench);
		AQPWheeledVehicle* const truck = bench.Server->SpawnActor<AQPWheeledVehicle>(
			LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(500, 0, 100), FRotator::ZeroRotator);
		truck->GetFuelInventory()->AddStack(FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"))));
		truck->GetStorageInventory()->AddStack(FInventoryStack(9, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
		AQPCharacterPlayer* const body = bench.GetConnection(ann)->PlayerController->GetPawn<AQPCharacterPlayer>();
		ASSERT_TRUE(bench.StepUntil([&] { return !truck->IsSimulated() && bench.FindCopy(ann, truck); }));
		ASSERT_TRUE(truck->DriverEnter(body));
		ASSERT_TRUE(bench.StepUntil([&] { return bench.FindCopy(ann, truck)->IsLocallyControlled(); }));
		bench.FindCopy(ann, truck)->Server_ToggleRecording();
		ASSERT_TRUE(bench.StepUntil([&] { return truck->IsRecording(); }));
		ann.GetScreen().Press(EKeys::W);
		bench.Step(5 * FNetBench::Second);
		place = truck->GetActorLocation();
		fuel = truck->GetTotalFuelEnergy();
		numPoints = truck->FindTargetList()->CountTargets();
		EXPECT_GT(numPoints, 2);
		bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("AtTheWheel"));
		WaitForBackgroundTasks();
	}

	FNetBench bench({.Map = TEXT("FlatGround"),
		.Options = TEXT("?loadgame=AtTheWheel"),
		.GameInstance = UQPGameInstance::StaticClass(),
		.IsDedicated = isDedicated});
	bench.Step(4 * FNetBench::Second);
	AQPWheeledVehicle* truck = nullptr;
	for (AQPWheeledVehicle* const each : TActorRange<AQPWheeledVehicle>(bench.Server))
	{
		EXPECT_FALSE(truck);
		truck = each;
	}
	ASSERT_TRUE(truck);
	if (!isDedicated)
	{
		// The host sees how the truck stops.
		EXPECT_LT(FVector::Dist(place, truck->GetActorLocation()), 2000);
		place = truck->GetActorLocation();
	}
	const auto expectTruck = [&]
	{
		EXPECT_NEAR(0, FVector::Dist(place, truck->GetActorLocation()), 100);
		EXPECT_NEAR(truck->GetTotalFuelEnergy(), fuel, 1);
		EXPECT_EQ(truck->GetStorageInventory()->GetNumItems(nullptr), 9);
	};
	expectTruck();
	FNetMachine& ann = join(bench);
	ASSERT_TRUE(bench.StepUntil([&] { return ann.GetController()->GetPawn() == bench.FindCopy(ann, truck); }));
	bench.Step(FNetBench::Second);
	expectTruck();
	EXPECT_TRUE(truck->IsRecording());
	EXPECT_GE(truck->FindTargetList()->CountTargets(), numPoints);
	ann.GetScreen().Press(EKeys::W);
	bench.Step(4 * FNetBench::Second);
	EXPECT_GT(FVector::Dist(place, truck->GetActorLocation()), 500);
}
