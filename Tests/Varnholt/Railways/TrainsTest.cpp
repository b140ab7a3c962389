#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "Math/RandomStream.h"
#include "Power/QPPowerInfoComponent.h"
#include "RailwayRing.h"
#include "Railways/QPLocomotive.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class Trains : public testing::Test
	{
	protected:
		Trains() : World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))}) {}
		~Trains() override { TestHooks::ResetAll(); }

		void Step() { World.Step(1.f / 30); }

		FTestWorld World;
	};
}

TEST_F(Trains, ArriveDespiteSharedJunctions)
{
	FRailwayRing ring(World, 2, 1);
	ring.AddTrains(2, 1);
	EXPECT_TRUE(ring.RunUntilAllArrive(3, 400, [this] { Step(); })) << ring.Describe();
}

TEST_F(Trains, RunWhilePlayersRebuildTheLine)
{
	constexpr int32 NumTrains = 12;
	constexpr int32 NumChanges = 60;
	constexpr int32 FramesBetweenChanges = 45;
	FRailwayRing ring(World, 4);
	ring.AddTrains(NumTrains, 1);
	FRandomStream random(1);
	TArray<FVector> gap;
	AQPBuildableRailroadTrack* branch = nullptr;
	const auto pick = [&](const auto& isRight) -> AQPBuildableRailroadTrack*
	{
		const TArray<AQPBuildableRailroadTrack*> tracks = ring.GetTracks().FilterByPredicate(isRight);
		return tracks.IsEmpty() ? nullptr : tracks[random.RandRange(0, tracks.Num() - 1)];
	};
	// Beside switches, a signal would block the line.
	const auto isFree = [](AQPBuildableRailroadTrack* track)
	{ return !track->GetIsOwnedByPlatform() && track->GetOverlappingTracks().IsEmpty(); };
	const auto isPlain = [&](AQPBuildableRailroadTrack* track)
	{
		const auto& before = track->GetConnection(0)->GetConnections();
		const auto& behind = track->GetConnection(1)->GetConnections();
		return isFree(track) && track->GetLength() > 3000 && before.Num() == 1 && behind.Num() == 1 &&
			   isFree(behind[0]->GetTrack());
	};
	const auto change = [&](int32 number)
	{
		if (!gap.IsEmpty())
		{
			ring.LayOne(gap[0], gap[1]);
			gap.Reset();
			return;
		}
		AQPBuildableRailroadTrack* const track = pick(isPlain);
		ASSERT_TRUE(track) << number;
		UQPRailroadTrackConnectionComponent* const end = track->GetConnection(1);
		switch (number % 4)
		{
		case 0:
			AQPBuildableRailroadTrack::Split(track, float(random.FRandRange(1000, track->GetLength() - 1000)), true);
			break;
		case 1:
			if (!end->GetFacingSignal() && !end->GetTrailingSignal())
			{
				ring.AddSignal(track, 1);
			}
			break;
		case 2:
			if (branch)
			{
				IQPDismantleInterface::Execute_Dismantle(branch);
				branch = nullptr;
				break;
			}
			branch = ring.LayCurve(end->GetConnectorLocation(), end->GetForwardVector(),
				end->GetConnectorLocation() + end->GetForwardVector() * 3000 + end->GetRightVector() * 1500,
				end->GetForwardVector());
			break;
		case 3:
			if (IQPDismantleInterface::Execute_CanDismantle(track) &&
				track->GetConnection(0)->GetForwardVector().Equals(-end->GetForwardVector(), 0.01))
			{
				gap = {track->GetConnection(0)->GetConnectorLocation(), end->GetConnectorLocation()};
				IQPDismantleInterface::Execute_Dismantle(track);
			}
			break;
		}
	};
	const auto describeBlocks = [&ring]
	{
		FString text;
		TMap<const FQPRailroadSignalBlock*, int32> numbers;
		for (const AQPBuildableRailroadTrack* const track : ring.GetTracks())
		{
			const FQPRailroadSignalBlock* const block = track->GetSignalBlock().Pin().Get();
			text += FString::Printf(TEXT("%s in %d: %d, %d\n"), *track->GetName(), numbers.FindOrAdd(block, numbers.Num()),
				block ? int32(block->GetBlockValidation()) : 0, int32(block && block->IsOccupied()));
		}
		return text;
	};
	int32 frame = 0;
	const auto step = [&]
	{
		Step();
		if (frame % (10 * FramesBetweenChanges) == 0)
		{
			// Only the blocks beside changes were updated. Updating all of them must not make a difference.
			const FString blocks = describeBlocks();
			ring.Subsystem->Debug_MarkAllGraphsAsChanged();
			World.Step(0.0001f);
			EXPECT_EQ(describeBlocks(), blocks) << frame;
		}
		if (++frame % FramesBetweenChanges == 0 && frame / FramesBetweenChanges <= NumChanges)
		{
			change(frame / FramesBetweenChanges);
		}
	};
	EXPECT_TRUE(ring.RunUntilAllArrive(3, 600, step)) << ring.Describe();
	for (const AQPTrain* const train : ring.Trains)
	{
		EXPECT_FALSE(train->IsDerailed());
	}
}

