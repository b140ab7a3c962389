#include "Async/TaskGraphInterfaces.h"
#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "EngineUtils.h"
#include "Framework/QPGameMode.h"
#include "JoinedPlayers.h"
#include "RailwayBench.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Railways/TrainConstants.h"
#include "RecordedSounds.h"
#include "ScreenKeys.h"

namespace
{
	class MultiplayerRailway : public FJoinedPlayersTest
	{
	protected:
		/**
		 * Describes what a player sees of the railway: connections of tracks, positions of switches and aspects of signals. The server and
		 * all clients have the same block numbers, but loading a save changes them.
		 */
		static FString Describe(UWorld* world, bool withBlocks = true)
		{
			const auto describeEnd = [](const UQPRailroadTrackConnectionComponent* end)
			{
				TArray<FString> neighbours;
				for (const UQPRailroadTrackConnectionComponent* const other : end->GetConnections())
				{
					neighbours.Add(
						other && other->GetTrack() ? other->GetTrack()->GetActorLocation().ToString() : TEXT("unknown"));
				}
				return FString::Printf(TEXT("%d of [%s]"), end->GetSwitchPosition(), *FString::Join(neighbours, TEXT("; ")));
			};
			TArray<FString> lines;
			for (const AQPBuildableRailroadTrack* const track : FRailwayBench(world).GetTracks())
			{
				lines.Add(FString::Printf(TEXT("track %s, %.0f long, block %d: %s, %s"), *track->GetActorLocation().ToString(),
					track->GetLength(), withBlocks ? track->GetSignalBlockID() : 0, *describeEnd(track->GetConnection(0)),
					*describeEnd(track->GetConnection(1))));
			}
			for (const AQPBuildableRailroadSignal* const signal : TActorRange<AQPBuildableRailroadSignal>(world))
			{
				lines.Add(FString::Printf(TEXT("signal %s: %d, %d, %d"), *signal->GetActorLocation().ToString(),
					int32(signal->GetAspect()), int32(signal->GetBlockValidation()), signal->GetVisualState()));
			}
			for (const AQPBuildableRailroadSwitchControl* const lever : TActorRange<AQPBuildableRailroadSwitchControl>(world))
			{
				const UQPRailroadTrackConnectionComponent* const end = lever->GetControlledConnection();
				lines.Add(FString::Printf(TEXT("lever %s, of %s: %d of %d, %d"), *lever->GetActorLocation().ToString(),
					end && end->GetTrack() ? *end->GetTrack()->GetActorLocation().ToString() : TEXT("unknown"),
					lever->GetSwitchPosition(), lever->GetNumSwitchPositions(), lever->GetVisualState()));
			}
			lines.Sort();
			return FString::Join(lines, TEXT("\n"));
		}
		void ExpectSame(const FNetMachine& client, const TCHAR* when)
		{
			Bench.Step(80);
			Bench.StepUntil([&] { return Describe(Bench.Server) == Describe(client); });
			EXPECT_EQ(Describe(Bench.Server), Describe(client)) << FString(when);
		}
	};
}

TEST_F(MultiplayerRailway, TracksSwitchesAndSignalsAreReplicated)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FRailwayBench railway(Bench.Server);
	const TArray<AQPBuildableRailroadTrack*> line =
		railway.Lay({{0, 0, 0}, {4000, 0, 0}, {8000, 0, 0}, {12000, 0, 0}, {16000, 0, 0}});
	const TArray<AQPBuildableRailroadTrack*> branch = railway.Lay({{4000, 0, 0}, {8000, 2000, 0}, {12000, 4000, 0}});
	AQPBuildableRailroadSwitchControl* const lever = railway.AddLever(line[0], 1);
	AQPBuildableRailroadSignal* const signal = railway.AddSignal(line[1], 1);
	railway.AddSignal(line[2], 1);
	railway.AddSignal(branch[0], 1, TEXT("Build_PathSignal"));
	ExpectSame(ann, TEXT("laid while she looks"));
	EXPECT_EQ(2, lever->GetNumSwitchPositions());

	lever->ToggleSwitchPosition();
	ExpectSame(ann, TEXT("another way"));
	EXPECT_EQ(1, Bench.FindCopy(ann, lever)->GetSwitchPosition());
	const auto isShown = [&](auto* thing)
	{
		constexpr int32 StateValue = 12;
		const auto* const copy = Bench.FindCopy(ann, thing);
		return copy->GetVisualState() > 0 && copy->template FindComponentByClass<UQPColoredInstanceMeshProxy>()->GetShownValue(
												 StateValue) == copy->GetVisualState();
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return isShown(lever) && isShown(signal); })) << "by its lamps and its handle";

	const TArray<AQPBuildableRailroadTrack*> parts = AQPBuildableRailroadTrack::Split(line[2], 1500, true);
	railway.AddSignal(parts[0], 1);
	AQPBuildableRailroadTrack::Split(line[0], 2500, true);
	railway.Lay({{10000, -6000, 0}, {10000, 0, 0}});
	railway.Lay({{14000, -3000, 0}, {14000, 3000, 0}});
	ExpectSame(ann, TEXT("cut and crossed"));
	const FString before = Describe(Bench.Server, false);
	ExpectSame(Join(TEXT("Ben")), TEXT("for somebody who joins late"));

	Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Line"));
	WaitForBackgroundTasks();
	Bench.RemoveClient(ann);
	Bench.Server.Browse(TEXT("memory://FlatGround?listen?loadgame=Line"));
	FNetMachine& again = Join(TEXT("Ann"));
	ExpectSame(again, TEXT("after a load"));
	EXPECT_EQ(before, Describe(Bench.Server, false));
	EXPECT_EQ(1, AQPRailroadSubsystem::Get(Bench.Server.GetWorld())->GetTrackGraphs().Num());
}

