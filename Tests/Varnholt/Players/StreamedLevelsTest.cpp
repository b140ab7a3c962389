#include "ContentBench.h"
#include "Engine/Level.h"
#include "Engine/LevelStreaming.h"
#include "JoinedPlayers.h"
#include "Resources/QPResourceNode.h"

// Levels that the server and each client load and unload on their own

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

	/** The parameter is true if the server shows the island before Ann does. */
	class StreamedLevels : private FSea, public FJoinedPlayersTest, public testing::WithParamInterface<bool>
	{
	protected:
		StreamedLevels() : FJoinedPlayersTest(TEXT("/Sea/Sea")) {}

		static void Show(UWorld* world, bool show)
		{
			ULevelStreaming& island = *world->GetStreamingLevels()[0];
			island.SetShouldBeLoaded(show);
			island.SetShouldBeVisible(show);
		}
		void ShowBoth()
		{
			UWorld* const worlds[] = {Bench.Server.GetWorld(), Ann.GetWorld()};
			Show(worlds[GetParam() ? 0 : 1], true);
			Bench.Step(64);
			Show(worlds[GetParam() ? 1 : 0], true);
			ASSERT_TRUE(Bench.StepUntil([&] { return Find(Bench.Server, TEXT("Ore")) && Find(Ann, TEXT("Ore")); }));
		}
		template <typename T = AActor>
		static T* Find(const UWorld* world, const TCHAR* name)
		{
			const ULevel* const island = world->GetStreamingLevels()[0]->GetLoadedLevel();
			T* const actor = island ? FindObject<T>(island, name) : nullptr;
			return IsValid(actor) ? actor : nullptr;
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
	};
}

TEST_P(StreamedLevels, KeepTheirChangesWhenLoadedAgain)
{
	ShowBoth();
	Find<AQPResourceNode>(Bench.Server, TEXT("Ore"))->SetIsOccupied(true);
	EXPECT_TRUE(Bench.StepUntil([&] { return Find<AQPResourceNode>(Ann, TEXT("Ore"))->IsOccupied(); }));
	if (!GetParam())
	{
		// In this process, the server's island has another name, which its save does not contain. Separate processes do not have this
		// problem.
		return;
	}
	Find(Bench.Server, TEXT("Ingots"))->Destroy();
	EXPECT_TRUE(Bench.StepUntil([&] { return !Find(Ann, TEXT("Ingots")); }));

	Show(Bench.Server, false);
	Show(Ann, false);
	Bench.Step(16);
	ASSERT_FALSE(Find(Ann, TEXT("Ore")));
	ShowBoth();
	EXPECT_FALSE(Find(Bench.Server, TEXT("Ingots")));
	EXPECT_TRUE(Bench.StepUntil([&] { return !Find(Ann, TEXT("Ingots")); })) << "taken before";
}

INSTANTIATE_TEST_SUITE_P(ServerFirst, StreamedLevels, testing::Bool());
