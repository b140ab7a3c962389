#include "AutosaveListener.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterPlayer.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPSubsystemClasses.h"
#include "Framework/QPWorldSettings.h"
#include "Inventory/QPInventoryComponent.h"
#include "Map/QPMapManager.h"
#include "NetBench.h"
#include "Player/QPPlayerSettings.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "SavedGame.h"
#include "Settings/QPBuildableLightSettings.h"
#include "Storage/QPCentralStorageSubsystem.h"
#include "TestConditions.h"
#include "TestPlayer.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

TEST(GameState, CountsThePlayedTimeOverAllSaves)
{
	const int32 before = int32(FTestConditions::Get().WorldAge);
	const auto expectDuration = [before](const TCHAR* saveName, int32 seconds)
	{ EXPECT_NEAR(before + seconds, FSavedGame(saveName).Header.PlayDurationSeconds, 1) << FString(saveName); };
	{
		FSavedWorld world(TEXT("FlatGround"));
		world.Step(0.5f, 40);
		world.Save(TEXT("Played"));
		world.Step(0.5f, 20);
		world.Save(TEXT("PlayedOn"));
	}
	expectDuration(TEXT("Played"), 20);
	expectDuration(TEXT("PlayedOn"), 30);
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=PlayedOn"));
	world.Step(0.5f, 20);
	EXPECT_NEAR(before + 40, world->GetGameState<AQPGameState>()->GetTotalPlayDuration(), 1);
	const AQPTimeOfDaySubsystem& clock = *AQPTimeOfDaySubsystem::Get(world);
	const float minutes = clock.GetDayMinutes() - AQPWorldSettings::Get(world)->GetStartingTimeOfDay() * 60;
	EXPECT_NEAR(40 * 12 / clock.GetDayLength(), minutes, 1) << "the world's clock went on, too";
	world.Save(TEXT("PlayedAgain"));
	expectDuration(TEXT("PlayedAgain"), 40);
}

TEST(GameState, KeepsNotesColorsAndMarkersOfAllPlayers)
{
	const TSubclassOf<UQPSwatchGroup> group = UQPSwatchGroup_Pipeline::StaticClass();
	const TSubclassOf<UQPFactoryCustomizationDescriptor_Swatch> red =
		LoadSample<UQPFactoryCustomizationDescriptor_Swatch>(TEXT("Building/Swatch_Red"));
	FMapMarker cave;
	cave.Name = TEXT("Cave");
	cave.Color = FLinearColor::Green;
	cave.CompassViewDistance = ECompassViewDistance::CVD_Near;
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPGameState* const state = world->GetGameState<AQPGameState>();
		state->SetPublicTodoList(TEXT("Fetch coal"));
		state->AddPlayerColorPreset(FText::FromString(TEXT("Rust")), FLinearColor::Red);
		state->SetDefaultSwatchForBuildableGroup(group, red);
		EXPECT_TRUE(AQPMapManager::Get(world)->AddNewMapMarker(cave, cave));
		AQPUnlockSubsystem::Get(world)->UnlockCheckmark(TEXT("Ann"));
		world.Save(TEXT("Shared"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Shared"));
	const AQPGameState* const state = world->GetGameState<AQPGameState>();
	EXPECT_EQ(state->GetPublicTodoList(), TEXT("Fetch coal"));
	EXPECT_EQ(state->GetCurrentSwatchForSwatchGroup(group), red);
	EXPECT_TRUE(AQPUnlockSubsystem::Get(world)->DoesPlayerHaveCheckmarkUnlocked(TEXT("Ann"))) << "she has paid for it";
	TArray<FMapMarker> markers;
	AQPMapManager::Get(world)->GetMapMarkers(markers);
	ASSERT_EQ(markers.Num(), 1);
	EXPECT_EQ(markers[0].Name, cave.Name);
	EXPECT_EQ(markers[0].Color, cave.Color);
	EXPECT_EQ(markers[0].CompassViewDistance, cave.CompassViewDistance);
	ASSERT_EQ(state->GetPlayerColorPresets().Num(), 1);
	EXPECT_EQ(state->GetPlayerColorPresets()[0].PresetName.ToString(), TEXT("Rust"));
	EXPECT_EQ(state->GetPlayerColorPresets()[0].Color, FLinearColor::Red);
}

TEST(GameState, PlayersHaveDifferentColorsAfterRejoining)
{
	FSavedWorld world(TEXT("FlatGround"));
	const auto getColor = [](const FTestPlayer& player) { return player->GetPlayerState<AQPPlayerState>()->GetPingColor(); };
	const FTestPlayer ann(world, {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))});
	for (int32 visit = 0; visit < 2 * UQPPlayerSettings::Get()->mPlayerColors.Num(); ++visit)
	{
		const FTestPlayer ben(world, {.Options = TEXT("?Name=Ben"), .Id = MakeTestId(TEXT("Ben")), .Remote = true});
		EXPECT_NE(getColor(ann), getColor(ben)) << visit;
	}
}

