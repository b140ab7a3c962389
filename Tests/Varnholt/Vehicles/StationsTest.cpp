#include "Components/SkeletalMeshComponent.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "JoinedPlayers.h"
#include "Map/QPActorRepresentationManager.h"
#include "Rooted.h"
#include "ScreenKeys.h"
#include "Storage/QPBuildableStorage.h"
#include "ThreadClock.h"
#include "TransportWorld.h"
#include "UObject/Property.h"
#include "Vehicles/QPAnimInstanceTruckStation.h"
#include "Vehicles/QPDockingStationInfo.h"
#include "Vehicles/QPVehicleRepresentations.h"

using TruckStations = FTransportWorldTest;

TEST_F(TruckStations, LoadAndUnloadTrucksThatDriveThrough)
{
	// The docks are 5 m beside the stations.
	AQPBuildableDockingStation* const mine = Yard.BuildStation(FVector(3000, -500, 0));
	Yard.Fill(mine->GetInventory(), TEXT("Items/Desc_IronOre"), 150);
	Yard.Fill(mine->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	AQPWheeledVehicle* const truck = Yard.SendTruck(Yard.MakeLoop({0, 0}, {8000, 4000}));
	const AQPDrivingTargetList& route = *truck->FindTargetList();
	ASSERT_TRUE(StepUntil([&] { return mine->GetDockedActor() == truck; }));
	ASSERT_TRUE(StepUntil([&] { return Count(truck->GetStorageInventory()) == 150; }));
	EXPECT_EQ(Count(mine->GetInventory()), 0);
	ASSERT_TRUE(StepUntil([&] { return !mine->GetDockedActor(); }, 20));

	// The second station is built while the truck is driving, and the truck stops there, too. The route contains each station once.
	AQPBuildableDockingStation* const works = Yard.BuildStation(FVector(4000, 3500, 0));
	works->SetIsInLoadMode(false);
	const auto countDocks = [&route]
	{
		int32 count = 0;
		for (const AQPTargetPoint* point = route.GetFirstTarget(); point; point = point->GetNext())
		{
			count += point->IsDockingTarget() ? 1 : 0;
		}
		return count;
	};
	EXPECT_EQ(countDocks(), 2);
	EXPECT_EQ(route.GetTargetCount(), route.CountTargets());
	EXPECT_EQ(works->GetDockingVehicleCount(), 1);
	EXPECT_EQ(mine->GetInfo()->GetActorRepresentationText().ToString(), TEXT("Truck Station 1"));
	EXPECT_EQ(works->GetInfo()->GetActorRepresentationText().ToString(), TEXT("Truck Station 2")) << "on map and compass";
	ASSERT_TRUE(StepUntil([&] { return works->GetDockedActor() == truck; }));
	ASSERT_TRUE(StepUntil([&] { return Count(works->GetInventory()) == 150; }, 30));
	EXPECT_EQ(Count(truck->GetStorageInventory()), 0);
	ASSERT_TRUE(StepUntil([&] { return mine->GetDockedActor() == truck; }, 90));
	EXPECT_NEAR(works->GetItemTransferRate(), 150 / route.GetPathTime(), 0.5f);
	constexpr float EnergyOfCoal = 300;
	EXPECT_NEAR(mine->GetVehicleFuelConsumptionRate() * EnergyOfCoal, route.GetFuelConsumptionRate(), 3);

	// The route covers only a part of the map, around the center of the widget.
	FDrivingTargetListMapData map;
	route.GetMapData(400, 100, map);
	ASSERT_EQ(map.PathPoints.Num(), 101);
	for (const FVector2D& point : map.PathPoints)
	{
		EXPECT_LT(FMath::Max(FMath::Abs(point.X - 200), FMath::Abs(point.Y - 200)), 101);
	}
	EXPECT_EQ(map.Stations.Num(), 2);
	EXPECT_EQ(map.ArrowTransforms.Num(), 2);

	// Without the station, the truck drives past.
	mine->Destroy();
	EXPECT_FALSE(truck->GetInfo()->IsAtStation());
	EXPECT_EQ(countDocks(), 1);
	ASSERT_TRUE(StepUntil([&] { return works->GetDockedActor() == truck; }, 90));

	// A station counts the vehicles whose route leads to it.
	truck->Server_ToggleAutoPilot_Implementation();
	EXPECT_EQ(works->GetDockingVehicleCount(), 0);
	truck->Server_ToggleAutoPilot_Implementation();
	EXPECT_EQ(works->GetDockingVehicleCount(), 1);
	truck->Server_ClearRecordedPath_Implementation();
	EXPECT_EQ(works->GetDockingVehicleCount(), 0);
}

TEST_F(TruckStations, StayOnRoutesWhenRebuiltNearby)
{
	AQPBuildableDockingStation* const before = Yard.BuildStation(FVector(3000, -500, 0));
	const AQPWheeledVehicle* const truck = Yard.SendTruck(Yard.MakeLoop({0, 0}, {8000, 4000}));
	// The old station takes a moment to disappear.
	AQPBuildableDockingStation* const after = Yard.BuildStation(FVector(3400, -500, 0));
	before->Destroy();
	ASSERT_TRUE(StepUntil([&] { return truck->GetInfo()->GetSimulationMovement()->IsDocked(); }));
	EXPECT_LT(FVector::Dist2D(truck->GetInfo()->GetRealActorLocation(), after->GetWorldDockPosition()), 10);

	// A station on the other side of the lane has the same dock, until it is removed.
	AQPBuildableDockingStation* const across = Yard.BuildStation(FVector(3400, -500, 0));
	EXPECT_EQ(across->GetDockingVehicleCount(), 1);
	EXPECT_EQ(after->GetDockingVehicleCount(), 0) << "no truck comes there any more";
	across->Destroy();
	ASSERT_TRUE(StepUntil([&] { return !truck->GetInfo()->IsAtStation(); }));
	EXPECT_TRUE(StepUntil([&] { return after->GetDockedActor() == truck; }, 90));
}

TEST_F(TruckStations, AreRecognizedOnShortRoutes)
{
	const AQPBuildableDockingStation* const mine = Yard.BuildStation(FVector(0, -500, 0));
	const AQPBuildableDockingStation* const works = Yard.BuildStation(FVector(2000, -500, 0));
	// The route ends in the dock in which it began.
	const AQPWheeledVehicle* const truck = Yard.SendTruck({{0, 0, 0}, {1000, 0, 0}, {2000, 0, 0}, {1000, 800, 0}, {-200, 0, 0}});
	EXPECT_TRUE(truck->FindTargetList()->LeadsThrough(*mine));
	EXPECT_TRUE(truck->FindTargetList()->LeadsThrough(*works));
}

TEST_F(TruckStations, ShowWarningsAndAnimateTheirArm)
{
	AQPBuildableDockingStation* const station = Yard.BuildStation(FVector::ZeroVector);
	const auto* const mark = Cast<UQPWarningIndicatorRepresentation>(
		AQPActorRepresentationManager::Get(World)->FindActorRepresentation(station->GetInfo()));
	ASSERT_TRUE(mark);
	EXPECT_FALSE(mark->IsWarningIndicatorVisible());
	station->GetInfo()->SetStationStatus(EDockingStationStatus::DSS_FuelTypeWarning);
	EXPECT_TRUE(mark->IsWarningIndicatorVisible());
	EXPECT_EQ(mark->GetWarningIndicatorColor(), FLinearColor(1, 0.5f, 0));

	// The arm moves out for a truck's items, and back when all have been transferred.
	const TRooted animation(NewObject<UQPAnimInstanceTruckStation>(NewObject<USkeletalMeshComponent>(station)));
	FAnimInstanceProxyTruckStation proxy;
	proxy.Initialize(animation);
	const auto update = [&]
	{
		proxy.PreUpdate(animation, 0.1f);
		proxy.Update(0.1f);
		return proxy.AnimPlayRate;
	};
	AQPWheeledVehicle* const truck = Yard.BuildTruck({0, 3000, 0});
	Yard.Fill(truck->GetStorageInventory(), TEXT("Items/Desc_IronOre"), 100);
	station->SetIsInLoadMode(false);
	EXPECT_EQ(update(), 0);
	ASSERT_TRUE(station->DockActor(truck));
	ASSERT_TRUE(StepUntil([&] { return station->Factory_IsProducing(); }));
	EXPECT_EQ(update(), 1);
	EXPECT_TRUE(proxy.OfflineToUnloadTransition && !proxy.OfflineToLoadTransition);
	ASSERT_TRUE(StepUntil([&] { return !station->IsLoadUnloading(); }));
	EXPECT_EQ(update(), 0);
}

TEST_F(TruckStations, AreLeftOnlyWithEnoughFuelAndPower)
{
	AQPBuildableDockingStation* const station = Yard.BuildStation(FVector(3000, -500, 0));
	Yard.Fill(station->GetFuelInventory(), TEXT("Items/Desc_Coal"), 30);
	// Trucks do not wait until they are full.
	Yard.Fill(station->GetInventory(), TEXT("Items/Desc_IronOre"), 1'000'000);
	AQPWheeledVehicle* const truck = Yard.SendTruck(Yard.MakeLoop({0, 0}, {8000, 4000}));
	ASSERT_TRUE(StepUntil([&] { return station->GetDockedActor() == truck; }));
	AQPGameState::Find(World)->SetCheatNoPower(false);
	EXPECT_FALSE(StepUntil([&] { return !station->GetDockedActor(); }, 40));
	EXPECT_EQ(Count(station->GetFuelInventory()), 30);
	AQPGameState::Find(World)->SetCheatNoPower(true);
	EXPECT_TRUE(StepUntil([&] { return !station->GetDockedActor(); }, 20));
	EXPECT_EQ(Count(station->GetFuelInventory()), 0);
	EXPECT_GT(Count(truck->GetFuelInventory()), 70);

	// On a very long route, not even a full tank of coal is enough.
	EXPECT_EQ(station->GetInfo()->GetStationStatus(), EDockingStationStatus::DSS_Operational);
	truck->FindTargetList()->SetPathFuelConsumption(1e6f);
	Yard.Fill(station->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	EXPECT_TRUE(
		StepUntil([&] { return station->GetInfo()->GetStationStatus() == EDockingStationStatus::DSS_FuelTypeWarning; }, 90));
}

TEST_F(TruckStations, ServeTrucksThatPlayersPark)
{
	AQPBuildableDockingStation* const station = Yard.BuildStation(FVector(0, -500, 0));
	EXPECT_EQ(
		station->GetFuelInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre")))), 0);
	Yard.Fill(station->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	Yard.Fill(station->GetInventory(), TEXT("Items/Desc_IronOre"), 100);
	AQPWheeledVehicle* const truck = Yard.BuildTruck(FVector::ZeroVector);
	ASSERT_TRUE(StepUntil([&] { return truck->HasFullTank(); }));
	EXPECT_EQ(Count(station->GetFuelInventory()), 50);
	EXPECT_EQ(Count(truck->GetStorageInventory()), 0);
	truck->DockToRefuelingStation();
	ASSERT_TRUE(StepUntil([&] { return Count(truck->GetStorageInventory()) == 100; }));

	// The second truck waits until the first one drives away.
	AQPWheeledVehicle* const other = Yard.BuildTruck(FVector(100, 0, 0));
	EXPECT_FALSE(StepUntil([&] { return other->GetRefuelingStation() != nullptr; }, 2));
	truck->SetActorLocation(FVector(5000, 0, 0));
	truck->GetInfo()->SetActorLocation(FVector(5000, 0, 0));
	ASSERT_TRUE(StepUntil([&] { return other->GetRefuelingStation() == station; }, 2));
	EXPECT_FALSE(station->GetDockedActor());
	EXPECT_FALSE(truck->GetInfo()->IsAtStation());
}

TEST_F(TruckStations, RefuelInstantlyIfTheTransferTimeIsZero)
{
	AQPBuildableDockingStation* const station = Yard.BuildStation(FVector(0, -500, 0));
	*FindFProperty<FProperty>(station->GetClass(), TEXT("mFuelTransferSpeed"))->ContainerPtrToValuePtr<float>(station) = 0.f;
	Yard.Fill(station->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	const AQPWheeledVehicle* const truck = Yard.BuildTruck(FVector::ZeroVector);
	EXPECT_TRUE(StepUntil([&] { return truck->HasFullTank(); }, 5));
}

TEST_F(TruckStations, TakeFuelFromTheirFuelBelt)
{
	AQPBuildableDockingStation* const station = Yard.BuildStation(FVector::ZeroVector);
	AQPBuildableStorage* const container = Yard.Build<AQPBuildableStorage>(TEXT("Machines/Build_SmallContainer"), {-2000, 0, 0});
	Yard.Fill(container->GetStorageInventory(), TEXT("Items/Desc_Coal"), 10);
	for (UQPFactoryConnectionComponent* const connection : container->GetConnectionComponents())
	{
		if (connection->GetDirection() == EFactoryConnectionDirection::FCD_OUTPUT)
		{
			connection->SetConnection(CastChecked<UQPFactoryConnectionComponent>(
				station->GetComponentsByTag(UQPFactoryConnectionComponent::StaticClass(), TEXT("Fuel"))[0]));
		}
	}
	EXPECT_TRUE(StepUntil([&] { return Count(station->GetFuelInventory()) == 10; }));
}

TEST_F(TruckStations, LoseNoItemsWhenFull)
{
	AQPBuildableDockingStation* const station = Yard.BuildStation(FVector::ZeroVector);
	AQPWheeledVehicle* const truck = Yard.BuildTruck({0, 3000, 0});
	const UQPInventoryComponent* const inventories[] = {
		station->GetInventory(), truck->GetStorageInventory(), station->GetFuelInventory(), truck->GetFuelInventory()};
	const auto countAll = [&]
	{
		int32 count = 0;
		for (const UQPInventoryComponent* const inventory : inventories)
		{
			count += Count(inventory);
		}
		return count;
	};
	Yard.Fill(station->GetInventory(), TEXT("Items/Desc_IronOre"), 1'000'000);
	station->GetInventory()->RemoveFromIndex(0, 10);
	Yard.Fill(truck->GetStorageInventory(), TEXT("Items/Desc_IronOre"), 100);
	Yard.Fill(truck->GetFuelInventory(), TEXT("Items/Desc_Coal"), 47);
	Yard.Fill(station->GetFuelInventory(), TEXT("Items/Desc_Coal"), 100);
	station->SetIsInLoadMode(false);
	const int32 before = countAll();
	ASSERT_TRUE(station->DockActor(truck));
	// In long frames, the station transfers more fuel at once than the tank can hold.
	EXPECT_TRUE(World.StepUntil([&] { return !station->IsLoadUnloading() && truck->HasFullTank(); }, 60, 1.f));
	EXPECT_EQ(countAll(), before);
}

using AutopilotTrucks = FJoinedPlayersTest;

TEST_F(AutopilotTrucks, KeepUpWithTheirRouteInLongFrames)
{
	Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	const AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({1000, 1000}, {8000, 4000}));
	Bench.Step(Second);
	// With short frames, the truck needs 33 seconds for a lap.
	constexpr float Frame = 0.5f;
	constexpr double Longest = 50;
	const int32 numPoints = truck->FindTargetList()->GetTargetCount();
	int32 numPassed = 0;
	const AQPTargetPoint* last = truck->GetInfo()->GetTarget();
	for (double time = 0; time < Longest; time += Frame)
	{
		Bench.Step(1, Frame);
		ASSERT_FALSE(truck->IsSimulated()) << "Ann is near";
		numPassed += Exchange(last, truck->GetInfo()->GetTarget()) != last;
	}
	EXPECT_GE(numPassed, numPoints);
}

TEST_F(AutopilotTrucks, StayWhereAPlayerParkedThem)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.04f});
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const FTransportYard yard(Bench.Server);
	AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({2000, 2000}, {8000, 4000}));
	Bench.Step(5 * Second);
	ASSERT_TRUE(truck->DriverEnter(body));
	Bench.Step(Second);
	ann.GetScreen().Press(EKeys::W);
	Bench.Step(8 * Second);
	ann.GetScreen().Release(EKeys::W);
	ASSERT_TRUE(truck->DriverLeave());
	// Far away, only the truck's info actor is replicated.
	body->TeleportTo({-30000, -30000, 100}, FRotator::ZeroRotator, false, true);
	ASSERT_TRUE(Bench.StepUntil([&] { return truck->IsSimulated(); }));
	Bench.Step(2 * Second);
	EXPECT_LT(FVector::Dist(Bench.FindCopy(ann, truck->GetInfo())->GetActorLocation(), truck->GetActorLocation()), 1);
}

