#include "Async/TaskGraphInterfaces.h"
#include "Components/StaticMeshComponent.h"
#include "Core/TestHooks.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Logging/LogLevels.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "RailwayBench.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	/** A train with one car, and a station with one platform. */
	class Freight : public testing::Test
	{
	protected:
		Freight() : World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}) {}
		~Freight() override { TestHooks::ResetAll(); }

		void Lay(const TCHAR* platform)
		{
			Station =
				Railway.AddStation({0, 0, 0}, {1, 0, 0}, 1, LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways"), platform));
			World.Step(1.f / 30, 3);
			Platform = CastChecked<AQPBuildableTrainPlatformCargo>(FRailwayBench::GetPlatforms(Station)[0]);
			Train = Railway.AddTrain(Station->GetRailroadTrack(), 800, 1);
			World.Step(1.f / 30, 30);
			Wagon = Cast<AQPFreightWagon>(Train->GetLastVehicle());
			ASSERT_TRUE(Wagon);
			ASSERT_TRUE(Platform->HasPower());
		}
		void Dock(const FTrainDockingRuleSet& rules) { EXPECT_TRUE(FRailwayBench::Dock(Train, Station, rules)); }
		/** Returns the time in seconds until the train may leave, or -1. */
		float Wait(float atMost)
		{
			const double begin = World->GetTimeSeconds();
			return World.StepUntil([this] { return !Train->IsDocked(); }, atMost, 1.f / 30)
					   ? float(World->GetTimeSeconds() - begin)
					   : -1;
		}

		const TSubclassOf<UQPItemDescriptor> Plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
		const TSubclassOf<UQPItemDescriptor> Screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
		FTestWorld World;
		FRailwayBench Railway{World};
		AQPBuildableRailroadStation* Station = nullptr;
		AQPBuildableTrainPlatformCargo* Platform = nullptr;
		AQPTrain* Train = nullptr;
		AQPFreightWagon* Wagon = nullptr;
	};
}

TEST_F(Freight, IsLoadedAndUnloadedByDockingRules)
{
	Lay(TEXT("Build_GoodsPlatform"));
	constexpr ETrainDockingDefinition Once = ETrainDockingDefinition::TDD_LoadUnloadOnce;
	constexpr ETrainDockingDefinition Fully = ETrainDockingDefinition::TDD_FullyLoadUnload;
	const int32 plates = UQPItemDescriptor::GetStackSize(Plate);
	const TSubclassOf<UQPItemDescriptor> ore = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"));
	const struct
	{
		const TCHAR* What;
		bool Loads;
		FTrainDockingRuleSet Rules;
		/** Number of stacks of plates. There is also one stack of screws in each inventory. */
		int32 InPlatform;
		int32 InWagon;
		int32 WagonAfterwards;
		int32 ScrewsAfterwards;
		float From;
		float To;
	} cases[] = {
		{TEXT("once"), true, {Once, 15}, 5, 0, 5, 2, 20, 22},
		{TEXT("once, and a while"), true, {Once, 40}, 5, 3, 8, 2, 40, 42},
		{TEXT("as much as there is room for"), true, {Once, 0}, 10, 20, 23, 1, 20, 22},
		{TEXT("only plates"), true, {Once, 0, false, false, {Plate}}, 5, 0, 5, 1, 20, 22},
		{TEXT("nothing that exists"), true, {Fully, 60, true, false, {nullptr}}, 5, 0, 0, 1, 60, 62},
		{TEXT("unload"), false, {Once, 0}, 0, 9, 0, 0, 20, 22},
		{TEXT("unload only plates"), false, {Once, 0, false, false, {}, {Plate}}, 0, 9, 0, 1, 20, 22},
		{TEXT("unload all, in any case"), false, {Fully, 0, true}, 4, 12, 0, 0, 20, 25},
		{TEXT("whole, or what there is when the time is over"), true, {Fully, 60}, 5, 0, 5, 2, 60, 63},
		{TEXT("whole, unless nothing passes"), true, {Fully, 30, true, true, {ore}}, 5, 0, 0, 1, 30, 32},
		{TEXT("whole, however long it takes"), true, {Fully, 0, true}, 5, 0, 0, 1, -1, -1},
	};
	for (const auto& [what, loads, rules, inPlatform, inWagon, platesAfterwards, screwsAfterwards, from, to] : cases)
	{
		UQPInventoryComponent* const here = Platform->GetInventory();
		UQPInventoryComponent* const freight = Wagon->GetFreightInventory();
		here->Empty();
		freight->Empty();
		World.Step(1.f / 30, 5);
		here->AddStack(FInventoryStack(inPlatform * plates, Plate));
		freight->AddStack(FInventoryStack(inWagon * plates, Plate));
		here->AddStack(FInventoryStack(1, Screw));
		freight->AddStack(FInventoryStack(1, Screw));
		Platform->SetIsInLoadMode(loads);
		Dock(rules);
		const float time = Wait(80);
		EXPECT_TRUE(time >= from && time <= to) << FString(what) << ": " << time;
		EXPECT_EQ(freight->GetNumItems(Plate), platesAfterwards * plates) << FString(what);
		EXPECT_EQ(here->GetNumItems(Plate), (inPlatform + inWagon - platesAfterwards) * plates) << FString(what);
		EXPECT_EQ(freight->GetNumItems(Screw), screwsAfterwards) << FString(what);
		EXPECT_EQ(here->GetNumItems(Screw), 2 - screwsAfterwards) << FString(what);
	}
	// The train of the last case still waits, until the player cancels the docking.
	Train->CancelDockingSequence();
	EXPECT_GE(Wait(5), 0);
	EXPECT_FALSE(Station->IsDockingCancelled());
	for (const bool loads : {true, false})
	{
		Platform->SetIsInLoadMode(loads);
		EXPECT_GT(Platform->GetCurrentItemTransferRate(), 0) << loads;
	}
}

