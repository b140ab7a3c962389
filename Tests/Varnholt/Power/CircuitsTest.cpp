#include "Buildables/QPBuildableSubsystem.h"
#include "Core/TestHooks.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Inventory/QPInventoryComponent.h"
#include "Math/RandomStream.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
#include "Power/QPBatteryInfo.h"
#include "Power/QPBuildableControlPanelHost.h"
#include "Power/QPBuildablePowerBooster.h"
#include "Power/QPBuildablePowerStorage.h"
#include "Power/QPBuildableWire.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPriorityPowerSwitchInfo.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "Saving/SaveCustomVersion.h"
#include "SignalrySubsystem.h"
#include "TestPlants.h"
#include "TestWorld.h"
#include "ThreadClock.h"
#include "UObject/ObjectTable.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

#include <algorithm>

namespace
{
	class Circuits : public testing::Test
	{
	protected:
		static constexpr float Frame = 1.f / 64;

		Circuits()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Subsystem(AQPCircuitSubsystem::Get(World))
		{
		}

		AQPBuildableWire* Connect(UQPCircuitConnectionComponent* first, UQPCircuitConnectionComponent* second)
		{
			AQPBuildableWire* const wire = World.Spawn<AQPBuildableWire>();
			EXPECT_TRUE(wire->Connect(first, second));
			return wire;
		}
		/** Adds a plant that consumes power, or produces power if the consumption is negative. */
		ATestPlant* AddPlant(float consumption, UQPCircuitConnectionComponent* connectedTo = nullptr)
		{
			ATestPlant* const plant = World.Spawn<ATestPlant>();
			plant->Power->SetTargetConsumption(FMath::Max(consumption, 0.f));
			plant->Power->SetBaseProduction(FMath::Max(-consumption, 0.f));
			if (connectedTo)
			{
				Connect(plant->Connection, connectedTo);
			}
			return plant;
		}
		ATestPlant* AddBattery(float charge, float capacity, float input, UQPCircuitConnectionComponent* connectedTo)
		{
			ATestPlant* const battery = AddPlant(0, connectedTo);
			battery->Power->InitializeBatteryInfo(capacity, input);
			battery->Power->GetBatteryInfo()->SetPowerStore(charge);
			battery->Power->GetBatteryInfo()->SetActive(true);
			return battery;
		}

		FTestWorld World;
		AQPCircuitSubsystem* Subsystem;
	};
}

TEST_F(Circuits, ContainExactlyTheConnectedBuildings)
{
	// Connects, cuts and dismantles at random, and compares the circuits with a simple search through all wires.
	FRandomStream random(15);
	TArray<ATestPlant*> plants;
	TArray<ATestPole*> poles;
	TArray<UQPPowerConnectionComponent*> nodes;
	for (int32 index = 0; index < 12; ++index)
	{
		plants.Add(World.Spawn<ATestPlant>());
		plants.Last()->Power->SetMaximumTargetConsumption(1);
		poles.Add(World.Spawn<ATestPole>());
		nodes.Append({plants.Last()->Connection.Get(), poles.Last()->Connection.Get()});
	}
	TArray<AQPBuildableWire*> wires;
	for (int32 round = 0; round < 300; ++round)
	{
		for (int32 change = random.RandRange(1, 4); change > 0; --change)
		{
			UQPPowerConnectionComponent* const first = nodes[random.RandHelper(nodes.Num())];
			UQPPowerConnectionComponent* const second = nodes[random.RandHelper(nodes.Num())];
			switch (random.RandHelper(5))
			{
			case 0:
			case 1:
				if (first != second)
				{
					wires.Add(Connect(first, second));
				}
				break;
			case 2:
				if (first != second)
				{
					first->AddHiddenConnection(second);
				}
				break;
			case 3:
				if (first->GetNumHiddenConnections() > 0)
				{
					first->ClearHiddenConnections();
				}
				break;
			default:
				if (!wires.IsEmpty())
				{
					const int32 index = random.RandHelper(wires.Num());
					wires[index]->Destroy();
					wires.RemoveAtSwap(index);
				}
			}
		}
		World.Step(Frame, 2);

		TSet<const UQPPowerConnectionComponent*> seen;
		TMap<int32, int32> sizes;
		for (UQPPowerConnectionComponent* const start : nodes)
		{
			if (seen.Contains(start))
			{
				continue;
			}
			TArray<UQPCircuitConnectionComponent*> together = {start};
			int32 numPlants = 0;
			for (int32 next = 0; next < together.Num(); ++next)
			{
				seen.Add(static_cast<UQPPowerConnectionComponent*>(together[next]));
				numPlants += together[next]->GetOwner()->IsA<ATestPlant>();
				TArray<UQPCircuitConnectionComponent*> neighbours;
				together[next]->GetConnections(neighbours);
				together[next]->GetHiddenConnections(neighbours);
				for (UQPCircuitConnectionComponent* const neighbour : neighbours)
				{
					together.AddUnique(neighbour);
				}
			}
			// Poles alone do not form a circuit, and neither does a single building.
			const int32 circuit = start->GetCircuitID();
			ASSERT_EQ(circuit != INDEX_NONE, numPlants > 0 && together.Num() > 1) << "round " << round;
			for (const UQPCircuitConnectionComponent* const other : together)
			{
				ASSERT_EQ(circuit, other->GetCircuitID()) << "round " << round;
			}
			if (circuit != INDEX_NONE)
			{
				ASSERT_FALSE(sizes.Contains(circuit)) << "two that do not hang together, round " << round;
				sizes.Add(circuit, together.Num());
				ASSERT_EQ(together.Num(), Subsystem->FindCircuit(circuit)->GetNumComponents()) << "round " << round;
				ASSERT_EQ(
					numPlants, static_cast<const UQPPowerCircuit*>(Subsystem->FindCircuit(circuit))->GetMaximumPowerConsumption())
					<< "round " << round;
			}
		}
	}
	for (AActor* const building : TArray<AActor*>(plants))
	{
		building->Destroy();
	}
	World.Step(Frame, 2);
	for (const ATestPole* const pole : poles)
	{
		EXPECT_EQ(INDEX_NONE, pole->Connection->GetCircuitID());
	}
}

