// Two clients in the factory of the camp

#include "../Players/JoinedPlayers.h"

#include "Components/SkeletalMeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Customization/QPFactoryCustomizationData.h"
#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Machines/QPManufacturerClipboard.h"
#include "Machines/QPProductionStatus.h"
#include "Power/QPBuildablePriorityPowerSwitch.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Power/QPPowerInfoComponent.h"
#include "Recipes/QPRecipe.h"
#include "RecordedSounds.h"
#include "SampleContent.h"
#include "SampleMachineRequests.h"
#include "SampleRequests.h"
#include "SampleRound.h"
#include "TestMachines.h"

#include <limits>

namespace
{
	class MachineReplication : public FJoinedPlayersTest
	{
	protected:
		MachineReplication() : FJoinedPlayersTest(TEXT("Camp")) {}

		template <typename T>
		T* Find(const TCHAR* name) const
		{
			for (T* const building : TActorRange<T>(Bench.Server))
			{
				if (building->GetClass()->GetName() == FString(name) + TEXT("_C"))
				{
					return building;
				}
			}
			return nullptr;
		}
		AQPCharacterPlayer* OnServer(const FNetMachine& client) const
		{
			return CastChecked<AQPCharacterPlayer>(Bench.GetConnection(client)->PlayerController->GetPawn());
		}
		template <typename T = USampleRequests>
		T* Ask(const FNetMachine& client) const
		{
			return USampleRequests::Get<T>(GetBody(client));
		}
		USampleMachineRequests* AskMachine(const FNetMachine& client) const { return Ask<USampleMachineRequests>(client); }
		void Open(const FNetMachine& client, AActor* thing)
		{
			OnServer(client)->SetActorLocation(
				thing->GetActorLocation() + (&client == &Ann ? FVector(-350, 0, 100) : FVector(0, -350, 100)));
			Bench.Step(8);
			Ask(client)->Server_Open(Bench.FindCopy(client, thing));
			EXPECT_TRUE(Bench.StepUntil(
				[&] { return Ask(client)->GetOpened() && Ask(client)->GetOpened() == Bench.FindCopy(client, thing); }));
		}

		/** Stops the supply of new items, and removes those that are on their way. */
		void StopDrills()
		{
			for (AQPBuildableResourceExtractor* const drill : TActorRange<AQPBuildableResourceExtractor>(Bench.Server))
			{
				drill->SetIsProductionPaused(true);
				drill->GetOutputInventory()->Empty();
			}
			for (AQPBuildableConveyorBase* const belt : TActorRange<AQPBuildableConveyorBase>(Bench.Server))
			{
				while (!belt->GetItems().IsEmpty())
				{
					belt->Factory_RemoveItemAt(0);
				}
			}
		}