TEST_F(Freight, FullLoadRuleWaitsUntilNoSlotIsEmpty)
{
	Lay(TEXT("Build_GoodsPlatform"));
	UQPInventoryComponent* const here = Platform->GetInventory();
	const int32 plates = UQPItemDescriptor::GetStackSize(Plate);
	const int32 slots = Wagon->GetInventorySize();
	Wagon->GetFreightInventory()->AddStack(FInventoryStack(1, Plate));
	here->AddStack(FInventoryStack((slots - 2) * plates + 1, Plate));
	Dock({ETrainDockingDefinition::TDD_FullyLoadUnload, 0, true});
	EXPECT_EQ(Wait(30), -1) << "one slot would stay empty";
	here->AddStack(FInventoryStack(plates, Plate));
	EXPECT_GE(Wait(60), 0);
	EXPECT_EQ(Wagon->GetFreightInventory()->FindEmptyIndex(), INDEX_NONE);
}

TEST_F(Freight, IsLoadedAtOnceIfThePlatformNeedsNoTime)
{
	Lay(TEXT("Build_GoodsPlatform"));
	for (const TCHAR* const time : {TEXT("mWaitForConditionUpdatePeriod"), TEXT("mTimeToCompleteLoad")})
	{
		*FindFProperty<FProperty>(Platform->GetClass(), time)->ContainerPtrToValuePtr<float>(Platform) = 0;
	}
	Platform->GetInventory()->AddStack(FInventoryStack(7, Plate));
	Dock({ETrainDockingDefinition::TDD_FullyLoadUnload, 2});
	EXPECT_NEAR(Wait(10), 2, 0.5);
	EXPECT_EQ(Wagon->GetFreightInventory()->GetNumItems(Plate), 7);
}

TEST_F(Freight, ItemsThatArriveWhileDockedAreLoaded)
{
	Lay(TEXT("Build_GoodsPlatform"));
	const int32 plates = UQPItemDescriptor::GetStackSize(Plate);
	// The train does not wait for items that the platform does not have.
	Dock({ETrainDockingDefinition::TDD_FullyLoadUnload, 30, true, true});
	EXPECT_EQ(Wait(25), -1);
	Platform->GetInventory()->AddStack(FInventoryStack(plates, Plate));
	EXPECT_EQ(Wait(25), -1) << "now there is something to wait for";
	Platform->GetInventory()->AddStack(FInventoryStack((Wagon->GetInventorySize() - 1) * plates, Plate));
	EXPECT_GE(Wait(60), 0);
	EXPECT_EQ(Wagon->GetFreightInventory()->FindEmptyIndex(), INDEX_NONE);
}

