#include "Creatures/QPCreature.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "SampleRound.h"

namespace
{
	class ArmsRound : public FJoinedPlayersTest
	{
	protected:
		ArmsRound() : FJoinedPlayersTest(TEXT("Camp")) {}
	};
}

TEST_F(ArmsRound, PlayersCraftAndUseWeaponsDespiteLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.15f, .Jitter = 0.02f, .Loss = 0.05f});
	const TUniquePtr<FSampleRound> round = FSampleRound::Make(TEXT("PlayArmsRound"), GetController(ann));
	while (!round->IsOver())
	{
		Bench.Step();
		ann.Do([&] { round->Tick(1.f / 32); });
	}
	EXPECT_EQ(round->GetFailure(), TEXT(""));
	Bench.Step(32);
	const AQPCharacterPlayer* const own = GetBody(ann);
	const AQPCharacterPlayer* const there = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	EXPECT_EQ(own->GetInventory()->GetNumItems(nullptr), there->GetInventory()->GetNumItems(nullptr));
	const auto countHounds = [](const UWorld* world)
	{
		int32 count = 0;
		for (const AQPCreature* const hound : TActorRange<AQPCreature>(world))
		{
			count += hound != nullptr;
		}
		return count;
	};
	EXPECT_EQ(countHounds(ann), countHounds(Bench.Server));
	EXPECT_LE(countHounds(ann), 2);
}