		/** Describes what players see of a machine without opening it. */
		static FString DescribeOutside(const AQPBuildableFactory& machine)
		{
			const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&machine);
			return FString::Printf(TEXT("%s: light %d, works %d, power %d, paused %d, clock %f, recipe %s"),
				*machine.GetClass()->GetName(), machine.GetProductionIndicatorStatus(), machine.IsProducing(), machine.HasPower(),
				machine.IsProductionPaused(), machine.GetCurrentPotential(),
				maker ? *GetNameSafe(maker->GetCurrentRecipe()) : TEXT("-"));
		}
		/** Describes what the machine's window shows in addition. */
		static FString DescribeInside(const AQPBuildableFactory& machine)
		{
			FString text = FString::Printf(TEXT(", clock (%f), yield %f (%f)"), machine.GetPendingPotential(),
				machine.GetCurrentProductionBoost(), machine.GetPendingProductionBoost());
			machine.ForEachComponent<UQPInventoryComponent>(false,
				[&text](const UQPInventoryComponent* inventory)
				{
					TArray<FInventoryStack> stacks;
					inventory->GetInventoryStacks(stacks);
					for (const FInventoryStack& stack : stacks)
					{
						text += FString::Printf(TEXT(", %d %s"), stack.NumItems, *stack.Item.GetItemClass()->GetName());
					}
				});
			return text;
		}
		static FString DescribeGraph(const AActor& building)
		{
			const UQPPowerCircuit* const grid = building.FindComponentByClass<UQPPowerConnectionComponent>()->GetPowerCircuit();
			if (!grid)
			{
				return TEXT("no grid");
			}
			FPowerCircuitStats stats;
			grid->GetStats(stats);
			FString text = grid->IsFuseTriggered() ? TEXT("blown") : TEXT("whole");
			for (int32 index = 0; index < UQPPowerCircuit::GetNumGraphPoint(stats); ++index)
			{
				FPowerGraphPoint point;
				stats.GetGraphPointAtIndex(index, point);
				text += FString::Printf(TEXT(" %.3f/%.3f/%.3f"), point.Consumed, point.Produced, point.ProductionCapacity);
			}
			return text;
		}
		/** Returns the differences between the server and the clients that should show the same. Empty if there are none. */
		FString FindDifference() const
		{
			const auto compare = [](const FString& there, const FString& here)
			{ return there == here ? FString() : TEXT("at the server ") + there + TEXT("\nbut ") + here + TEXT("\n"); };
			FString difference;
			for (const FNetMachine* const client : {&Ann, &Ben})
			{
				const AActor* const opened = Ask(*client)->GetOpened();
				for (AQPBuildable* const building : TActorRange<AQPBuildable>(Bench.Server))
				{
					const AQPBuildable* const copy = Bench.FindCopy(*client, building);
					const AQPBuildableFactory* const machine = Cast<AQPBuildableFactory>(building);
					if (machine && copy)
					{
						const AQPBuildableFactory* const machineCopy = static_cast<const AQPBuildableFactory*>(copy);
						difference += compare(DescribeOutside(*machine), DescribeOutside(*machineCopy));
						difference +=
							copy == opened ? compare(DescribeInside(*machine), DescribeInside(*machineCopy)) : FString();
					}
					if (copy && copy == opened &&
						(building->IsA<AQPBuildableCircuitSwitch>() || building->IsA<AQPBuildableGenerator>()))
					{
						difference += compare(DescribeGraph(*building), DescribeGraph(*copy));
					}
				}
			}
			return difference;
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(MachineReplication, ClientsSeeTheSameAfterEachStepOfARound)
{
	Open(Ben, Find<AActor>(TEXT("Build_WoodBurner")));
	const TUniquePtr<FSampleRound> round = FSampleRound::Make(TEXT("PlayFactoryRound"), GetController(Ann));
	for (int32 done = 0; !round->IsOver();)
	{
		Bench.Step();
		Ann.Do([&] { round->Tick(1.f / 32); });
		if (round->GetNumStepsDone() != done)
		{
			done = round->GetNumStepsDone();
			EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); }, 3.f))
				<< "after step " << done << ": " << FindDifference();
		}
	}
	EXPECT_EQ(round->GetFailure(), TEXT(""));
}

TEST_F(MachineReplication, TwoPlayersCanConfigureOneMachineWithoutItemLoss)
{
	const auto findItem = [](const TCHAR* name) { return LoadSample<UQPItemDescriptor>(TEXT("Items"), name); };
	const auto findRecipe = [](const TCHAR* name) { return LoadSample<UQPRecipe>(TEXT("Recipes"), name); };
	const TSubclassOf<UQPItemDescriptor> clockChip = findItem(TEXT("Desc_SpeedChip"));
	const TSubclassOf<UQPItemDescriptor> plate = findItem(TEXT("Desc_IronPlate"));
	const TArray<TSubclassOf<UQPItemDescriptor>> iron = {findItem(TEXT("Desc_IronOre")), findItem(TEXT("Desc_IronIngot")), plate};
	const TSubclassOf<UQPRecipe> recipes[] = {findRecipe(TEXT("Recipe_SmeltIron")), findRecipe(TEXT("Recipe_MeltPlate"))};

	StopDrills();
	AQPBuildableManufacturer* const smelter = Find<AQPBuildableManufacturer>(TEXT("Build_SmallSmelter"));
	for (FNetMachine* const client : {&Ann, &Ben})
	{
		OnServer(*client)->GetInventory()->AddStack(FInventoryStack(3, clockChip));
		Open(*client, smelter);
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); })) << FindDifference();
	const int32 numChips = CountEverywhere(Bench.Server, {clockChip});
	const int32 numIron = CountEverywhere(Bench.Server, iron);

	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	for (int32 round = 0; round < 12; ++round)
	{
		int32 index = round;
		for (FNetMachine* const client : {&Ann, &Ben})
		{
			// The machine has already changed when the second player's requests arrive.
			USampleRequests* const ask = Ask(*client);
			USampleMachineRequests* const askMachine = AskMachine(*client);
			AQPBuildableManufacturer* const machine = Bench.FindCopy(*client, smelter);
			UQPInventoryComponent* const pockets = GetBody(*client)->GetInventory();
			UQPInventoryComponent* const chips = machine->GetPotentialInventory();
			askMachine->Server_SetRecipe(machine, recipes[++index % 2]);
			ask->Server_TakeAll(pockets, machine->GetInputInventory(), index % 2 ? plate : iron[0]);
			if (index % 2)
			{
				ask->Server_TakeAll(chips, pockets, clockChip);
			}
			ask->Server_TakeAll(pockets, chips, clockChip);
			askMachine->Server_SetClock(machine, 1 + 0.5f * float(index % 3));
			askMachine->Server_SetPaused(machine, index % 2 == 0);
		}
		Bench.Step(24);
		ASSERT_EQ(numChips, CountEverywhere(Bench.Server, {clockChip})) << "round " << round;
		ASSERT_EQ(numIron, CountEverywhere(Bench.Server, iron)) << "round " << round;
	}
	EXPECT_TRUE(smelter->IsConfigured());
	EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); })) << FindDifference();

	// A player without room for the ingredients and products finds them in a crate.
	smelter->GetInputInventory()->AddStack(
		FInventoryStack(1, UQPRecipe::GetIngredients(smelter->GetCurrentRecipe())[0].ItemClass));
	smelter->GetOutputInventory()->AddStack(FInventoryStack(1, iron[1]));
	UQPInventoryComponent* const pockets = OnServer(Ann)->GetInventory();
	pockets->Empty();
	pockets->Resize(1);
	pockets->AddStack(FInventoryStack(1, clockChip));
	const int32 numBefore = CountEverywhere(Bench.Server, iron);
	EXPECT_TRUE(smelter->ChangeRecipeFor(OnServer(Ann), nullptr));
	EXPECT_TRUE(smelter->GetInputInventory()->IsEmpty() && smelter->GetOutputInventory()->IsEmpty());
	EXPECT_EQ(numBefore, CountEverywhere(Bench.Server, iron));
}

