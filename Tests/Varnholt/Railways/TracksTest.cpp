#include "Core/TestHooks.h"
#include "GameFramework/GameModeBase.h"
#include "RailwayBench.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	class Tracks : public testing::Test
	{
	protected:
		Tracks()
			: World({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))})
			, Railway(World)
		{
		}
		~Tracks() override { TestHooks::ResetAll(); }

		FTestWorld World;
		FRailwayBench Railway;
	};
}

TEST_F(Tracks, AreFollowedFromEndToEnd)
{
	// The third track was built in the opposite direction.
	const TArray<AQPBuildableRailroadTrack*> first = Railway.Lay({{0, 0, 0}, {250, 0, 0}, {2250, 0, 0}});
	AQPBuildableRailroadTrack* const second = first[1];
	AQPBuildableRailroadTrack* const third = Railway.LayOne({4250, 0, 0}, {2250, 0, 0});

	const struct
	{
		const TCHAR* What;
		FRailroadTrackPosition From;
		float Distance;
		float EndStop;
		FRailroadTrackPosition To;
		bool IsFree;
		float Moved;
	} moves[] = {
		{TEXT("within a track"), {second, 100, 1}, 300, 0, {second, 400, 1}, true, 300},
		{TEXT("backwards"), {second, 400, 1}, -300, 0, {second, 100, 1}, true, -300},
		{TEXT("to the very end"), {second, 100, 1}, 1900, 0, {second, 2000, 1}, true, 1900},
		{TEXT("over two joints"), {first[0], 200, 1}, 2550, 0, {third, 1500, -1}, true, 2550},
		{TEXT("and back, looking the same way"), {third, 1500, -1}, -2550, 0, {first[0], 200, 1}, true, -2550},
		{TEXT("the other way round"), {third, 1500, 1}, 2550, 0, {first[0], 200, -1}, true, 2550},
		{TEXT("to the end of the line"), {first[0], 0, 1}, 9000, 500, {third, 500, -1}, false, 2250},
		{TEXT("from before that end back to it"), {third, 100, -1}, 10, 500, {third, 500, -1}, false, 0},
		{TEXT("looking nowhere"), {third, 100, 0}, 700, 500, {third, 100, 0}, true, 700},
		{TEXT("off the rails"), {}, 700, 0, {}, false, 0},
	};
	for (const auto& [what, from, distance, endStop, to, isFree, moved] : moves)
	{
		FRailroadTrackPosition position = from;
		float wasMoved = -1;
		EXPECT_EQ(isFree, AQPRailroadSubsystem::MoveTrackPosition(position, distance, wasMoved, endStop)) << FString(what);
		EXPECT_EQ(to.Track, position.Track) << FString(what);
		EXPECT_NEAR(to.Offset, position.Offset, 0.01) << FString(what);
		EXPECT_EQ(to.Forward, position.Forward) << FString(what);
		EXPECT_NEAR(moved, wasMoved, 0.01) << FString(what);
	}

	const FRailroadTrackPosition position(third, 500, -1);
	FVector location;
	FVector direction;
	position.GetWorldLocationAndDirection(location, direction);
	EXPECT_TRUE(location.Equals({3750, 0, 0}, 1)) << location.ToString();
	EXPECT_TRUE(direction.Equals({1, 0, 0}, 0.001)) << direction.ToString();
	EXPECT_FALSE(position.GetForwardTrack());
	EXPECT_EQ(second, position.GetReverseTrack());
}

