#include "Engine/World.h"
#include "JoinedPlayers.h"
#include "Math/RandomStream.h"
#include "RailwayBench.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "TestConditions.h"

#include <cstdlib>

// Timetables that several players change at the same time

namespace
{
	using FStops = TArray<FTimeTableStop>;

	FString GetName(const FTimeTableStop& stop)
	{
		return stop.Station ? stop.Station->GetStationName().ToString() : TEXT("?");
	}
	bool DoesWait(const FTimeTableStop& stop)
	{
		return stop.DockingRuleSet.DockingDefinition == ETrainDockingDefinition::TDD_FullyLoadUnload;
	}
	int32 CountStops(const FStops& stops, const FString& name)
	{
		return stops.FilterByPredicate([&name](const FTimeTableStop& stop) { return GetName(stop) == name; }).Num();
	}
	FStops GetStopsOf(const AQPRailroadVehicle& vehicle)
	{
		const AQPRailroadTimeTable* const table = vehicle.GetTrain()->GetTimeTable();
		return table ? table->GetStops() : FStops();
	}
	FString Describe(const FStops& stops)
	{
		return FString::JoinBy(stops, TEXT(", "),
			[](const FTimeTableStop& stop) { return GetName(stop) + (DoesWait(stop) ? TEXT(" (waits)") : TEXT("")); });
	}

	enum class EChange : uint8
	{
		Add,
		Remove,
		Wait,
		MoveUp
	};

	class TimeTables : public FJoinedPlayersTest, public testing::WithParamInterface<EHost>
	{
	protected:
		/** If the server has a player of its own, this is the second player. */
		TimeTables() : FJoinedPlayersTest(TEXT("FlatGround"), GetParam())
		{
			Players = {&Join(TEXT("Ann")), GetParam() == EHost::Playing ? &Bench.Server : &Join(TEXT("Ben")), &Join(TEXT("Cid"))};
		}

		/** Builds a train with a locomotive for each player and a car between them. Seats the players, and opens the train's window. */
		void Seat()
		{
			AQPBuildableRailroadTrack* const line = Railway.Lay({{0, 3000, 0}, {12000, 3000, 0}, {24000, 3000, 0}})[0];
			for (int32 index = 0; index < 5; ++index)
			{
				Stations.Add(Railway.AddStation({25600. + 1600 * index, 3000, 0}, {1, 0, 0})->GetStationIdentifier());
				Stations.Last()->SetStationName(FText::FromString(FString::Printf(TEXT("Halt %c"), TEXT('A') + index)));
			}
			Railway.AddStation({25600, 9000, 0}, {1, 0, 0})->GetStationIdentifier()->SetStationName(INVTEXT("Elsewhere"));
			const TSubclassOf<AQPRailroadVehicle> type = LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_EngineCar"));
			for (int32 index = 0; index < 2 * Players.Num() - 1; ++index)
			{
				Vehicles.Add(Railway.AddVehicle(type, line, 10000 - 1600 * index));
				if (index > 0)
				{
					Railway.Subsystem->CoupleTrains(Vehicles[index - 1], Vehicles[index]);
				}
			}
			Bench.Step(2 * Second);
			for (int32 index = 0; index < Players.Num(); ++index)
			{
				const FNetMachine& player = *Players[index];
				ASSERT_TRUE(Vehicles[2 * index]->DriverEnter(
					&player == &Bench.Server ? GetBody(player) : FindBodyOnServer(Bench, player)));
				Bench.Step(Second);
				ASSERT_TRUE(Bench.StepUntil([&] { return GetEngine(index)->IsLocallyControlled(); }));
				player.GetScreen().Tap(EKeys::R);
				ASSERT_TRUE(WaitForControl(Bench, player, TEXT("Stop at Halt E")));
				EXPECT_FALSE(ReadScreen(player).Contains(TEXT("Stop at Elsewhere"))) << "no track leads there";
			}
			Bench.Step(Second);
		}
		/** Returns the player's copy of their locomotive. */
		AQPLocomotive* GetEngine(int32 player) const
		{
			AQPRailroadVehicle* const engine = Vehicles[2 * player];
			return CastChecked<AQPLocomotive>(
				Players[player] == &Bench.Server ? engine : Bench.FindCopy(*Players[player], engine));
		}
		FStops GetStopsSeenBy(int32 player) const { return GetStopsOf(*GetEngine(player)); }
		FStops GetStops(int32 player = 0) const { return GetStopsOf(*Vehicles[2 * player]); }
		/** Returns false if the player does not have the button. */
		bool Change(int32 player, EChange change, int32 index)
		{
			const FNetMachine& machine = *Players[player];
			const int32 number = index + 1;
			const FString button = change == EChange::Add      ? TEXT("Stop at ") + Stations[index]->GetStationName().ToString()
								   : change == EChange::Remove ? FString::Printf(TEXT("Remove %d"), number)
								   : change == EChange::MoveUp ? FString::Printf(TEXT("Move up %d"), number)
								   : DoesWait(GetStopsSeenBy(player)[index])
									   ? FString::Printf(TEXT("Wait a fixed time at %d"), number)
									   : FString::Printf(TEXT("Wait until loaded at %d"), number);
			const bool isThere = FindOnScreen(*GetBaseUI(machine), button) != nullptr;
			if (isThere)
			{
				PressOnScreen(Bench, machine, button);
			}
			return isThere;
		}

