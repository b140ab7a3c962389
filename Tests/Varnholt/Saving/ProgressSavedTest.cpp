#include "Buildables/QPBuildableSubsystem.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Player/QPPlayerState.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

// What players have earned, and what they are about to.

static TSubclassOf<UQPSchematic> Find(const TCHAR* name)
{
	return LoadSample<UQPSchematic>(TEXT("Progression"), name);
}

TEST(Progress, GoesOnWhereItWasSaved)
{
	const TSubclassOf<UQPSchematic> sent = Find(TEXT("Milestone_Satchels")), next = Find(TEXT("Milestone_Stores"));
	const auto findItem = [](const TCHAR* name) { return LoadSample<UQPItemDescriptor>(TEXT("Items"), name); };
	const TSubclassOf<UQPItemDescriptor> plate = findItem(TEXT("Desc_IronPlate")), frame = findItem(TEXT("Desc_PlateFrame"));
	const FTestPlayer::FOptions login = {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))};
	float timeLeft = 0;
	int32 slots = 0, uploadSlots = 0;
	{
		FSavedWorld world(TEXT("FlatGround"));
		FTestPlayer ann(world, login);
		AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
		AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(world);
		manager->SetActiveSchematic(sent);
		manager->PayOffOnSchematic(sent, UQPSchematic::GetCost(sent));
		manager->LaunchShip(nullptr);
		manager->SetActiveSchematic(next);
		manager->PayOffOnSchematic(next, {FItemAmount(frame, 4)});
		// Not by a schematic.
		unlocks->UnlockInventorySlots(2);
		unlocks->UnlockCentralStorageUploadSlots(3);
		AQPStatisticsSubsystem::Get(static_cast<UWorld*>(world))
			->Stat_ItemsPickedUp(plate, ann->GetPlayerState<AQPPlayerState>(), 5);
		world.Step(1.f / 16, 16);
		timeLeft = manager->GetTimeUntilShipReturn();
		slots = unlocks->GetNumTotalInventorySlots();
		uploadSlots = unlocks->GetCentralStorageNumUploadSlots();
		world.Save(TEXT("Earned"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Earned"));
	FTestPlayer ann(world, login);
	AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(world);
	EXPECT_TRUE(manager->IsSchematicPurchased(sent));
	EXPECT_EQ(manager->GetActiveSchematic(), next);
	EXPECT_EQ(manager->GetRemainingCostFor(next)[0].Amount, UQPSchematic::GetCost(next)[0].Amount - 4);
	EXPECT_NEAR(manager->GetTimeUntilShipReturn(), timeLeft, 0.2);
	EXPECT_EQ(AQPStatisticsSubsystem::Get(static_cast<UWorld*>(world))
				  ->Stat_GetNumItemsPickedUp(plate, ann->GetPlayerState<AQPPlayerState>()),
		5);

	EXPECT_EQ(unlocks->GetNumTotalInventorySlots(), slots);
	EXPECT_EQ(unlocks->GetCentralStorageNumUploadSlots(), uploadSlots);
	unlocks->UnlockInventorySlots(1);
	EXPECT_EQ(unlocks->GetNumTotalInventorySlots(), slots + 1) << "each unlock counts, whatever gave those before it";
	EXPECT_TRUE(world.StepUntil([&] { return manager->IsShipAtTradingPost(); }));
}

TEST(Progress, LeavesTheBaseCentreAsItStood)
{
	const auto build = [](UWorld* world, const TCHAR* name, const TCHAR* recipe)
	{
		const auto find = [](const TCHAR* content) { return LoadSample<UObject>(TEXT("Building"), content); };
		AQPBuildable* const building = AQPBuildableSubsystem::Get(world)->BeginSpawnBuildable(find(name), FTransform::Identity);
		building->SetBuiltWithRecipe(find(recipe));
		building->FinishSpawning(FTransform::Identity);
		return building;
	};
	const auto describe = [](UWorld* world)
	{
		TArray<FString> parts;
		for (AQPBuildable* const building : TActorRange<AQPBuildable>(world))
		{
			const AActor* const parent = building->GetParentBuildableActor();
			const AQPBuildableHubTerminal* const terminal = Cast<AQPBuildableHubTerminal>(building);
			parts.Add(FString::Printf(TEXT("%s of %s%s%s"), *building->GetClass()->GetName(),
				parent ? *parent->GetClass()->GetName() : TEXT("nothing"), building->IsHidden() ? TEXT(", hidden") : TEXT(""),
				terminal && terminal->GetTradingPost() ? TEXT(", in use") : TEXT("")));
		}
		parts.Sort();
		return parts;
	};
	TArray<FString> parts;
	{
		FSavedWorld world(TEXT("FlatGround"));
		AActor* const terminal = build(world, TEXT("Build_Terminal"), TEXT("Recipe_BaseTerminal"));
		Cast<AQPBuildableTradingPost>(build(world, TEXT("Build_BaseCentre"), TEXT("Recipe_BaseCentre")))
			->AddSubBuildings({terminal});
		AQPTutorialIntroManager::Get(world)->SetTradingPostLevel(2);
		world.Step(1.f / 16, 16);
		parts = describe(world);
		EXPECT_EQ(parts.Num(), 4) << "with locker and washroom";
		world.Save(TEXT("Centre"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Centre"));
	world.Step(1.f / 16, 16);
	EXPECT_EQ(describe(world), parts);
}
