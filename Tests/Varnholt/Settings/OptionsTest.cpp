#include "ContentBench.h"
#include "Engine/Engine.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "HAL/IConsoleManager.h"
#include "Mangle.h"
#include "Progression/QPSchematicManager.h"
#include "SampleContent.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPNewGameRules.h"
#include "Settings/QPUserSetting.h"
#include "Settings/QPUserSettingLibrary.h"
#include "TemporaryFolder.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	const FString Rate(TEXT("Test.Rate"));
	const FString Steps(TEXT("Test.Steps"));
	const FString Mode(TEXT("Test.Mode"));
	const FString Level(TEXT("Test.Level"));

	/** Four options. Each takes effect at a different time. */
	struct FOptions : FContentFolder
	{
		FOptions() : FContentFolder(TEXT("/Test/"))
		{
			Write(TEXT("Options.json"), R"({
				"Rate": { "type": "QPUserSetting", "StrId": "Test.Rate", "ManagerTypeAvailability": "QPGameUserSettings",
					"UseCVar": true, "MenuPriority": 2,
					"ValueSelector": { "class": "QPUserSetting_Slider", "MaxValue": 10, "MaxDisplayValue": 100, "DefaultSliderValue": 50 } },
				"Steps": { "type": "QPUserSetting", "StrId": "Test.Steps", "ManagerTypeAvailability": "QPGameUserSettings",
					"ApplyType": "QPUserSettingApplyType_UpdateInstantly", "SubOptionTo": "Rate",
					"ValueSelector": { "class": "QPUserSetting_IntSelector", "Defaultvalue": 3 } },
				"Mode": { "type": "QPUserSetting", "StrId": "Test.Mode", "ManagerTypeAvailability": "QPGameUserSettings",
					"ApplyType": "QPUserSettingApplyType_RequireGameRestart", "MenuPriority": 1,
					"ValueSelector": { "class": "QPUserSetting_CheckBox" } },
				"Level": { "type": "QPUserSetting", "StrId": "Test.Level", "ManagerTypeAvailability": "QPGameUserSettings",
					"ApplyType": "QPUserSettingApplyType_RequireSessionRestart", "MenuPriority": 3,
					"ValueSelector": { "class": "QPUserSetting_IntSelector", "Defaultvalue": 1 } }
			})");
		}
	};

	UQPGameUserSettings* StartGame()
	{
		UQPGameUserSettings* const settings = NewObject<UQPGameUserSettings>();
		settings->LoadSettings();
		return settings;
	}
}

