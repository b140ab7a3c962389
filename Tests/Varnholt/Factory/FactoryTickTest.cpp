#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Core/TestHooks.h"
#include "FactoryTick/QPFactoryTickSettings.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformProcess.h"
#include "Player/QPPlayerController.h"
#include "TestBuildings.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

AFactoryGameMode::AFactoryGameMode()
{
	PlayerControllerClass = AQPPlayerController::StaticClass();
}

void ATestMachine::Factory_Tick(float dt)
{
	Steps.Add(dt);
	LastSteps += AQPBuildableSubsystem::IsLastFactorySubStep();
	Number = (Number + GetUniqueID() + Steps.Num()) * 6364136223846793005ull;
}

ATestRefinery::ATestRefinery()
{
	for (int32 index = 0; index < 2; ++index)
	{
		Outputs[index] = CreateDefaultSubobject<UQPFactoryConnectionComponent>(*FString::Printf(TEXT("Output%i"), index));
		Outputs[index]->SetupAttachment(RootComponent);
		Outputs[index]->mDirection = EFactoryConnectionDirection::FCD_OUTPUT;
		Outputs[index]->SetForwardPeekAndGrabToBuildable(true);
	}
}

bool ATestRefinery::Factory_GrabOutput_Implementation(
	UQPFactoryConnectionComponent* connection, FInventoryItem& out_item, float&, TSubclassOf<UQPItemDescriptor>)
{
	LastAsked = connection;
	if (IsAsked.Exchange(true))
	{
		HaveMet = true;
	}
	FPlatformProcess::Sleep(0.0001f);
	out_item = FInventoryItem(UQPItemDescriptor::StaticClass());
	++NumGiven;
	IsAsked = false;
	return true;
}

namespace
{
	/** An exact binary fraction, so that the sums of steps are exact as well. */
	constexpr float Step = 0.015625f;

	class FactoryTick : public testing::Test
	{
	protected:
		FactoryTick()
		{
			UQPFactoryTickSettings* const settings = GetMutableDefault<UQPFactoryTickSettings>();
			settings->mMaxFactoryDeltaTime = Step;
			settings->mMaxSubsteps = 8;
			FTestWorld::FOptions options;
			options.GameMode = AFactoryGameMode::StaticClass();
			World = MakeUnique<FTestWorld>(options);
			Factory = AQPBuildableSubsystem::Get(static_cast<UWorld*>(*World));
		}
		~FactoryTick() override
		{
			World.Reset();
			GetMutableDefault<UQPFactoryTickSettings>()->ReloadConfig();
			TestHooks::ResetAll();
		}

		static void SetVariable(const TCHAR* name, int32 value)
		{
			IConsoleManager::Get().FindConsoleVariable(name)->Set(value, ECVF_SetByConsole);
		}

		TUniquePtr<FTestWorld> World;
		AQPBuildableSubsystem* Factory;
	};
}

TEST_F(FactoryTick, SplitsLongFramesIntoEqualSteps)
{
	struct FCase
	{
		float Frame;
		int32 Steps;
		float Length;
	};
	const FCase cases[] = {
		{0.f, 1, 0.f},
		{Step / 2, 1, Step / 2},
		{Step, 1, Step},
		{2 * Step, 2, Step},
		{2.5f * Step, 3, 2.5f * Step / 3},
		{8 * Step, 8, Step},
		{100.f, 8, Step},
	};
	ATestMachine* const machine = World->Spawn<ATestMachine>();
	float time = 0.f;
	for (const FCase& frame : cases)
	{
		machine->Steps.Reset();
		machine->LastSteps = 0;
		Factory->TickFactory(frame.Frame, LEVELTICK_All);
		time += frame.Length * float(frame.Steps);
		EXPECT_EQ(machine->Steps.Num(), frame.Steps) << frame.Frame;
		EXPECT_FLOAT_EQ(machine->Steps[0], frame.Length) << frame.Frame;
		EXPECT_EQ(machine->LastSteps, 1);
		EXPECT_FLOAT_EQ(Factory->GetFactorySimulationTime(), time);
	}
	Factory->TickFactory(Step, LEVELTICK_ViewportsOnly);
	EXPECT_FLOAT_EQ(Factory->GetFactorySimulationTime(), time);
}

TEST_F(FactoryTick, WorksWithInvalidSettings)
{
	UQPFactoryTickSettings* const settings = GetMutableDefault<UQPFactoryTickSettings>();
	settings->mMaxFactoryDeltaTime = 0.f;
	settings->mMaxSubsteps = 0;
	ATestMachine* const machine = World->Spawn<ATestMachine>();
	Factory->TickFactory(0.1f, LEVELTICK_All);
	EXPECT_EQ(machine->Steps.Num(), 2);
}