TEST_F(MachineReplication, PastesClipboardSettingsAsFarAsShardsAllow)
{
	const auto findItem = [](const TCHAR* name) { return LoadSample<UQPItemDescriptor>(TEXT("Items"), name); };
	const TSubclassOf<UQPRecipe> smelt = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
	AQPBuildableManufacturer* const from = Find<AQPBuildableManufacturer>(TEXT("Build_SmallSmelter"));
	AQPBuildableManufacturer* const to =
		Bench.Server->SpawnActor<AQPBuildableManufacturer>(from->GetClass(), FVector(2000, 0, 0), FRotator::ZeroRotator);
	from->SetRecipe(smelt);
	for (int32 slot = 0; slot < 3; ++slot)
	{
		from->GetPotentialInventory()->AddStackToIndex(slot, FInventoryStack(1, findItem(TEXT("Desc_SpeedChip"))), true);
	}
	from->GetPotentialInventory()->AddStackToIndex(3, FInventoryStack(1, findItem(TEXT("Desc_YieldChip"))), true);
	from->SetPendingPotential(2.5f);
	UQPInventoryComponent* const pockets = OnServer(Ann)->GetInventory();
	pockets->AddStack(FInventoryStack(2, findItem(TEXT("Desc_SpeedChip"))));
	pockets->AddStack(FInventoryStack(1, findItem(TEXT("Desc_YieldChip"))));
	// Within reach of both machines, with no window open
	OnServer(Ann)->SetActorLocation((from->GetActorLocation() + to->GetActorLocation()) / 2 + FVector(0, 0, 300));
	Bench.Settle(16);

	AQPPlayerState* const player = GetController(Ann)->GetPlayerState<AQPPlayerState>();
	Ann.Do([&] { player->CopyFactoryClipboard(Bench.FindCopy(Ann, from)); });
	Bench.Settle(16);
	Ann.Do([&] { player->PasteFactoryClipboard(Bench.FindCopy(Ann, to)); });
	Bench.Settle(16);
	EXPECT_EQ(to->GetCurrentRecipe(), smelt);
	EXPECT_FLOAT_EQ(2, to->GetPendingPotential()) << "for two chips";
	EXPECT_FLOAT_EQ(2, to->GetPendingProductionBoost());
	EXPECT_EQ(0, pockets->GetNumItems(findItem(TEXT("Desc_SpeedChip"))));

	Ann.Do([&] { player->PasteFactoryClipboard(Bench.FindCopy(Ann, from)); });
	Bench.Settle(16);
	EXPECT_FLOAT_EQ(2.5f, from->GetPendingPotential()) << "its own settings change nothing";

	from->GetPotentialInventory()->RemoveAllFromIndex(3);
	from->SetPendingPotential(1.2f);
	Ann.Do([&] { player->CopyFactoryClipboard(Bench.FindCopy(Ann, from)); });
	Bench.Settle(16);
	Ann.Do([&] { player->PasteFactoryClipboard(Bench.FindCopy(Ann, to)); });
	Bench.Settle(16);
	EXPECT_FLOAT_EQ(1.2f, to->GetPendingPotential());
	EXPECT_EQ(1, pockets->GetNumItems(findItem(TEXT("Desc_SpeedChip")))) << "less than half of one takes one, too";
	EXPECT_EQ(1, to->GetPotentialInventory()->GetNumItems(findItem(TEXT("Desc_SpeedChip")))) << "the other chip was returned";
	EXPECT_FLOAT_EQ(1, to->GetPendingProductionBoost());
	EXPECT_EQ(1, pockets->GetNumItems(findItem(TEXT("Desc_YieldChip")))) << "the yield chip was returned";
	pockets->AddStack(FInventoryStack(2, findItem(TEXT("Desc_SpeedChip"))));
	to->GetPotentialInventory()->Empty();
	Ann.Do([&] { player->PasteFactoryClipboard(Bench.FindCopy(Ann, to)); });
	Bench.Settle(16);
	EXPECT_EQ(2, pockets->GetNumItems(findItem(TEXT("Desc_SpeedChip")))) << "it takes no more than it needs";

	// The server refuses calls from far away, for another player, and with invalid values.
	UQPManufacturerClipboardRCO* const calls = GetController(Ben)->GetRemoteCallObjectOfClass<UQPManufacturerClipboardRCO>();
	const auto tryToChange = [&](AQPCharacterPlayer* player, float clock)
	{
		calls->Server_PasteSettings(Bench.FindCopy(Ben, to), Bench.FindCopy(Ben, player), nullptr, clock, 1, nullptr, nullptr);
		Bench.Settle(16);
	};
	tryToChange(OnServer(Ann), 1);
	tryToChange(OnServer(Ben), std::numeric_limits<float>::quiet_NaN());
	OnServer(Ben)->SetActorLocation(FVector(-45000, 0, 100));
	tryToChange(OnServer(Ben), 1);
	EXPECT_EQ(to->GetCurrentRecipe(), smelt);
	EXPECT_FLOAT_EQ(1.2f, to->GetPendingPotential());
}