TEST_F(Freight, TrainDoesNotWaitToUnloadAnEmptyWagon)
{
	Lay(TEXT("Build_GoodsPlatform"));
	UQPInventoryComponent* const here = Platform->GetInventory();
	here->AddStack(FInventoryStack(here->GetSizeLinear() * UQPItemDescriptor::GetStackSize(Plate), Plate));
	Platform->SetIsInLoadMode(false);
	Dock({ETrainDockingDefinition::TDD_FullyLoadUnload, 5, true});
	EXPECT_NEAR(Wait(60), 5, 2);
}

TEST_F(Freight, DockingEndsEvenWithLoggingDisabled)
{
	UE::Logging::SetVerbosity(TEXT("LogRailroad"), ELogVerbosity::NoLogging);
	Lay(TEXT("Build_GoodsPlatform"));
	Dock({});
	EXPECT_NEAR(Wait(60), 15, 2);
}

TEST_F(Freight, TrainDoesNotWaitForCargoOfAnEngine)
{
	Station =
		Railway.AddStation({0, 0, 0}, {1, 0, 0}, 1, LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways/Build_GoodsPlatform")));
	World.Step(1.f / 30, 3);
	Train = Railway.AddTrain(Station->GetRailroadTrack(), 800);
	AQPRailroadVehicle* const first = Train->GetFirstVehicle();
	FRailroadTrackPosition position = first->GetTrackPosition();
	float moved = 0;
	AQPRailroadSubsystem::MoveTrackPosition(position, -first->GetLength(), moved);
	AQPRailroadVehicle* const second = Railway.AddVehicle(first->GetClass(), position.Track.Get(), position.Offset);
	Railway.Subsystem->CoupleTrains(first, second);
	World.Step(1.f / 30, 30);
	ASSERT_EQ(Train->GetConsist().Vehicles.Num(), 2);
	Dock({ETrainDockingDefinition::TDD_FullyLoadUnload, 5, true});
	EXPECT_NEAR(Wait(60), 5, 2);
}

TEST_F(Freight, WagonsStopBesideTheirPlatforms)
{
	AQPBuildableRailroadTrack* const line = Railway.LayOne({-11600, 0, 0}, {-4800, 0, 0});
	Station =
		Railway.AddStation({0, 0, 0}, {1, 0, 0}, 2, LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways/Build_GoodsPlatform")));
	Railway.LayOne({0, 0, 0}, {4000, 0, 0});
	Railway.AddSignal(Station->GetRailroadTrack(), 1);
	Train = Railway.AddTrain(line, 5900, 2);
	World.Step(1.f / 30, 30);
	Railway.Schedule(Train, {Station});
	ASSERT_TRUE(World.StepUntil([this] { return Train->IsDocked(); }, 60, 1.f / 30)) << Railway.Describe();
	TArray<AQPBuildableTrainPlatform*> platforms = FRailwayBench::GetPlatforms(Station);
	platforms.Insert(Station, 0);
	ASSERT_EQ(platforms.Num(), Train->GetConsist().Vehicles.Num());
	for (int32 index = 0; index < platforms.Num(); ++index)
	{
		EXPECT_NEAR(Train->GetConsist().Vehicles[index]->GetActorLocation().X, platforms[index]->GetActorLocation().X, 150);
	}
}

TEST_F(Freight, WagonsCanBeDismantledAfterTheirEngine)
{
	Lay(TEXT("Build_GoodsPlatform"));
	Railway.Schedule(Train, {Station}, 60);
	ASSERT_FALSE(Train->IsDocked());
	IQPDismantleInterface::Execute_Dismantle(Train->GetFirstVehicle());
	World.Step(1.f / 30, 150);
	EXPECT_FALSE(Wagon->IsDocked());
	EXPECT_TRUE(IQPDismantleInterface::Execute_CanDismantle(Wagon));
}

TEST_F(Freight, LoadingContinuesAfterAPowerOutage)
{
	Lay(TEXT("Build_GoodsPlatform"));
	Platform->GetInventory()->AddStack(FInventoryStack(1, Plate));
	Dock({ETrainDockingDefinition::TDD_LoadUnloadOnce, 0});
	World.Step(1.f / 30, 150);
	EXPECT_EQ(Platform->GetDockingStatus(), ETrainPlatformDockingStatus::ETPDS_Loading);
	Station->GetPowerInfo()->SetBaseProduction(0);
	EXPECT_EQ(Wait(60), -1);
	EXPECT_TRUE(Wagon->GetFreightInventory()->IsEmpty());
	Station->GetPowerInfo()->SetBaseProduction(1e6f);
	Station->FindComponentByClass<UQPPowerConnectionComponent>()->GetPowerCircuit()->ResetFuse(nullptr);
	EXPECT_NEAR(Wait(60), 15, 2);
	EXPECT_EQ(Wagon->GetFreightInventory()->GetNumItems(Plate), 1);
}

TEST_F(Freight, CarriesFluids)
{
	Lay(TEXT("Build_TankPlatform"));
	const TSubclassOf<UQPItemDescriptor> water = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water"));
	const TSubclassOf<UQPItemDescriptor> oil = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_RawOil"));
	UQPInventoryComponent* const tank = Platform->GetInventory();
	UQPInventoryComponent* const freight = Wagon->GetFreightInventory();
	const int32 whole = Wagon->GetScaledFluidStackSize();
	ASSERT_EQ(tank->AddStack(FInventoryStack(whole + 1000, water)), whole + 1000);
	Dock({ETrainDockingDefinition::TDD_FullyLoadUnload, 0, true});
	EXPECT_GE(Wait(30), 20);
	EXPECT_EQ(freight->GetNumItems(water), whole);
	EXPECT_EQ(tank->GetNumItems(water), 1000);

	tank->Empty();
	tank->AddStack(FInventoryStack(1000, oil));
	Platform->SetIsInLoadMode(false);
	Dock({ETrainDockingDefinition::TDD_LoadUnloadOnce, 0});
	EXPECT_LT(Wait(30), 2) << "another fluid is in the tank";
	EXPECT_EQ(freight->GetNumItems(water), whole);
	tank->Empty();
	Dock({ETrainDockingDefinition::TDD_LoadUnloadOnce, 0});
	EXPECT_GE(Wait(30), 20);
	EXPECT_EQ(tank->GetNumItems(water), whole);
	EXPECT_TRUE(freight->IsEmpty());
	EXPECT_EQ(freight->AddStack(FInventoryStack(whole, Plate), true),
		Wagon->GetInventorySize() * UQPItemDescriptor::GetStackSize(Plate))
		<< "it holds as many goods as a new car";
}

namespace
{
	class FreightTrains : public FJoinedPlayersTest
	{
	protected:
		/** Returns the only actor of this type. */
		template <typename T>
		T* Find() const
		{
			T* found = nullptr;
			for (T* const actor : TActorRange<T>(Bench.Server))
			{
				found = actor;
			}
			return found;
		}
		/** Builds a station whose platform has 50 plates for a train with one car. */
		void Lay()
		{
			const FRailwayBench railway(Bench.Server);
			Station = railway.AddStation(
				{0, 3000, 0}, {1, 0, 0}, 1, LoadSample<AQPBuildableTrainPlatform>(TEXT("Railways/Build_GoodsPlatform")));
			Bench.Step(10);
			Train = railway.AddTrain(Station->GetRailroadTrack(), 800, 1);
			Bench.Step(30);
			Find<AQPBuildableTrainPlatformCargo>()->GetInventory()->AddStack(FInventoryStack(50, Plate));
		}
		ETrainPlatformDockingStatus GetStatus() const { return Find<AQPBuildableTrainPlatformCargo>()->GetDockingStatus(); }

		const TSubclassOf<UQPItemDescriptor> Plate = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"));
		AQPBuildableRailroadStation* Station = nullptr;
		AQPTrain* Train = nullptr;
	};
}

TEST_F(FreightTrains, KeepContainersVisibleDuringPowerOutage)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Lay();
	AQPBuildableTrainPlatformCargo* const platform = Find<AQPBuildableTrainPlatformCargo>();
	ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 45}));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetStatus() == ETrainPlatformDockingStatus::ETPDS_Loading; }));
	Bench.Settle(3 * Second);
	const auto findContainer = [&](const FNetMachine& machine)
	{ return FindObject<UStaticMeshComponent>(Bench.FindCopy(machine, platform), TEXT("SM_Freight_Cargo")); };
	const UStaticMeshComponent* const seen = findContainer(ann);
	ASSERT_TRUE(seen && seen->IsVisible());
	Station->GetPowerInfo()->SetBaseProduction(0);
	Bench.Step(Second);
	const FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Step(20 * Second);
	EXPECT_TRUE(seen->IsVisible()) << "still over the platform";
	EXPECT_TRUE(findContainer(ben)->IsVisible()) << "for whoever joined meanwhile";
	Station->GetPowerInfo()->SetBaseProduction(1e6f);
	Station->FindComponentByClass<UQPPowerConnectionComponent>()->GetPowerCircuit()->ResetFuse(nullptr);
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen->IsVisible(); }, 15));
	const AQPBuildableTrainPlatformCargo* const copy = Bench.FindCopy(ann, platform);
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetDockingStatus() == ETrainPlatformDockingStatus::ETPDS_None; }, 15))
		<< "or nobody could open it";
}