TEST(Options, ApplyAtTheRightTimeAndAreSaved)
{
	const FTemporarySavedDir saved;
	const FOptions content;
	// Starts a session, because some options take effect only after the session ends.
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	UQPGameUserSettings* settings = StartGame();
	EXPECT_FLOAT_EQ(5.f, settings->GetFloatOptionValue(Rate)) << "the middle of what the slider shows";

	TArray<FString> heard;
	const auto hear = FOnOptionUpdated::CreateLambda([&heard](const FString& id, const FVariant& value)
		{ heard.Add(id + TEXT("=") + UQPUserSettingApplyType::VariantAsString(value)); });
	for (const FString& id : {Rate, Steps, Mode, Level})
	{
		settings->SubscribeToOptionUpdate(id, hear);
	}
	TArray<FString> waiting;
	for (const FString& id : {Mode, Level})
	{
		settings->FindUserSetting(id)->OnPendingAppliedOptionValueChanged().AddLambda(
			[&waiting](const FString& option, const FVariant&) { waiting.Add(option); });
	}
	settings->SetFloatOptionValue(Rate, 7.f);
	settings->SetIntOptionValue(Steps, 4);
	settings->SetBoolOptionValue(Mode, true);
	settings->SetIntOptionValue(Level, 9);
	settings->SetIntOptionValue(Rate, 1);
	EXPECT_EQ((TArray<FString>{TEXT("Test.Steps=4")}), heard) << "only this one does not wait to be applied";

	settings->ApplyChanges();
	EXPECT_EQ((TArray<FString>{TEXT("Test.Steps=4"), TEXT("Test.Rate=7.0")}), heard);
	EXPECT_EQ((TArray<FString>{Mode, Level}), waiting);
	TArray<FString> lines;
	settings->GetOptionsDebugData(lines);
	EXPECT_TRUE(lines.Contains(TEXT("Test.Mode | applied: False | pending: Empty | default: False | pending game restart: True"
									" | Saved int value: 1")))
		<< FString::Join(lines, TEXT("\n"));
	EXPECT_TRUE(settings->GetRequireGameRestart());
	EXPECT_TRUE(settings->GetRequireSessionRestart());
	EXPECT_FALSE(settings->GetBoolOptionValue(Mode));
	EXPECT_TRUE(settings->GetBoolUIDisplayValue(Mode));

	// A change that is still waiting can be reverted.
	settings->SetBoolOptionValue(Mode, false);
	settings->SetIntOptionValue(Level, 1);
	settings->ApplyChanges();
	EXPECT_FALSE(settings->GetBoolUIDisplayValue(Mode));
	EXPECT_EQ(1, settings->GetIntUIDisplayValue(Level));
	settings->SetBoolOptionValue(Mode, true);
	settings->SetIntOptionValue(Level, 9);
	settings->ApplyChanges();
	settings->OnExitToMainMenu();
	EXPECT_EQ(TEXT("Test.Level=9"), heard.Last());

	settings = StartGame();
	EXPECT_FLOAT_EQ(7.f, settings->GetFloatOptionValue(Rate));
	EXPECT_EQ(4, settings->GetIntOptionValue(Steps));
	EXPECT_TRUE(settings->GetBoolOptionValue(Mode));
	EXPECT_EQ(9, settings->GetIntOptionValue(Level));

	// Waiting changes are saved at once, because the program may be killed.
	settings->SetIntOptionValue(Level, 1);
	settings->ApplyChanges();
	EXPECT_EQ(9, settings->GetIntOptionValue(Level));
	settings = StartGame();
	EXPECT_EQ(1, settings->GetIntOptionValue(Level));

	// The console variable and the option share their value.
	IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(*Rate);
	ASSERT_TRUE(variable);
	EXPECT_FLOAT_EQ(7.f, variable->GetFloat());
	variable->Set(TEXT("2.5"), ECVF_SetByConsole);
	GEngine->GameUserSettings = settings;
	world.Step();
	GEngine->GameUserSettings = nullptr;
	EXPECT_FLOAT_EQ(2.5f, settings->GetFloatOptionValue(Rate));

	// Resets all options, including one that has just been changed.
	settings->SetIntOptionValue(Steps, 3);
	settings->ResetAllSettingsToDefault();
	EXPECT_FLOAT_EQ(5.f, variable->GetFloat());
	EXPECT_EQ(3, settings->GetIntOptionValue(Steps));
	settings->OnExitToMainMenu();
	settings = StartGame();
	EXPECT_FLOAT_EQ(5.f, settings->GetFloatOptionValue(Rate)) << "the reset lasts";
}

TEST(Options, UnlockOptionsWorkInANewWorld)
{
	const struct
	{
		const TCHAR* Option;
		ESchematicType Type;
	} gifts[] = {{TEXT("QP.GameRules.GiveAllTiers"), ESchematicType::EST_Milestone},
		{TEXT("QP.GameRules.UnlockAllResearchSchematics"), ESchematicType::EST_MAM},
		{TEXT("QP.GameRules.UnlockAllResourceSinkSchematics"), ESchematicType::EST_ResourceSink},
		{TEXT("QP.GameRules.UnlockInstantAltRecipes"), ESchematicType::EST_Alternate}};
	for (const auto& chosen : gifts)
	{
		const FTestWorld menu;
		UQPAdvancedGameSettings* const rules = menu->GetSubsystem<UQPAdvancedGameSettings>();
		rules->SetBoolOptionValue(chosen.Option, true);
		FTestWorld game({.Map = TEXT("FlatGround"),
			.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
			.Options = TEXT("?advancedGameSettings=") + rules->SerializeSettingsToString()});
		game.Step(0.1f, 8);
		const AQPSchematicManager* const schematics = AQPSchematicManager::Get(static_cast<UWorld*>(game));
		for (const auto& gift : gifts)
		{
			SCOPED_TRACE(testing::Message() << FString(chosen.Option) << " " << FString(gift.Option));
			TArray<TSubclassOf<UQPSchematic>> all;
			schematics->GetAllSchematicsOfType(gift.Type, all);
			// Left out: schematics that appear only in their season, and those that players buy for themselves or repeatedly.
			all.RemoveAll(
				[](const TSubclassOf<UQPSchematic>& schematic)
				{
					return !UQPSchematic::GetRelevantEvents(schematic).IsEmpty() ||
						   UQPSchematic::GetIsPlayerSpecific(schematic) || UQPSchematic::IsRepeatPurchasesAllowed(schematic);
				});
			const bool isGiven = !all.IsEmpty() && !all.ContainsByPredicate([&](const TSubclassOf<UQPSchematic>& schematic)
													   { return !schematics->IsSchematicPurchased(schematic); });
			EXPECT_EQ(isGiven, &gift == &chosen);
			EXPECT_EQ(game->GetSubsystem<UQPAdvancedGameSettings>()->GetBoolOptionValue(gift.Option), &gift == &chosen);
		}
	}
}