TEST_F(Circuits, ConnectingIdlePolesLogsNoWarning)
{
	const ATestPole* const poles[] = {World.Spawn<ATestPole>(), World.Spawn<ATestPole>()};
	Connect(poles[0]->Connection, poles[1]->Connection);
	World.Step(Frame, 2);
	const FLogCapture log;
	AddPlant(-20, poles[0]->Connection);
	const ATestPlant* const consumer = AddPlant(10, poles[1]->Connection);
	World.Step(Frame, 2);
	EXPECT_TRUE(consumer->Power->HasPower());
	EXPECT_FALSE(log.Contains(TEXT("reachable components"))) << "players would read this on their terminal";
}

TEST_F(Circuits, DistributePowerAndBlowFusesOnOverload)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	ATestPlant* const consumer = AddPlant(0, pole->Connection);
	ATestPlant* const source = AddPlant(0, pole->Connection);
	struct FCase
	{
		float Base, Dynamic, Boost, Consumption;
		bool HasPower, FuseHolds;
		float Demand, Produced;
	};
	for (const FCase& item : {
			 FCase{0, 0, 0, 100, false, true, 0, 0},
			 FCase{100, 0, 0, 100.05f, true, true, 0, 100},
			 FCase{50, 100, 0.5f, 120, true, true, 0.3f, 120},
			 FCase{100, 0, 0.5f, 140, true, true, 0, 150},
			 FCase{0, 100, 0.5f, 150, true, true, 1, 150},
			 FCase{100, 0, 0, 101, false, false, 0, 0},
		 })
	{
		consumer->Power->SetTargetConsumption(item.Consumption);
		source->Power->SetBaseProduction(item.Base);
		source->Power->SetDynamicProductionCapacity(item.Dynamic);
		source->Power->SetProductionBoostFactor(item.Boost);
		World.Step(Frame, 2);
		const UQPPowerCircuit* const circuit = consumer->Connection->GetPowerCircuit();
		ASSERT_TRUE(circuit);
		SCOPED_TRACE(item.Consumption);
		EXPECT_EQ(item.HasPower, consumer->Power->HasPower());
		EXPECT_EQ(item.HasPower, pole->HasPower());
		EXPECT_EQ(item.HasPower ? item.Consumption : 0, consumer->Power->GetActualConsumption());
		EXPECT_EQ(!item.FuseHolds, circuit->IsFuseTriggered());
		EXPECT_NEAR(item.Demand, source->Power->GetDynamicProductionDemandFactor(), 1e-5);
		FPowerCircuitStats stats;
		circuit->GetStats(stats);
		EXPECT_NEAR(item.Produced, stats.PowerProduced, 1e-3);
	}

	// The fuse stays blown until it is reset. It blows again while the consumption is still too high.
	UQPPowerCircuit* const circuit = consumer->Connection->GetPowerCircuit();
	circuit->ResetFuse(nullptr);
	World.Step(Frame);
	EXPECT_TRUE(circuit->IsFuseTriggered());
	consumer->Power->SetTargetConsumption(50);
	World.Step(Frame);
	EXPECT_FALSE(consumer->Power->HasPower());
	circuit->ResetFuse(nullptr);
	World.Step(Frame);
	EXPECT_TRUE(consumer->Power->HasPower());

	// A part that is cut off keeps its blown fuse, even if it has enough power of its own.
	ATestPole* const farPole = World.Spawn<ATestPole>();
	AQPBuildableWire* const wire = Connect(pole->Connection, farPole->Connection);
	AddPlant(-50, farPole->Connection);
	ATestPlant* const farConsumer = AddPlant(1000, farPole->Connection);
	World.Step(Frame, 2);
	EXPECT_TRUE(farConsumer->Power->IsFuseTriggered());
	farConsumer->Power->SetTargetConsumption(10);
	wire->Destroy();
	World.Step(Frame, 2);
	EXPECT_NE(pole->GetPowerCircuit(), farPole->GetPowerCircuit());
	for (const ATestPlant* const plant : {consumer, farConsumer})
	{
		EXPECT_TRUE(plant->Power->IsFuseTriggered());
		EXPECT_FALSE(plant->Power->HasPower());
	}

	// A switch between a circuit with power and one with a blown fuse turns off both, until the fuse is reset.
	pole->GetPowerCircuit()->ResetFuse(nullptr);
	World.Step(Frame);
	EXPECT_TRUE(consumer->Power->HasPower());
	ATestPowerSwitch* const gate = World.Spawn<ATestPowerSwitch>();
	Connect(gate->Sides[0], pole->Connection);
	Connect(gate->Sides[1], farPole->Connection);
	gate->SetSwitchOn(true);
	World.Step(Frame, 2);
	EXPECT_FALSE(consumer->Power->HasPower());
	pole->GetPowerCircuit()->ResetFuse(nullptr);
	World.Step(Frame);
	EXPECT_TRUE(consumer->Power->HasPower() && farConsumer->Power->HasPower());

	// If the host turns on the rule that nothing needs power, the fuse is reset.
	consumer->Power->SetTargetConsumption(1000);
	World.Step(Frame);
	EXPECT_TRUE(consumer->Power->IsFuseTriggered());
	AQPGameState::Find(World)->SetCheatNoPower(true);
	World.Step(Frame, 2);
	EXPECT_TRUE(consumer->Power->HasPower());
}

