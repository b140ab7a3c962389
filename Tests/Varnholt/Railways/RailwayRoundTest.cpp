#include "JoinedPlayers.h"
#include "SampleRound.h"

namespace
{
	class RailwayRound : public FJoinedPlayersTest
	{
	protected:
		RailwayRound() : FJoinedPlayersTest(TEXT("Railway")) {}
	};
}

TEST_F(RailwayRound, BringsOreAndWaterOnABadLine)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const TUniquePtr<FSampleRound> rounds[] = {FSampleRound::Make(TEXT("PlayRailwayRound"), GetController(ann)),
		FSampleRound::Make(TEXT("PlayRailwayRound"), GetController(ben))};
	while (!rounds[0]->IsOver() || !rounds[1]->IsOver())
	{
		Bench.Step();
		for (const TUniquePtr<FSampleRound>& round : rounds)
		{
			round->Tick(1.f / 32);
			ASSERT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();
		}
	}
}
