#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "HAL/IConsoleManager.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPActorRepresentationManager.h"
#include "ScreenKeys.h"
#include "TransportWorld.h"
#include "UObject/Property.h"
#include "Vehicles/QPDroneMovementComponent.h"
#include "Vehicles/QPDroneSubsystem.h"
#include "VisualRecords.h"

using Drones = FTransportWorldTest;
using DronePorts = FJoinedPlayersTest;

TEST_F(Drones, TransportItemsBetweenTwoPorts)
{
	AQPBuildableDroneStation* const mine = Yard.BuildPort({-30000, 0, 0});
	AQPBuildableDroneStation* const works = Yard.BuildPort({30000, 10000, 0}, false);
	const AQPDroneStationInfo& info = *mine->GetInfo();
	Yard.Fill(mine->GetInputInventory(), TEXT("Items/Desc_IronOre"), 500);
	Yard.Fill(works->GetInputInventory(), TEXT("Items/Desc_IronPlate"), 100);
	EXPECT_EQ(info.GetBuildingTag_Implementation(), TEXT("Arlanda"));
	AQPDroneSubsystem::Get(World)->SetStationName(mine->GetInfo(), TEXT("Harbor"));
	const UQPActorRepresentation* const mark = AQPActorRepresentationManager::Get(World)->FindActorRepresentation(mine);
	ASSERT_TRUE(mark);
	EXPECT_EQ(mark->GetRepresentationText().ToString(), TEXT("Harbor"));
	AQPDroneSubsystem::Get(World)->Server_PairStations(mine->GetInfo(), works->GetInfo());
	const auto lacksFuel = [&] { return info.GetDroneStatus() == EDroneStatus::EDS_NOT_ENOUGH_FUEL; };
	ASSERT_TRUE(StepUntil(lacksFuel));
	mine->GetInfo()->PairStation(nullptr);
	EXPECT_FALSE(lacksFuel()) << "it flies nowhere";
	mine->GetInfo()->PairStation(works->GetInfo());
	ASSERT_TRUE(StepUntil(lacksFuel));

	// A trip costs 50, and 1 for each of the 608 m there and back. In total this is 1267, or 5 pieces of coal.
	ASSERT_EQ(info.GetDroneFuelInformation().Num(), 2);
	EXPECT_NEAR(info.GetDroneFuelInformation()[1].SingleTripFuelCost, 1267 / 300.f, 0.1f);
	const auto hasLeft = [&] { return info.GetDroneStatus() == EDroneStatus::EDS_EN_ROUTE; };
	EXPECT_EQ(
		mine->GetFuelInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre")))), 0);
	Yard.Fill(mine->GetFuelInventory(), TEXT("Items/Desc_Coal"), 3);
	EXPECT_FALSE(StepUntil(hasLeft, 10)) << "it could not come back";
	EXPECT_EQ(info.GetLastInsertedFuelType(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal")));
	Yard.Fill(mine->GetFuelInventory(), TEXT("Items/Desc_Coal"), 17);
	Yard.Fill(works->GetOutputInventory(), TEXT("Items/Desc_Stone"), 1'000'000);
	ASSERT_TRUE(StepUntil([&] { return info.GetDroneStatus() == EDroneStatus::EDS_CANNOT_UNLOAD; }, 120));
	works->GetOutputInventory()->Empty();
	ASSERT_TRUE(StepUntil([&] { return Count(works->GetOutputInventory()) == 500; }, 120));
	EXPECT_EQ(Count(mine->GetFuelInventory()), 13) << "5 for the trip, and 2 in the place of what is burnt already";
	EXPECT_EQ(info.GetDroneActiveFuelType(), LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal")));
	ASSERT_TRUE(StepUntil([&] { return Count(mine->GetOutputInventory()) == 100; }, 120));
	EXPECT_EQ(info.GetDroneTripStatistics().LatestOutgoingItemAmount, 500);
	EXPECT_EQ(info.GetDroneTripStatistics().LatestIncomingItemAmount, 100);
	EXPECT_EQ(info.GetDroneTripStatistics().MedianOutgoingItemStacks, 5);
	EXPECT_GT(info.GetDroneTripStatistics().LatestRoundTripTime, 20);
	const float minutes = info.GetDroneTripStatistics().AverageRoundTripTime / 60;
	EXPECT_NEAR(info.GetDroneTripStatistics().AverageOutgoingItemRate * minutes, 500, 1);
	EXPECT_NEAR(info.GetDroneTripStatistics().AverageIncomingItemRate * minutes, 100, 1);

	// A trip without goods says nothing about the possible transport rate.
	const float expected = info.GetActiveFuelInfo().EstimatedTransportRate;
	EXPECT_GT(expected, 0);
	FDroneTripInformation trip;
	trip.TripDuration = 60;
	mine->GetInfo()->RegisterDroneTripInformation(trip);
	EXPECT_EQ(works->GetInfo()->GetLatestEstimatedTotalIncomingItemStackRate(), expected);
	EXPECT_EQ(works->GetInfo()->GetLatestEstimatedTotalOutgoingItemStackRate(), expected);
	EXPECT_EQ(info.GetLatestEstimatedTotalOutgoingItemStackRate(), 0);

	// Without the other port, the drone stays at home.
	ASSERT_TRUE(StepUntil(hasLeft));
	works->Destroy();
	EXPECT_FALSE(info.GetPairedStation());
	EXPECT_TRUE(StepUntil([&] { return mine->GetDockedDrone() && mine->GetStationDrone()->IsDroneIdle(); }, 120));
	IQPDismantleInterface::Execute_Dismantle(mine->GetStationDrone());
	EXPECT_EQ(info.GetDroneStatus(), EDroneStatus::EDS_NO_DRONE);
}

TEST_F(Drones, FlyToTheNewPortWhenPairingChanges)
{
	AQPBuildableDroneStation* const home = Yard.BuildPort({0, 0, 0});
	AQPBuildableDroneStation* const mine = Yard.BuildPort({-10000, 0, 0}, false);
	AQPBuildableDroneStation* const works = Yard.BuildPort({10000, 0, 0}, false);
	Yard.Fill(home->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	const AQPDroneVehicle* const drone = home->GetStationDrone();
	const auto takesOff = [&] { return drone->GetCurrentDockingState() == EDroneDockingState::DS_TAKEOFF; };
	home->GetInfo()->PairStation(mine->GetInfo());
	ASSERT_TRUE(StepUntil(takesOff));
	home->GetInfo()->PairStation(works->GetInfo());
	EXPECT_TRUE(mine->GetInfo()->GetConnectedStations().IsEmpty()) << "if it goes, the drone must keep its new partner";
	ASSERT_TRUE(StepUntil([&] { return works->GetDockedDrone() || mine->GetDockedDrone(); }));
	EXPECT_EQ(works->GetDockedDrone(), drone);

	// The drone returns from a port that is dismantled under it. It lands again if its fuel is not enough for the new way.
	IQPDismantleInterface::Execute_Dismantle(works);
	const auto isBack = [&] { return home->GetDockedDrone() == drone && !takesOff(); };
	ASSERT_TRUE(StepUntil(isBack));
	home->GetInfo()->PairStation(mine->GetInfo());
	ASSERT_TRUE(StepUntil(takesOff));
	home->GetInfo()->PairStation(Yard.BuildPort({3'000'000, 0, 0}, false)->GetInfo());
	EXPECT_TRUE(StepUntil([&] { return home->GetInfo()->GetDroneStatus() == EDroneStatus::EDS_NOT_ENOUGH_FUEL; }));
	EXPECT_TRUE(isBack());
}

TEST_F(Drones, ContinueTripsWhenASaveLacksTheirActions)
{
	AQPBuildableDroneStation* const mine = Yard.BuildPort({-10000, 0, 0});
	AQPBuildableDroneStation* const works = Yard.BuildPort({10000, 0, 0}, false);
	Yard.Fill(mine->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	mine->GetInfo()->PairStation(works->GetInfo());
	AQPDroneVehicle* const drone = mine->GetStationDrone();
	const FProperty* const actions = FindFProperty<FProperty>(drone->GetClass(), TEXT("mActions"));
	for (const EDroneDockingState state : {EDroneDockingState::DS_TAKEOFF, EDroneDockingState::DS_UNDOCKED,
			 EDroneDockingState::DS_DOCKING, EDroneDockingState::DS_DOCKED})
	{
		SCOPED_TRACE(int32(state));
		ASSERT_TRUE(StepUntil([&] { return drone->GetCurrentDockingState() == state && !drone->IsDroneIdle(); }, 120));
		// Simulates an action that this version does not know.
		actions->ContainerPtrToValuePtr<TArray<FQPDynamicStruct>>(drone)->Last().Destroy();
		IQPSaveInterface::Execute_PostLoadGame(drone, 0, 0);
		ASSERT_TRUE(StepUntil([&] { return works->GetDockedDrone() == drone; }, 180));
		ASSERT_TRUE(StepUntil([&] { return mine->GetDockedDrone() == drone; }, 120));
	}

	// The drone also makes a new plan when it is about to return with items.
	Yard.Fill(works->GetInputInventory(), TEXT("Items/Desc_IronOre"), 10);
	ASSERT_TRUE(StepUntil(
		[&]
		{
			return works->GetDockedDrone() == drone && drone->GetCurrentDockingState() == EDroneDockingState::DS_TAKEOFF &&
				   Count(drone->GetStorageInventory()) == 10;
		},
		180));
	actions->ContainerPtrToValuePtr<TArray<FQPDynamicStruct>>(drone)->Last().Destroy();
	IQPSaveInterface::Execute_PostLoadGame(drone, 0, 0);
	EXPECT_TRUE(StepUntil([&] { return Count(mine->GetOutputInventory()) == 10; }, 180));
	EXPECT_EQ(Count(works->GetOutputInventory()), 0);
}

TEST_F(Drones, CallTheEventOfEachStageOfAVisit)
{
	FCallRecorder calls;
	FContentClassBuilder port(TEXT("/Game/Test/Build_Port"), LoadSample<AQPBuildable>(TEXT("Vehicles/Build_DronePort")));
	port.AddFunction(TEXT("OnStationHasDroneQueueUpdated"), calls.Record(), nullptr).Load();
	FContentClassBuilder drone(TEXT("/Game/Test/Build_Drone"), LoadSample<AQPDroneVehicle>(TEXT("Vehicles/Build_Drone")));
	for (const TCHAR* const event : {TEXT("OnBeginUnloadVehicle"), TEXT("OnBeginLoadVehicle"), TEXT("OnTransferComplete")})
	{
		drone.AddFunction(event, calls.Record(), nullptr);
	}
	AQPBuildableDroneStation* const home = Yard.BuildPort({0, 0, 0}, false);
	const auto* const works = Yard.Build<AQPBuildableDroneStation>(TEXT("Test/Build_Port"), {20000, 0, 0});
	home->SetStationDrone(World->SpawnActor<AQPDroneVehicle>(drone.Load()));
	Yard.Fill(home->GetFuelInventory(), TEXT("Items/Desc_Coal"), 50);
	home->GetInfo()->PairStation(works->GetInfo());
	ASSERT_TRUE(StepUntil([&] { return works->GetDockedDrone(); }));
	ASSERT_TRUE(StepUntil([&] { return !works->GetDockedDrone(); }));
	const FString transfer(TEXT("OnBeginUnloadVehicle() OnBeginLoadVehicle() OnTransferComplete()"));
	const FString landing(TEXT(" OnStationHasDroneQueueUpdated(True) OnStationHasDroneQueueUpdated(False) "));
	EXPECT_EQ(FString::Join(calls.Calls, TEXT(" ")), transfer + landing + transfer)
		<< "even if it carries nothing and need not wait";
}

TEST_F(Drones, LoadInstantlyIfTheTransferTimeIsZero)
{
	AQPBuildableDroneStation* const port = Yard.BuildPort({0, 0, 0});
	*FindFProperty<FProperty>(port->GetClass(), TEXT("mTransferSpeed"))->ContainerPtrToValuePtr<float>(port) = 0.f;
	Yard.Fill(port->GetInputInventory(), TEXT("Items/Desc_IronOre"), 500);
	EXPECT_TRUE(StepUntil([&] { return Count(port->GetStationDrone()->GetStorageInventory()) == 500; }, 1));
}

TEST_F(Drones, FollowMovementInstructions)
{
	AQPDroneVehicle* const drone = World->SpawnActor<AQPDroneVehicle>(
		LoadSample<AQPDroneVehicle>(TEXT("Vehicles/Build_Drone")), FVector::ZeroVector, FRotator::ZeroRotator);
	UQPDroneMovementComponent& movement = *drone->GetDroneMovementComponent();
	const auto isThere = [&] { return movement.GetCurrentMovementInstruction() == EDroneMovementInstruction::DMI_None; };

	// The drone faces forwards on its way, and to the side after it has arrived.
	movement.MoveToLocation(
		{10000, 0, 0}, EDroneFlyingMode::DFM_Flying, {0, 1, 0}, EDroneDirectionFacingIstruction::DFI_AtDestination);
	ASSERT_TRUE(StepUntil(isThere));
	EXPECT_NEAR(drone->GetActorRotation().Yaw, 0, 5);
	EXPECT_TRUE(StepUntil([&] { return drone->GetActorRotation().Yaw > 80; }, 20));

	// The debug variable shows the drone's current action.
	IConsoleVariable* const debug = IConsoleManager::Get().FindConsoleVariable(TEXT("QPDrones.Debug"));
	debug->Set(1, ECVF_SetByCode);
	movement.MoveToLocation({10000, 0, 1000}, EDroneFlyingMode::DFM_Flying);
	World.Step();
	debug->Set(0, ECVF_SetByCode);
	EXPECT_TRUE(
		VisualRecords::Get(EVisualRecord::DebugShape)
			.ContainsByPredicate([](const FVisualRecord& record) { return record.Text.StartsWith(TEXT("DS_UNDOCKED")); }));

	for (const bool brake : {true, false})
	{
		movement.FollowPath({{15000, 0, 0}, {brake ? 20000. : 30000., 0, 0}}, EDroneFlyingMode::DFM_Flying, brake);
		ASSERT_TRUE(StepUntil(isThere));
		EXPECT_EQ(movement.GetVelocity().IsNearlyZero(), brake);
	}
}

TEST_F(Drones, NeedTheSameTimeInLongFrames)
{
	AQPDroneVehicle* const drone = World->SpawnActor<AQPDroneVehicle>(
		LoadSample<AQPDroneVehicle>(TEXT("Vehicles/Build_Drone")), FVector::ZeroVector, FRotator::ZeroRotator);
	UQPDroneMovementComponent& movement = *drone->GetDroneMovementComponent();
	const auto fly = [&](double x, float frame)
	{
		const double start = World->GetTimeSeconds();
		movement.MoveToLocation({x, 0, 0}, EDroneFlyingMode::DFM_Flying);
		const auto isThere = [&] { return movement.GetCurrentMovementInstruction() == EDroneMovementInstruction::DMI_None; };
		EXPECT_TRUE(World.StepUntil(isThere, 60, frame));
		return World->GetTimeSeconds() - start;
	};
	const double time = fly(10000, 1.f / 60);
	EXPECT_NEAR(fly(0, 0.5f), time, 1);
}

TEST_F(Drones, QueueForAFreePort)
{
	AQPBuildableDroneStation* const works = Yard.BuildPort({0, 0, 0}, false);
	TArray<AQPBuildableDroneStation*> ports;
	for (const double x : {-20000., 0., 20000., 40000.})
	{
		AQPBuildableDroneStation* const port = ports.Add_GetRef(Yard.BuildPort({x, 30000, 0}));
		Yard.Fill(port->GetInputInventory(), TEXT("Items/Desc_IronOre"), 100);
		Yard.Fill(port->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
		port->GetInfo()->PairStation(works->GetInfo());
	}
	ASSERT_TRUE(StepUntil([&] { return works->HasDronesInQueue(); }, 120));
	double lowest = TNumericLimits<double>::Max();
	const auto isServed = [&]
	{
		for (const AQPBuildableDroneStation* const port : ports)
		{
			const AQPDroneVehicle* const drone = port->GetStationDrone();
			lowest = works->IsDroneInQueue(drone) ? FMath::Min(lowest, drone->GetActorLocation().Z) : lowest;
		}
		return Count(works->GetOutputInventory()) >= 400;
	};
	ASSERT_TRUE(StepUntil(isServed, 300));
	EXPECT_GT(lowest, 2900) << "above all buildings around the port";
	for (const AQPBuildableDroneStation* const port : ports)
	{
		EXPECT_TRUE(StepUntil([&] { return port->GetInfo()->GetDroneTripStatistics().LatestOutgoingItemAmount > 0; }, 120));
	}
}

TEST_F(DronePorts, StatusIsReplicatedToClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	AQPDroneStationInfo* const mine = Bench.Server->SpawnActor<AQPDroneStationInfo>();
	AQPDroneStationInfo* const works = Bench.Server->SpawnActor<AQPDroneStationInfo>();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, mine) && Bench.FindCopy(ann, works); }));
	Bench.Step(2 * Second);

	const TSubclassOf<UQPItemDescriptor> coal = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"));
	mine->PairStation(works);
	mine->SetName(TEXT("Harbour"));
	mine->SetDroneStatus(EDroneStatus::EDS_EN_ROUTE);
	mine->UpdateActiveDroneFuelType(coal);
	mine->SetLastInsertedFuelType(coal);
	FDroneTripInformation trip;
	trip.TripDuration = 60;
	mine->RegisterDroneTripInformation(trip);
	const AQPDroneStationInfo& seen = *Bench.FindCopy(ann, mine);
	EXPECT_TRUE(Bench.StepUntil([&] { return seen.GetPairedStation() == Bench.FindCopy(ann, works); }));
	EXPECT_EQ(seen.GetBuildingTag_Implementation(), TEXT("Harbour"));
	EXPECT_EQ(seen.GetDroneStatus(), EDroneStatus::EDS_EN_ROUTE);
	EXPECT_EQ(seen.GetDroneActiveFuelType(), coal);
	EXPECT_EQ(seen.GetLastInsertedFuelType(), coal);
	EXPECT_EQ(seen.GetLatestRoundTripTime(), 60);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, works)->GetConnectedStations().Num() == 1; }));

	works->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen.GetPairedStation(); }));
}

