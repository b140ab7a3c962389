#include "Customization/QPCustomizationLocker.h"
#include "EngineUtils.h"
#include "ProgressingPlayers.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"

// Players at the terminal of the base center, each on their own client

namespace
{
	class Terminal : public FProgressingPlayersTest
	{
	protected:
		static TSubclassOf<UQPSchematic> Find(const TCHAR* name)
		{
			return LoadSample<UQPSchematic>(*(FString(TEXT("Progression/")) + name));
		}
		int32 CountPlates(const FNetMachine& player) const
		{
			return OnServer(player)->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate")));
		}
		int32 CountAllPlates() const { return CountPlates(Ann) + CountPlates(Ben); }
	};
}

TEST_F(Terminal, TakesThePriceOnceIfTwoPlayersPay)
{
	const TSubclassOf<UQPSchematic> upgrade = Find(TEXT("Upgrade_1"));
	const TSubclassOf<UQPSchematic> milestone = Find(TEXT("Milestone_Satchels"));
	const int32 before = CountAllPlates();
	Ask(Ann).Server_PaySchematic(upgrade);
	Bench.Settle(30);
	EXPECT_EQ(CountAllPlates(), before) << "she has opened nothing";

	AActor* const terminal = Build<AQPBuildableHubTerminal>(TEXT("Building/Build_Terminal"), FVector(2000, 0, 0));
	Open(Ann, terminal);
	Open(Ben, terminal);
	for (const FNetMachine* const player : {&Ann, &Ben})
	{
		Ask(*player).Server_PaySchematic(Find(TEXT("Upgrade_2")));
		Ask(*player).Server_PaySchematic(Find(TEXT("Milestone_Workshop")));
		Ask(*player).Server_PaySchematic(Find(TEXT("Alternate_CastScrews")));
		Ask(*player).Server_PaySchematic(milestone);
		Ask(*player).Server_LaunchShip();
	}
	Bench.Settle(30);
	EXPECT_EQ(CountAllPlates(), before) << "one comes later, one is of a locked tier, one is not sold here, one is not chosen";

	Ask(Ann).Server_PaySchematic(upgrade);
	Ask(Ben).Server_PaySchematic(upgrade);
	const AQPSchematicManager* const copy = AQPSchematicManager::Get(Ben.GetWorld());
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsSchematicPurchased(upgrade); }));
	EXPECT_EQ(CountAllPlates(), before - UQPSchematic::GetCost(upgrade)[0].Amount);

	// Neither player can pay the price alone.
	const int32 price = UQPSchematic::GetCost(milestone)[0].Amount;
	ASSERT_GT(price, FMath::Max(CountPlates(Ann), CountPlates(Ben)));
	const int32 rest = CountAllPlates() - price;
	Ask(Ann).Server_ChooseMilestone(milestone);
	Ask(Ann).Server_PaySchematic(milestone);
	Ask(Ann).Server_LaunchShip();
	EXPECT_TRUE(Bench.StepUntil([&] { return !copy->GetPaidOffCostFor(milestone).IsEmpty(); }));
	Bench.Settle(30);
	EXPECT_TRUE(copy->IsShipAtTradingPost() && !copy->IsSchematicPurchased(milestone)) << "it is not paid yet";
	for (const FNetMachine* const player : {&Ben, &Ann})
	{
		Ask(*player).Server_ChooseMilestone(milestone);
		Ask(*player).Server_PaySchematic(milestone);
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->GetActiveSchematic() == milestone && copy->IsSchematicPaidOff(milestone); }));
	EXPECT_EQ(CountAllPlates(), rest);

	Ask(Ann).Server_LaunchShip();
	Ask(Ben).Server_LaunchShip();
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsSchematicPurchased(milestone); }));
	EXPECT_FALSE(copy->GetActiveSchematic());
	EXPECT_TRUE(copy->GetPaidOffCostFor(milestone).IsEmpty()) << "it would pay for the next one";
	EXPECT_FALSE(copy->IsShipAtTradingPost());
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsShipAtTradingPost(); }));
	EXPECT_EQ(CountAllPlates(), rest);

	// Ann gets one part after the other, and pays with each at once.
	const TSubclassOf<UQPSchematic> nextUpgrade = Find(TEXT("Upgrade_3"));
	AQPSchematicManager::Get(Bench.Server.GetWorld())->GiveAccessToSchematic(Find(TEXT("Upgrade_2")), OnServer(Ann));
	Build<AQPBuildable>(TEXT("Building/Build_BaseCentre"), FVector(2000, 5000, 0));
	const auto hasLocker = [&]
	{
		const TActorIterator<AQPCustomizationLocker> locker(Ben.GetWorld());
		return locker && !locker->IsHidden() && locker->GetActorEnableCollision();
	};
	for (const FItemAmount& part : UQPSchematic::GetCost(nextUpgrade))
	{
		EXPECT_FALSE(copy->IsSchematicPurchased(nextUpgrade) || hasLocker());
		OnServer(Ann)->GetInventory()->AddStack(FInventoryStack(part.Amount, part.ItemClass));
		Ask(Ann).Server_PaySchematic(nextUpgrade);
		Bench.Settle();
	}
	EXPECT_TRUE(Bench.StepUntil([&] { return copy->IsSchematicPurchased(nextUpgrade); }));
	EXPECT_TRUE(Bench.StepUntil(hasLocker)) << "also guests can use what an upgrade adds";
}

TEST_F(Terminal, ShowsEveryPlayerWhatIsUnlocked)
{
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(Bench.Server.GetWorld());
	const TSubclassOf<UQPSchematic> own = Find(TEXT("Schematic_Diary"));
	AQPSchematicManager::Get(Bench.Server.GetWorld())
		->GiveAccessToSchematics({Find(TEXT("Milestone_Stores")), own}, OnServer(Ann));
	EXPECT_FALSE(unlocks->DoesPlayerHaveCheckmarkUnlocked(TEXT("Ann"))) << "that costs something else";
	TArray<TSubclassOf<UQPRecipe>> marked;
	OnServer(Ben)->GetControllingPlayerState()->GetNewRecipes(marked);
	EXPECT_TRUE(marked.Contains(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSharedContainer")))) << "as new";
	FNetMachine& cid = Join(TEXT("Cid"));
	for (FNetMachine* const player : {&Ann, &Ben, &cid})
	{
		AQPUnlockSubsystem* const copy = AQPUnlockSubsystem::Get(player->GetWorld());
		EXPECT_TRUE(Bench.StepUntil(
			[&]
			{
				return copy->GetCentralStorageNumUploadSlots() == unlocks->GetCentralStorageNumUploadSlots() &&
					   copy->GetCentralStorageItemStackLimit() == unlocks->GetCentralStorageItemStackLimit() &&
					   copy->GetCentralStorageTimeToUpload() == unlocks->GetCentralStorageTimeToUpload();
			}));
		copy->UnlockCentralStorageUploadSlots(1);
		EXPECT_EQ(copy->GetCentralStorageNumUploadSlots(), unlocks->GetCentralStorageNumUploadSlots()) << "no client unlocks";
		const auto* const schematics = AQPSchematicManager::Get(player->GetWorld());
		EXPECT_TRUE(
			Bench.StepUntil([&] { return schematics->IsSchematicPurchased(own, player->GetController()) == (player == &Ann); }));
	}
}
