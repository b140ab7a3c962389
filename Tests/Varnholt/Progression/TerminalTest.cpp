#include "Character/QPCharacterPlayer.h"
#include "EngineUtils.h"
#include "Inventory/QPInventoryComponent.h"
#include "JoinedPlayers.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPSchematicManager.h"
#include "SampleRequests.h"

// Players at the terminal of the base centre, each at a machine of their own.

namespace
{
	class Terminal : public FJoinedPlayersTest
	{
	protected:
		Terminal() : Ann(Join(TEXT("Ann"))), Ben(Join(TEXT("Ben")))
		{
			UClass* const type = LoadClass<AActor>(nullptr, TEXT("/Game/Building/Build_Terminal.Build_Terminal_C"));
			AActor* const body = FindOnServer(TEXT("Ann"))->GetPawn();
			Screen = Bench.Server->SpawnActor<AQPBuildableHubTerminal>(
				type, body->GetActorLocation() + FVector(150, 0, 0), FRotator::ZeroRotator);
			FindOnServer(TEXT("Ben"))->GetPawn()->SetActorLocation(Screen->GetActorLocation() + FVector(150, 0, 50));
			EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ann, Screen) && Bench.FindCopy(Ben, Screen); }));
			Bench.Step(30);
		}

		void Open(const FNetMachine& player) const
		{
			USampleRequests::Get(GetBody(player))->Server_Open(Bench.FindCopy(player, Screen));
		}
		USampleRequests* Ask(const FNetMachine& player) const { return USampleRequests::Get(GetBody(player)); }
		static TSubclassOf<UQPSchematic> Find(const TCHAR* name)
		{
			return LoadClass<UQPSchematic>(nullptr, *FString::Printf(TEXT("/Game/Progression/%s.%s_C"), name, name));
		}
		int32 CountPlates(const TCHAR* name) const
		{
			return FindOnServer(name)->GetPawn<AQPCharacterPlayer>()->GetInventory()->GetNumItems(
				LoadClass<UQPItemDescriptor>(nullptr, TEXT("/Game/Items/Desc_IronPlate.Desc_IronPlate_C")));
		}
		int32 CountAllPlates() const { return CountPlates(TEXT("Ann")) + CountPlates(TEXT("Ben")); }
		AQPSchematicManager* GetManager() const { return AQPSchematicManager::Get(Bench.Server.GetWorld()); }

		FNetMachine& Ann;
		FNetMachine& Ben;
		AQPBuildableHubTerminal* Screen;
	};
}

TEST_F(Terminal, TakesAPriceOnceHoweverManyPay)
{
	const TSubclassOf<UQPSchematic> upgrade = Find(TEXT("Upgrade_1"));
	const TSubclassOf<UQPSchematic> milestone = Find(TEXT("Milestone_Satchels"));
	const int32 before = CountAllPlates();
	Ask(Ann)->Server_PaySchematic(upgrade);
	Bench.Step(30);
	EXPECT_EQ(CountAllPlates(), before) << "she has not opened it";

	Open(Ann);
	Open(Ben);
	for (const FNetMachine* const player : {&Ann, &Ben})
	{
		Ask(*player)->Server_PaySchematic(Find(TEXT("Upgrade_2")));
		Ask(*player)->Server_PaySchematic(Find(TEXT("Milestone_Workshop")));
		Ask(*player)->Server_PaySchematic(Find(TEXT("Alternate_CastScrews")));
		Ask(*player)->Server_PaySchematic(milestone);
		Ask(*player)->Server_LaunchShip();
	}
	Bench.Step(30);
	EXPECT_EQ(CountAllPlates(), before) << "one comes later, one is of a locked tier, one is not sold here, one is not chosen";

	Ask(Ann)->Server_PaySchematic(upgrade);
	Ask(Ben)->Server_PaySchematic(upgrade);
	const AQPSchematicManager* const copy = AQPSchematicManager::Get(Ben.GetWorld());
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsSchematicPurchased(upgrade); }));
	EXPECT_EQ(CountAllPlates(), before - UQPSchematic::GetCost(upgrade)[0].Amount);

	// Neither has enough alone.
	const int32 price = UQPSchematic::GetCost(milestone)[0].Amount;
	ASSERT_GT(price, FMath::Max(CountPlates(TEXT("Ann")), CountPlates(TEXT("Ben"))));
	const int32 rest = CountAllPlates() - price;
	for (const FNetMachine* const player : {&Ann, &Ben, &Ann})
	{
		Ask(*player)->Server_ChooseMilestone(milestone);
		Ask(*player)->Server_PaySchematic(milestone);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetActiveSchematic() == milestone && copy->IsSchematicPaidOff(milestone); }));
	EXPECT_EQ(CountAllPlates(), rest);

	Ask(Ann)->Server_LaunchShip();
	Ask(Ben)->Server_LaunchShip();
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsSchematicPurchased(milestone); }));
	EXPECT_FALSE(copy->GetActiveSchematic());
	EXPECT_FALSE(copy->IsShipAtTradingPost());
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsShipAtTradingPost(); }));
	EXPECT_EQ(CountAllPlates(), rest);
}