TEST_F(DronePorts, LandedDronesAreOnThePadOnClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	AQPBuildableDroneStation* const port = yard.BuildPort({2000, 0, 0});
	for (const auto& [name, x] : {std::pair(TEXT("Works"), 40000.), {TEXT("Mine"), 22000.}})
	{
		AQPDroneSubsystem::Get(Bench.Server)->SetStationName(yard.BuildPort({x, 0, 0}, false)->GetInfo(), name);
	}
	Bench.Step(2 * Second);
	const AQPDroneVehicle* drone = nullptr;
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			drone = Bench.FindCopy(ann, port->GetStationDrone());
			return drone && drone->GetIsSignificant();
		}));
	EXPECT_EQ(drone->GetActorLocation(), port->GetDroneDockingLocation());
	OpenThing(Bench, ann, port);
	ExpectOnScreen(Bench, ann, TEXT("Choose a port to which it should fly"));
	ExpectOnScreen(Bench, ann, TEXT("Works, 380 m"));
	EXPECT_LT(ReadScreen(ann).Find(TEXT("Mine, 200 m")), ReadScreen(ann).Find(TEXT("Works, 380 m"))) << "the nearest comes first";

	// Whoever dismantles the port gets the drone, too.
	ann.GetScreen().Tap(EKeys::Escape);
	ann.Do([&] { GetBody(ann)->HotKeyDismantle(); });
	Bench.Step(Second);
	const TWeakObjectPtr<AActor> own = port->GetStationDrone();
	ann.GetScreen().Press(EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return port->GetIsDismantled() && !IQPDismantleInterface::IsStillThere(own.Get()); }));
	ann.GetScreen().Release(EKeys::LeftMouseButton);
}