TEST_F(Trains, StayOutOfJunctionsWhereACarIsParked)
{
	const FRailwayBench railway(World);
	AQPBuildableRailroadStation* const start = railway.AddStation({0, 0, 0}, {1, 0, 0});
	const TArray<AQPBuildableRailroadTrack*> line =
		railway.Lay({{0, 0, 0}, {6000, 0, 0}, {12000, 0, 0}, {18000, 0, 0}, {24000, 0, 0}, {30000, 0, 0}});
	AQPBuildableRailroadStation* const end = railway.AddStation({31600, 0, 0}, {1, 0, 0});
	railway.AddSignal(line[1], 1, TEXT("Build_PathSignal"));
	railway.AddSignal(line[3], 1);
	railway.AddVehicle(LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_GoodsCar")), line[3], 3000);
	AQPTrain* const train = railway.AddTrain(start->GetRailroadTrack(), 800);
	World.Step(1.f / 30, 3);
	railway.Schedule(train, {end});
	World.Step(1.f / 30, 60 * 30);
	EXPECT_FALSE(train->IsDerailed());
	EXPECT_GT(train->GetFirstVehicle()->GetActorLocation().X, 6000);
	EXPECT_LT(train->GetFirstVehicle()->GetActorLocation().X, 12000);
}

TEST_F(Trains, ContinueWhenThePathBlockAheadBecomesFree)
{
	const FRailwayBench railway(World);
	const TArray<AQPBuildableRailroadTrack*> line =
		railway.Lay({{0, 0, 0}, {6000, 0, 0}, {12000, 0, 0}, {18000, 0, 0}, {24000, 0, 0}, {30000, 0, 0}});
	AQPBuildableRailroadStation* const end = railway.AddStation({31600, 0, 0}, {1, 0, 0});
	railway.AddSignal(line[0], 1, TEXT("Build_PathSignal"));
	const AQPBuildableRailroadSignal* const entry = railway.AddSignal(line[2], 1, TEXT("Build_PathSignal"));
	railway.AddSignal(line[3], 1);
	railway.AddSignal(end->GetRailroadTrack(), 1);
	AQPRailroadVehicle* const parked =
		railway.AddVehicle(LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_GoodsCar")), line[4], 3000);
	AQPTrain* const train = railway.AddTrain(line[1], 1000);
	World.Step(1.f / 30, 3);
	railway.Schedule(train, {end});
	World.Step(1.f / 30, 30 * 30);
	EXPECT_NEAR(train->GetFirstVehicle()->GetActorLocation().X, 18000 - 1800, 10) << railway.Describe();
	IQPDismantleInterface::Execute_Dismantle(parked);
	const auto hasPassed = [&](double x)
	{ return World.StepUntil([&] { return train->GetFirstVehicle()->GetActorLocation().X > x; }, 60, 1.f / 30); };
	const AQPLocomotive* const locomotive = CastChecked<AQPLocomotive>(train->GetFirstVehicle());
	const float idle = locomotive->GetPowerInfo()->GetTargetConsumption();
	EXPECT_TRUE(hasPassed(17000));
	EXPECT_GT(locomotive->GetPowerInfo()->GetTargetConsumption(), idle) << "it speeds up";
	EXPECT_EQ(ERailroadSignalAspect::RSA_Clear, entry->GetAspect());
	EXPECT_TRUE(hasPassed(20000));
	EXPECT_EQ(ERailroadSignalAspect::RSA_Stop, entry->GetAspect()) << "for the next train";
	EXPECT_TRUE(hasPassed(24000)) << railway.Describe();
}

TEST_F(Trains, DismantledTrainsFreeTheirBlock)
{
	const FRailwayBench railway(World);
	const AQPBuildableRailroadStation* const start = railway.AddStation({0, 0, 0}, {1, 0, 0});
	const TArray<AQPBuildableRailroadTrack*> line =
		railway.Lay({{0, 0, 0}, {6000, 0, 0}, {12000, 0, 0}, {18000, 0, 0}, {24000, 0, 0}, {30000, 0, 0}});
	AQPBuildableRailroadStation* const end = railway.AddStation({31600, 0, 0}, {1, 0, 0});
	const AQPBuildableRailroadSignal* const signal = railway.AddSignal(line[1], 1, TEXT("Build_PathSignal"));
	railway.AddSignal(line[3], 1);
	const auto depart = [&]
	{
		AQPTrain* const train = railway.AddTrain(start->GetRailroadTrack(), 800);
		World.Step(1.f / 30, 3);
		railway.Schedule(train, {end});
		return train;
	};
	const AQPTrain* const first = depart();
	ASSERT_TRUE(World.StepUntil([&] { return signal->GetAspect() == ERailroadSignalAspect::RSA_Clear; }, 60, 1.f / 30));
	IQPDismantleInterface::Execute_Dismantle(first->GetFirstVehicle());
	World.Step(1.f / 30, 90);
	EXPECT_EQ(ERailroadSignalAspect::RSA_Stop, signal->GetAspect()) << "others would enter without a check";
	const AQPTrain* const second = depart();
	EXPECT_TRUE(World.StepUntil([&] { return second->GetFirstVehicle()->GetActorLocation().X > 18000; }, 120, 1.f / 30))
		<< railway.Describe();
}

TEST_F(Trains, KeepTheirNextStopWhenEarlierStationsVanish)
{
	const FRailwayBench railway(World);
	TArray<AQPBuildableRailroadStation*> stations;
	for (int32 index = 0; index < 3; ++index)
	{
		stations.Add(railway.AddStation({0, 3000. * index, 0}, {1, 0, 0}));
	}
	World.Step(1.f / 30, 3);
	AQPTrain* const train = railway.AddTrain(stations[0]->GetRailroadTrack(), 800);
	railway.Schedule(train, stations);
	AQPRailroadTimeTable* const table = train->GetTimeTable();
	table->SetCurrentStop(1);
	AQPTrainStationIdentifier* const next = table->GetNextStation();
	IQPDismantleInterface::Execute_Dismantle(stations[0]);
	ASSERT_TRUE(World.StepUntil([&] { return table->GetNumStops() == 2; }, 5, 1.f / 30));
	EXPECT_EQ(next, table->GetNextStation());
}

TEST_F(Trains, ReportSignalsThatBlockTheirRoute)
{
	using EError = ESelfDrivingLocomotiveError;
	const FRailwayBench railway(World);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 0, 0}, {6000, 0, 0}, {12000, 0, 0}});
	AQPBuildableRailroadStation* const end = railway.AddStation({13600, 0, 0}, {1, 0, 0});
	AQPBuildableRailroadStation* const elsewhere = railway.AddStation({0, 9000, 0}, {1, 0, 0});
	// Only trains that come from the station may pass it.
	railway.AddSignal(line[1], 0);
	AQPTrain* const train = railway.AddTrain(line[0], 3000);
	World.Step(1.f / 30, 3);
	for (const auto& [station, error] :
		{std::pair(end, EError::SDLE_StationUnreachableWithSignals), {elsewhere, EError::SDLE_StationUnreachable}})
	{
		railway.Schedule(train, {station});
		EXPECT_TRUE(World.StepUntil([train, reason = error] { return train->GetSelfDrivingError() == reason; }, 60, 1.f / 30));
	}
}