TEST_F(AutopilotTrucks, PassObstaclesAsGhosts)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	// The truck drives around a single container, but not around a long row.
	for (double y = -1400; y <= 3400; y += 400)
	{
		yard.Build<AQPBuildable>(TEXT("Machines/Build_SmallContainer"), FVector(5000, y, 0));
	}
	const AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({1000, 1000}, {8000, 4000}));
	AQPWheeledVehicleInfo* const info = truck->GetInfo();
	ASSERT_TRUE(Bench.StepUntil([&] { return info->IsGhosting(); }, 90));
	const auto isOutlined = [&]
	{
		const UMeshComponent* const mesh = FindObject<UMeshComponent>(Bench.FindCopy(ann, info), TEXT("VehicleMesh"));
		return mesh && mesh->IsVisible() && mesh->bRenderCustomDepth;
	};
	EXPECT_TRUE(Bench.StepUntil(isOutlined, 3));
	FString told;
	const auto isRead = [&]
	{
		const FString screen = ReadScreen(ann);
		const int32 start =
			screen.Find(TEXT("Truck was stuck, and drives through what stands on its recorded route. Small Container"));
		told = start < 0 ? told : screen.Mid(start, screen.Find(TEXT(" is in its way. Dismantle it")) - start);
		return !told.IsEmpty();
	};
	ASSERT_TRUE(Bench.StepUntil([&] { return isRead() || !info->IsGhosting(); }, 60));
	ASSERT_TRUE(Bench.StepUntil([&] { return !info->IsGhosting(); }, 60));
	EXPECT_GT(truck->GetActorLocation().X, 5000);
	EXPECT_FALSE(truck->IsSimulated());
	EXPECT_TRUE(Bench.StepUntil([&] { return !isOutlined(); }, 3));
	// On a bad connection, Ann may only read it in the next lap.
	ASSERT_TRUE(Bench.StepUntil(isRead, 180));

	// The truck is stuck again in the next lap.
	ASSERT_TRUE(Bench.StepUntil([&] { return !ReadScreen(ann).Contains(told); }, 30));
	ASSERT_TRUE(Bench.StepUntil([&] { return info->IsGhosting(); }, 180));
	EXPECT_TRUE(Bench.StepUntil([&] { return !info->IsGhosting(); }, 60));
	EXPECT_FALSE(ReadScreen(ann).Contains(told)) << "Ann knows it already";
}

