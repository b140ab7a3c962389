// Two people at machines of their own in the camp's factory.

#include "../Players/JoinedPlayers.h"

#include "Engine/NetConnection.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "Machines/QPBuildableGeneratorFuel.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Power/QPBuildableCircuitSwitch.h"
#include "Power/QPPowerCircuit.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Recipes/QPRecipe.h"
#include "SampleRequests.h"
#include "SampleRound.h"

namespace
{
	class FactoryRound : public FJoinedPlayersTest
	{
	protected:
		FactoryRound() : FJoinedPlayersTest(TEXT("Camp")) {}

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
		USampleRequests* Ask(const FNetMachine& client) const { return USampleRequests::Get(GetBody(client)); }
		void Open(const FNetMachine& client, AActor* thing)
		{
			OnServer(client)->SetActorLocation(
				thing->GetActorLocation() + (&client == &Ann ? FVector(-350, 0, 100) : FVector(0, -350, 100)));
			Bench.Step(8);
			Ask(client)->Server_Open(Bench.FindCopy(client, thing));
			EXPECT_TRUE(Bench.StepUntil(
				[&] { return Ask(client)->GetOpened() && Ask(client)->GetOpened() == Bench.FindCopy(client, thing); }));
		}

		/** What players read of a machine without opening it. */
		static FString DescribeOutside(const AQPBuildableFactory& machine)
		{
			const AQPBuildableManufacturer* const maker = Cast<AQPBuildableManufacturer>(&machine);
			return FString::Printf(TEXT("%s: works %d, power %d, paused %d, recipe %s"), *machine.GetClass()->GetName(),
				machine.IsProducing(), machine.HasPower(), machine.IsProductionPaused(),
				maker ? *GetNameSafe(maker->GetCurrentRecipe()) : TEXT("-"));
		}
		/** What its window shows besides. */
		static FString DescribeInside(const AQPBuildableFactory& machine)
		{
			FString text = FString::Printf(TEXT(", clock %f (%f), yield %f (%f)"), machine.GetCurrentPotential(),
				machine.GetPendingPotential(), machine.GetCurrentProductionBoost(), machine.GetPendingProductionBoost());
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
		/** What differs between the server and the machines that should show the same; empty when nothing does. */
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

TEST_F(FactoryRound, LooksTheSameToAllAfterEachStep)
{
	Open(Ben, Find<AActor>(TEXT("Build_WoodBurner")));
	FSampleRound round(GetController(Ann), ESampleRound::Factory);
	for (int32 done = 0; !round.IsOver();)
	{
		Bench.Step();
		round.Tick(1.f / 32);
		if (round.GetNumStepsDone() != done)
		{
			done = round.GetNumStepsDone();
			EXPECT_TRUE(Bench.StepUntil([&] { return FindDifference().IsEmpty(); }, 3.f))
				<< "after step " << done << ": " << FindDifference();
		}
	}
	EXPECT_EQ(round.GetFailure(), TEXT(""));
}