TEST_F(Tracks, SwitchesChooseTheNextTrack)
{
	AQPBuildableRailroadTrack* const trunk = Railway.LayOne({0, 0, 0}, {4000, 0, 0});
	AQPBuildableRailroadTrack* const right = Railway.LayOne({4000, 0, 0}, {8000, 2000, 0});
	AQPBuildableRailroadTrack* const ahead = Railway.LayOne({4000, 0, 0}, {8000, 0, 0});
	UQPRailroadTrackConnectionComponent* const end = trunk->GetConnection(1);
	AQPBuildableRailroadSwitchControl* const lever = Railway.AddLever(trunk, 1);
	AQPBuildableRailroadTrack* const left = Railway.LayOne({8000, -2000, 0}, {4000, 0, 0});
	World.Step();
	ASSERT_EQ(3, end->GetNumSwitchPositions());

	AQPBuildableRailroadTrack* const branches[] = {left, ahead, right};
	const int32 pictures[] = {200, 100, 300};
	end->SetSwitchPosition(0);
	for (int32 position : {0, 1, 2, 0})
	{
		FRailroadTrackPosition train(trunk, 3000, 1);
		float moved = 0;
		AQPRailroadSubsystem::MoveTrackPosition(train, 2000, moved);
		EXPECT_EQ(branches[position], train.Track.Get()) << "position " << position;
		EXPECT_EQ(position, lever->GetSwitchPosition());
		EXPECT_EQ(pictures[position], lever->GetVisualState());
		lever->ToggleSwitchPosition();
	}
	EXPECT_FALSE(AQPBuildableRailroadSwitchControl::Execute_CanDismantle(lever)) << "it is needed";

	// Without its branches, it is no switch any more and needs no lever.
	IQPDismantleInterface::Execute_Dismantle(left);
	EXPECT_EQ(2, end->GetNumSwitchPositions());
	EXPECT_FALSE(lever->GetIsDismantled());
	IQPDismantleInterface::Execute_Dismantle(right);
	EXPECT_TRUE(lever->GetIsDismantled());
	EXPECT_EQ(ahead->GetConnection(1), end->GetNext());
}

TEST_F(Tracks, FormGraphsThatGrowJoinAndFallApart)
{
	const auto getGraphs = [&]
	{
		TMap<int32, int32> sizes;
		for (const AQPBuildableRailroadTrack* const track : Railway.GetTracks())
		{
			sizes.FindOrAdd(track->GetTrackGraphID())++;
		}
		for (const auto& [id, graph] : Railway.Subsystem->GetTrackGraphs())
		{
			EXPECT_EQ(sizes.FindRef(id), graph.Tracks.Num()) << "graph " << id;
			EXPECT_TRUE(graph.ThirdRail);
		}
		return Railway.Subsystem->GetTrackGraphs().Num();
	};
	const TArray<AQPBuildableRailroadTrack*> line =
		Railway.Lay({{0, 0, 0}, {3000, 0, 0}, {6000, 0, 0}, {9000, 0, 0}, {12000, 0, 0}});
	Railway.Lay({{15000, 0, 0}, {18000, 0, 0}});
	World.Step();
	EXPECT_EQ(2, getGraphs());
	const int32 id = line[0]->GetTrackGraphID();

	// A track that connects the two lines, and one that only crosses the first line.
	AQPBuildableRailroadTrack* const bridge = Railway.LayOne({12000, 0, 0}, {15000, 0, 0});
	AQPBuildableRailroadTrack* const crossing = Railway.LayOne({4500, -3000, 0}, {4500, 3000, 0});
	Railway.LayOne({4500, -3000, 2000}, {4500, 3000, 2000});
	World.Step();
	EXPECT_EQ(2, getGraphs()) << "the one that passes above";
	EXPECT_EQ(id, bridge->GetTrackGraphID()) << "the larger graph keeps its number";
	EXPECT_EQ(id, crossing->GetTrackGraphID());
	EXPECT_TRUE(line[1]->GetOverlappingTracks().Contains(crossing));
	EXPECT_FALSE(line[1]->GetOverlappingTracks().Contains(line[0])) << "they only meet";

	IQPDismantleInterface::Execute_Dismantle(line[2]);
	World.Step();
	EXPECT_EQ(3, getGraphs()) << "cut in two at once";
	EXPECT_NE(line[1]->GetTrackGraphID(), line[3]->GetTrackGraphID());
	IQPDismantleInterface::Execute_Dismantle(crossing);
	World.Step(0.5f, 8);
	EXPECT_EQ(3, getGraphs());
	EXPECT_TRUE(line[1]->GetOverlappingTracks().IsEmpty());
	EXPECT_FALSE(Railway.Subsystem->GetThirdRailForTrackGraph(id + 1000));

	// A short line is cut in two, and joined to a longer line in the same frame.
	const TArray<AQPBuildableRailroadTrack*> branch = Railway.Lay({{21000, 0, 0}, {24000, 0, 0}, {27000, 0, 0}, {30000, 0, 0}});
	World.Step();
	IQPDismantleInterface::Execute_Dismantle(branch[1]);
	Railway.LayOne({18000, 0, 0}, {21000, 0, 0});
	World.Step();
	EXPECT_EQ(4, getGraphs());
	EXPECT_EQ(line[3]->GetTrackGraphID(), branch[0]->GetTrackGraphID());
}