TEST_F(AutopilotTrucks, ReportMissingFuelWhileGhosting)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({1000, 1000}, {8000, 4000}));
	truck->GetFuelInventory()->Empty();
	for (double x = 1000; x <= 9000; x += 400)
	{
		yard.Build<AQPBuildable>(TEXT("Machines/Build_SmallContainer"), FVector(x, 1000, 0));
	}
	truck->StartGhosting();
	ExpectOnScreen(Bench, ann, TEXT("Truck has no fuel"));
	FTransportYard::Fill(truck->GetFuelInventory(), TEXT("Items/Desc_Coal"), 1);
	ExpectOnScreen(Bench, ann, TEXT("Truck was stuck"));
}

TEST_F(AutopilotTrucks, LeaveTheirStationWhenAPlayerGetsIn)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	AQPBuildableDockingStation* const station = yard.BuildStation(FVector(3000, 500, 0));
	station->SetIsInLoadMode(false);
	AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({1000, 1000}, {8000, 4000}));
	ASSERT_TRUE(Bench.StepUntil([&] { return station->GetDockedActor() == truck; }, 60));
	ASSERT_TRUE(truck->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	EXPECT_FALSE(station->GetDockedActor());
	EXPECT_FALSE(Bench.FindCopy(ann, station)->GetIsInLoadMode());
	ExpectOnScreen(Bench, ann, TEXT("km/h"));
	ann.GetScreen().Press(EKeys::SpaceBar);
	ExpectOnScreen(Bench, ann, TEXT("drives on by itself when you get out"));
	ann.GetScreen().Release(EKeys::SpaceBar);
	EXPECT_TRUE(truck->DriverLeave());
	EXPECT_EQ(station->GetDockingVehicleCount(), 1);
	IQPDismantleInterface::Execute_Dismantle(truck);
	EXPECT_TRUE(Bench.StepUntil([&] { return station->GetDockingVehicleCount() == 0; }, 5));
}