TEST_F(MultiplayerRailway, TrainsStopAtTheSamePlaceOnClients)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FRailwayBench railway(Bench.Server);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 3000, 0}, {8000, 3000, 0}, {16000, 3000, 0}});
	AQPBuildableRailroadStation* const station = railway.AddStation({19200, 3000, 0}, {1, 0, 0}, 1);
	AQPTrain* const train = railway.AddTrain(line[0], 4000, 1);
	Bench.Step(30);
	AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, engine) != nullptr; }));
	railway.Schedule(train, {station}, 10);
	double farthest = 0;
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			farthest = FMath::Max(farthest, Bench.FindCopy(ann, engine)->GetActorLocation().X);
			return train->IsDocked();
		},
		120));
	constexpr double Unseen = 30;
	EXPECT_LT(farthest, engine->GetActorLocation().X + Unseen) << "or it slides back";

	// The train honks before it leaves. If this message was lost, nobody would send it again.
	Bench.Network.SetConditions({});
	EXPECT_TRUE(Bench.StepUntil([&] { return IsHeardIn(ann, TEXT("Sound_ShortHorn")); }, 30));
}

TEST_F(MultiplayerRailway, LetsTrainsLeaveForAllAfterDelayedPackets)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FRailwayBench railway(Bench.Server);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 3000, 0}, {8000, 3000, 0}, {16000, 3000, 0}});
	AQPBuildableRailroadStation* const station = railway.AddStation({19200, 3000, 0}, {1, 0, 0}, 1);
	// Stays red, because no signal leads out of its block.
	AQPBuildableRailroadSignal* const signal = railway.AddSignal(line[1], 1);
	AQPTrain* const train = railway.AddTrain(line[0], 4000, 1);
	AQPRailroadVehicle* const engine = train->GetFirstVehicle();
	Bench.Step(30);
	railway.Schedule(train, {station});
	constexpr double Stop = 16000 - TrainConstants::SIGNAL_STOP_OFFSET;
	ASSERT_TRUE(Bench.StepUntil([&] { return engine->GetActorLocation().X > Stop - 4; }, 60));
	// The train stops on the client before earlier positions of it arrive from the server.
	Bench.Network.SetConditions({.Delay = 1.2f});
	Bench.Step(4 * Bench.Second);
	Bench.Network.SetConditions({});
	IQPDismantleInterface::Execute_Dismantle(signal);
	ASSERT_TRUE(Bench.StepUntil([&] { return engine->GetActorLocation().X > Stop + 1000; }, 30));
	EXPECT_GT(Bench.FindCopy(ann, engine)->GetActorLocation().X, Stop + 500);
}