TEST_F(Circuits, TellWhenAFuseHoldsAfterItsReset)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	AddPlant(-10, pole->Connection);
	World.Step(Frame, 2);
	USignalrySubsystem* const events = World.GetGameInstance().GetSubsystem<USignalrySubsystem>();
	const auto isTold = [&] { return !events->GetRecords().IsEmpty(); };
	for (const float seconds : {1.f, 0.f})
	{
		*FindFProperty<FProperty>(Subsystem->GetClass(), TEXT("mPowerCircuitStabilityTimeRequirement"))
			 ->ContainerPtrToValuePtr<float>(Subsystem) = seconds;
		events->ClearRecords();
		Subsystem->PowerCircuit_OnFuseReset({pole->GetPowerCircuit()}, World.Spawn<AQPPlayerController>());
		EXPECT_FALSE(World.StepUntil(isTold, seconds - 2 * Frame));
		EXPECT_TRUE(World.StepUntil(isTold, 4 * Frame));
	}
}

TEST_F(Circuits, FuseHoldsWhenTheOnlyGeneratorIsReplaced)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	ATestPlant* const source = AddPlant(-100, pole->Connection);
	const ATestPlant* const consumer = AddPlant(30, pole->Connection);
	World.Step(Frame, 2);
	EXPECT_TRUE(consumer->Power->HasPower());
	IQPDismantleInterface::Execute_Dismantle(source);
	World.Step(Frame, 2);
	EXPECT_FALSE(consumer->Power->HasPower());
	AddPlant(-100, pole->Connection);
	World.Step(Frame, 2);
	EXPECT_TRUE(consumer->Power->HasPower());
}

TEST_F(Circuits, PowerPassesThroughARowOfSwitches)
{
	// The source is in front of the first switch, and there is a consumer behind each switch. The test builds them in every order.
	constexpr int32 NumSwitches = 3;
	int32 order[NumSwitches + 1] = {0, 1, 2, 3};
	do
	{
		ATestPowerSwitch* gates[NumSwitches];
		for (ATestPowerSwitch*& gate : gates)
		{
			gate = World.Spawn<ATestPowerSwitch>();
		}
		const ATestPlant* plants[NumSwitches + 1];
		for (const int32 index : order)
		{
			plants[index] = AddPlant(index == 0 ? -100 : 10);
			if (index > 0)
			{
				Connect(plants[index]->Connection, gates[index - 1]->Sides[1]);
			}
			if (index < NumSwitches)
			{
				Connect(plants[index]->Connection, gates[index]->Sides[0]);
			}
		}
		for (const int32 off : {NumSwitches, 1, 2, 0, NumSwitches})
		{
			for (int32 index = 0; index < NumSwitches; ++index)
			{
				gates[index]->SetSwitchOn(index != off);
			}
			World.Step(Frame, 2);
			for (int32 index = 1; index <= NumSwitches; ++index)
			{
				EXPECT_EQ(index <= off, plants[index]->Power->HasPower()) << index << ", switch " << off << " is off";
			}
		}
	} while (std::next_permutation(order, order + std::size(order)));
}

