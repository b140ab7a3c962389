#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayBench.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPLocomotive.h"
#include "Railways/RailroadNavigation.h"
#include "SampleContent.h"
#include "TestWorld.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

using EResult = ERailroadPathFindingResult;

namespace
{
	class TrainNavigation : public testing::Test
	{
	protected:
		TrainNavigation()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Railway(World)
		{
		}
		~TrainNavigation() override { TestHooks::ResetAll(); }

		/** Adds a station for which trains stop at the track's second end. */
		AQPBuildableRailroadStation* AddStation(AQPBuildableRailroadTrack* track)
		{
			AQPBuildableRailroadStation* const station = World.Spawn<AQPBuildableRailroadStation>(track->GetActorLocation());
			const FProperty* const member = FindFProperty<FProperty>(station->GetClass(), TEXT("mRailroadTrack"));
			*member->ContainerPtrToValuePtr<TObjectPtr<AQPBuildableRailroadTrack>>(station) = track;
			track->GetConnection(1)->SetStation(station);
			return station;
		}
		/** Returns the path as the names of its tracks. */
		FString Find(
			const AQPRailroadVehicle* locomotive, const AQPBuildableRailroadStation* station, bool ignoresSignals = false)
		{
			World.Step();
			const FRailroadPathFindingResult result = FRailroadNavigation::FindPathSync(
				CastChecked<AQPLocomotive>(locomotive), station, {.bIgnoreSignals = ignoresSignals});
			FString names;
			for (const FRailroadPathPoint& point : result.Path ? result.Path->PathPoints : TArray<FRailroadPathPoint>())
			{
				names += Names.FindRef(point.TrackConnection->GetTrack());
			}
			return result.Result == EResult::RPFR_Unreachable ? FString(TEXT("no way")) : names;
		}

		FTestWorld World;
		FRailwayBench Railway;
		TMap<const AQPBuildableRailroadTrack*, FString> Names;
	};
}

TEST_F(TrainNavigation, FindsTheShortestWayThatSignalsAllow)
{
	// From a to e: straight through b and c, or the longer way through x and y
	const auto lay = [&](const TCHAR* name, const FVector& begin, const FVector& end)
	{
		AQPBuildableRailroadTrack* const track = Railway.LayOne(begin, end);
		Names.Add(track, name);
		return track;
	};
	AQPBuildableRailroadTrack* const a = lay(TEXT("a"), {0, 0, 0}, {4000, 0, 0});
	AQPBuildableRailroadTrack* const b = lay(TEXT("b"), {4000, 0, 0}, {8000, 0, 0});
	AQPBuildableRailroadTrack* const c = lay(TEXT("c"), {8000, 0, 0}, {12000, 0, 0});
	lay(TEXT("x"), {4000, 0, 0}, {8000, 2000, 0});
	lay(TEXT("y"), {8000, 2000, 0}, {12000, 0, 0});
	AQPBuildableRailroadTrack* const e = lay(TEXT("e"), {12000, 0, 0}, {16000, 0, 0});
	AQPBuildableRailroadTrack* const far = Railway.LayOne({0, 30000, 0}, {4000, 30000, 0});
	const AQPBuildableRailroadStation* const station = AddStation(e);
	const AQPRailroadVehicle* const locomotive = Railway.AddVehicle(AQPLocomotive::StaticClass(), a, 1000);

	EXPECT_EQ(TEXT("abce"), Find(locomotive, station));
	EXPECT_EQ(TEXT("no way"), Find(locomotive, AddStation(far)));
	AddStation(b);
	EXPECT_EQ(TEXT("axye"), Find(locomotive, station)) << "not through another station";
	b->GetConnection(1)->SetStation(nullptr);
	AQPBuildableRailroadSignal* const against = Railway.AddSignal(c, 0);
	EXPECT_EQ(TEXT("axye"), Find(locomotive, station)) << "not against a signal";
	EXPECT_EQ(TEXT("abce"), Find(locomotive, station, true));
	Railway.AddSignal(b, 1);
	EXPECT_EQ(TEXT("abce"), Find(locomotive, station)) << "there are signals for both ways now";
	EXPECT_TRUE(IsValid(against));

	// A train on the station's track has arrived, unless it has passed the place to stop. This track has no way back.
	EXPECT_EQ(TEXT("e"), Find(Railway.AddVehicle(AQPLocomotive::StaticClass(), e, 3200), station));
	EXPECT_EQ(TEXT("no way"), Find(Railway.AddVehicle(AQPLocomotive::StaticClass(), e, 3500), station));

	// A path must not begin by passing a signal from behind either.
	const AQPRailroadVehicle* const turning = Railway.AddVehicle(AQPLocomotive::StaticClass(), c, 3000);
	EXPECT_EQ(TEXT("ce"), Find(turning, station));
	Railway.AddSignal(e, 0);
	EXPECT_EQ(TEXT("no way"), Find(turning, station));
	EXPECT_EQ(TEXT("ce"), Find(turning, station, true));
}
