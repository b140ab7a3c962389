#include "Engine/World.h"
#include "JoinedPlayers.h"
#include "Math/RandomStream.h"
#include "RailwayBench.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "SampleContent.h"
#include "SampleRailwayRequests.h"
#include "ScreenKeys.h"

// Timetables that several players change at the same time

namespace
{
	class TimeTables : public FJoinedPlayersTest, public testing::WithParamInterface<EHost>
	{
	protected:
		TimeTables() : FJoinedPlayersTest(TEXT("FlatGround"), GetParam()) {}

		/** Seats the players in locomotives of one train, and opens its window for each of them. */
		void Seat(const TArray<const FNetMachine*>& players)
		{
			AQPBuildableRailroadTrack* const line = Railway.Lay({{0, 3000, 0}, {9000, 3000, 0}, {18000, 3000, 0}})[0];
			for (int32 index = 0; index < 6; ++index)
			{
				Stations.Add(Railway.AddStation({double(19600 + 1600 * index), 3000, 0}, {1, 0, 0})->GetStationIdentifier());
				Stations.Last()->SetStationName(FText::FromString(FString::Printf(TEXT("Halt %c"), TEXT('A') + index)));
			}
			for (int32 number = 0; number < players.Num(); ++number)
			{
				AQPRailroadVehicle* const engine = Railway.AddVehicle(
					LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_EngineCar")), line, 7200 - 1600 * number);
				if (!Engines.IsEmpty())
				{
					Railway.Subsystem->CoupleTrains(Engines.Last(), engine);
				}
				Engines.Add(CastChecked<AQPLocomotive>(engine));
			}
			Bench.Step(Second);
			for (int32 index = 0; index < players.Num(); ++index)
			{
				ASSERT_TRUE(Engines[index]->DriverEnter(FindBody(*players[index])));
				Bench.Step(Second);
				players[index]->GetScreen().Tap(EKeys::R);
			}
			Bench.Step(Second);
		}
		/** Returns the player's body on the server. */
		AQPCharacterPlayer* FindBody(const FNetMachine& player) const
		{
			return &player == &Bench.Server ? GetBody(player) : FindBodyOnServer(Bench, player);
		}
		AQPRailroadTimeTable* GetTable() const { return Engines[0]->GetTrain()->GetTimeTable(); }

		const FRailwayBench Railway{Bench.Server};
		TArray<AQPTrainStationIdentifier*> Stations;
		TArray<AQPLocomotive*> Engines;
	};
}

TEST_P(TimeTables, KeepWhatEachPlayerChanges)
{
	TArray<const FNetMachine*> players = {&Join(TEXT("Ann")), &Join(TEXT("Ben")), &Join(TEXT("Cid"))};
	if (GetParam() == EHost::Playing)
	{
		players[1] = &Bench.Server;
	}
	ASSERT_NO_FATAL_FAILURE(Seat(players));
	Bench.Network.SetConditions({.Delay = 0.1f, .Jitter = 0.05f, .Loss = 0.05f});
	FRandomStream random(1);
	TMap<AQPTrainStationIdentifier*, int32> expected;
	for (int32 round = 0; round < 30 && !HasFailure(); ++round)
	{
		FString done;
		for (int32 index = 0; index < players.Num(); ++index)
		{
			AQPTrainStationIdentifier* const station = Stations[random.RandHelper(Stations.Num())];
			PressOnScreen(Bench, *players[index], TEXT("Stop at ") + station->GetStationName().ToString());
			++expected.FindOrAdd(station);
			done += FString::Printf(TEXT("%d adds %s\n"), index, *station->GetStationName().ToString());
		}
		Bench.Step(2 * Second);
		for (const auto& [station, count] : expected)
		{
			int32 found = 0;
			for (const FTimeTableStop& stop : GetTable()->GetStops())
			{
				found += stop.Station == station;
			}
			EXPECT_EQ(found, count) << station->GetStationName().ToString() << " in round " << round << "\n" << done;
		}
	}
}

INSTANTIATE_TEST_SUITE_P(
	, TimeTables, testing::ValuesIn(BothHosts), [](const auto& info) { return testing::PrintToString(info.param); });