TEST_F(AutopilotTrucks, StayInSyncAfterAStationWasRemoved)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FTransportYard yard(Bench.Server);
	AQPBuildableDockingStation* const station = yard.BuildStation(FVector(43000, -500, 0));
	const AQPWheeledVehicle* const truck = yard.SendTruck(yard.MakeLoop({40000, 0}, {8000, 4000}));
	AQPDrivingTargetList* const route = truck->FindTargetList();
	Bench.Settle(2 * Second);
	const float before = route->GetPathTime();
	const FNetMachine* latecomer = nullptr;
	const auto expectSame = [&]
	{
		for (const FNetMachine* const machine : {&ann, latecomer})
		{
			const AQPDrivingTargetList* const copy = machine ? Bench.FindCopy(*machine, route) : nullptr;
			EXPECT_TRUE(!machine || (copy && FMath::IsNearlyEqual(copy->GetPathTime(), route->GetPathTime(), 0.01f)));
		}
	};
	expectSame();
	station->Destroy();
	Bench.Step(2 * Second);
	EXPECT_NE(route->GetPathTime(), before);
	latecomer = &Join(TEXT("Ben"));
	Bench.Settle(2 * Second);
	expectSame();

	// While the truck waits there, clients must not show it moving on.
	route->GetFirstTarget()->SetTargetSpeed(0);
	route->GetFirstTarget()->SetWaitTime(10);
	AQPVehicleSubsystem::Get(Bench.Server.GetWorld())->UpdateTargetList(route);
	ASSERT_TRUE(Bench.StepUntil([&] { return truck->IsWaitingAtTarget(); }, 60));
	Bench.Step(2 * Second);
	EXPECT_LT(
		FVector::Dist(Bench.FindCopy(ann, truck->GetInfo())->GetRealActorLocation(), truck->GetInfo()->GetRealActorLocation()),
		1);
}

