#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayBench.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPTrain.h"
#include "Railways/RailroadNavigation.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

using EAspect = ERailroadSignalAspect;
using EValidation = ERailroadBlockValidation;

namespace
{
	class Signals : public testing::Test
	{
	protected:
		Signals()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Railway(World)
		{
		}
		~Signals() override { TestHooks::ResetAll(); }

		/** Adds a row of tracks, 30 m each. */
		TArray<AQPBuildableRailroadTrack*> LayRow(int32 count, double y = 0) const
		{
			TArray<FVector> points;
			for (int32 index = 0; index <= count; ++index)
			{
				points.Add(FVector(index * 3000, y, 0));
			}
			return Railway.Lay(points);
		}

		FTestWorld World;
		FRailwayBench Railway;
	};
}

TEST_F(Signals, AllowOnlyOneTrainInABlock)
{
	const TArray<AQPBuildableRailroadTrack*> row = LayRow(7);
	const AQPBuildableRailroadSignal* const first = Railway.AddSignal(row[0], 1);
	const AQPBuildableRailroadSignal* const second = Railway.AddSignal(row[2], 1);
	const AQPBuildableRailroadSignal* const last = Railway.AddSignal(row[5], 1);
	EXPECT_EQ(EAspect::RSA_Stop, first->GetAspect()) << "until it has its block";
	World.Step();
	EXPECT_EQ(EAspect::RSA_Clear, first->GetAspect());
	EXPECT_EQ(32, first->GetVisualState());
	EXPECT_EQ(EAspect::RSA_Clear, second->GetAspect());
	EXPECT_EQ(EValidation::RBV_NoExitSignals, last->GetBlockValidation()) << "nobody gets out of there";
	EXPECT_EQ(EAspect::RSA_Stop, last->GetAspect());
	EXPECT_EQ(111, last->GetVisualState());
	EXPECT_FALSE(row[0]->HasSignalBlock());
	EXPECT_EQ(row[1]->GetSignalBlock(), row[2]->GetSignalBlock());
	EXPECT_NE(row[2]->GetSignalBlock(), row[3]->GetSignalBlock());

	AQPRailroadVehicle* const wagon = Railway.AddVehicle(AQPFreightWagon::StaticClass(), row[0], 0);
	const auto drive = [&](AQPBuildableRailroadTrack* track, EAspect expectedFirst, EAspect expectedSecond)
	{
		wagon->SetTrackPosition(FRailroadTrackPosition(track, 1500, 1));
		EXPECT_EQ(expectedFirst, first->GetAspect()) << track->GetName();
		EXPECT_EQ(expectedSecond, second->GetAspect()) << track->GetName();
	};
	drive(row[0], EAspect::RSA_Clear, EAspect::RSA_Clear);
	drive(row[1], EAspect::RSA_Stop, EAspect::RSA_Clear);
	drive(row[2], EAspect::RSA_Stop, EAspect::RSA_Clear);
	drive(row[3], EAspect::RSA_Clear, EAspect::RSA_Stop);

	// Another signal divides the track. The vehicle on it is still in the right block.
	const TArray<AQPBuildableRailroadTrack*> parts = AQPBuildableRailroadTrack::Split(row[3], 1000, true);
	AQPBuildableRailroadSignal* const between = Railway.AddSignal(parts[0], 1);
	World.Step();
	EXPECT_EQ(EAspect::RSA_Clear, second->GetAspect());
	EXPECT_EQ(EAspect::RSA_Stop, between->GetAspect());
	EXPECT_EQ(parts[1], wagon->GetTrackPosition().Track.Get());
	EXPECT_NEAR(500, wagon->GetTrackPosition().Offset, 1);

	// Without this signal, both parts are one block again.
	IQPDismantleInterface::Execute_Dismantle(between);
	World.Step();
	EXPECT_EQ(EAspect::RSA_Stop, second->GetAspect());
	EXPECT_EQ(parts[0]->GetSignalBlock(), parts[1]->GetSignalBlock());
	EXPECT_FALSE(IQPDismantleInterface::Execute_CanDismantle(parts[1])) << "a wagon stands there";
	wagon->Destroy();
	EXPECT_TRUE(IQPDismantleInterface::Execute_CanDismantle(parts[1]));

	// When the line is interrupted, each half keeps the blocks that do not touch the gap.
	const TWeakPtr<FQPRailroadSignalBlock> farBlocks[] = {first->GetObservedBlock(), last->GetObservedBlock()};
	IQPDismantleInterface::Execute_Dismantle(row[4]);
	World.Step();
	EXPECT_NE(row[0]->GetTrackGraphID(), row[6]->GetTrackGraphID());
	EXPECT_TRUE(farBlocks[0].IsValid());
	EXPECT_TRUE(farBlocks[1].IsValid());
	EXPECT_EQ(EValidation::RBV_NoExitSignals, second->GetBlockValidation());
	AQPBuildableRailroadTrack* const link = Railway.LayOne({12000, 0, 0}, {15000, 0, 0});
	World.Step();
	EXPECT_EQ(EValidation::RBV_Valid, second->GetBlockValidation());
	IQPDismantleInterface::Execute_Dismantle(link);
	World.Step();
	Railway.LayOne({15000, 0, 0}, {12000, 0, 0});
	World.Step();
	EXPECT_EQ(EValidation::RBV_Valid, second->GetBlockValidation()) << "laid from the shorter half to the longer one";
}