TEST_F(DronePorts, TellContentOfClientsOnceThatADroneHasLeft)
{
	TArray<const UClass*> told;
	const auto listen = [&told](AActor* self, EDroneDockingState state, float)
	{
		if (!self->HasAuthority() && state == EDroneDockingState::DS_UNDOCKED)
		{
			told.Add(self->GetClass());
		}
	};
	FContentClassBuilder port(TEXT("/Game/Test/Build_OpenPort"), LoadSample<AQPBuildable>(TEXT("Vehicles/Build_DronePort")));
	port.Override(TEXT("OnDockingStateChanged"), listen).Load();
	FContentClassBuilder drone(TEXT("/Game/Test/Build_LoudDrone"), LoadSample<AQPDroneVehicle>(TEXT("Vehicles/Build_Drone")));
	drone.Override(TEXT("OnDockingStateChanged"), listen);

	const FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	auto* const home = yard.Build<AQPBuildableDroneStation>(TEXT("Test/Build_OpenPort"), {2000, 0, 0});
	home->SetStationDrone(Bench.Server->SpawnActor<AQPDroneVehicle>(drone.Load()));
	yard.Fill(home->GetFuelInventory(), TEXT("Items/Desc_Coal"), 50);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, home) && Bench.FindCopy(ann, home->GetStationDrone()); }));
	home->GetInfo()->PairStation(yard.BuildPort({20000, 0, 0}, false)->GetInfo());
	ASSERT_TRUE(Bench.StepUntil([&] { return home->GetInfo()->GetDroneStatus() == EDroneStatus::EDS_EN_ROUTE; }));
	Bench.Settle(Second);
	const TArray<const UClass*> droneAndPort = {home->GetStationDrone()->GetClass(), home->GetClass()};
	EXPECT_EQ(told, droneAndPort);

	const auto isDocked = [&] { return home->GetStationDrone()->GetCurrentDockingState() == EDroneDockingState::DS_DOCKED; };
	ASSERT_TRUE(Bench.StepUntil([&] { return home->GetDockedDrone() && isDocked(); }, 100 * Second));
	told.Reset();
	IQPDismantleInterface::Execute_Dismantle(home->GetStationDrone());
	Bench.Settle(Second);
	EXPECT_EQ(told, droneAndPort) << "A dismantled drone has left too";
}