TEST_F(MachineReplication, GeneratorStatusIsShownWithoutOpeningTheirWindow)
{
	AQPBuildableGeneratorFuel* const burner = Find<AQPBuildableGeneratorFuel>(TEXT("Build_WoodBurner"));
	UQPPowerInfoComponent* const press = Find<AQPBuildableManufacturer>(TEXT("Build_SmallSmelter"))->GetPowerInfo();
	// The light of the client's copy listens to this event.
	EProductionStatus shownLight = EProductionStatus::IS_ERROR;
	Bench.FindCopy(Ann, burner)->mOnProductionStatusChanged.AddLambda([&](EProductionStatus light) { shownLight = light; });
	const auto expect = [&](EProductionStatus light, bool hasFuel, const char* when)
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return shownLight == light; })) << when << int32(shownLight);
		for (const AQPBuildableGeneratorFuel* const shown : {burner, Bench.FindCopy(Ann, burner)})
		{
			EXPECT_TRUE(
				Bench.StepUntil([&] { return shown->GetProductionIndicatorStatus() == light && shown->HasFuel() == hasFuel; }))
				<< when << ", at the " << (shown == burner ? "server " : "client ")
				<< int32(shown->GetProductionIndicatorStatus()) << shown->HasFuel();
		}
	};
	expect(EProductionStatus::IS_ERROR, false, "without wood");
	const TSubclassOf<UQPItemDescriptor> wood = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood"));
	ASSERT_EQ(1, burner->GetFuelInventory()->AddStack(FInventoryStack(1, wood)));
	expect(EProductionStatus::IS_PRODUCING, true, "while it burns");
	burner->GetPotentialInventory()->AddStackToIndex(
		0, FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_SpeedChip"))), true);
	expect(EProductionStatus::IS_PRODUCING_WITH_CRYSTAL, true, "with a chip");
	press->SetTargetConsumption(100000);
	expect(EProductionStatus::IS_STANDBY, true, "with a blown fuse");
	press->SetTargetConsumption(1);
	burner->GetPowerInfo()->GetPowerCircuit()->ResetFuse(nullptr);
	expect(EProductionStatus::IS_PRODUCING_WITH_CRYSTAL, true, "with a new fuse");
	burner->GetPotentialInventory()->Empty();
	expect(EProductionStatus::IS_PRODUCING, true, "without the chip");
	burner->GetFuelInventory()->Empty();
	expect(EProductionStatus::IS_ERROR, false, "burnt out");
}