TEST_F(Signals, ReconnectWhenTheirTracksAreRebuilt)
{
	const TArray<AQPBuildableRailroadTrack*> row = LayRow(4);
	const AQPBuildableRailroadSignal* const signal = Railway.AddSignal(row[1], 1);
	Railway.AddSignal(row[2], 1);
	IQPDismantleInterface::Execute_Dismantle(row[1]);
	IQPDismantleInterface::Execute_Dismantle(row[2]);
	World.Step();
	EXPECT_EQ(EValidation::RBV_Unvalidated, signal->GetBlockValidation());
	// A player builds the tracks again. They do not meet at exactly the same place as before.
	Railway.LayOne({6050, 0, 0}, {9000, 0, 0});
	const AQPBuildableRailroadTrack* const before = Railway.LayOne({3000, 0, 0}, {6050, 0, 0});
	World.Step();
	EXPECT_EQ(signal, before->GetConnection(1)->GetFacingSignal());
	EXPECT_EQ(EAspect::RSA_Clear, signal->GetAspect());
}

TEST_F(Signals, SayWhatIsWrongWithTheirBlock)
{
	const auto getValidation = [&](const AQPBuildableRailroadSignal* signal)
	{
		World.Step();
		return signal->GetBlockValidation();
	};
	// In a circle, a single signal guards its own block. A second signal divides the circle into two blocks.
	const TArray<AQPBuildableRailroadTrack*> circle = Railway.Lay(
		{{0, 9000, 0}, {4000, 9000, 0}, {6000, 12000, 0}, {4000, 15000, 0}, {0, 15000, 0}, {-2000, 12000, 0}, {0, 9000, 0}});
	const AQPBuildableRailroadSignal* const onCircle = Railway.AddSignal(circle[0], 1);
	EXPECT_EQ(EValidation::RBV_ContainsLoop, getValidation(onCircle));
	Railway.AddSignal(circle[3], 1);
	EXPECT_EQ(EValidation::RBV_Valid, getValidation(onCircle));

	// Two lines merge into one.
	Railway.LayOne({0, 0, 0}, {3000, 0, 0});
	AQPBuildableRailroadTrack* const left = Railway.LayOne({3000, 0, 0}, {6000, 0, 0});
	AQPBuildableRailroadTrack* const right = Railway.LayOne({3000, 3000, 0}, {6000, 0, 0});
	const TArray<AQPBuildableRailroadTrack*> common = Railway.Lay({{6000, 0, 0}, {9000, 0, 0}, {12000, 0, 0}});
	const AQPBuildableRailroadSignal* const exit = Railway.AddSignal(common[0], 1);
	const AQPBuildableRailroadSignal* const entry = Railway.AddSignal(left, 1);
	EXPECT_EQ(EValidation::RBV_Valid, getValidation(entry));
	EXPECT_EQ(2, entry->GetGuardedConnections().Num()) << "it guards the joint, whichever way trains come";
	EXPECT_FALSE(exit->IsBiDirectional());
	const AQPBuildableRailroadSignal* const back = Railway.AddSignal(common[1], 0);
	World.Step();
	EXPECT_TRUE(exit->IsBiDirectional());
	EXPECT_TRUE(back->IsBiDirectional());
	EXPECT_TRUE(IsValid(right));

	// A path signal stays closed without a reservation. Path signals and block signals cannot guard the same block.
	const TArray<AQPBuildableRailroadTrack*> row = LayRow(4, -9000);
	const AQPBuildableRailroadSignal* const path = Railway.AddSignal(row[0], 1, TEXT("Build_PathSignal"));
	Railway.AddSignal(row[2], 1);
	EXPECT_EQ(EValidation::RBV_Valid, getValidation(path));
	EXPECT_EQ(EAspect::RSA_Stop, path->GetAspect());
	EXPECT_EQ(202, path->GetVisualState());
	const AQPBuildableRailroadSignal* const against = Railway.AddSignal(row[3], 0);
	EXPECT_EQ(EValidation::RBV_ContainsMixedEntrySignals, getValidation(path));
	EXPECT_EQ(EValidation::RBV_ContainsMixedEntrySignals, against->GetBlockValidation());
}