TEST(GameState, GivesLampsTheColorsThatAnOldSaveLacks)
{
	{
		FSavedWorld world(TEXT("FlatGround"));
		AQPGameState* const state = world->GetGameState<AQPGameState>();
		const FProperty* const colors = FindFProperty<FProperty>(state->GetClass(), TEXT("mBuildableLightColorSlots"));
		*colors->ContainerPtrToValuePtr<TArray<FLinearColor>>(state) = {FLinearColor::Green};
		state->Server_SetBuildingColorDataForSlot(1, {FLinearColor::Green, FLinearColor::Blue});
		world.Save(TEXT("OneColor"));
	}
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=OneColor"));
	TArray<FLinearColor> expected = UQPBuildableLightSettings::Get()->mDefaultColorSlots;
	ASSERT_GT(expected.Num(), 1);
	expected[0] = FLinearColor::Green;
	EXPECT_EQ(expected, AQPBuildableSubsystem::Get(world)->GetBuildableLightColorSlots());
	EXPECT_EQ(FLinearColor::Blue, world->GetGameState<AQPGameState>()->GetBuildingColorDataForSlot(1).SecondaryColor)
		<< "what players chose for their buildings";
}

TEST(GameState, CreatesSubsystemsThatAreMissingInTheSave)
{
	UQPSubsystemClasses* const classes = GetMutableDefault<UQPSubsystemClasses>();
	const auto storage = Exchange(classes->mCentralStorageSubsystemClass, {});
	FSavedWorld(TEXT("FlatGround")).Save(TEXT("Poor"));
	classes->mCentralStorageSubsystemClass = storage;
	FSavedWorld world(TEXT("FlatGround"), TEXT("?loadgame=Poor"));
	EXPECT_TRUE(AQPCentralStorageSubsystem::Get(world));
}

TEST(GameState, FirstPlayerGetsTheStartingItems)
{
	UQPPlayerSettings* const settings = GetMutableDefault<UQPPlayerSettings>();
	const TMap<int32, FRecipeAmounts> before = settings->mRecipesToGivePlayersPerTier;
	FRecipeAmountPair plates;
	plates.Recipe = FSoftObjectPath(TEXT("/Game/Recipes/Recipe_PressPlate.Recipe_PressPlate_C"));
	plates.Amount = 3;
	settings->mRecipesToGivePlayersPerTier.Add(0).RecipeAmountPairs.Add(plates);
	plates.Amount = 50;
	settings->mRecipesToGivePlayersPerTier.Add(9).RecipeAmountPairs.Add(plates);
	{
		FSavedWorld world(TEXT("FlatGround"));
		const TSubclassOf<UQPItemDescriptor> ingot = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"));
		const auto countIngots = [ingot](const FTestPlayer& player)
		{ return CastChecked<AQPCharacterPlayer>(player->GetPawn())->GetInventory()->GetNumItems(ingot); };
		const FTestPlayer ann(world, {.Options = TEXT("?Name=Ann"), .Id = MakeTestId(TEXT("Ann"))});
		const FTestPlayer ben(world, {.Options = TEXT("?Name=Ben"), .Id = MakeTestId(TEXT("Ben")), .Remote = true});
		EXPECT_EQ(3, countIngots(ann) - countIngots(ben));
	}
	settings->mRecipesToGivePlayersPerTier = before;
}

TEST(GameState, AnnouncesServerRestartsToAllPlayers)
{
	// The restart is at midnight in the local time zone, whose offset depends on the date.
	const FDateTime midnight(2030, 1, 2);
	TestHooks::StopClocks(midnight.GetTicks());
	const FDateTime restart = midnight - (FDateTime::Now() - FDateTime::UtcNow());
	TestHooks::StopClocks((restart - FTimespan::FromHours(18)).GetTicks());
	FNetBench bench({.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()});
	FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
	ASSERT_TRUE(bench.StepUntil([&] { return ann->GetGameState<AQPGameState>() != nullptr; }));
	const TRooted<UAutosaveListener> listener;
	ann->GetGameState<AQPGameState>()->mOnRestartTimeNotification.AddDynamic(listener, &UAutosaveListener::HearTime);
	for (const int32 seconds : {900, 300, 60})
	{
		listener->Heard.Empty();
		TestHooks::StopClocks((restart - FTimespan::FromSeconds(seconds)).GetTicks());
		EXPECT_TRUE(bench.StepUntil([&] { return listener->Heard == FString::Printf(TEXT("%d "), seconds); }))
			<< seconds << ": " << listener->Heard;
	}
	TestHooks::RestartClocks();
}

TEST(GameState, NewGamesBeginWithTheDefaultSaveOfTheirMap)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(
		TEXT("Hall.json"), R"({ "Hall": { "type": "Map", "worldSettings": { "mDefaultLoadSave": "TestFurnishedHall" } } })");
	const FTemporaryFolder project;
	{
		FSavedWorld world(TEXT("/Test/Hall"), TEXT("?sessionName=Designer"));
		// The project's own folder, which contains default saves, may be read-only.
		FPaths::SetProjectDir(project.GetPath());
		world->GetGameState<AQPGameState>()->SetPublicTodoList(TEXT("Fetch coal"));
		world->GetAuthGameMode<AQPGameMode>()->TriggerBundledWorldSave(TEXT("TestFurnishedHall"));
	}
	for (const TCHAR* const options : {TEXT("?sessionName=Home"), TEXT("?continue=Home")})
	{
		const FSavedWorld world(TEXT("/Test/Hall"), options);
		const AQPGameState* const state = world->GetGameState<AQPGameState>();
		EXPECT_EQ(state->GetPublicTodoList(), TEXT("Fetch coal")) << FString(options);
		EXPECT_EQ(state->GetSessionName(), TEXT("Home")) << FString(options);
	}
	FPaths::SetProjectDir(FString());
}