		const FRailwayBench Railway{Bench.Server};
		TArray<const FNetMachine*> Players;
		TArray<AQPTrainStationIdentifier*> Stations;
		TArray<AQPRailroadVehicle*> Vehicles;
	};
}

TEST_P(TimeTables, KeepSimultaneousChangesOfAllPlayers)
{
	ASSERT_NO_FATAL_FAILURE(Seat());
	Bench.Network.SetConditions({.Delay = 0.1f, .Jitter = 0.05f, .Loss = 0.05f});
	const char* const rounds = std::getenv("TIMETABLE_ROUNDS");
	FRandomStream random(FTestConditions::Get().Seed);
	TMap<FString, int32> expected;
	for (int32 round = 0; round < (rounds ? std::atoi(rounds) : 6) && !HasFailure(); ++round)
	{
		FString done = FString::Printf(TEXT("Round %d\n"), round);
		const FString before = Describe(GetStops());
		TSet<FGuid> removed;
		TMap<FGuid, TSet<bool>> waits;
		for (int32 player = 0; player < Players.Num(); ++player)
		{
			const FStops seen = GetStopsSeenBy(player);
			const int32 index = random.RandHelper(seen.Num());
			const FTimeTableStop stop = seen.IsEmpty() ? FTimeTableStop() : seen[index];
			constexpr EChange changes[] = {EChange::Add, EChange::Add, EChange::Remove, EChange::Wait, EChange::MoveUp};
			const EChange change = changes[random.RandHelper(seen.IsEmpty() ? 1 : UE_ARRAY_COUNT(changes))];
			if (change == EChange::Remove && Change(player, change, index))
			{
				expected[GetName(stop)] -= removed.Contains(stop.Id) ? 0 : 1;
				removed.Add(stop.Id);
				done += FString::Printf(TEXT("%d removes %s\n"), player, *GetName(stop));
			}
			else if (change == EChange::Wait && Change(player, change, index))
			{
				waits.FindOrAdd(stop.Id).Add(!DoesWait(stop));
				done += FString::Printf(TEXT("%d waits at %s: %d\n"), player, *GetName(stop), !DoesWait(stop));
			}
			else if (change == EChange::MoveUp && Change(player, change, index))
			{
				done += FString::Printf(TEXT("%d moves %s up\n"), player, *GetName(stop));
			}
			else
			{
				const int32 station = random.RandHelper(Stations.Num());
				ASSERT_TRUE(Change(player, EChange::Add, station));
				const FString added = Stations[station]->GetStationName().ToString();
				++expected.FindOrAdd(added);
				done += FString::Printf(TEXT("%d adds %s\n"), player, *added);
			}
		}
		Bench.Settle(2 * Second);
		done = before + TEXT("\n") + done + Describe(GetStops());
		for (const auto& [name, count] : expected)
		{
			EXPECT_EQ(CountStops(GetStops(), name), count) << name << "\n" << done;
		}
		for (const FTimeTableStop& stop : GetStops())
		{
			const TSet<bool>* const chosen = waits.Find(stop.Id);
			EXPECT_TRUE(!chosen || chosen->Contains(DoesWait(stop))) << GetName(stop) << "\n" << done;
		}
		for (int32 player = 0; player < Players.Num(); ++player)
		{
			EXPECT_EQ(Describe(GetStopsSeenBy(player)), Describe(GetStops())) << player;
		}
	}
}