TEST_F(FreightTrains, KillPlayersUnderLandingContainers)
{
	Join(TEXT("Ann"));
	Lay();
	const AQPFreightWagon* const wagon = Find<AQPFreightWagon>();
	AQPCharacterPlayer* const ann = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const auto load = [&](double height)
	{
		ann->TeleportTo(wagon->GetActorLocation() + FVector(0, 0, height), FRotator::ZeroRotator);
		Bench.Step(Second);
		ASSERT_TRUE(ann->GetMovementBase() && ann->GetMovementBase()->GetOwner() == wagon);
		ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 30}));
		ASSERT_TRUE(Bench.StepUntil([&] { return !wagon->IsDocked(); }, 60));
	};
	wagon->GetFreightInventory()->AddStack(FInventoryStack(7, Plate));
	load(800);
	EXPECT_TRUE(ann->IsAliveAndWell()) << "she rides on top of the container";
	wagon->GetFreightInventory()->Empty();
	Find<AQPBuildableTrainPlatformCargo>()->GetInventory()->AddStack(FInventoryStack(50, Plate));
	load(510);
	EXPECT_FALSE(ann->IsAliveAndWell()) << "or she is inside";
	EXPECT_GT(FVector::Dist2D(ann->GetActorLocation(), wagon->GetActorLocation()), 500);
}