TEST_F(MachineReplication, RejectsInvalidSettingsAndChangesFromAfar)
{
	const auto findRecipe = [](const TCHAR* name) { return LoadSample<UQPRecipe>(TEXT("Recipes"), name); };
	AQPBuildableManufacturer* const smelter = Find<AQPBuildableManufacturer>(TEXT("Build_SmallSmelter"));
	AQPBuildablePriorityPowerSwitch* const gate = Find<AQPBuildablePriorityPowerSwitch>(TEXT("Build_PrioritySwitch"));
	smelter->SetRecipe(findRecipe(TEXT("Recipe_SmeltIron")));
	StopDrills();
	Bench.Step(8);
	const auto describe = [&]
	{
		return DescribeInside(*smelter) + GetNameSafe(smelter->GetCurrentRecipe()) +
			   FString::Printf(TEXT("%d %d %d"), smelter->IsProductionPaused(), gate->IsSwitchOn(), gate->GetPriority());
	};
	const auto tryEverything = [&]
	{
		USampleMachineRequests* const ask = AskMachine(Ann);
		AQPBuildableManufacturer* const machine = Bench.FindCopy(Ann, smelter);
		ask->Server_SetRecipe(machine, nullptr);
		ask->Server_SetRecipe(machine, findRecipe(TEXT("Recipe_MeltPlate")));
		ask->Server_SetClock(machine, 0.5f);
		ask->Server_SetPaused(machine, true);
		ask->Server_SetSwitchOn(Bench.FindCopy(Ann, gate), false);
		ask->Server_SetPriority(Bench.FindCopy(Ann, gate), 5);
		ask->Server_SetRecipe(nullptr, nullptr);
		ask->Server_ResetFuse();
		Bench.Settle(16);
	};
	const FString before = describe();
	tryEverything();
	EXPECT_EQ(before, describe()) << "from afar";
	Open(Ann, smelter);
	OnServer(Ann)->SetActorLocation(FVector(-5000, 0, 100));
	tryEverything();
	EXPECT_EQ(before, describe()) << "gone away with it open";

	Open(Ann, smelter);
	AQPBuildableManufacturer* const machine = Bench.FindCopy(Ann, smelter);
	AskMachine(Ann)->Server_SetClock(machine, std::numeric_limits<float>::quiet_NaN());
	AskMachine(Ann)->Server_SetBoost(machine, std::numeric_limits<float>::infinity());
	AskMachine(Ann)->Server_SetClock(machine, 1000);
	AskMachine(Ann)->Server_SetRecipe(machine, findRecipe(TEXT("Recipe_MixConcrete")));
	Bench.Settle(16);
	EXPECT_EQ(before, describe()) << "not made here, and no more than its chips allow";
	Open(Ann, gate);
	AskMachine(Ann)->Server_SetPriority(Bench.FindCopy(Ann, gate), std::numeric_limits<int32>::max());
	Bench.Settle(16);
	EXPECT_EQ(8, gate->GetPriority());
	EXPECT_EQ(8, Bench.FindCopy(Ann, gate)->GetPriority());
}