TEST_F(Circuits, KeepThePowerBoostAfterAFuseReset)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	AddPlant(-100, pole->Connection);
	ATestPlant* const consumer = AddPlant(0, pole->Connection);
	auto* const booster =
		Cast<AQPBuildablePowerBooster>(World->SpawnActor(LoadSample<AQPBuildablePowerBooster>(TEXT("Power/Build_GridBooster"))));
	Connect(booster->FindComponentByClass<UQPPowerConnectionComponent>(), pole->Connection);
	World.Step(Frame, 64);
	EXPECT_NEAR(pole->GetPowerCircuit()->GetPowerProductionCapacity(), (100 + 20) * 1.1f, 0.1);
	consumer->Power->SetProductionBoostFactor(0.2f);
	World.Step(Frame, 2);
	EXPECT_NEAR(pole->GetPowerCircuit()->GetPowerProductionCapacity(), (100 + 20) * 1.3f, 0.1) << "with a second booster";
	consumer->Power->SetProductionBoostFactor(0);
	UQPInventoryComponent* const fuel = booster->GetFuelInventory();
	EXPECT_FALSE(fuel->IsItemAllowed(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")), 0));
	fuel->AddStack(FInventoryStack(5, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_BoostCell"))));
	World.Step(Frame, 64 * 6);
	EXPECT_EQ(fuel->GetStackFromIndex(0).NumItems, 4);
	EXPECT_GT(booster->GetProductionProgress(), 0);
	const float capacity = pole->GetPowerCircuit()->GetPowerProductionCapacity();

	// More than the power that is available without the booster's fuel.
	constexpr float usual = 150;
	for (const float wanted : {usual, 1000.f, usual})
	{
		consumer->Power->SetTargetConsumption(wanted);
		pole->GetPowerCircuit()->ResetFuse(nullptr);
		World.Step(Frame, 128);
		EXPECT_EQ(wanted == usual, consumer->Power->HasPower()) << wanted;
		EXPECT_NEAR(capacity, pole->GetPowerCircuit()->GetPowerProductionCapacity(), 0.1) << "also while it is blown";
	}

	// The power graph still gets new points.
	constexpr float latest = 140;
	World.Step(Frame, 64 * 5);
	consumer->Power->SetTargetConsumption(latest);
	EXPECT_TRUE(World.StepUntil(
		[&]
		{
			FPowerCircuitStats stats;
			pole->GetPowerCircuit()->GetStats(stats);
			FPowerGraphPoint point;
			stats.GetLastGraphPoint(point);
			return point.Consumed == latest;
		}));

	consumer->Power->SetTargetConsumption(0);
	const auto expectNoCells = [&](const char* when)
	{
		EXPECT_TRUE(World.StepUntil(
			[&] { return FMath::Abs(pole->GetPowerCircuit()->GetPowerProductionCapacity() - (100 + 20) * 1.1f) < 0.1f; }, 60.f))
			<< when;
	};
	booster->SetIsProductionPaused(true);
	expectNoCells("paused");
	booster->SetIsProductionPaused(false);
	EXPECT_TRUE(World.StepUntil([&] { return pole->GetPowerCircuit()->GetPowerProductionCapacity() == capacity; }));
	fuel->Empty();
	expectNoCells("burnt out");
}

TEST_F(Circuits, TurnOffTheLeastImportantSwitchesFirst)
{
	ATestPlant* const source = AddPlant(-100);
	TArray<ATestPowerSwitch*> switches;
	TArray<ATestPlant*> consumers;
	for (const int32 priority : {0, 2, 5, 5})
	{
		ATestPowerSwitch* const gate = World.Spawn<ATestPowerSwitch>();
		gate->SetPriority(priority);
		gate->SetSwitchOn(true);
		Connect(gate->Sides[0], source->Connection);
		consumers.Add(AddPlant(30, gate->Sides[1]));
		switches.Add(gate);
	}
	World.Step(Frame, 3);
	const auto describe = [&]
	{
		FString text;
		for (int32 index = 0; index < switches.Num(); ++index)
		{
			text += switches[index]->IsSwitchOn() ? TEXT("on") : TEXT("off");
			text += consumers[index]->Power->HasPower() ? TEXT("+ ") : TEXT("- ");
		}
		return text;
	};
	EXPECT_EQ(TEXT("on+ on+ off- off- "), describe());
	consumers[0]->Power->SetTargetConsumption(90);
	World.Step(Frame, 2);
	EXPECT_EQ(TEXT("on+ off- off- off- "), describe());
	EXPECT_FALSE(switches[3]->GetInfo()->IsSwitchOn());
	Subsystem->PowerCircuit_SetPrioritySwitchGroupOn(5, true);
	// This concerns no other group.
	Subsystem->PowerCircuit_SetPrioritySwitchGroupOn(2, false);
	consumers[0]->Power->SetTargetConsumption(20);
	World.Step(Frame, 2);
	EXPECT_EQ(TEXT("on+ off- on+ on+ "), describe());
	// Batteries help out before any switch turns off.
	AddBattery(100, 100, 50, source->Connection);
	consumers[0]->Power->SetTargetConsumption(90);
	World.Step(Frame, 2);
	EXPECT_EQ(TEXT("on+ off- on+ on+ "), describe());
}

TEST_F(Circuits, PrioritySwitchListIsUpToDate)
{
	ATestPowerSwitch* const gate = World.Spawn<ATestPowerSwitch>();
	AddPlant(-100, gate->Sides[0]);
	const ATestPlant* const consumer = AddPlant(30, gate->Sides[1]);
	// A player turns the switch on and off, moves it to another group, and renames it.
	const struct
	{
		bool IsOn;
		int32 Priority;
		const TCHAR* Name;
	} settings[] = {{true, 2, TEXT("Lamps")}, {false, 5, TEXT("Mine")}, {true, 0, TEXT("Lamps")}};
	for (const auto& [isOn, priority, name] : settings)
	{
		gate->SetSwitchOn(isOn);
		gate->SetPriority(priority);
		IQPBuildingTagInterface::Execute_SetHasBuildingTag(gate, true);
		IQPBuildingTagInterface::Execute_SetBuildingTag(gate, name);
		World.Step(Frame, 2);
		EXPECT_EQ(isOn, consumer->Power->HasPower());
		const TArray<AQPPriorityPowerSwitchInfo*> infos = Subsystem->PowerCircuit_GetPriorityPowerSwitchInfos();
		ASSERT_EQ(1, infos.Num());
		EXPECT_EQ(isOn, infos[0]->IsSwitchOn());
		EXPECT_EQ(priority, infos[0]->GetPriority());
		EXPECT_EQ(name, infos[0]->GetSwitchName());
	}
	// A switch with priority 0 is never turned off automatically.
	consumer->Power->SetTargetConsumption(1000);
	World.Step(Frame, 2);
	EXPECT_TRUE(gate->IsSwitchOn() && consumer->Power->IsFuseTriggered());
	gate->Destroy();
	EXPECT_TRUE(Subsystem->PowerCircuit_GetPriorityPowerSwitchInfos().IsEmpty());
}

TEST_F(Circuits, ManySwitchesCanBeTurnedAtOnce)
{
	// Each switch leads from a small source to a consumer that needs more, so that it turns off again at once.
	constexpr int32 NumSwitches = 400;
	constexpr int32 NumTurns = 5;
	constexpr double MaxMilliseconds = 1000;
	for (int32 index = 0; index < NumSwitches; ++index)
	{
		ATestPowerSwitch* const gate = World.Spawn<ATestPowerSwitch>();
		gate->SetPriority(1);
		AddPlant(-1, gate->Sides[0]);
		AddPlant(10, gate->Sides[1]);
	}
	World.Step(Frame, 2);
	const int32 numObjects = FObjectTable::NumObjects();
	const double begin = GetThreadMilliseconds();
	for (int32 turn = 0; turn < NumTurns; ++turn)
	{
		Subsystem->PowerCircuit_SetPrioritySwitchGroupOn(1, true);
		World.Step(Frame);
		const auto isOn = [](const AQPPriorityPowerSwitchInfo* info) { return info->IsSwitchOn(); };
		EXPECT_FALSE(Subsystem->PowerCircuit_GetPriorityPowerSwitchInfos().ContainsByPredicate(isOn));
	}
	EXPECT_LT(GetThreadMilliseconds() - begin, MaxMilliseconds);
	EXPECT_LT(FObjectTable::NumObjects() - numObjects, NumSwitches);
	TArray<FChatMessageStruct> news;
	AQPChatManager::Get(World)->GetReceivedChatMessages(news);
	EXPECT_EQ(news.Num(), 1);
}

TEST_F(Circuits, WiresAreAddedQuicklyToManyPanels)
{
	constexpr int32 NumPanels = 500;
	constexpr int32 NumLamps = 500;
	constexpr int32 NumWires = 10;
	constexpr double MaxMilliseconds = 300;
	ATestPole* const pole = World.Spawn<ATestPole>();
	const auto add = [&](UClass* type, const TCHAR* port)
	{
		AActor* const building = World->SpawnActor<AActor>(type, FVector::ZeroVector, FRotator::ZeroRotator);
		FindObject<UQPCircuitConnectionComponent>(building, port)->AddHiddenConnection(pole->Connection);
		return building;
	};
	UClass* const panelType = LoadSample<AActor>(TEXT("Lights/Build_LightPanel"));
	UClass* const lampType = LoadSample<AActor>(TEXT("Lights/Build_CeilingLamp"));
	for (int32 index = 0; index < NumLamps; ++index)
	{
		add(lampType, TEXT("Power"));
	}
	for (int32 index = 0; index < NumPanels; ++index)
	{
		add(panelType, TEXT("DownstreamConnection"));
	}
	World.Step(Frame, 2);
	const double begin = GetThreadMilliseconds();
	for (int32 index = 0; index < NumWires; ++index)
	{
		add(lampType, TEXT("Power"));
		World.Step(Frame);
	}
	EXPECT_LT(GetThreadMilliseconds() - begin, MaxMilliseconds);
	const auto* const panel = CastChecked<AQPBuildableControlPanelHost>(add(panelType, TEXT("DownstreamConnection")));
	World.Step(Frame);
	EXPECT_EQ(panel->GetControlledBuildables(AQPBuildable::StaticClass()).Num(), NumLamps + NumWires);
}

TEST_F(Circuits, BatteriesLoseNoEnergy)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	ATestPlant* const source = AddPlant(-20, pole->Connection);
	ATestPlant* const consumer = AddPlant(28, pole->Connection);
	TArray<ATestPlant*> batteries;
	for (int32 index = 0; index < 10; ++index)
	{
		batteries.Add(AddBattery(100, 100, 50, pole->Connection));
	}
	const auto getCharge = [&]
	{
		double sum = 0;
		for (const ATestPlant* const battery : batteries)
		{
			sum += battery->Power->GetBatteryInfo()->GetPowerStore();
		}
		return sum;
	};
	World.Step(Frame);
	const double full = getCharge();
	const int32 seconds = 30;
	World.Step(Frame, 64 * seconds);
	EXPECT_TRUE(consumer->Power->HasPower());
	EXPECT_NEAR(full - getCharge(), 8. * seconds / 3600, 1e-4) << "also when each gives next to nothing in a frame";
	EXPECT_NEAR(pole->GetPowerCircuit()->GetTimeToBatteriesEmpty(), getCharge() / 8 * 3600, 60);

	source->Power->SetBaseProduction(28 + 36);
	const double before = getCharge();
	World.Step(Frame, 64);
	EXPECT_NEAR(getCharge() - before, 36. / 3600, 1e-4);
	EXPECT_NEAR(36, pole->GetPowerCircuit()->GetBatterySumPowerInput(), 1e-3);
	EXPECT_NEAR(pole->GetPowerCircuit()->GetTimeToBatteriesFull(), (full - getCharge()) / 36 * 3600, 0.1);

	// The factory tick drops a part of each of these frames.
	const AQPBuildableSubsystem* const factory = AQPBuildableSubsystem::Get(World);
	const double charge = getCharge();
	const float time = factory->GetFactorySimulationTime();
	World.Step(0.5f, 8);
	EXPECT_NEAR(getCharge() - charge, 36. * (factory->GetFactorySimulationTime() - time) / 3600, 1e-4);

	source->Power->SetBaseProduction(20);
	World.Step(Frame, 2);
	// An empty battery gives no power, so the fuse blows if the rest is not enough.
	for (const ATestPlant* const battery : batteries)
	{
		battery->Power->GetBatteryInfo()->SetPowerStore(0);
	}
	World.Step(Frame, 2);
	EXPECT_TRUE(consumer->Power->IsFuseTriggered());

	EXPECT_TRUE(pole->GetPowerCircuit()->HasBatteries());
	for (ATestPlant* const battery : batteries)
	{
		battery->Destroy();
	}
	World.Step(Frame, 2);
	EXPECT_FALSE(pole->GetPowerCircuit()->HasBatteries());
}

TEST_F(Circuits, WarnInTheChatWhenBatteriesRunLow)
{
	ATestPlant* const source = AddPlant(0);
	AddPlant(20, source->Connection);
	const ATestPlant* const battery = AddBattery(100, 100, 50, source->Connection);
	const auto countWarnings = [&]
	{
		TArray<FChatMessageStruct> messages;
		AQPChatManager::Get(World)->GetReceivedChatMessages(messages);
		return messages
			.FilterByPredicate([](const FChatMessageStruct& message)
				{ return message.MessageString.StartsWith(TEXT("The batteries are running out: ")); })
			.Num();
	};
	// Charges or drains the battery for a moment, beginning with this charge.
	const auto run = [&](bool isCharging, float charge)
	{
		source->Power->SetBaseProduction(isCharging ? 50 : 0);
		battery->Power->GetBatteryInfo()->SetPowerStore(charge);
		World.Step(Frame, 4);
	};
	run(false, 100);
	Subsystem->mMinimumBatteryWarningInterval = 0;
	run(true, 60);
	run(false, 60);
	run(false, 50);
	EXPECT_EQ(0, countWarnings()) << "the loss is counted from the last time when the battery was charged";
	run(false, 10);
	EXPECT_EQ(1, countWarnings()) << "one warning for the same loss";
	run(true, 100);
	run(false, 100);
	run(false, 50);
	EXPECT_EQ(2, countWarnings());
	Subsystem->mMinimumBatteryWarningInterval = 1;
	run(false, 10);
	EXPECT_EQ(2, countWarnings()) << "the last warning is less than a minute ago";
}

TEST_F(Circuits, ShowTheStateOfEachBattery)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	ATestPlant* const source = AddPlant(-100, pole->Connection);
	const ATestPlant* const consumer = AddPlant(5, pole->Connection);
	auto* const battery =
		CastChecked<AQPBuildablePowerStorage>(World->SpawnActor(LoadSample<AActor>(TEXT("Power/Build_Battery"))));
	Connect(battery->FindComponentByClass<UQPPowerConnectionComponent>(), pole->Connection);
	const auto expect = [&](EBatteryStatus status, bool hasPower, const char* when)
	{
		EXPECT_TRUE(
			World.StepUntil([&] { return battery->GetBatteryStatus() == status && consumer->Power->HasPower() == hasPower; }))
			<< when << ": " << int32(battery->GetBatteryStatus());
	};
	expect(EBatteryStatus::BS_PowerIn, true, "charging");
	battery->GetPowerInfo()->GetBatteryInfo()->SetPowerStore(99.999f);
	expect(EBatteryStatus::BS_IdleFull, true, "full");
	EXPECT_NEAR(100, battery->GetPowerStore(), 0.001);
	source->Power->SetBaseProduction(0);
	expect(EBatteryStatus::BS_PowerOut, true, "instead of the generator");
	battery->SetIsProductionPaused(true);
	expect(EBatteryStatus::BS_Idle, false, "paused");
	EXPECT_EQ(0, battery->GetPowerOutput());
	battery->SetIsProductionPaused(false);
	World.Step(Frame, 64 * 6);
	pole->GetPowerCircuit()->ResetFuse(nullptr);
	expect(EBatteryStatus::BS_PowerOut, true, "started again");
	battery->GetPowerInfo()->GetBatteryInfo()->SetPowerStore(0);
	expect(EBatteryStatus::BS_IdleEmpty, false, "empty");
}

TEST_F(Circuits, LoadWiresFromOldSaves)
{
	ATestPlant* const plant = AddPlant(0);
	ATestPole* const pole = World.Spawn<ATestPole>();
	AQPBuildableWire* const wire = Connect(plant->Connection, pole->Connection);
	for (const int32 version : {32, 36, 46})
	{
		TArray<uint8> bytes = SaveObject(wire);
		FSaveWriter writer(bytes);
		writer.Seek(bytes.Num());
		if (version == 36)
		{
			FVector ends[2] = {FVector(1), FVector(2)};
			writer << ends[0] << ends[1];
		}
		int32 next = 42;
		writer << next;

		AQPBuildableWire* const loaded = World.Spawn<AQPBuildableWire>();
		FSaveReader reader(bytes);
		reader.SetCustomVersion(FSaveCustomVersion::GUID, version, TEXT("SaveVersion"));
		loaded->Serialize(reader);
		next = 0;
		reader << next;
		EXPECT_EQ(42, next) << "version " << version;
		EXPECT_EQ(plant->Connection, loaded->GetConnection(0));
	}
}

TEST_F(Circuits, MachinesWithTwoWiresAreCountedOnce)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	AddPlant(-100, pole->Connection);
	ATestPlant* const plant = AddPlant(30);
	plant->Power->SetMaximumTargetConsumption(30);
	UQPPowerConnectionComponent* const second = NewObject<UQPPowerConnectionComponent>(plant, TEXT("Second"));
	second->RegisterComponent();
	second->SetPowerInfo(plant->Power);
	Connect(plant->Connection, pole->Connection);
	for (int32 round = 0; round < 2; ++round)
	{
		AQPBuildableWire* const wire = Connect(second, pole->Connection);
		World.Step(Frame, 2);
		EXPECT_EQ(30, pole->GetPowerCircuit()->GetMaximumPowerConsumption()) << "round " << round;
		wire->Destroy();
		World.Step(Frame, 2);
		EXPECT_TRUE(plant->Power->IsConnected());
		EXPECT_TRUE(plant->Power->HasPower());
	}

	// When a wire between two circuits is removed, each pole stays in the circuit to which it is still connected.
	ATestPole* const otherPole = World.Spawn<ATestPole>();
	AddPlant(-100, otherPole->Connection);
	AddPlant(1, otherPole->Connection);
	AQPBuildableWire* const wire = Connect(second, otherPole->Connection);
	World.Step(Frame, 2);
	wire->Destroy();
	World.Step(Frame, 2);
	EXPECT_EQ(pole->GetPowerCircuit(), plant->Power->GetPowerCircuit());
	EXPECT_TRUE(plant->Power->HasPower());
	EXPECT_EQ(30, pole->GetPowerCircuit()->GetMaximumPowerConsumption());
	EXPECT_EQ(0, otherPole->GetPowerCircuit()->GetMaximumPowerConsumption());
	plant->Power->SetTargetConsumption(40);
	World.Step(Frame, 2);
	EXPECT_EQ(40, plant->Power->GetActualConsumption());
}