TEST_F(FreightTrains, ShowTheContainerOnEitherWagonOrPlatform)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Lay();
	AQPFreightWagon* const wagon = Find<AQPFreightWagon>();
	ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 30}));
	const auto findContainer = [](AQPFreightWagon* copy) { return FindObject<UStaticMeshComponent>(copy, TEXT("CargoMesh")); };
	const UStaticMeshComponent* const seen = findContainer(Bench.FindCopy(ann, wagon));
	ASSERT_TRUE(Bench.StepUntil([&] { return seen->IsRegistered(); }, 15));
	Train->CancelDockingSequence();
	ASSERT_TRUE(Bench.StepUntil([&] { return !wagon->IsDocked(); }, 15));
	EXPECT_TRUE(wagon->GetFreightInventory()->IsEmpty());
	EXPECT_FALSE(findContainer(wagon)->IsRegistered());
	EXPECT_TRUE(Bench.StepUntil([&] { return !seen->IsRegistered(); }));

	// The platform's status reaches the client before the contents of the wagon.
	ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 22}));
	ASSERT_TRUE(Bench.StepUntil([&] { return seen->IsRegistered(); }, 15));
	ASSERT_TRUE(Bench.StepUntil([&] { return !seen->IsRegistered() || !wagon->IsDocked(); }, 30));
	EXPECT_TRUE(seen->IsRegistered()) << "and does not vanish after the transfer";

	// An unloaded container moves from the wagon to the platform.
	ASSERT_TRUE(Bench.StepUntil([&] { return !wagon->IsDocked(); }, 30));
	AQPBuildableTrainPlatformCargo* const platform = Find<AQPBuildableTrainPlatformCargo>();
	platform->SetIsInLoadMode(false);
	const auto* const taken = FindObject<UStaticMeshComponent>(Bench.FindCopy(ann, platform), TEXT("SM_Freight_Cargo"));
	ASSERT_TRUE(taken && !taken->IsVisible());
	ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 30}));
	EXPECT_TRUE(Bench.StepUntil([&] { return taken->IsVisible() && !seen->IsRegistered(); }, 15));

	// On a fast platform, the transfer is complete before the time at which the container changes its place.
	ASSERT_TRUE(Bench.StepUntil([&] { return !wagon->IsDocked(); }, 30));
	*FindFProperty<FProperty>(platform->GetClass(), TEXT("mTimeToCompleteUnload"))->ContainerPtrToValuePtr<float>(platform) = 5;
	wagon->GetFreightInventory()->AddStack(FInventoryStack(7, Plate));
	ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 0}));
	Bench.Step(15 * Second);
	EXPECT_FALSE(wagon->IsDocked());
	EXPECT_FALSE(seen->IsRegistered());
	EXPECT_FALSE(taken->IsVisible());
	EXPECT_FALSE(FindObject<UStaticMeshComponent>(platform, TEXT("SM_Freight_Cargo"))->IsVisible());

	// On some platforms, the container is on the wagon at once.
	platform->SetIsInLoadMode(true);
	for (AQPBuildableTrainPlatformCargo* const copy : {platform, Bench.FindCopy(ann, platform)})
	{
		*FindFProperty<FProperty>(copy->GetClass(), TEXT("mTimeToSwapLoadVisibility"))->ContainerPtrToValuePtr<float>(copy) = 0;
	}
	ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 0}));
	ASSERT_TRUE(Bench.StepUntil([&] { return seen->IsRegistered(); }, 15));
	Bench.Step(2);
	EXPECT_FALSE(taken->IsVisible());
}

