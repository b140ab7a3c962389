// What players use the things in Content/Railways for

#include "Hearing.h"
#include "RailwayBench.h"
#include "Railways/QPBuildableTrainPlatformCargo.h"
#include "TypingPlayers.h"

namespace
{
	/** Ann appears 15 m beside the middle of a line with two stations, and a train with an engine at each end. */
	class Railways : public FTypingPlayersTest
	{
	protected:
		/** @param length   length of the line between the two platforms, in meters */
		void Lay(double length, const TCHAR* platforms)
		{
			constexpr double Station = 3200;
			const double half = length * 50;
			const FRailwayBench railway(Bench.Server);
			const FVector middle = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(0, 1500, 0);
			const FVector way(1, 0, 0);
			const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({middle - way * half, middle, middle + way * half});
			UClass* const type = LoadSample<AActor>(TEXT("Railways"), platforms);
			West = railway.AddStation(middle - way * (half + Station), -way, 1, type);
			East = railway.AddStation(middle + way * (half + Station), way, 1, type);
			Train = railway.AddTrain(line[1], float(half) - 900, 1, true);
			Bench.Step(Second);
		}
		/** Types the command that the screen suggests, and expects the answer. */
		void Obey(const char* answer)
		{
			FString command = ReadScreen(Ann);
			command.Split(TEXT("with \"Press "), nullptr, &command);
			command.Split(TEXT("\""), &command, nullptr);
			const FTCHARToUTF8 text(*command);
			Play({{text.Get(), answer}});
		}
		/** Inventory of the platform behind the station. */
		static UQPInventoryComponent* GetGoods(const AQPBuildableRailroadStation* station)
		{
			return CastChecked<AQPBuildableTrainPlatformCargo>(FRailwayBench::GetPlatforms(station)[0])->GetInventory();
		}

		AQPBuildableRailroadStation* West = nullptr;
		AQPBuildableRailroadStation* East = nullptr;
		AQPTrain* Train = nullptr;
	};
}

TEST_F(Railways, DriversCanChooseTheDirectionOfTheNextSwitch)
{
	Lay(200, TEXT("Build_EmptyPlatform"));
	Play({{"Turn 90 -6"}, {"N Track", "connects to Track; leads to the"}, {"Click"}, {"Turn 65 -3"}, {"Click"}, {"Wait 2"},
		{"N Block Signal"}, {"Turn -67 -6"}, {"Click"}, {"Q"}, {"WalkTo Block Signal"},
		{"E", "Blocked: add another signal where trains leave the tracks"}, {"Wait 0", "For trains that drive"}, {"Close"},
		{"WalkTo Switch Lever", "Switch Lever: leads trains to the left"}, {"E", "leads trains to the right"},
		{"WalkTo Engine Car"}, {"E", "the next switch leads to the right"}, {"A", "the next switch leads to the left"}});
	EXPECT_TRUE(CanLook());
	Play({{"R"}, {"Autopilot on", "Train cannot continue: it has no stops"}, {"Wait 0", "\"Cannot continue: "}});
}

TEST_F(Railways, NewCarsAreAddedAtTheEndOfTheTrain)
{
	Lay(200, TEXT("Build_EmptyPlatform"));
	const AQPRailroadVehicle* const last = Train->GetLastVehicle();
	Play({{"N Engine Car"}, {"Turn 180 -10", "from a station of its railway; This has to be placed on a railway track\""},
		{"WalkTo End of Engine Car"}, {"Click", "Built Engine Car"}});
	EXPECT_NE(Train->GetLastVehicle(), last);
}

TEST_F(Railways, DriversAreToldTheNextStopAndGapsInTheTrack)
{
	Lay(200, TEXT("Build_GoodsPlatform"));
	Play({{"WalkTo Engine Car"}, {"E", "Engine Car: 0 km/h"}, {"R"},
		{"Stop at First Halt", "The train waits only where a goods or tank platform"}});
	AQPBuildableRailroadTrack* const track =
		Train->GetLastVehicle()->GetTrackPosition().Track->GetConnection(0)->GetConnection()->GetTrack();
	const FVector ends[] = {track->GetConnection(0)->GetComponentLocation(), track->GetConnection(1)->GetComponentLocation()};
	IQPDismantleInterface::Execute_Dismantle(track);
	// Tracks that end side by side have no gap between them.
	const FRailwayBench railway(Bench.Server);
	for (const double aside : {5000, 5800})
	{
		railway.LayOne(ends[0] + FVector(0, aside, 0), ends[1] + FVector(0, aside, 0));
	}
	Play({{"Autopilot on", "Train cannot continue: it cannot reach its next stop, because the track has a gap"},
		{"Wait 0", "\"Cannot continue: it cannot reach its next stop"},
		{"Wait 0", "The smallest gap in the tracks is 100 m between"}, {"Wait 0", "0 km/h; cannot continue to First Halt"}});
	railway.LayOne(ends[0], ends[1]);
	Play({{"Wait 0", "km/h; drives automatically to First Halt"}, {"Wait 30"}, {"Wait 0", "0 km/h; stopped at First Halt"}});
}