TEST_F(MachineReplication, ShowsTheChosenYieldInsteadOfTheMaximum)
{
	const TSubclassOf<UQPItemDescriptor> chip = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_YieldChip"));
	AQPBuildableManufacturer* const smelter = Find<AQPBuildableManufacturer>(TEXT("Build_SmallSmelter"));
	AQPBuildablePriorityPowerSwitch* const gate = Find<AQPBuildablePriorityPowerSwitch>(TEXT("Build_PrioritySwitch"));
	StopDrills();
	TArray<int32> slots;
	smelter->GetSlotsForPowerShardType(EPowerShardType::PST_ProductionBoost, slots);
	ASSERT_EQ(1, smelter->GetPotentialInventory()->AddStackToIndex(slots[0], FInventoryStack(1, chip), true));
	smelter->SetPendingProductionBoost(1);
	Bench.Settle(16);
	// A listener for changed slots, as a window has it
	AQPBuildablePriorityPowerSwitch* const copy = Bench.FindCopy(Ann, gate);
	Bench.FindCopy(Ann, smelter)
		->GetPotentialInventory()
		->OnSlotUpdatedDelegate.AddDynamic(copy, &AQPBuildablePriorityPowerSwitch::SetPriority);
	Open(Ann, smelter);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); })) << FindDifference();

	// Players nearby hear when a machine begins to use its yield chip.
	FAkAudioDevice::Get()->ClearRecords();
	smelter->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron")));
	smelter->GetInputInventory()->AddStack(FInventoryStack(50, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))));
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, smelter)->IsProducing(); }));
	EXPECT_FALSE(IsHeardIn(Ann.GetWorld(), TEXT("Sound_Boost")));
	smelter->SetPendingProductionBoost(2);
	const auto hearsBoost = [&] { return IsHeardIn(Ann.GetWorld(), TEXT("Sound_Boost")); };
	EXPECT_TRUE(Bench.StepUntil(hearsBoost));
	const FVector place = OnServer(Ann)->GetActorLocation();
	OnServer(Ann)->SetActorLocation(FVector(-45000, 0, 100));
	Bench.Step(64);
	FAkAudioDevice::Get()->ClearRecords();
	OnServer(Ann)->SetActorLocation(place);
	EXPECT_TRUE(Bench.StepUntil(hearsBoost)) << "Ann hears the machine again when she is back";
}

TEST_F(MachineReplication, MachineAnimationsRunOnClients)
{
	AQPBuildableManufacturer* const press = Find<AQPBuildableManufacturer>(TEXT("Build_TwoBeltPress"));
	Open(Ann, press);
	const AQPBuildableManufacturer* const copy = Bench.FindCopy(Ann, press);
	const USkeletalMeshComponent* const hammer = copy->FindComponentByClass<USkeletalMeshComponent>();
	EXPECT_TRUE(hammer->bPauseAnims);
	press->GetInputInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"))));
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsProducing() && !hammer->bPauseAnims; }));
	EXPECT_TRUE(Bench.StepUntil([&] { return !copy->IsProducing(); }));
	Bench.Step(8);
	EXPECT_FALSE(hammer->bPauseAnims) << "the hammer finishes its last stroke";

	// The material of a machine glows while it has power.
	const TArray<float>& look = copy->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
	AQPBuildableCircuitSwitch* const gate = Find<AQPBuildableCircuitSwitch>(TEXT("Build_PowerSwitch"));
	for (const bool hasPower : {true, false, true})
	{
		gate->SetSwitchOn(hasPower);
		EXPECT_TRUE(Bench.StepUntil([&] { return look[CustomizationValue::HasPower] == float(hasPower); })) << hasPower;
	}
}

namespace
{
	/** A game whose host plays, too. */
	class HostedMachines : public FJoinedPlayersTest
	{
	protected:
		HostedMachines() : FJoinedPlayersTest(TEXT("FlatGround"), EHost::Playing) {}
	};
}

TEST_F(HostedMachines, HostsCanCopyAndPasteSettings)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Bench.Server) && GetState(Bench.Server); }));
	const FVector place = GetBody(Bench.Server)->GetActorLocation();
	AQPBuildableManufacturer* machines[2];
	for (int32 index = 0; index < 2; ++index)
	{
		machines[index] = Bench.Server->SpawnActor<AQPBuildableManufacturer>(
			LoadSample<AActor>(TEXT("Machines/Build_SmallSmelter")), place + FVector(500, 600 * index, 0), FRotator::ZeroRotator);
	}
	const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron"));
	machines[0]->SetRecipe(recipe);
	machines[0]->SetPendingPotential(0.5f);
	GetState(Bench.Server)->CopyFactoryClipboard(machines[0]);
	GetState(Bench.Server)->PasteFactoryClipboard(machines[1]);
	Bench.Step(8);
	EXPECT_EQ(machines[1]->GetCurrentRecipe(), recipe);
	EXPECT_EQ(machines[1]->GetPendingPotential(), 0.5f);
	machines[0]->SetRecipe(nullptr);
	GetState(Bench.Server)->CopyFactoryClipboard(machines[0]);
	GetState(Bench.Server)->PasteFactoryClipboard(machines[1]);
	Bench.Step(8);
	EXPECT_EQ(machines[1]->GetCurrentRecipe(), nullptr);
}
