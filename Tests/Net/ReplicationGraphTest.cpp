#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "GameFramework/Pawn.h"
#include "NetBench.h"
#include "PlayGraph.h"
#include "UObject/ObjectIterator.h"

#include <gtest/gtest.h>

// Which actors a graph offers for replication, and how clients receive them

namespace
{
	class ReplicationGraphs : public testing::Test
	{
	protected:
		ReplicationGraphs()
		{
			Bench.StepUntil([&] { return Client.GetController()->GetPawn() != nullptr; });
			MovePlayer(0);
		}

		void MovePlayer(double x)
		{
			// The client sends its player's view location to the server.
			for (const APlayerController* controller :
				{Bench.GetConnection(Client)->PlayerController.Get(), Client.GetController()})
			{
				controller->GetPawn()->SetActorLocation(FVector(x, 0, 0));
			}
			Bench.Settle(8);
		}
		template <typename T = APlayActor>
		T* Spawn(double x)
		{
			return Bench.Server->SpawnActor<T>(FVector(x, 0, 0), FRotator::ZeroRotator);
		}
		int32 GetValue(APlayActor* actor)
		{
			const APlayActor* const copy = Bench.FindCopy(Client, actor);
			return copy ? copy->Value : -1;
		}
		UPlayGraph* GetGraph() { return Cast<UPlayGraph>(Bench.Server->GetNetDriver()->GetReplicationGraph()); }
		int32 CountOffered()
		{
			UNetReplicationGraphConnection* const manager = GetGraph()->Connections[0];
			const AActor* const pawn = Bench.GetConnection(Client)->PlayerController->GetPawn();
			int32 count = 0;
			for (const FActorRepListRefView* list :
				GetGraph()->Gather(*manager, {.ViewLocation = pawn->GetActorLocation()}).GetLists())
			{
				for (const AActor* actor : *list)
				{
					count += actor->IsA<APlayActor>();
				}
			}
			return count;
		}

		FNetBench Bench{{.Graph = UPlayGraph::StaticClass()}};
		FNetMachine& Client = Bench.AddClient();
	};
}

TEST_F(ReplicationGraphs, SendNearbyActorsAndSkipUnchangedDormantOnes)
{
	APlayActor* const moving = Spawn(900);
	APlayActor* const far = Spawn(1500);
	TArray<APlayActor*> sleepers;
	for (const double x : {-500., 500., 10000.})
	{
		sleepers.Add(Spawn(x));
		sleepers.Last()->SetNetDormancy(DORM_DormantAll);
	}
	Bench.Settle(8);
	EXPECT_EQ(GetValue(moving), 0);
	EXPECT_EQ(GetValue(far), -1);
	EXPECT_EQ(GetValue(sleepers[0]), 0);
	EXPECT_EQ(GetValue(sleepers[1]), 0);
	EXPECT_EQ(GetValue(sleepers[2]), -1);
	// Only the two awake actors are checked in each pass.
	EXPECT_EQ(CountOffered(), 2);

	// When the player moves away, moving actors are removed from the client. Dormant ones stay, and get their changes when the player
	// returns.
	MovePlayer(10000);
	EXPECT_EQ(GetValue(moving), -1);
	EXPECT_EQ(GetValue(sleepers[2]), 0);
	for (APlayActor* sleeper : sleepers)
	{
		sleeper->ForceNetUpdate();
		sleeper->Value = 5;
	}
	Bench.Settle(4);
	EXPECT_EQ(GetValue(sleepers[0]), 0);
	EXPECT_EQ(GetValue(sleepers[2]), 5);
	MovePlayer(0);
	EXPECT_EQ(GetValue(sleepers[0]), 5);
	EXPECT_EQ(GetValue(moving), 0);

	// An awake actor may move to another cell.
	sleepers[0]->SetNetDormancy(DORM_Awake);
	sleepers[0]->SetActorLocation(FVector(9500, 0, 0));
	Bench.Settle(8);
	EXPECT_EQ(GetValue(sleepers[0]), -1);
	MovePlayer(10000);
	EXPECT_EQ(GetValue(sleepers[0]), 5);
}

TEST_F(ReplicationGraphs, LimitTheUpdateRateButSendTheLastChange)
{
	APlayGauge* const gauge = Spawn<APlayGauge>(0);
	Bench.Settle(16);
	const APlayGauge* const copy = Bench.FindCopy(Client, gauge);
	ASSERT_TRUE(copy);
	// The first change is sent at some point within the period. After the last one, nothing more is sent.
	int32 numSeen = 0;
	for (int32 value = 1; value <= 12; ++value)
	{
		const int32 before = copy->Shown;
		gauge->Show(value);
		Bench.Step();
		numSeen += copy->Shown != before;
	}
	EXPECT_LE(numSeen, 2);
	Bench.Settle(10);
	EXPECT_EQ(copy->Shown, 12);
}

TEST_F(ReplicationGraphs, SendDependentsWithTheirParents)
{
	FGlobalActorReplicationInfoMap& infos = GetGraph()->GlobalActorReplicationInfoMap;
	APlayActor* const parent = Spawn(0);
	APlayActor* const child = Spawn(20000);
	APlayActor* const grandchild = Spawn(40000);
	infos.AddDependentActor(parent, child);
	infos.AddDependentActor(child, grandchild);
	Bench.Settle(4);
	EXPECT_EQ(GetValue(grandchild), 0);
	infos.RemoveDependentActor(child, grandchild);
	Bench.Settle(8);
	EXPECT_EQ(GetValue(child), 0);
	EXPECT_EQ(GetValue(grandchild), -1);
	parent->Destroy();
	Bench.Settle(8);
	EXPECT_EQ(GetValue(child), -1);
}

TEST_F(ReplicationGraphs, CustomGridCellsCanKeepDormantActors)
{
	APlayPipe* const pipe = Spawn<APlayPipe>(100);
	pipe->SetNetDormancy(DORM_DormantAll);
	Bench.Settle(8);
	EXPECT_EQ(GetValue(pipe), 0);
	EXPECT_EQ(CountOffered(), 1);
	const UPlayCell* cell = nullptr;
	for (TObjectIterator<UPlayCell> other; other; ++other)
	{
		cell = other->CellCoordinates == FVector2D(0, 0) && other->GetGraph() == GetGraph() ? *other : cell;
	}
	ASSERT_TRUE(cell);
	const FString name = pipe->GetName();
	pipe->Destroy();
	EXPECT_EQ(cell->Events, TArray<FString>({TEXT("Put ") + name, TEXT("Removed ") + name}));
}

TEST_F(ReplicationGraphs, UseTheSettingsOfTheNearestParentClass)
{
	FGlobalActorReplicationInfoMap& infos = GetGraph()->GlobalActorReplicationInfoMap;
	EXPECT_EQ(infos.GetClassInfo(APlayPipe::StaticClass()).GetCullDistance(), 1000.f);
	EXPECT_EQ(infos.GetClassInfo(AActor::StaticClass()).GetCullDistance(), 0.f);
	FClassReplicationInfo own;
	own.SetCullDistanceSquared(9.f);
	own.ReplicationPeriodFrame = 8;
	infos.SetClassInfo(APlayPipe::StaticClass(), own);
	EXPECT_EQ(
		infos.GetClassInfo(APlayPipe::StaticClass()).BuildDebugStringDelta(), TEXT("ReplicationPeriodFrame: 8 CullDistance: 3"));
}