/** On a slow connection, players press the next button before the server has answered. Its answer then lacks the latest change. */
TEST_P(TimeTables, AddUpQuickPressesOfAGuest)
{
	const struct
	{
		TArray<FString> Buttons;
		FString Expected;
	} cases[] = {
		{{TEXT("Remove 1"), TEXT("Remove 1"), TEXT("Remove 1")}, TEXT("")},
		{{TEXT("Remove 3"), TEXT("Remove 2")}, TEXT("Halt A")},
		{{TEXT("Move up 3"), TEXT("Move up 2"), TEXT("Remove 3")}, TEXT("Halt C, Halt A")},
		{{TEXT("Remove 1"), TEXT("Wait until loaded at 1")}, TEXT("Halt B (waits), Halt C")},
		{{TEXT("Stop at Halt D"), TEXT("Stop at Halt D")}, TEXT("Halt A, Halt B, Halt C, Halt D, Halt D")},
	};
	ASSERT_NO_FATAL_FAILURE(Seat());
	Bench.Network.SetConditions({.Delay = 0.4f});
	for (const auto& [buttons, expected] : cases)
	{
		Vehicles[0]->GetTrain()->NewTimeTable()->SetStops({{Stations[0]}, {Stations[1]}, {Stations[2]}});
		Bench.Settle(2 * Second);
		for (const FString& button : buttons)
		{
			PressOnScreen(Bench, *Players[0], button);
			Bench.Step(Second / 2);
		}
		Bench.Settle(2 * Second);
		EXPECT_EQ(Describe(GetStops()), expected) << FString::Join(buttons, TEXT(", "));
		EXPECT_EQ(Describe(GetStopsSeenBy(0)), expected) << FString::Join(buttons, TEXT(", "));
	}
}

/** Players who send their changes meanwhile find them in the time table of their own locomotive. */
TEST_P(TimeTables, KeepNewStopsWhenTheTrainIsSplitAndCoupled)
{
	ASSERT_NO_FATAL_FAILURE(Seat());
	ASSERT_TRUE(Change(0, EChange::Add, 0));
	Bench.Settle(Second);
	Bench.Network.SetConditions({.Delay = 0.4f});
	ASSERT_TRUE(Change(0, EChange::Add, 1));
	ASSERT_TRUE(Change(2, EChange::Add, 2));
	Vehicles[0]->GetTrain()->SetTrainName(FText::FromString(TEXT("Ore")));
	Vehicles[3]->Destroy();
	ASSERT_NE(Vehicles[0]->GetTrain(), Vehicles[4]->GetTrain());
	Bench.Step(2 * Second);
	EXPECT_EQ(Describe(GetStops(0)), TEXT("Halt A, Halt B"));
	EXPECT_EQ(Describe(GetStops(2)), TEXT("Halt A, Halt C"));

	// The train of Vehicles[4] remains, with its own time table.
	ASSERT_TRUE(Change(0, EChange::Add, 3));
	AQPRailroadVehicle* const car =
		Railway.AddVehicle(Vehicles[0]->GetClass(), Vehicles[0]->GetTrackPosition().Track.Get(), 10000 - 1600 * 3);
	Railway.Subsystem->CoupleTrains(Vehicles[4], car);
	Railway.Subsystem->CoupleTrains(car, Vehicles[2]);
	Bench.Step(2 * Second);
	EXPECT_EQ(Describe(GetStops(0)), TEXT("Halt A, Halt C, Halt D"));
}

INSTANTIATE_TEST_SUITE_P(
	, TimeTables, testing::ValuesIn(BothHosts), [](const auto& info) { return testing::PrintToString(info.param); });