TEST(Options, GameRulesArePassedInTheMapUrl)
{
	FTestWorld menu;
	FTestWorld game;
	UQPAdvancedGameSettings* const chosen = menu->GetSubsystem<UQPAdvancedGameSettings>();
	UQPAdvancedGameSettings* const rules = game->GetSubsystem<UQPAdvancedGameSettings>();
	ASSERT_TRUE(chosen && rules);
	chosen->SetIntOptionValue(TEXT("QP.GameRules.StartingTier"), 1);
	EXPECT_EQ(TEXT(""), chosen->SerializeSettingsToString()) << "still the game as it is meant";

	chosen->SetIntOptionValue(TEXT("QP.GameRules.StartingTier"), 4);
	chosen->SetBoolOptionValue(TEXT("QP.GameRules.NoPower"), true);
	const FString text = chosen->SerializeSettingsToString();
	rules->DeserializeSettingsFromString(text);
	EXPECT_EQ(4, rules->GetIntOptionValue(TEXT("QP.GameRules.StartingTier")));
	EXPECT_TRUE(rules->GetBoolOptionValue(TEXT("QP.GameRules.NoPower")));
	EXPECT_FALSE(rules->GetBoolOptionValue(TEXT("QP.GameRules.GiveAllTiers")));

	const FTestWorld started({.Map = TEXT("FlatGround"),
		.GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode")),
		.Options = TEXT("?advancedGameSettings=") + text + TEXT("?Difficulty=2?Empty?LISTEN?DayLength=12.5")});
	EXPECT_TRUE(started->GetGameState<AQPGameState>()->IsCreativeModeEnabled());
	EXPECT_EQ(4, started->GetSubsystem<UQPAdvancedGameSettings>()->GetIntOptionValue(TEXT("QP.GameRules.StartingTier")));
	const FString& kept = started->GetAuthGameMode<AQPGameMode>()->GetCurrentOptions();
	EXPECT_TRUE(kept.StartsWith(TEXT("?Difficulty=2?Empty?DayLength=12.5"))) << kept;

	// Content uses the descriptor of an option, in any world.
	UQPUserSetting* const tier =
		LoadObject<UQPUserSetting>(nullptr, TEXT("/Game/Options/Option_StartingTier.Option_StartingTier"));
	int32 shown = 0;
	UQPUserSettingLibrary::SetInt32Value(nullptr, tier, game, 6, false);
	EXPECT_EQ(4, UQPUserSettingLibrary::GetInt32Value(nullptr, tier, game, shown));
	EXPECT_EQ(6, shown);
	UQPUserSettingLibrary::SetInt32Value(chosen, tier, game, 5, true);
	EXPECT_EQ(5, UQPUserSettingLibrary::GetInt32Value(nullptr, tier, menu, shown));
	EXPECT_EQ(0, UQPUserSettingLibrary::GetInt32Value(nullptr, nullptr, menu, shown));

	// Rules for the next game, chosen in the current one, do not change the current one.
	UQPNewGameRules* const next = UQPNewGameRules::Create(game);
	next->ApplySettingsFromMap({{TEXT("qp.gamerules.startingtier"), TEXT("3")}, {TEXT("QP.GameRules.NoPower"), TEXT("False")},
		{TEXT("Test.Unknown"), TEXT("1")}});
	EXPECT_EQ(6, rules->GetIntUIDisplayValue(TEXT("QP.GameRules.StartingTier"))) << "as it was chosen above";
	rules->DeserializeSettingsFromString(next->SerializeSettingsToString());
	EXPECT_EQ(3, rules->GetIntOptionValue(TEXT("QP.GameRules.StartingTier")));

	// The rules are part of a URL, so players may write anything into them.
	ReadMangled(text,
		[rules](const FString& damaged)
		{
			rules->DeserializeSettingsFromString(damaged);
			EXPECT_EQ(EVariantTypes::Int32, rules->GetOptionValue(TEXT("QP.GameRules.StartingTier")).GetType());
			EXPECT_EQ(EVariantTypes::Bool, rules->GetOptionValue(TEXT("QP.GameRules.NoPower")).GetType());
		});
}
