#include "JoinedPlayers.h"
#include "SampleRound.h"

namespace
{
	class RailwayRound : public FJoinedPlayersTest, public testing::WithParamInterface<FNamedLine>
	{
	protected:
		RailwayRound() : FJoinedPlayersTest(TEXT("Railway")) {}
	};
}

TEST_P(RailwayRound, TwoPlayersTransportOreAndWaterByTrain)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions(GetParam());
	const TUniquePtr<FSampleRound> rounds[] = {FSampleRound::Make(TEXT("PlayRailwayRound"), GetController(ann)),
		FSampleRound::Make(TEXT("PlayRailwayRound"), GetController(ben))};
	while (!rounds[0]->IsOver() || !rounds[1]->IsOver())
	{
		Bench.Step();
		ann.Do([&] { rounds[0]->Tick(1.f / 32); });
		ben.Do([&] { rounds[1]->Tick(1.f / 32); });
		for (const TUniquePtr<FSampleRound>& round : rounds)
		{
			ASSERT_TRUE(round->GetFailure().IsEmpty()) << round->GetFailure();
		}
	}
}
INSTANTIATE_TEST_SUITE_P(Lines, RailwayRound, testing::ValuesIn(GoodAndBadLine), testing::PrintToStringParamName());