TEST_F(Circuits, JoiningThemDoesNotInterruptPower)
{
	ATestPole* poles[2];
	ATestPlant* plants[2];
	for (int32 index = 0; index < 2; ++index)
	{
		poles[index] = World.Spawn<ATestPole>();
		AddPlant(-100, poles[index]->Connection);
		plants[index] = AddPlant(30, poles[index]->Connection);
	}
	World.Step(Frame, 2);
	// A machine that has no power for a single frame would stop for seconds.
	int32 numDark = 0;
	World.Spawn<ATestHandAtWork>()->Do = [&] { numDark += !plants[0]->Power->HasPower() + !plants[1]->Power->HasPower(); };
	World.Spawn<ATestHand>()->Do = [&]
	{
		if (poles[0]->Connection->GetCircuitID() != poles[1]->Connection->GetCircuitID())
		{
			Connect(poles[0]->Connection, poles[1]->Connection);
		}
	};
	World.Step(Frame, 4);
	EXPECT_EQ(poles[0]->GetPowerCircuit(), poles[1]->GetPowerCircuit());
	EXPECT_EQ(0, numDark);
}

TEST_F(Circuits, UpdateWhenASingleBuildingChanges)
{
	ATestPole* const pole = World.Spawn<ATestPole>();
	ATestPlant* const source = AddPlant(0, pole->Connection);
	source->Power->SetDynamicProductionCapacity(1000);
	TArray<ATestPlant*> plants;
	for (int32 index = 0; index < 200; ++index)
	{
		plants.Add(AddPlant(1, pole->Connection));
	}
	World.Step(Frame, 4);
	const auto getConsumption = [pole]
	{
		FPowerCircuitStats stats;
		pole->GetPowerCircuit()->GetStats(stats);
		return stats.PowerConsumed;
	};
	EXPECT_EQ(200, getConsumption());

	plants[100]->Power->SetTargetConsumption(51);
	World.Step(Frame);
	EXPECT_EQ(250, getConsumption());
	EXPECT_EQ(51, plants[100]->Power->GetActualConsumption());
	EXPECT_NEAR(0.25f, source->Power->GetDynamicProductionDemandFactor(), 1e-5);

	source->Power->SetBaseProduction(500);
	plants[150]->Power->InitializeBatteryInfo(100, 50);
	const UQPBatteryInfo* const battery = plants[150]->Power->GetBatteryInfo();
	World.Step(Frame, 4);
	EXPECT_EQ(0, battery->GetPowerStore()) << "still off";
	plants[150]->Power->GetBatteryInfo()->SetActive(true);
	World.Step(Frame, 2);
	EXPECT_GT(battery->GetPowerStore(), 0);

	plants[100]->Power->DestroyComponent();
	World.Step(Frame);
	EXPECT_EQ(199, getConsumption());
	EXPECT_TRUE(plants[99]->Power->HasPower());
	TArray<AQPBuildableWire*> wires;
	plants[0]->Connection->GetWires(wires);
	wires[0]->Destroy();
	World.Step(Frame);
	EXPECT_EQ(198, getConsumption());
	EXPECT_FALSE(plants[0]->Power->HasPower());
	EXPECT_EQ(0, plants[0]->Connection->GetNumConnections());
	EXPECT_EQ(200, pole->Connection->GetNumConnections()) << "the other plants and the source";
}
