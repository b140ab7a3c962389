#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "EngineUtils.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPBuildableHubTerminal.h"
#include "Progression/QPBuildableTradingPost.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameRulesSubsystem.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TestPlayer.h"

#include <gtest/gtest.h>

// Progress of the players, and what they are working on

static TSubclassOf<UQPSchematic> Find(const TCHAR* name)
{
	return LoadSample<UQPSchematic>(TEXT("Progression"), name);
}

TEST(SavedProgress, IsRestoredAfterLoading)
{
	const TSubclassOf<UQPSchematic> sent = Find(TEXT("Milestone_Satchels")), next = Find(TEXT("Milestone_Stores"));
	const auto findItem = [](const TCHAR* name) { return LoadSample<UQPItemDescriptor>(TEXT("Items"), name); };
	const TSubclassOf<UQPItemDescriptor> plate = findItem(TEXT("Desc_IronPlate")), frame = findItem(TEXT("Desc_PlateFrame"));
	const FTestPlayer::FOptions login = {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))};
	float timeLeft = 0;
	int32 slots = 0, uploadSlots = 0;
	FString step;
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
		// These slots do not come from a schematic.
		unlocks->UnlockInventorySlots(2);
		unlocks->UnlockCentralStorageUploadSlots(3);
		AQPStatisticsSubsystem::Get(static_cast<UWorld*>(world))
			->Stat_ItemsPickedUp(plate, ann->GetPlayerState<AQPPlayerState>(), 5);
		UQPInventoryComponent* const pockets = ann->GetPawn<AQPCharacterPlayer>()->GetInventory();
		pockets->AddStack(FInventoryStack(1, frame));
		EXPECT_TRUE(AQPCentralStorageSubsystem::Get(world)->UploadItemFromInventoryToCentralStorage(
			pockets, pockets->FindFirstIndexWithItemType(frame), frame));
		world.Step(1.f / 16, 16);
		timeLeft = manager->GetTimeUntilShipReturn();
		slots = unlocks->GetNumTotalInventorySlots();
		uploadSlots = unlocks->GetCentralStorageNumUploadSlots();
		// The sink has accepted the item, but adds its points only in the next second.
		EXPECT_TRUE(AQPResourceSinkSubsystem::Get(world)->AddPoints_ThreadSafe(plate));
		AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(world);
		EXPECT_NE(intro->GetCurrentOnboardingStep()->LegacyID, EIntroTutorialSteps::ITS_INTRO);
		intro->CompleteOnboardingStep(intro->GetCurrentOnboardingStep());
		step = GetNameSafe(intro->GetCurrentOnboardingStep());
		world.Save(TEXT("Earned"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Earned"));
	FTestPlayer ann(world, login);
	AQPSchematicManager* const manager = AQPSchematicManager::Get(world);
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(world);
	EXPECT_TRUE(manager->IsSchematicPurchased(sent));
	EXPECT_EQ(GetNameSafe(AQPTutorialIntroManager::Get(world)->GetCurrentOnboardingStep()), step);
	EXPECT_EQ(manager->GetActiveSchematic(), next);
	EXPECT_EQ(manager->GetRemainingCostFor(next)[0].Amount, UQPSchematic::GetCost(next)[0].Amount - 4);
	EXPECT_NEAR(manager->GetTimeUntilShipReturn(), timeLeft, 0.2);
	EXPECT_EQ(AQPCentralStorageSubsystem::Get(world)->GetNumItemsFromCentralStorage(frame), 1);
	const AQPResourceSinkSubsystem* const sink = AQPResourceSinkSubsystem::Get(world);
	EXPECT_EQ(sink->GetNumTotalPoints(EResourceSinkTrack::RST_Default), sink->GetResourceSinkPointsForItem(plate));
	EXPECT_EQ(AQPStatisticsSubsystem::Get(static_cast<UWorld*>(world))
				  ->Stat_GetNumItemsPickedUp(plate, ann->GetPlayerState<AQPPlayerState>()),
		5);

	EXPECT_EQ(unlocks->GetNumTotalInventorySlots(), slots);
	EXPECT_EQ(unlocks->GetCentralStorageNumUploadSlots(), uploadSlots);
	unlocks->UnlockInventorySlots(1);
	EXPECT_EQ(unlocks->GetNumTotalInventorySlots(), slots + 1) << "each unlock counts, whatever gave those before it";
	EXPECT_TRUE(world.StepUntil([&] { return manager->IsShipAtTradingPost(); }));
	EXPECT_FALSE(ann.GetController<AQPPlayerController>()->GetDisabledInputGate().mVehicleRecording)
		<< "only in the first step that players learn";
}

TEST(SavedProgress, BaseCentreKeepsItsParts)
{
	const auto build = [](UWorld* world, const TCHAR* path, const TCHAR* recipe)
	{
		AQPBuildable* const building =
			AQPBuildableSubsystem::Get(world)->BeginSpawnBuildable(LoadSample<AQPBuildable>(path), FTransform::Identity);
		building->SetBuiltWithRecipe(LoadSample<UQPRecipe>(TEXT("Building"), recipe));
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
			TArray<AActor*> children;
			IQPDismantleInterface::Execute_GetChildDismantleActors(building, children);
			parts.Last() += FString::Printf(TEXT(", with %d others"), children.Num());
		}
		parts.Sort();
		return parts;
	};
	TArray<FString> parts;
	{
		FSavedWorld world(TEXT("FlatGround"));
		const TArray<AActor*> added = {build(world, TEXT("Building/Build_Terminal"), TEXT("Recipe_BaseTerminal")),
			build(world, TEXT("Power/Build_WoodBurner"), TEXT("Recipe_BaseBurner")),
			build(world, TEXT("Power/Build_WoodBurner"), TEXT("Recipe_BaseBurner")),
			build(world, TEXT("Machines/Build_SmallContainer"), TEXT("Recipe_BaseContainer")),
			build(world, TEXT("Machines/Build_CraftingBench"), TEXT("Recipe_BaseBench"))};
		Cast<AQPBuildableTradingPost>(build(world, TEXT("Building/Build_BaseCentre"), TEXT("Recipe_BaseCentre")))
			->AddSubBuildings(added);
		AQPTutorialIntroManager::Get(world)->SetTradingPostLevel(2);
		world.Step(1.f / 16, 16);
		parts = describe(world);
		EXPECT_EQ(parts.Num(), 9) << "with locker, washroom and game";
		world.Save(TEXT("Centre"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Centre"));
	world.Step(1.f / 16, 16);
	EXPECT_EQ(describe(world), parts);
}

TEST(SavedProgress, StartsAtTheChosenTierAndSavesGameRules)
{
	const FString tier(TEXT("QP.GameRules.StartingTier"));
	/** Returns the highest tier of which players own a milestone, or -1. */
	const auto getTier = [](UWorld* world)
	{
		TArray<TSubclassOf<UQPSchematic>> owned;
		AQPSchematicManager::Get(world)->GetPurchasedSchematicsOfTypes({ESchematicType::EST_Milestone}, owned);
		int32 tier = -1;
		for (const TSubclassOf<UQPSchematic>& milestone : owned)
		{
			tier = FMath::Max(tier, UQPSchematic::GetTechTier(milestone));
		}
		return tier;
	};
	FTestWorld menu;
	UQPAdvancedGameSettings* const chosen = menu->GetSubsystem<UQPAdvancedGameSettings>();
	const auto getOptions = [chosen] { return TEXT("?advancedGameSettings=") + chosen->SerializeSettingsToString(); };
	chosen->SetIntOptionValue(tier, 3);
	chosen->SetIntOptionValue(TEXT("QP.GameRules.SetGamePhase"), 1);
	chosen->SetBoolOptionValue(TEXT("QP.GameRules.NoPower"), true);
	chosen->SetBoolOptionValue(TEXT("QP.GameRules.DisableArachnidCreatures"), true);
	TArray<FString> rules;
	{
		FSavedWorld world(TEXT("FlatGround"), getOptions());
		EXPECT_EQ(3, AQPGameRulesSubsystem::Get(static_cast<UWorld*>(world))->GetStartingTier());
		EXPECT_EQ(2, getTier(world)) << "all below the one in which the game begins";
		EXPECT_FALSE(AQPTutorialIntroManager::Get(world)->GetIsTutorialCompleted());
		const AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(static_cast<UWorld*>(world));
		EXPECT_EQ(1, phases->GetGamePhaseIndexFromGamePhase(phases->GetCurrentGamePhase()));
		EXPECT_TRUE(world->GetGameState<AQPGameState>()->GetCheatNoPower());
		AQPGameRulesSubsystem::Get(static_cast<UWorld*>(world))->SetNoUnlockCost(true);
		AQPGameRulesSubsystem::Get(static_cast<UWorld*>(world))->GetDebugOverlayData(rules);
		world.Save(TEXT("Rules"));
	}
	{
		FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Rules"));
		TArray<FString> loaded;
		AQPGameRulesSubsystem::Get(static_cast<UWorld*>(world))->GetDebugOverlayData(loaded);
		EXPECT_EQ(rules, loaded);
		EXPECT_TRUE(AQPCreatureSubsystem::Get(static_cast<UWorld*>(world))->AreArachnidCreaturesDisabled());
		const UQPAdvancedGameSettings* const shown = world->GetSubsystem<UQPAdvancedGameSettings>();
		EXPECT_TRUE(shown->GetBoolOptionValue(TEXT("QP.GameRules.NoUnlockCost")));
		EXPECT_TRUE(shown->GetBoolOptionValue(TEXT("QP.GameRules.NoPower")));
		EXPECT_EQ(1, shown->GetIntOptionValue(TEXT("QP.GameRules.SetGamePhase")));
	}

	// Above the last tier, nothing is left to unlock.
	chosen->SetIntOptionValue(tier, 9);
	const FSavedWorld finished(TEXT("FlatGround"), getOptions());
	EXPECT_EQ(3, getTier(finished));
	EXPECT_TRUE(AQPTutorialIntroManager::Get(finished)->GetIsTutorialCompleted());
	const FSavedWorld usual(TEXT("FlatGround"));
	EXPECT_EQ(-1, getTier(usual));
	EXPECT_FALSE(usual->GetGameState<AQPGameState>()->IsCreativeModeEnabled());
}