TEST_F(DronePorts, EXACT_LandingTimeIsPreciseAfterLongUptime)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	// After 200 days, the steps of a float are 2 s long.
	Bench.Server->TimeSeconds += 2e7;
	AQPBuildableDroneStation* const port = FTransportYard(Bench.Server).BuildPort({2000, 0, 0});
	AQPDroneVehicle* const drone = port->GetStationDrone();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, drone) != nullptr; }));
	for (int32 landing = 0; landing < 4; ++landing)
	{
		Bench.Step(4 * Second);
		drone->SetHomeStation(port);
		Bench.Step(Second / 2);
		EXPECT_FLOAT_EQ(drone->GetTimeSinceDockingStateChanged(), 0.5f);
		EXPECT_NEAR(Bench.FindCopy(ann, drone)->GetTimeSinceDockingStateChanged(), 0.5f, 0.2f);
	}
}

TEST_F(DronePorts, ShowLandingDronesNeverBelowThePad)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	constexpr double Pad = 300;
	AQPDroneVehicle* const drone = Bench.Server->SpawnActor<AQPDroneVehicle>(
		LoadSample<AQPDroneVehicle>(TEXT("Vehicles/Build_Drone")), FVector(2000, 0, 1500), FRotator::ZeroRotator);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, drone) != nullptr; }));
	drone->GetDroneMovementComponent()->MoveToLocation(FVector(2000, 0, Pad), EDroneFlyingMode::DFM_Flying);
	ASSERT_TRUE(Bench.StepUntil([&] { return drone->GetActorLocation().Z == Pad; }, 30));
	double lowest = Pad;
	for (int32 frame = 0; frame < 3 * Second; ++frame)
	{
		Bench.Step();
		lowest = FMath::Min(lowest, Bench.FindCopy(ann, drone)->GetActorLocation().Z);
	}
	EXPECT_GT(lowest, Pad - 10);
	EXPECT_NEAR(Bench.FindCopy(ann, drone)->GetActorLocation().Z, Pad, 1);
}
