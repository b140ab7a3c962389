#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "JoinedPlayers.h"
#include "SampleContent.h"
#include "SamplePackingGame.h"
#include "ScreenKeys.h"

namespace
{
	class PackingGame : public FJoinedPlayersTest
	{
	protected:
		/** Plays random rounds of the packing game until one of them scores points. Returns that round. */
		static FPackingRound Practise(const FSamplePackingBox& box)
		{
			for (int32 seed = 0;; ++seed)
			{
				const FRandomStream hand(seed);
				TArray<uint8> drops;
				for (int32 crate = 0; crate < 8; ++crate)
				{
					drops.Add(uint8(hand.RandHelper(64)));
				}
				if (const FPackingRound round(box, drops); round.GetPoints() > 0)
				{
					return round;
				}
			}
		}

		FNetMachine& Ann = Join(TEXT("Ann"));
		FNetMachine& Ben = Join(TEXT("Ben"));
	};
}

TEST_F(PackingGame, ShowsTheBestPlayerToAll)
{
	Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(TEXT("Building/Build_BaseCentre")), FVector(3000, 0, 0), FRotator());
	Bench.Step();
	ASamplePackingGame* const game = *TActorIterator<ASamplePackingGame>(Bench.Server);
	ASSERT_TRUE(game);
	const FSamplePackingBox& box = game->GetBoxes()[0];
	const FPackingRound round = Practise(box);

	OpenThing(Bench, Ann, game);
	PressOnScreen(Bench, Ann, TEXT("Pack ") + box.Name);
	const auto tap = [this](const FKey& key, int32 times)
	{
		for (int32 time = 0; time < times; ++time)
		{
			EXPECT_TRUE(Ann.GetScreen().Tap(key));
		}
	};
	for (const uint8 drop : round.GetDrops())
	{
		tap(EKeys::W, drop / 16);
		tap(EKeys::A, box.Width);
		tap(EKeys::D, drop % 16);
		tap(EKeys::S, 1);
	}
	ExpectOnScreen(Bench, Ann, *FString::Printf(TEXT("%d points"), round.GetPoints()));

	OpenThing(Bench, Ben, game);
	const FString best = FString::Printf(TEXT("%s: best result Ann with %d points"), *box.Name, round.GetPoints());
	ExpectOnScreen(Bench, Ben, *best);
	PressOnScreen(Bench, Ben, TEXT("Pack ") + box.Name);
	ExpectOnScreen(Bench, Ben, TEXT("##     ##   |.....| "));
	ExpectOnScreen(Bench, Ben, TEXT("|.++..| |.++..| 0 points"));
	PressOnScreen(Bench, Ben, TEXT("Drop"));
	ExpectOnScreen(Bench, Ben, TEXT("|.##..| |.##..| 0 points"));
	for (int32 crate = 0; crate < box.Height; ++crate)
	{
		Ben.GetScreen().Tap(EKeys::S);
	}
	ExpectOnScreen(Bench, Ben, TEXT("Game over: "));
	PressOnScreen(Bench, Ben, TEXT("Other box"));
	ExpectOnScreen(Bench, Ben, *best);
}