TEST_F(Railways, CarryGoodsToAContainer)
{
	Lay(60, TEXT("Build_GoodsPlatform"));
	GetGoods(West)->AddStack(FInventoryStack(7, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Coal"))));
	const FRailwayBench railway(Bench.Server);
	railway.Schedule(Train, {West, East});
	Build("Machines/Build_SmallContainer", {42, 34}, 90);
	Play({{"WalkTo Goods Platform"}, {"E"}, {"Unload", "Unloads trains"}, {"Close"}, {"N Slow Belt"},
		{"WalkTo End of Goods Platform", "the outlet of Goods Platform"}, {"Click"},
		{"LookAt Small Container", "the inlet of Small Container"}, {"Click"}, {"Q"}, {"WalkTo Small Container"}, {"E"}});
	Bench.Step(500, 0.15f);
	ExpectOnScreen(Bench, Ann, TEXT("7 Coal"));
	EXPECT_TRUE(GetGoods(East)->IsEmpty()) << "or they would never end";
	Play({{"Close"}, {"WalkTo Station"}});
	EXPECT_TRUE(Bench.StepUntil([&] { return ReadScreen(Ann).Contains(TEXT("Station: the next train is ")); }, 60))
		<< ReadScreen(Ann);
}

TEST_F(Railways, FillTanksWithinMinutes)
{
	Lay(60, TEXT("Build_TankPlatform"));
	constexpr int32 Liters = 1'000'000;
	const TSubclassOf<UQPItemDescriptor> water = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Water"));
	GetGoods(East)->AddStack(FInventoryStack(Liters, water));
	Build("Pipes/Build_RoundTank", {42, 36});
	Play({{"WalkTo Round Tank"}, {"N Pipe"}, {"WalkTo End of Tank Platform", "the outlet of Tank Platform"}, {"Click"},
		{"WalkTo Round Tank", "Round Tank"}, {"Click"}, {"Q"}, {"WalkTo Round Tank"}, {"E"}});
	Bench.Step(100, 0.15f);
	EXPECT_LT(GetGoods(East)->GetNumItems(water), Liters - 50'000);
	ExpectOnScreen(Bench, Ann, TEXT("of 500 m³ Water"));
}

TEST_F(Railways, PreviewWarnsOfPlatformsWhereNoCarsStop)
{
	Play({{"N Station"}, {"Turn 0 -4"}, {"Mouse Wheel Up 9"}, {"Click"}, {"Wait 1"}, {"N Goods Platform"},
		{"Turn 24 -4", "no cars stop there: look at the other end of the station"}, {"Turn -48 -4", "connects to Station"},
		{"Wait 1"}});
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("no cars stop there")));

	// The warning contains the command that leads to the other end.
	Play({{"Turn 48 -4", "no cars stop there"}});
	Obey("connects to Station");
	Play({{"Wait 1"}});
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("no cars stop there"))) << ReadScreen(Ann);

	// Beyond the wrong end, Ann cannot see the other one.
	const AQPBuildableRailroadStation* const station = *TActorIterator<AQPBuildableRailroadStation>(Bench.Server);
	const FVector place = station->GetActorLocation() + station->GetActorForwardVector() * 2500 + FVector(0, 0, 100);
	FindBodyOnServer(Bench, Ann)->TeleportTo(place, FRotator::ZeroRotator);
	Bench.Settle();
	Play({{"LookAt Station", "look at the other end of the station from another side"}});
}

TEST_F(Railways, NewStationsDoNotTrapTheirBuilder)
{
	// Ann stands between the track and the hall.
	Play({{"N Station"}, {"Turn 0 -26.5"}, {"Mouse Wheel Up 9"}, {"Click"}, {"Wait 1"}, {"Q"}, {"Turn 90 0"}});
	const FVector place = GetBody(Ann)->GetActorLocation();
	Play({{"Hold W 2"}});
	EXPECT_GT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place), 500);
}