TEST_F(Tracks, KeepTheirSwitchesWhenSplit)
{
	// The second branch of a switch is split. The switch still leads to it, and the branch keeps its own lever.
	AQPBuildableRailroadTrack* const trunk = Railway.LayOne({0, 0, 0}, {4000, 0, 0});
	AQPBuildableRailroadTrack* const ahead = Railway.LayOne({4000, 0, 0}, {8000, 0, 0});
	AQPBuildableRailroadTrack* const right = Railway.LayOne({4000, 0, 0}, {8000, 2000, 0});
	Railway.Lay({{8000, 2000, 0}, {12000, 4000, 0}});
	Railway.Lay({{8000, 2000, 0}, {12000, 2000, 0}});
	AQPBuildableRailroadSwitchControl* const lever = Railway.AddLever(right, 1);
	World.Step();
	trunk->GetConnection(1)->SetSwitchPosition(1);
	right->GetConnection(1)->SetSwitchPosition(1);
	const int32 graphID = trunk->GetTrackGraphID();
	const UQPRailroadTrackConnectionComponent* const beyond = right->GetConnection(1)->GetConnection();

	for (const float distance : {-1.f, 0.f, right->GetLength(), std::numeric_limits<float>::quiet_NaN()})
	{
		EXPECT_TRUE(AQPBuildableRailroadTrack::Split(right, distance, true).IsEmpty()) << distance;
	}
	const float length = right->GetLength();
	const auto countRefund = [](const AQPBuildable* building)
	{
		TArray<FInventoryStack> refund;
		IQPDismantleInterface::Execute_GetDismantleRefund(building, refund, false);
		return refund.IsEmpty() ? 0 : refund[0].NumItems;
	};
	right->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Railways/Recipe_BuildTrack")));
	const int32 price = countRefund(right);
	EXPECT_GT(price, 0);
	const TArray<AQPBuildableRailroadTrack*> parts = AQPBuildableRailroadTrack::Split(right, 1000, true);
	ASSERT_EQ(2, parts.Num());
	EXPECT_EQ(price, countRefund(parts[0]) + countRefund(parts[1]));
	EXPECT_NEAR(1000, parts[0]->GetLength(), 1);
	EXPECT_NEAR(length - 1000, parts[1]->GetLength(), 1);
	EXPECT_EQ(parts[1], parts[0]->GetConnection(1)->GetConnection()->GetTrack());
	const auto expectSame = [&](const TCHAR* when)
	{
		EXPECT_EQ(parts[0], trunk->GetConnection(1)->GetConnection()->GetTrack()) << FString(when);
		EXPECT_EQ(beyond, parts[1]->GetConnection(1)->GetConnection()) << FString(when);
		EXPECT_EQ(lever, parts[1]->GetConnection(1)->GetSwitchControl()) << FString(when);
		EXPECT_EQ(1, lever->GetSwitchPosition()) << FString(when);
		EXPECT_FALSE(lever->GetIsDismantled()) << FString(when);
		EXPECT_EQ(graphID, parts[0]->GetTrackGraphID()) << FString(when);
		EXPECT_EQ(graphID, parts[1]->GetTrackGraphID()) << FString(when);
		EXPECT_FALSE(parts[1]->GetOverlappingTracks().Contains(right)) << FString(when);
	};
	expectSame(TEXT("at once"));
	World.Step();
	expectSame(TEXT("in the next frame"));
	World.Step(0.5f, 8);
	expectSame(TEXT("when the old one is gone"));
	EXPECT_EQ(1, Railway.Subsystem->GetTrackGraphs().Num());
	EXPECT_TRUE(IsValid(ahead));
}