TEST_F(MultiplayerRailway, PlayersCanUseSwitchLevers)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPCharacterPlayer* const body = GetBody(ann);
	const FVector place = body->GetActorLocation() + FVector(300, -250, -90);
	FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadTrack* const trunk = railway.LayOne(place - FVector(4000, 0, 0), place);
	railway.LayOne(place, place + FVector(4000, 0, 0));
	AQPBuildableRailroadTrack* const branch = railway.LayOne(place, place + FVector(4000, -2000, 0));
	AQPBuildableRailroadSwitchControl* const lever = railway.AddLever(trunk, 1);
	LookAtThing(Bench, ann, lever);
	const FText words = IQPUseableInterface::Execute_GetLookAtDecription(body->GetBestUsableActor(), body, FUseState());
	EXPECT_TRUE(words.ToString().Contains(TEXT("switch"))) << words.ToString();

	const auto use = [&]
	{
		UseThing(Bench, ann, lever);
		Bench.Settle(Second / 2);
		return Bench.FindCopy(ann, trunk)->GetConnection(1)->GetSwitchPosition();
	};
	EXPECT_EQ(1, use());
	EXPECT_EQ(0, use());
	railway.AddVehicle(AQPFreightWagon::StaticClass(), branch, 1000);
	EXPECT_EQ(0, use()) << "something stands on it";
}

TEST_F(MultiplayerRailway, AcceptsWagonsReplicatedBeforeTheirTracks)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadTrack* const track = railway.LayOne({0, 0, 0}, {4000, 0, 0});
	Bench.HoldActor(ann, track);
	AQPRailroadVehicle* const wagon = railway.AddVehicle(AQPFreightWagon::StaticClass(), track, 1000);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, wagon) != nullptr; }));
	Bench.Settle(Second / 2);
	EXPECT_FALSE(Bench.FindCopy(ann, wagon)->GetTrackPosition().IsValid());
	Bench.HoldActor(ann, track, false);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ann, wagon)->GetTrackPosition().IsValid(); }));
	EXPECT_TRUE(Bench.FindCopy(ann, track)->IsOccupied());
	EXPECT_EQ(1000, Bench.FindCopy(ann, wagon)->GetTrackPosition().Offset);
}

TEST_F(MultiplayerRailway, RefusesDuplicateStationNames)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadStation* const station = railway.AddStation({0, 3000, 0}, {1, 0, 0});
	railway.AddStation({8000, 3000, 0}, {1, 0, 0})->GetStationIdentifier()->SetStationName(FText::FromString(TEXT("Coal")));
	OpenThing(Bench, ann, station);
	WriteOnScreen(Bench, ann, TEXT("coal "), TEXT("Rename"));
	ExpectOnScreen(Bench, ann, TEXT("Another station already has this name"));
	PressOnScreen(Bench, ann, TEXT("Okay"));
	WriteOnScreen(Bench, ann, TEXT("Ore"), TEXT("Rename"));
	ExpectOnScreen(Bench, ann, TEXT("Name: Ore"));
}

TEST_F(MultiplayerRailway, KeepsLongStationNamesThatDifferOnlyAtTheEnd)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadStation* const first = railway.AddStation({0, 3000, 0}, {1, 0, 0});
	AQPBuildableRailroadStation* const second = railway.AddStation({8000, 3000, 0}, {1, 0, 0});
	for (const auto& [station, name] :
		{TPair<AQPBuildableRailroadStation*, const TCHAR*>(first, TEXT("Выгрузка железной руды у северного озера 1")),
			{second, TEXT("Выгрузка железной руды у северного озера 2")}})
	{
		OpenThing(Bench, ann, station);
		WriteOnScreen(Bench, ann, name, TEXT("Rename"));
		ExpectOnScreen(Bench, ann, *(FString(TEXT("Name: ")) + name));
		PressOnScreen(Bench, ann, TEXT("Close"));
	}
}

TEST_F(MultiplayerRailway, SignalsReconnectToTracksRebuiltAfterLoading)
{
	{
		const FRailwayBench railway(Bench.Server);
		const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 0, 0}, {4000, 0, 0}, {8000, 0, 0}, {12000, 0, 0}});
		railway.AddSignal(line[0], 1);
		railway.AddSignal(line[1], 1);
		Bench.Step(4);
		IQPDismantleInterface::Execute_Dismantle(line[1]);
		Bench.Server->GetAuthGameMode<AQPGameMode>()->TriggerWorldSave(TEXT("Gap"));
		WaitForBackgroundTasks();
	}
	Bench.Server.Browse(TEXT("memory://FlatGround?listen?loadgame=Gap"));
	Bench.Step(4);
	FRailwayBench(Bench.Server).LayOne({4000, 0, 0}, {8000, 0, 0});
	Bench.Step(4);
	for (const AQPBuildableRailroadSignal* const signal : TActorRange<AQPBuildableRailroadSignal>(Bench.Server))
	{
		EXPECT_TRUE(signal->HasValidConnections()) << signal->GetActorLocation().ToString();
	}
}