TEST_F(Railways, WaitingTrainsNameTheTrainThatBlocksThem)
{
	Lay(200, TEXT("Build_EmptyPlatform"));
	const FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadTrack* const platform = FRailwayBench::GetPlatforms(East)[0]->GetRailroadTrack();
	railway.AddSignal(platform->GetConnection(0)->GetConnection()->GetTrack(), 1);
	railway.AddTrain(platform, 800)->SetTrainName(FText::AsCultureInvariant(TEXT("Stone Train")));
	railway.Schedule(Train, {East});
	Play({{"WalkTo Engine Car"}, {"E", "; waits at a blocked signal, whose window tells why"}, {"R"}});
	// Trains that leave the station also need a signal.
	railway.AddSignal(platform, 0)->SetActorRotation(FRotator(0, 180, 0));
	Play({{"Wait 0", "The train waits at a red signal for Stone Train"}});
}

TEST_F(Railways, SuggestHowToCloseAGapInTheTrack)
{
	const FVector begin = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 0);
	const FVector end = begin + FVector(4400, 0, 0), way = FRotator(0, -46, 0).Vector(), wayOn = FRotator(0, 6, 0).Vector();
	const FRailwayBench railway(Bench.Server);
	AQPBuildableRailroadTrack* const first = railway.LayOne(begin - way * 5000, begin);
	railway.LayOne(end, end + wayOn * 5000);
	Play({{"N Track"}, {"WalkTo End of Track 1"}, {"Click"},
		{"WalkTo End of Track 2", "Dismantle Track 1, and build it again 14 m shorter: 36 m long, straight"}, {"Q"}});
	IQPDismantleInterface::Execute_Dismantle(first);
	railway.LayOne(begin - way * 5000, begin - way * 1400);
	Play({{"Wait 3"}, {"N Track"}, {"WalkTo End of Track 3"}, {"Click"},
		{"WalkTo End of Track 2", "its end connects to a track"}});
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("too sharply"))) << ReadScreen(Ann);
}

TEST_F(Railways, NeverSuggestRebuildingATrackWithABranch)
{
	const FVector begin = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1000, 0, 0);
	const FVector end = begin + FVector(4400, 0, 0), way = FRotator(0, -46, 0).Vector() * 5000;
	const FRailwayBench railway(Bench.Server);
	railway.Lay({begin - way, begin, begin + way});
	railway.LayOne(end, end + FRotator(0, 6, 0).Vector() * 5000);
	Play({{"N Track"}, {"Turn 0 -5", "leads ahead to the left"}, {"Click"}, {"WalkTo End of Track 3", "too sharply"}});
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("build it again"))) << ReadScreen(Ann);
}

TEST_F(Railways, SignalsCanBePlacedForBothDirections)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	FRailwayBench(Bench.Server).Lay({feet + FVector(1500, -3000, 0), feet + FVector(1500, 0, 0), feet + FVector(1500, 3000, 0)});
	Play({{"N Block Signal"}, {"Turn -8 -5", "for trains that drive to the right"}});
	Obey("for trains that drive to the left");
}

TEST_F(Railways, SignalPreviewSaysIfAStationHidesTheTrack)
{
	const FVector joint = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(1500, 0, 0);
	const FVector way(0, 1600, 0);
	const FRailwayBench railway(Bench.Server);
	railway.LayOne(joint - way, joint);
	railway.AddStation(joint + way, way);
	Play({{"N Block Signal"}, {"Turn -8 -5", "look at the other track from another side"}});
}

TEST_F(Railways, HintSaysHowToContinueATrack)
{
	// From a distance, Ann looks at the new track in front of its end.
	Play({{"N Track"}, {"Turn 0 -8"}, {"Click"}, {"Turn 0 -2"}, {"Click", "Built Track. To continue at its end, look there"}});
	Obey("connects to Track; leads ahead");
}

TEST_F(Railways, WalkToFindsTheOtherEndForTheSecondClick)
{
	const FVector feet = FindBodyOnServer(Bench, Ann)->GetActorLocation() * FVector(1, 1, 0);
	FRailwayBench(Bench.Server).LayOne(feet + FVector(1000, 500, 0), feet + FVector(1000, 3000, 0));
	Play({{"N Track"}, {"WalkTo End of Track", "connects to Track"}, {"Click"},
		{"WalkTo End of Track", "its end connects to a track"}});
}

TEST_F(Railways, BuildingSoundsNameTheTrack)
{
	Play(
		{{"N Track"}, {"Turn 40 -8"}, {"Click"}, {"Turn -40"}, {"Hold W 12"}, {"Turn 40"}, {"Click", "Built Track"}, {"Wait 1"}});
	const FString sounds = FString::Join(FHearing().Listen(*GetController(Ann)), TEXT("; "));
	EXPECT_TRUE(sounds.Contains(TEXT(" of Track, "))) << ReadScreen(Ann);
}