TEST_F(Trains, StopAtRedSignalsWithoutAirBrakes)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Engine.json"), R"({
		"Engine": { "parent": "/Game/Railways/BP_EngineCar", "components": { "MovementComp": { "mMaxAirBrakingEffort": 0 } } }
	})");
	const FRailwayBench railway(World);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 0, 0}, {12000, 0, 0}, {24000, 0, 0}});
	AQPBuildableRailroadStation* const station = railway.AddStation({25600, 0, 0}, {1, 0, 0});
	// The signal never allows a train to pass, because no other signal lets it out again.
	railway.AddSignal(line[0], 1);
	const AQPRailroadVehicle* const engine =
		railway.AddVehicle(LoadClass<AQPRailroadVehicle>(nullptr, TEXT("/Test/Engine.Engine_C")), line[0], 2000);
	World.Step(1.f / 30, 3);
	railway.Schedule(engine->GetTrain(), {station});
	World.Step(1.f / 30, 30 * 60);
	EXPECT_GT(engine->GetActorLocation().X, 9000);
	EXPECT_LT(engine->GetActorLocation().X, 12000);
}

TEST_F(Trains, KeepTheirStopsWhenSplitAndCoupled)
{
	const FRailwayBench railway(World);
	AQPBuildableRailroadTrack* const line = railway.LayOne({0, 3000, 0}, {12000, 3000, 0});
	AQPBuildableRailroadStation* const station = railway.AddStation({13600, 3000, 0}, {1, 0, 0});
	const TSubclassOf<AQPRailroadVehicle> car = LoadSample<AQPRailroadVehicle>(TEXT("Railways"), TEXT("BP_GoodsCar"));
	const auto addCar = [&](int32 place) { return railway.AddVehicle(car, line, 10000 - 1600 * place); };
	const TArray<AQPRailroadVehicle*> cars = {addCar(0), addCar(1), addCar(2)};
	AQPRailroadVehicle* const engine = railway.AddTrain(line, 10000 - 1600 * 3)->GetFirstVehicle();
	railway.Subsystem->CoupleTrains(cars[0], cars[1]);
	railway.Subsystem->CoupleTrains(cars[1], cars[2]);
	engine->GetTrain()->NewTimeTable()->SetStops({{station->GetStationIdentifier()}});
	cars[0]->GetTrain()->NewTimeTable();
	railway.Subsystem->CoupleTrains(cars[2], engine);
	EXPECT_TRUE(engine->GetTrain()->HasTimeTable());
	cars[1]->Destroy();
	ASSERT_NE(cars[0]->GetTrain(), engine->GetTrain());
	EXPECT_TRUE(engine->GetTrain()->HasTimeTable()) << "only the engine can use it";
	engine->Destroy();
	EXPECT_TRUE(cars[2]->GetTrain()->HasTimeTable()) << "until they get a new engine";

	// If both trains have stops, the coupled train keeps those of the first one.
	AQPTrain* const other = railway.AddTrain(line, 2000);
	other->NewTimeTable()->SetStops({{station->GetStationIdentifier()}, {station->GetStationIdentifier()}});
	railway.Subsystem->CoupleTrains(cars[2], other->GetFirstVehicle());
	EXPECT_EQ(1, cars[2]->GetTrain()->GetTimeTable()->GetNumStops());
}