TEST_F(Signals, KeepTrainsApartThatCross)
{
	const TArray<AQPBuildableRailroadTrack*> east = LayRow(3);
	const TArray<AQPBuildableRailroadTrack*> north =
		Railway.Lay({{4500, -4500, 0}, {4500, -1500, 0}, {4500, 1500, 0}, {4500, 4500, 0}});
	const AQPBuildableRailroadSignal* const eastSignal = Railway.AddSignal(east[0], 1);
	Railway.AddSignal(east[1], 1);
	const AQPBuildableRailroadSignal* const northSignal = Railway.AddSignal(north[0], 1);
	Railway.AddSignal(north[1], 1);
	World.Step();
	EXPECT_EQ(east[1]->GetSignalBlock(), north[1]->GetSignalBlock());
	Railway.AddVehicle(AQPFreightWagon::StaticClass(), east[1], 100);
	EXPECT_EQ(EAspect::RSA_Stop, eastSignal->GetAspect());
	EXPECT_EQ(EAspect::RSA_Stop, northSignal->GetAspect());
}

TEST_F(Signals, PathsThatDoNotMeetCanShareABlock)
{
	struct FLine
	{
		TArray<AQPBuildableRailroadTrack*> Tracks;
		AQPBuildableRailroadSignal* Signal = nullptr;
		AQPTrain* Train = nullptr;
		TSharedPtr<FRailroadPath> Path = MakeShared<FRailroadPath>();
		TSharedPtr<FQPRailroadBlockReservation> Reservation;
	};
	// Two parallel lines, and one that crosses both
	FLine lines[3];
	FLine& left = lines[0];
	FLine& right = lines[1];
	FLine& across = lines[2];
	left.Tracks = LayRow(3, -1000);
	right.Tracks = LayRow(3, 1000);
	across.Tracks = Railway.Lay({{4500, -6000, 0}, {4500, -3000, 0}, {4500, 3000, 0}, {4500, 6000, 0}});
	for (FLine& line : lines)
	{
		line.Signal = Railway.AddSignal(line.Tracks[0], 1, TEXT("Build_PathSignal"));
		Railway.AddSignal(line.Tracks[1], 1);
		line.Train = World.Spawn<AQPTrain>();
		for (const AQPBuildableRailroadTrack* const track : line.Tracks)
		{
			line.Path->PathPoints.Add({.TrackConnection = track->GetConnection(1)});
		}
	}
	World.Step();
	const TSharedPtr<FQPRailroadSignalBlock> block = across.Signal->GetObservedBlock().Pin();
	const auto getAspects = [&]
	{
		FString aspects;
		for (const FLine& line : lines)
		{
			aspects += line.Signal->GetAspect() == EAspect::RSA_Clear ? TEXT("+") : TEXT("-");
		}
		return aspects;
	};
	for (FLine& line : lines)
	{
		ASSERT_EQ(block, line.Signal->GetObservedBlock().Pin());
		line.Reservation = block->CreatePathReservation(line.Train, line.Signal, 0, line.Path).Pin();
		ASSERT_TRUE(line.Reservation);
	}
	EXPECT_EQ(TEXT("---"), getAspects()) << "nobody has approved them";
	left.Reservation->Approve();
	EXPECT_EQ(TEXT("+--"), getAspects());
	EXPECT_FALSE(block->HasOverlappingApprovedReservations(right.Reservation.Get()));
	EXPECT_TRUE(block->HasOverlappingApprovedReservations(across.Reservation.Get()));
	right.Reservation->Approve();
	EXPECT_EQ(TEXT("++-"), getAspects());

	// One train is inside the block.
	AQPRailroadVehicle* const wagon = Railway.AddVehicle(AQPFreightWagon::StaticClass(), left.Tracks[1], 1500);
	wagon->SetTrain(left.Train);
	left.Reservation->Cancel();
	right.Reservation->Cancel();
	EXPECT_EQ(TEXT("---"), getAspects());
	EXPECT_FALSE(block->HasOverlappingApprovedReservations(across.Reservation.Get()));
	EXPECT_FALSE(block->HasOverlappingTrains(right.Reservation.Get()));
	TSet<AQPTrain*> trains;
	block->FindOverlappingTrains(across.Reservation.Get(), trains);
	EXPECT_EQ(1, trains.Num());
	EXPECT_TRUE(trains.Contains(left.Train));

	// The train inside may reserve its way out.
	const TSharedPtr<FQPRailroadBlockReservation> wayOut = block->CreatePathReservationFromInside(left.Train, 1, left.Path).Pin();
	ASSERT_TRUE(wayOut);
	EXPECT_TRUE(wayOut->RemainingTracks.IsEmpty()) << "it stands on the last track already";
	EXPECT_FALSE(block->CreatePathReservationFromInside(left.Train, 2, left.Path).IsValid()) << "it is out";
}