TEST_F(FreightTrains, InvisibleContainersHaveNoCollision)
{
	Join(TEXT("Ann"));
	Lay();
	const AQPBuildable* const platform = Find<AQPBuildableTrainPlatformCargo>();
	AQPCharacterPlayer* const ann = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	ann->TeleportTo(platform->GetActorTransform().TransformPosition(FVector(0, 600, 800)), FRotator::ZeroRotator);
	Bench.Step(2 * Second);
	const UPrimitiveComponent* const ground = ann->GetMovementBase();
	ASSERT_TRUE(ground);
	EXPECT_TRUE(ground->IsVisible()) << "what she stands on";
}

TEST_F(FreightTrains, KeepTheirItemsWhenSavedWhileDocked)
{
	constexpr ETrainPlatformDockingStatus moments[] = {ETrainPlatformDockingStatus::ETPDS_WaitingToStart,
		ETrainPlatformDockingStatus::ETPDS_Loading, ETrainPlatformDockingStatus::ETPDS_WaitingForTransfer,
		ETrainPlatformDockingStatus::ETPDS_IdleWaitForTime};
	{
		Lay();
		ASSERT_TRUE(FRailwayBench::Dock(Train, Station, {ETrainDockingDefinition::TDD_LoadUnloadOnce, 30}));
		for (const ETrainPlatformDockingStatus moment : moments)
		{
			ASSERT_TRUE(Bench.StepUntil([&] { return GetStatus() == moment; }, 60)) << int32(moment);
			Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(FString::FromInt(int32(moment)));
			WaitForBackgroundTasks();
		}
	}
	for (const ETrainPlatformDockingStatus moment : moments)
	{
		Bench.Server.Browse(FString::Printf(TEXT("memory://FlatGround?listen?loadgame=%d"), int32(moment)));
		Bench.Step(3);
		// More items arrive while the train waits.
		const AQPBuildableTrainPlatformCargo* const platform = Find<AQPBuildableTrainPlatformCargo>();
		const AQPFreightWagon* const wagon = Find<AQPFreightWagon>();
		const bool isDone = moment == ETrainPlatformDockingStatus::ETPDS_IdleWaitForTime;
		platform->GetInventory()->AddStack(FInventoryStack(7, Plate));
		EXPECT_TRUE(wagon->IsDocked()) << int32(moment);
		ASSERT_TRUE(Bench.StepUntil([&] { return !wagon->IsDocked(); }, 60)) << int32(moment);
		EXPECT_EQ(wagon->GetFreightInventory()->GetNumItems(Plate), isDone ? 50 : 57) << int32(moment);
		EXPECT_EQ(platform->GetInventory()->GetNumItems(Plate), isDone ? 7 : 0) << int32(moment);
	}
}

