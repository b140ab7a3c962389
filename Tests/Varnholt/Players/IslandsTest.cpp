#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "JoinedPlayers.h"
#include "Resources/QPResourceNode.h"

// Levels that come and go on each machine by itself.

namespace
{
	struct FSea : FContentFolder
	{
		FSea() : FContentFolder(TEXT("/Sea/"))
		{
			Write(TEXT("Sea.json"), R"({
				"Sea": { "type": "Map", "levels": { "/Sea/Island": {} }, "actors": {
					"Ground": { "class": "BlockingVolume", "location": [0, 0, -500], "components": {
						"BrushComponent0": { "BrushBodySetup": { "AggGeom": { "BoxElems": [{ "X": 60000, "Y": 60000, "Z": 1000 }] } } } } },
					"Start": { "class": "PlayerStart", "location": [0, 0, 100] } } },
				"Island": { "type": "Map", "actors": {
					"Ingots": { "class": "Pickup_Ingots", "location": [1000, 0, 0] },
					"Ore": { "class": "Node_Iron", "location": [2000, 0, 0] } } }
			})");
		}
	};

	class Islands : private FSea, public FJoinedPlayersTest
	{
	protected:
		Islands() : FJoinedPlayersTest(TEXT("/Sea/Sea")) {}

		static void Show(UWorld* world, bool show)
		{
			ULevelStreaming& island = *world->GetStreamingLevels()[0];
			island.SetShouldBeLoaded(show);
			island.SetShouldBeVisible(show);
		}
		template <typename T = AActor>
		static T* Find(const UWorld* world, const TCHAR* name)
		{
			const ULevel* const island = world->GetStreamingLevels()[0]->GetLoadedLevel();
			T* const actor = island ? FindObject<T>(island, name) : nullptr;
			return IsValid(actor) ? actor : nullptr;
		}
	};
}

TEST_F(Islands, AreTheSameForThoseWhoComeFirstAndForThoseWhoComeBack)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	// Her machine is faster than the server.
	Show(ann, true);
	Bench.Step(64);
	Show(Bench.Server, true);
	ASSERT_TRUE(Bench.StepUntil([&] { return Find(Bench.Server, TEXT("Ingots")) && Find(ann, TEXT("Ingots")); }));
	Find<AQPResourceNode>(Bench.Server, TEXT("Ore"))->SetIsOccupied(true);
	EXPECT_TRUE(Bench.StepUntil([&] { return Find<AQPResourceNode>(ann, TEXT("Ore"))->IsOccupied(); }));
	Find(Bench.Server, TEXT("Ingots"))->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return !Find(ann, TEXT("Ingots")); }));

	for (const bool isServerFirst : {true, false})
	{
		SCOPED_TRACE(isServerFirst);
		UWorld* const first = isServerFirst ? Bench.Server.GetWorld() : ann.GetWorld();
		UWorld* const second = isServerFirst ? ann.GetWorld() : Bench.Server.GetWorld();
		Show(first, false);
		Show(second, false);
		Bench.Step(16);
		ASSERT_FALSE(Find(ann, TEXT("Ore")));
		Show(first, true);
		Bench.Step(16);
		Show(second, true);
		ASSERT_TRUE(Bench.StepUntil([&] { return Find(Bench.Server, TEXT("Ore")) && Find(ann, TEXT("Ore")); }));
		EXPECT_FALSE(Find(Bench.Server, TEXT("Ingots")));
		EXPECT_TRUE(Bench.StepUntil([&] { return !Find(ann, TEXT("Ingots")); })) << "taken before";
	}
}