class Crossings : public FTransportWorldTest
{
protected:
	/** Returns the smallest distance between any two trucks, as players see them. */
	double FindSmallestGap() const
	{
		double gap = TNumericLimits<double>::Max();
		for (int32 one = 0; one < Trucks.Num(); ++one)
		{
			for (int32 other = 0; other < one; ++other)
			{
				gap = FMath::Min(gap, FVector::Dist(GetPlace(one), GetPlace(other)));
			}
		}
		return gap;
	}
	FVector GetPlace(int32 truck) const { return Trucks[truck]->GetInfo()->GetRealActorLocation(); }
	/** Runs the world, and counts the route points that each truck passes. */
	void Watch(float seconds)
	{
		TArray<const AQPTargetPoint*> last;
		last.SetNum(Trucks.Num());
		Passed.Init(0, Trucks.Num());
		World.StepUntil(
			[&]
			{
				for (int32 truck = 0; truck < Trucks.Num(); ++truck)
				{
					const AQPTargetPoint* const target = Trucks[truck]->GetInfo()->GetTarget();
					Passed[truck] += Exchange(last[truck], target) != target ? 1 : 0;
				}
				SmallestGap = FMath::Min(SmallestGap, FindSmallestGap());
				return false;
			},
			seconds, 0.05f);
	}