TEST_F(Trains, CanStartBeforeASteepDescent)
{
	constexpr double Top = 8000;
	const FRailwayBench railway(World);
	const TArray<AQPBuildableRailroadTrack*> line =
		railway.Lay({{0, 0, Top}, {8000, 0, Top}, {16000, 0, Top * 2 / 3}, {24000, 0, Top / 3}, {32000, 0, 0}, {40000, 0, 0}});
	AQPTrain* const train = railway.AddTrain(line[0], 4000, 1);
	AQPBuildableRailroadStation* const station = railway.AddStation({41600, 0, 0}, {1, 0, 0});
	World.Step(1.f / 30, 3);
	railway.Schedule(train, {station});
	EXPECT_TRUE(World.StepUntil([&] { return train->GetFirstVehicle()->GetActorLocation().X > 40000; }, 120, 1.f / 30))
		<< railway.Describe();
}

TEST_F(Trains, StayWhereTheyAreParkedOnASlope)
{
	const FRailwayBench railway(World);
	const TArray<AQPBuildableRailroadTrack*> line = railway.Lay({{0, 0, 0}, {8000, 0, 3000}, {16000, 0, 6000}});
	AQPTrain* const train = railway.AddTrain(line[1], 6000, 1);
	AQPRailroadVehicle* const car = train->GetLastVehicle();
	World.Step(1.f / 30, 60);
	const FVector place = car->GetActorLocation();
	train->GetFirstVehicle()->Destroy();
	World.Step(1.f / 30, 60);
	EXPECT_TRUE(car->GetActorLocation().Equals(place, 1)) << car->GetActorLocation().ToString();
	EXPECT_GT(place.X, 12000);
}

/** Trains must not be faster on a slow computer, which has longer frames. */
TEST_F(Trains, GoAsFarInOneLongFrameAsInManyShortOnes)
{
	FRailwayRing ring(World, 2);
	ring.AddTrains(1, 1);
	const AQPTrain* const train = ring.Trains[0];
	constexpr float Speed = 1000;
	ASSERT_TRUE(World.StepUntil([&] { return train->GetSimulationData().Velocity > Speed; }, 60));
	// Trains do not catch up on time beyond the maximum length of a frame.
	for (const auto& [frame, time] : {std::pair(0.03f, 0.03f), {0.07f, 0.07f}, {0.12f, 0.12f}, {1.f, 0.15f}})
	{
		const FVector before = train->GetFirstVehicle()->GetActorLocation();
		World.Step(frame);
		const double way = FVector::Dist(before, train->GetFirstVehicle()->GetActorLocation());
		EXPECT_NEAR(way / train->GetSimulationData().Velocity, time, time * 0.1) << frame;
	}
}
