#include "Grove.h"
#include "JoinedPlayers.h"
#include "SampleRound.h"

namespace
{
	class WoodRound : public FJoinedPlayersTest
	{
	protected:
		WoodRound() : FJoinedPlayersTest(TEXT("Camp")) {}
	};
}

TEST_F(WoodRound, PlayersPickBerriesAndFellTreesDespiteLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.1f, .Jitter = 0.02f, .Loss = 0.03f});
	const TUniquePtr<FSampleRound> anns = FSampleRound::Make(TEXT("PlayWoodRound"), GetController(ann));
	const TUniquePtr<FSampleRound> bens = FSampleRound::Make(TEXT("PlayWoodRound"), GetController(ben));
	while (!anns->IsOver() || !bens->IsOver())
	{
		Bench.Step();
		ann.Do([&] { anns->Tick(1.f / 32); });
		ben.Do([&] { bens->Tick(1.f / 32); });
	}
	EXPECT_EQ(anns->GetFailure(), TEXT(""));
	EXPECT_EQ(bens->GetFailure(), TEXT(""));
	Bench.Step(32 * 7);
	for (const TCHAR* const type : {TEXT("Foliage_BerryBush"), TEXT("Foliage_Tree"), TEXT("Foliage_Fir"), TEXT("Foliage_Fern")})
	{
		const TArray<FVector> left = FGrove::Find(Bench.Server, type);
		EXPECT_EQ(FGrove::Find(ann, type), left) << FString(type);
		EXPECT_EQ(FGrove::Find(ben, type), left) << FString(type);
	}
	EXPECT_LE(FGrove::Find(Bench.Server, TEXT("Foliage_BerryBush")).Num(), 28);
}