	TArray<AQPWheeledVehicle*> Trucks;
	TArray<int32> Passed;
	double SmallestGap = TNumericLimits<double>::Max();
};

TEST_F(Crossings, TrucksPassWithoutColliding)
{
	// Three loops, each of which crosses both others. Each has two trucks.
	const FVector2D corners[] = {{0, 0}, {4300, 2200}, {2100, -2700}};
	for (const FVector2D& corner : corners)
	{
		const TArray<FVector> ring = Yard.MakeLoop(corner, {8000, 6000});
		Trucks.Add(Yard.SendTruck(ring));
		Trucks.Add(Yard.SendTruck(ring[ring.Num() / 2], Trucks.Last()->FindTargetList()));
	}
	Watch(120);
	EXPECT_GT(SmallestGap, 200);
	for (const int32 passed : Passed)
	{
		EXPECT_GT(passed, 20);
	}
}

TEST_F(Crossings, AreNotBlockedByQueues)
{
	// Without power, no truck leaves the station, which lies just behind the crossing.
	Yard.BuildStation(FVector(5000, -500, 0));
	AQPGameState::Find(World)->SetCheatNoPower(false);
	const TArray<FVector> ring = Yard.MakeLoop({0, 0}, {8000, 6000});
	Trucks.Add(Yard.SendTruck(ring[3], FCampBuilder(World, FTransform::Identity).LayRoute(ring)));
	for (const int32 place : {2, 0})
	{
		Trucks.Add(Yard.SendTruck(ring[place], Trucks[0]->FindTargetList()));
	}
	Trucks.Add(Yard.SendTruck(Yard.MakeLoop({900, -3000}, {3200, 6000})));
	Watch(120);
	EXPECT_GT(SmallestGap, 200);
	EXPECT_LT(Passed[0], 10);
	EXPECT_GT(Passed.Last(), 30);
}

TEST_F(Crossings, AreFoundQuicklyOnDenseRoutes)
{
	constexpr int32 NumPoints = 200;
	constexpr double Lane = 1000;
	const double begin = GetThreadMilliseconds();
	AQPWheeledVehicle* const truck = Yard.BuildTruck(FVector::ZeroVector);
	TArray<FVector> places;
	for (int32 index = 0; index < NumPoints; ++index)
	{
		places.Add(FVector(index % 2 * 15000, index * Lane / NumPoints, 0));
	}
	AQPDrivingTargetList* const route = FCampBuilder(World, FTransform(FRotator(0, 45, 0))).LayRoute(places);
	// Players may load the same route again and again.
	for (int32 load = 0; load < 20; ++load)
	{
		truck->Server_LoadPath_Implementation(route);
	}
	EXPECT_GT(route->GetFirstTarget()->mIntersectingTargets.Num(), 10);
	// Generous, because the test build is slow.
	EXPECT_LT(GetThreadMilliseconds() - begin, 20000);
}