TEST_F(FactoryTick, TicksEachMachineOnceWithAllThreadSettings)
{
	TArray<ATestMachine*> machines;
	for (int32 index = 0; index < 300; ++index)
	{
		machines.Add(World->Spawn<ATestMachine>());
	}
	const AQPBuildable* const wall = World->Spawn<AQPBuildable>();
	EXPECT_EQ(Factory->GetAllBuildablesRef().Num(), 301);
	EXPECT_FALSE(wall->mFactoryTickFunction.bCanEverTick);

	struct FSwitches
	{
		int32 Parallel, Grouped, Groups, Unbalanced;
	};
	const FSwitches cases[] = {
		{0, 1, 100, 1}, {1, 1, 100, 1}, {1, 1, 7, 0}, {1, 0, 100, 1}, {0, 0, -5, 0}, {1, 1, 0, 1}, {1, 1, 2'000'000'000, 1}};
	TArray<uint64> expected;
	for (const FSwitches& switches : cases)
	{
		SetVariable(TEXT("t.UseParallelTick"), switches.Parallel);
		SetVariable(TEXT("t.UseGroupedParallelFactoryBuildingsTick"), switches.Grouped);
		SetVariable(TEXT("t.ParallelTickGroupSize"), switches.Groups);
		SetVariable(TEXT("t.FactoryTickUnbalanced"), switches.Unbalanced);
		TArray<uint64> numbers;
		for (ATestMachine* const machine : machines)
		{
			machine->Steps.Reset();
			machine->Number = 0;
		}
		for (int32 frame = 0; frame < 5; ++frame)
		{
			Factory->TickFactory(3 * Step, LEVELTICK_All);
		}
		for (const ATestMachine* const machine : machines)
		{
			ASSERT_EQ(machine->Steps.Num(), 15);
			numbers.Add(machine->Number);
		}
		if (expected.IsEmpty())
		{
			expected = numbers;
		}
		EXPECT_EQ(numbers, expected);
	}

	for (const int32 index : {17, 299, 0, 295, 1})
	{
		machines[index]->Destroy();
		machines[index] = nullptr;
	}
	Factory->TickFactory(Step, LEVELTICK_All);
	for (const ATestMachine* const machine : machines)
	{
		EXPECT_TRUE(!machine || machine->Steps.Num() == 16) << "the others go on";
	}
	EXPECT_EQ(Factory->GetAllBuildablesRef().Num(), 296);
}

namespace
{
	/** Belts that the test connects by hand: each output to the next input. */
	class ConveyorLines : public FactoryTick
	{
	protected:
		ATestBelt* Add(AQPBuildableConveyorBase* upstream, AQPBuildableConveyorBase* downstream)
		{
			ATestBelt* const belt = World->SpawnDeferred<ATestBelt>();
			if (upstream)
			{
				upstream->GetConnection1()->SetConnection(belt->GetConnection0());
			}
			if (downstream)
			{
				belt->GetConnection1()->SetConnection(downstream->GetConnection0());
			}
			belt->FinishSpawning(FTransform::Identity, true);
			return belt;
		}

		/** Returns the conveyors of each line, from output to input. Expects that each conveyor has the id of its line. */
		TArray<TArray<AQPBuildableConveyorBase*>> GetLines() const
		{
			TArray<TArray<AQPBuildableConveyorBase*>> lines;
			const TArray<TUniquePtr<FConveyorTickGroup>>& groups = Factory->GetConveyorLines().GetLines();
			for (int32 id = 0; id < groups.Num(); ++id)
			{
				const TArray<AQPBuildableConveyorBase*>& line = lines[lines.Add(groups[id]->Conveyors)];
				for (int32 index = 0; index < line.Num(); ++index)
				{
					EXPECT_EQ(line[index]->GetConveyorBucketID(), id);
				}
			}
			return lines;
		}

		FTestPlayer Host{*World};
	};

	using FLine = TArray<AQPBuildableConveyorBase*>;
}

TEST_F(ConveyorLines, AreUpdatedWhenBeltsAreAddedOrRemoved)
{
	ATestBelt* const first = Add(nullptr, nullptr);
	ATestBelt* const other = Add(nullptr, nullptr);
	ATestBelt* const third = Add(nullptr, nullptr);
	EXPECT_EQ(GetLines().Num(), 3);

	ATestBelt* const second = Add(first, third);
	EXPECT_EQ(GetLines(), (TArray<FLine>{{third, second, first}, {other}}));

	ATestBelt* const closing = Add(third, first);
	EXPECT_EQ(GetLines()[0].Num(), 4);
	closing->GetConnection0()->ClearConnection();
	closing->GetConnection1()->ClearConnection();
	closing->Destroy();
	EXPECT_EQ(GetLines()[0].Num(), 3);

	second->GetConnection0()->ClearConnection();
	second->GetConnection1()->ClearConnection();
	second->Destroy();
	EXPECT_EQ(GetLines().Num(), 3);
	other->Destroy();
	third->Destroy();
	EXPECT_EQ(GetLines(), (TArray<FLine>{{first}}));
}

TEST_F(ConveyorLines, KeepOrderAndItemsAfterRandomChanges)
{
	const FRandomStream random(7);
	TArray<ATestBelt*> belts;
	int32 numItems = 0;
	const auto countItems = [&]
	{
		int32 count = 0;
		for (const ATestBelt* const belt : belts)
		{
			count += belt->GetItems().Num();
		}
		return count;
	};
	const auto findFree = [&](bool isInput) -> ATestBelt*
	{
		TArray<ATestBelt*> free;
		for (ATestBelt* const belt : belts)
		{
			if (!(isInput ? belt->GetConnection0() : belt->GetConnection1())->IsConnected())
			{
				free.Add(belt);
			}
		}
		return free.IsEmpty() || random.RandRange(0, 2) == 0 ? nullptr : free[random.RandRange(0, free.Num() - 1)];
	};
	const auto leave = [](AQPBuildableConveyorBase* belt)
	{
		AQPBuildableConveyorBase* neighbours[2] = {};
		UQPFactoryConnectionComponent* const ends[] = {belt->GetConnection0(), belt->GetConnection1()};
		for (int32 index = 0; index < 2; ++index)
		{
			if (const UQPFactoryConnectionComponent* const partner = ends[index]->GetConnection())
			{
				neighbours[index] = Cast<AQPBuildableConveyorBase>(partner->GetOuterBuildable());
				ends[index]->ClearConnection();
			}
		}
		return TPair<AQPBuildableConveyorBase*, AQPBuildableConveyorBase*>(neighbours[0], neighbours[1]);
	};
	for (int32 turn = 0; turn < 400; ++turn)
	{
		const int32 chosen = belts.IsEmpty() ? INDEX_NONE : random.RandRange(0, belts.Num() - 1);
		const int32 action = belts.Num() < 6 ? 0 : random.RandRange(0, belts.Num() > 40 ? 9 : 5);
		if (action < 3)
		{
			// The new belt may join two lines, or close a loop.
			belts.Add(Add(findFree(false), findFree(true)));
			belts.Last()->SetItems({{FInventoryItem(UQPItemDescriptor::StaticClass()), 400},
				{FInventoryItem(UQPItemDescriptor::StaticClass()), 100}});
			numItems += 2;
		}
		else if (action == 3)
		{
			// Replaces a belt, as an upgrade does. The new one may have fewer connections.
			ATestBelt* const old = belts[chosen];
			const auto [upstream, downstream] = leave(old);
			belts[chosen] = Add(upstream == old ? nullptr : upstream, downstream == old ? nullptr : downstream);
			belts[chosen]->SetItems(old->TakeItems());
			old->Destroy();
		}
		else
		{
			numItems -= belts[chosen]->GetItems().Num();
			leave(belts[chosen]);
			belts[chosen]->Destroy();
			belts.RemoveAt(chosen);
		}
		if (turn % 3)
		{
			Factory->TickFactory(Step, LEVELTICK_All);
		}

		ASSERT_EQ(numItems, countItems()) << "turn " << turn;
		int32 numSorted = 0;
		for (const FLine& line : GetLines())
		{
			numSorted += line.Num();
			for (int32 index = 1; index < line.Num(); ++index)
			{
				ASSERT_EQ(line[index]->GetConnection1(), line[index - 1]->GetConnection0()->GetConnection()) << "turn " << turn;
			}
			const UQPFactoryConnectionComponent* const next = line[0]->GetConnection1()->GetConnection();
			ASSERT_TRUE(!next || next == line.Last()->GetConnection0()) << "turn " << turn << ": it goes on elsewhere";
		}
		ASSERT_EQ(belts.Num(), numSorted) << "turn " << turn;
	}
}

TEST_F(ConveyorLines, NeverGrabFromOneBuildingConcurrently)
{
	ATestBelt* const belts[] = {Add(nullptr, nullptr), Add(nullptr, nullptr), Add(nullptr, nullptr)};
	Factory->TickFactory(Step, LEVELTICK_All);
	// The refinery is connected to lines that already exist.
	ATestRefinery* const refinery = World->SpawnDeferred<ATestRefinery>();
	refinery->Outputs[0]->SetConnection(belts[0]->GetConnection0());
	refinery->Outputs[1]->SetConnection(belts[2]->GetConnection0());
	refinery->FinishSpawning(FTransform::Identity, true);
	for (int32 tick = 0; tick < 100; ++tick)
	{
		Factory->TickFactory(Step, LEVELTICK_All);
	}
	EXPECT_FALSE(refinery->HaveMet);
	EXPECT_EQ(10, refinery->NumGiven) << "both belts are full";
}

TEST_F(ConveyorLines, GrabFromOneBuildingInOutputOrder)
{
	ATestRefinery* const refinery = World->SpawnDeferred<ATestRefinery>();
	refinery->FinishSpawning(FTransform::Identity, true);
	for (int32 turn = 0; turn < 3; ++turn)
	{
		ATestBelt* const later = Add(nullptr, nullptr);
		ATestBelt* const first = Add(nullptr, nullptr);
		refinery->Outputs[1]->SetConnection(later->GetConnection0());
		refinery->Outputs[0]->SetConnection(first->GetConnection0());
		Factory->TickFactory(Step, LEVELTICK_All);
		EXPECT_EQ(2 * turn + 2, refinery->NumGiven);
		EXPECT_EQ(refinery->Outputs[1], refinery->LastAsked);
		for (ATestBelt* const belt : {later, first})
		{
			belt->GetConnection0()->ClearConnection();
			belt->Destroy();
		}
	}
}