TEST_F(FreightTrains, RestoreTimeTableAndFiltersFromSaves)
{
	const TSubclassOf<UQPItemDescriptor> screw = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronScrew"));
	{
		Lay();
		Find<AQPBuildableTrainPlatformCargo>()->SetIsInLoadMode(false);
		Find<AQPFreightWagon>()->GetFreightInventory()->AddStacks({FInventoryStack(7, Plate), FInventoryStack(7, screw)});
		ASSERT_TRUE(FRailwayBench::Dock(Train, Station,
			{.DockForDuration = 0,
				.IsDurationAndRule = true,
				.LoadFilterDescriptors = {screw},
				.UnloadFilterDescriptors = {Plate}}));
		TArray<FTimeTableStop> stops = Train->GetTimeTable()->GetStops();
		stops.Add({Station->GetStationIdentifier(), {.DockingDefinition = ETrainDockingDefinition::TDD_FullyLoadUnload}});
		Train->GetTimeTable()->SetStops(stops);
		Train->GetTimeTable()->SetCurrentStop(2);
		Train->SetTrainName(FText::FromString(TEXT("Plates")));
		Find<AQPFreightWagon>()->SetOrientationReversed(true);
		Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Sorted"));
		WaitForBackgroundTasks();
	}
	Bench.Server.Browse(TEXT("memory://FlatGround?listen?loadgame=Sorted"));
	Bench.Step(3);
	const AQPFreightWagon* const wagon = Find<AQPFreightWagon>();
	ASSERT_TRUE(Bench.StepUntil([&] { return !wagon->IsDocked(); }, 60));
	EXPECT_EQ(wagon->GetFreightInventory()->GetNumItems(Plate), 0);
	EXPECT_EQ(wagon->GetFreightInventory()->GetNumItems(screw), 7) << "these are for another station";
	EXPECT_TRUE(wagon->IsOrientationReversed());
	EXPECT_EQ(Find<AQPTrain>()->GetTrainName().ToString(), TEXT("Plates"));
	const AQPRailroadTimeTable& timeTable = *Find<AQPTrain>()->GetTimeTable();
	EXPECT_EQ(timeTable.GetCurrentStop(), 2);
	EXPECT_EQ(timeTable.GetDockingRuleSetForStop(2).DockingDefinition, ETrainDockingDefinition::TDD_FullyLoadUnload);
	const FTrainDockingRuleSet rules = timeTable.GetDockingRuleSetForStop(1);
	EXPECT_TRUE(rules.IsDurationAndRule);
	EXPECT_TRUE(rules.LoadFilterDescriptors.Contains(screw));
}

TEST_F(FreightTrains, RestoreFluidTanksFromSaves)
{
	const TSubclassOf<UQPItemDescriptor> water = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water"));
	{
		const FRailwayBench railway(Bench.Server);
		railway.AddTrain(railway.LayOne({0, 3000, 0}, {6000, 3000, 0}), 4000, 1);
		Bench.Step(10);
		Find<AQPFreightWagon>()->GetFreightInventory()->AddStack(FInventoryStack(1000, water));
		Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Tank"));
		WaitForBackgroundTasks();
	}
	Bench.Server.Browse(TEXT("memory://FlatGround?listen?loadgame=Tank"));
	Bench.Step(3);
	const AQPFreightWagon* const wagon = Find<AQPFreightWagon>();
	ASSERT_TRUE(wagon);
	EXPECT_EQ(wagon->GetFreightCargoType(), EFreightCargoType::FCT_Liquid);
	const int32 whole = wagon->GetScaledFluidStackSize();
	wagon->GetFreightInventory()->AddStack(FInventoryStack(whole, water), true);
	EXPECT_EQ(wagon->GetFreightInventory()->GetNumItems(water), whole);
}
