#include "Blueprint/UserWidget.h"
#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Components/EditableText.h"
#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "EngineUtils.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPFrontendStateComponent.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "Framework/QPNetlaceModeModel.h"
#include "HAL/FileManager.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPMainMenuHUD.h"
#include "Interface/QPPopupWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "JoinedPlayers.h"
#include "LocalUserInfo.h"
#include "Materials/MaterialParameterCollectionInstance.h"
#include "Online/QPSessionSettings.h"
#include "Progression/QPSchematicManager.h"
#include "Rooted.h"
#include "SampleChoice.h"
#include "SampleContent.h"
#include "Saving/QPSaveSystem.h"
#include "ScreenKeys.h"
#include "SessionDefinition.h"
#include "Settings/QPGameRulesSubsystem.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPUserSetting.h"
#include "TemporaryFolder.h"

// A client in front of the main menu

namespace
{
	class MainMenu : public testing::Test
	{
	protected:
		explicit MainMenu(const TCHAR* map = TEXT("Menu"))
			: Bench({.Map = map, .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false})
		{
			Bench.Step(4);
		}
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }

		UQPBaseUI* GetScreen() const { return Ann.GetController()->GetHUD<AQPHUDBase>()->GetBaseUI(); }
		void Click(const UUserWidget* widget, const TCHAR* button)
		{
			ASSERT_TRUE(widget && widget->GetWidgetFromName(button)) << FString(button);
			EXPECT_TRUE(Ann.GetScreen().Click(widget->GetWidgetFromName(button)->GetCachedWidget())) << FString(button);
			Bench.Step(4);
		}

		void Enter(const FString& button) { PressOnScreen(Bench, Ann, button); }
		/** Returns the text after "name: " on the screen. */
		FString Read(const FString& name) const
		{
			const FString text = ReadScreen(Ann);
			const int32 start = text.Find(name + TEXT(": "));
			const FString rest = start == INDEX_NONE ? FString() : text.RightChop(start + name.Len() + 2);
			return rest.Left(rest.Find(TEXT("\"")));
		}

		const FTemporarySavedDir Saved;
		FNetBench Bench;
		FNetMachine& Ann = Bench.Server;
	};
}

TEST_F(MainMenu, AsksForTheOnlineMode)
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const UCommonSessionSubsystem* const sessions = Ann.GetGameInstance().GetSubsystem<UCommonSessionSubsystem>();
	UQPFrontendStateComponent* login = nullptr;
	for (const AActor* const actor : TActorRange<AActor>(Ann.GetWorld()))
	{
		login = login ? login : actor->FindComponentByClass<UQPFrontendStateComponent>();
	}
	ASSERT_TRUE(login);
	EXPECT_EQ(1, sessions->GetStartupSessions().Num());
	for (const bool isSure : {false, true})
	{
		// The caller gets an answer even if the player closes the question.
		TOptional<ENetlaceMode> answer;
		login->AskForNetlaceMode(LoadSample<UQPPopupWidgetContent>(TEXT("Interface/Popup_Error")))
			.Next([&answer](ENetlaceMode mode) { answer = mode; });
		Bench.Step(4);
		ASSERT_TRUE(GetScreen()->GetPopup());
		Cast<UQPNetlaceModeModel>(GetScreen()->GetPopup()->GetContent()->mInstigator.Get())
			->SetSelectedMode(ENetlaceMode::CrossPlay);
		EXPECT_NE(ENetlaceMode::CrossPlay, settings->GetPreferredNetlaceMode()) << "not confirmed yet";
		EXPECT_FALSE(answer);
		isSure ? Click(GetScreen()->GetPopup(), TEXT("Okay")) : (void)Ann.GetScreen().Tap(EKeys::Escape);
		Bench.Step(4);
		EXPECT_TRUE(answer == (isSure ? ENetlaceMode::CrossPlay : ENetlaceMode::Undefined));
	}
	EXPECT_EQ(ENetlaceMode::CrossPlay, settings->GetPreferredNetlaceMode());
	EXPECT_EQ(2, sessions->GetStartupSessions().Num()) << "with the new login";
	EXPECT_FALSE(GetScreen()->GetPopup());
	settings->SetPreferredNetlaceMode(ENetlaceMode::Undefined);
}

TEST_F(MainMenu, OfflinePlayersCanPlayAlone)
{
	Ann.Do(
		[&] { EXPECT_TRUE(GetScreen()->GetWidgetFromName(TEXT("Host"))->HasKeyboardFocus()) << "for players without a mouse"; });
	ULocalUserInfo* const user = Ann.GetGameInstance().GetSubsystem<UCommonUserSubsystem>()->GetUserInfoForLocalPlayer(
		Ann.GetGameInstance().GetFirstGamePlayer());
	user->LogOut(user->GetPlatformBackend());
	for (const TCHAR* const answer : {TEXT("Cancel"), TEXT("Okay")})
	{
		EXPECT_TRUE(Ann.GetController()->GetHUD<AQPMainMenuHUD>());
		Click(GetScreen(), TEXT("Host"));
		ASSERT_TRUE(GetScreen()->GetPopup());
		Click(GetScreen()->GetPopup()->GetContent(), answer);
	}
	const auto getBody = [&] { return Cast<AQPCharacterPlayer>(Ann.GetController()->GetPawn()); };
	ASSERT_TRUE(Bench.StepUntil([&] { return getBody() && getBody()->IsPlayingIntroSequence(); }))
		<< "a new game begins in the sky";
	EXPECT_EQ(NM_Standalone, Ann->GetNetMode());
	ASSERT_TRUE(Bench.StepUntil([&] { return !getBody()->IsPlayingIntroSequence(); }, 20.f));
	Bench.Step(16);
	const FVector start = getBody()->GetActorLocation();
	Ann.GetScreen().Press(EKeys::W);
	Bench.Step(16);
	EXPECT_GT(FVector::Dist2D(getBody()->GetActorLocation(), start), 50) << "the menu has given the keys back";
}

TEST_F(MainMenu, NewGamesUseTheChosenOptions)
{
	Enter(TEXT("NewGame"));
	Enter(TEXT("More Unlock all tiers"));
	Enter(TEXT("More Milestones at the start"));
	EXPECT_EQ(TEXT("Tier 1"), Read(TEXT("Milestones at the start")));
	const auto choose = [this](const TCHAR* choice, const TCHAR* option) { ChooseOnScreen(Bench, Ann, choice, option); };
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("The full game")));
	for (const TCHAR* const choice : {TEXT("Map"), TEXT("Players")})
	{
		EXPECT_NE(FString(), CastChecked<USampleChoice>(FindOnScreen(*GetBaseUI(Ann), choice))->GetSelectedOption())
			<< FString(choice);
	}
	choose(TEXT("Map"), TEXT("Hills"));
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("There is no fuel"))) << ReadScreen(Ann);
	choose(TEXT("Players"), TEXT("Alone"));
	Ann.Do([&] { Cast<UEditableText>(FindOnScreen(*GetBaseUI(Ann), TEXT("GameName")))->SetText(INVTEXT("../Evening")); });
	Enter(TEXT("Begin"));
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("This name cannot be used")));
	Ann.Do([&] { Cast<UEditableText>(FindOnScreen(*GetBaseUI(Ann), TEXT("GameName")))->SetText(INVTEXT("Evening")); });
	Enter(TEXT("Begin"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->URL.Map.Contains(TEXT("Hills")) && GetBaseUI(Ann); }, 20.f));
	EXPECT_EQ(TEXT("Evening"), Ann->GetAuthGameMode<AQPGameMode>()->GetSaveSessionName());
	const UQPSessionSettings* const sessions = Ann.GetGameInstance().GetSubsystem<UQPSessionSettings>();
	EXPECT_EQ(TEXT("Alone"), sessions->GetCurrentSessionDefinition()->DisplayName.ToString());

	const AQPGameState* const state = Ann->GetGameState<AQPGameState>();
	EXPECT_TRUE(state->IsCreativeModeEnabled());
	TArray<TSubclassOf<UQPSchematic>> milestones;
	state->GetSchematicManager()->GetAllSchematicsOfType(ESchematicType::EST_Milestone, milestones);
	EXPECT_FALSE(milestones.IsEmpty());
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			return !milestones.ContainsByPredicate([&](const TSubclassOf<UQPSchematic>& milestone)
				{ return !state->GetSchematicManager()->IsSchematicPurchased(milestone); });
		}));
	Ann.GetScreen().Tap(EKeys::Escape);
	Enter(TEXT("Options"));
	EXPECT_EQ(TEXT("yes"), Read(TEXT("Unlock all tiers")));
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("Milestones at the start"))) << "it is too late for that";
}

TEST_F(MainMenu, WarnsThatNobodyCanJoinASinglePlayerGame)
{
	Enter(TEXT("NewGame"));
	ChooseOnScreen(Bench, Ann, TEXT("Map"), TEXT("Hills"));
	ChooseOnScreen(Bench, Ann, TEXT("Players"), TEXT("Alone"));
	Enter(TEXT("Begin"));
	ExpectOnScreen(Bench, Ann, TEXT("Nobody can join"));
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(8);
	ChooseOnScreen(Bench, Ann, TEXT("Players"), TEXT("Others can join"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->GetNetMode() == NM_ListenServer && GetBaseUI(Ann); }, 20.f));
	Bench.Step(32);
	EXPECT_FALSE(ReadScreen(Ann).Contains(TEXT("Nobody can join")));
}

TEST_F(MainMenu, ShowsCurrentAndUnappliedOptionValues)
{
	const UQPGameUserSettings& settings = *UQPGameUserSettings::GetQPGameUserSettings();
	const struct
	{
		const TCHAR* Name;
		const TCHAR* Id;
		/** Text by default, after one step down, and before the change is applied. */
		const TCHAR* Shown[3];
		const TCHAR* Applied;
		bool IsInForceAtOnce;
		bool IsInForceWhenApplied;
	} options[] = {
		{TEXT("Field of view"), TEXT("QP.FOV"), {TEXT("90.0"), TEXT("87.0"), TEXT("87.0 (not applied)")}, TEXT("87.0"), true,
			true},
		{TEXT("Head bob"), TEXT("QP.HeadBobScale"), {TEXT("1.0"), TEXT("0.95"), TEXT("0.95 (not applied)")}, TEXT("0.95"), false,
			true},
		{TEXT("Draw the items of all belts together"), TEXT("conveyor.UseExperimental"),
			{TEXT("yes"), TEXT("no"), TEXT("no (not applied)")}, TEXT("no"), false, true},
		{TEXT("Hide spiders"), TEXT("QP.ArachnophobiaMode"), {TEXT("no"), TEXT("yes"), TEXT("yes (not applied)")}, TEXT("yes"),
			false, true},
	};
	const auto getRestarted = [](const TCHAR* id)
	{
		const TRooted<UQPGameUserSettings> next;
		next->LoadSettings();
		return next->GetOptionValue(id);
	};
	Enter(TEXT("Options"));
	for (const auto& option : options)
	{
		SCOPED_TRACE(FString(option.Name));
		const FVariant before = settings.GetOptionValue(option.Id);
		const FString change = (FString(option.Shown[1]) == TEXT("yes") ? TEXT("More ") : TEXT("Less ")) + FString(option.Name);
		EXPECT_EQ(option.Shown[0], Read(option.Name));
		Enter(change);
		EXPECT_EQ(option.Shown[2], Read(option.Name));
		const FVariant chosen = settings.GetOptionDisplayValue(option.Id);
		EXPECT_EQ(option.IsInForceAtOnce, settings.GetOptionValue(option.Id) == chosen);

		Enter(TEXT("Revert"));
		EXPECT_EQ(option.Shown[0], Read(option.Name));
		EXPECT_TRUE(settings.GetOptionValue(option.Id) == before);

		Enter(change);
		Enter(TEXT("Apply"));
		EXPECT_EQ(option.Applied, Read(option.Name));
		EXPECT_EQ(option.IsInForceWhenApplied, settings.GetOptionValue(option.Id) == chosen);
		EXPECT_TRUE(getRestarted(option.Id) == chosen);

		Enter(TEXT("Reset"));
		Enter(TEXT("Apply"));
		EXPECT_EQ(option.Shown[0], Read(option.Name));
		EXPECT_TRUE(settings.GetOptionValue(option.Id) == before);
		EXPECT_TRUE(getRestarted(option.Id) == before);
	}

	{
		// A slider can show another range than that of its value.
		const UQPUserSettingApplyType* const option = settings.FindUserSetting(TEXT("QP.HeadBobScale"));
		UQPUserSetting_Slider& slider = *CastChecked<UQPUserSetting_Slider>(option->GetUserSetting()->ValueSelector);
		const TGuardValue percent(slider.MaxDisplayValue, 100.f);
		const TGuardValue digits(slider.MaxFractionalDigits, 0);
		const TGuardValue off(slider.ShowZeroAsOff, true);
		for (const auto& [value, shown] :
			{std::pair(0.254f, TEXT("25 (not applied)")), std::pair(0.f, TEXT("off (not applied)"))})
		{
			UQPGameUserSettings::GetQPGameUserSettings()->SetFloatOptionValue(TEXT("QP.HeadBobScale"), value);
			EXPECT_EQ(FString(shown), Read(TEXT("Head bob")));
		}
		Enter(TEXT("Revert"));
	}

	// All these options still have their default values.
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("Language \"English\""))) << ReadScreen(Ann);
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("Color for building \"Blue\"")));
	for (const TCHAR* const color : {TEXT("Green"), TEXT("Blue")})
	{
		ChooseOnScreen(Bench, Ann, TEXT("Color for building"), color);
		const TRooted<UQPGameUserSettings> next;
		next->LoadSettings();
		EXPECT_EQ(next->GetHologramBuildColor().Z > 0.5, color == FString(TEXT("Blue")));
		FLinearColor shown;
		Ann->GetParameterCollectionInstance(settings.GetHologramMaterialCollectionAsset())
			->GetVectorParameterValue(TEXT("HologramBuildColour"), shown);
		EXPECT_EQ(shown.B > 0.5f, color == FString(TEXT("Blue"))) << "without a restart";
	}
	ChooseOnScreen(Bench, Ann, TEXT("Color for building"), TEXT("Green"));
	Enter(TEXT("Reset"));
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("Color for building \"Blue\""))) << ReadScreen(Ann);
	for (const TCHAR* const language : {TEXT("fr"), TEXT("en")})
	{
		const USampleChoice* const choice = Cast<USampleChoice>(FindOnScreen(*GetBaseUI(Ann), TEXT("Language")));
		ASSERT_TRUE(choice);
		Ann.Do([&] { ChooseOnScreen(*choice, language == FString(TEXT("fr")) ? TEXT("French") : TEXT("English")); });
		Bench.Step(2);
		EXPECT_EQ(language, UQPBlueprintFunctionLibrary::GetLanguage());
	}

	// "Okay" applies the changes, Escape discards them.
	Enter(TEXT("Less Field of view"));
	const float chosen = settings.GetFloatUIDisplayValue(TEXT("QP.FOV"));
	EXPECT_GT(90.f, chosen);
	Enter(TEXT("Okay"));
	EXPECT_FALSE(GetScreen()->GetPopup());
	EXPECT_FLOAT_EQ(chosen, settings.GetFloatOptionValue(TEXT("QP.FOV")));
	// There are no texts in the language of this computer.
	UQPBlueprintFunctionLibrary::ChangeLanguage(TEXT("es-ES"));
	Enter(TEXT("Options"));
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("Language \"English\""))) << ReadScreen(Ann);
	UQPBlueprintFunctionLibrary::ChangeLanguage(TEXT("en"));
	Enter(TEXT("Less Field of view"));
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(2);
	EXPECT_FALSE(GetScreen()->GetPopup());
	EXPECT_FLOAT_EQ(chosen, settings.GetFloatOptionValue(TEXT("QP.FOV")));
}

TEST_F(MainMenu, OptionsCanBeSetToTheirMinimumAndMaximum)
{
	const UQPGameUserSettings& settings = *UQPGameUserSettings::GetQPGameUserSettings();
	constexpr int32 MostSteps = 21;
	Enter(TEXT("Options"));
	for (const TCHAR* const way : {TEXT("Less "), TEXT("More ")})
	{
		for (UWidget* const button : FindControls(*GetScreen()))
		{
			for (int32 step = 0; step < MostSteps && GetControlName(*button).StartsWith(way); ++step)
			{
				Ann.Do([&] { button->SetUserFocus(Ann.GetController()); });
				Ann.GetScreen().Tap(EKeys::Enter);
			}
		}
		Enter(TEXT("Apply"));
		Bench.Step(16);
		const TRooted<UQPGameUserSettings> next;
		next->LoadSettings();
		TArray<UQPUserSettingApplyType*> options;
		settings.GetAllUserSettings(options);
		EXPECT_GT(options.Num(), 40);
		for (const UQPUserSettingApplyType* const option : options)
		{
			const FString& id = option->GetUserSetting()->StrId;
			EXPECT_TRUE(next->GetOptionValue(id) == settings.GetOptionDisplayValue(id)) << FString(way) << id;
		}
	}
	Enter(TEXT("Reset"));
	Enter(TEXT("Apply"));
}

namespace
{
	class PauseMenu : public MainMenu
	{
	protected:
		PauseMenu() : MainMenu(TEXT("FlatGround")) {}
	};
}

TEST_F(PauseMenu, ShowsWhichOptionsNeedARestart)
{
	const UQPGameUserSettings& settings = *UQPGameUserSettings::GetQPGameUserSettings();
	const TCHAR* const line = TEXT("Network quality");
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann.GetController() && Ann.GetController()->GetPawn(); }));
	Ann.GetScreen().Tap(EKeys::Escape);
	Enter(TEXT("Options"));
	AQPGameRulesSubsystem::Get(Ann.GetWorld())->SetNoUnlockCost(true);
	const struct
	{
		const TCHAR* Button;
		const TCHAR* Shown;
	} steps[] = {
		{TEXT("Less Network quality"), TEXT("High (not applied)")},
		{TEXT("Revert"), TEXT("Ultra")},
		{TEXT("Less Network quality"), TEXT("High (not applied)")},
		{TEXT("Apply"), TEXT("High (after a restart)")},
		{TEXT("More Network quality"), TEXT("Ultra (not applied)")},
		{TEXT("Revert"), TEXT("High (after a restart)")},
		{TEXT("More Network quality"), TEXT("Ultra (not applied)")},
		{TEXT("Apply"), TEXT("Ultra")},
		{TEXT("Less Network quality"), TEXT("High (not applied)")},
		{TEXT("Apply"), TEXT("High (after a restart)")},
		{TEXT("Reset"), TEXT("Ultra")},
		{TEXT("Less Network quality"), TEXT("High (not applied)")},
		{TEXT("Apply"), TEXT("High (after a restart)")},
	};
	for (const auto& [button, shown] : steps)
	{
		Enter(button);
		EXPECT_EQ(shown, Read(line)) << FString(button);
		EXPECT_EQ(3, settings.GetIntOptionValue(TEXT("QP.NetworkQuality")));
	}
	FLogCapture output;
	GEngine->Exec(Ann.GetWorld(), TEXT("Option QP.NetworkQuality"), output);
	EXPECT_TRUE(output.Contains(TEXT("QP.NetworkQuality 3: Network quality (2 after a restart)")));
	EXPECT_TRUE(AQPGameRulesSubsystem::Get(Ann.GetWorld())->GetNoUnlockCost()) << "the world's rules are everybody's";
	Enter(TEXT("Okay"));
	Enter(TEXT("Leave"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->URL.Map.Contains(TEXT("Menu")) && GetBaseUI(Ann); }));
	EXPECT_EQ(2, settings.GetIntOptionValue(TEXT("QP.NetworkQuality")));
	Enter(TEXT("Options"));
	EXPECT_EQ(TEXT("High"), Read(line));
	Enter(TEXT("Reset"));
	Enter(TEXT("Apply"));
}

TEST_F(PauseMenu, RebindsKeysAndShowsConflicts)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann.GetController() && Ann.GetController()->GetPawn(); }));
	Ann.GetScreen().Tap(EKeys::Escape);
	Enter(TEXT("Options"));
	EXPECT_EQ(TEXT("Space Bar"), Read(TEXT("Jump")));
	const struct
	{
		const TCHAR* Action;
		FKey Key;
		const TCHAR* Shown;
	} changes[] = {
		{TEXT("Jump"), EKeys::J, TEXT("J (also used for Tool menu)")},
		{TEXT("Jump"), EKeys::Escape, TEXT("J (also used for Tool menu)")},
		{TEXT("Crouch"), EKeys::J, TEXT("J (also used for Tool menu)")},
		{TEXT("Jump"), EKeys::F12, TEXT("F12")},
		{TEXT("Jump"), EKeys::ThumbMouseButton, TEXT("Thumb Mouse Button")},
	};
	for (const auto& [action, key, shown] : changes)
	{
		SCOPED_TRACE(FString(action));
		Enter(FString(TEXT("Change ")) + action);
		EXPECT_TRUE(Read(action).Contains(TEXT("press the new key")));
		Ann.GetScreen().PointAt(WaitForControl(Bench, Ann, FString(TEXT("Change ")) + action)->GetCachedWidget());
		Ann.GetScreen().Tap(key);
		Bench.Step(2);
		EXPECT_EQ(shown, Read(action));
	}
	EXPECT_EQ(TEXT("J (also used for Tool menu)"), Read(TEXT("Crouch")));
	Enter(TEXT("ResetKeys"));
	EXPECT_EQ(TEXT("Space Bar"), Read(TEXT("Jump")));
}

TEST_F(PauseMenu, SavedGamesCanBeLoadedFromTheMenu)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann.GetController() && Ann.GetController()->GetPawn(); }));
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	// Without a name, the save gets the name of the session.
	const FString game = Ann->GetGameState<AQPGameState>()->GetSessionName();
	Enter(TEXT("Save"));
	Enter(TEXT("Okay"));
	Ann.GetScreen().Type(TEXT("Evening"));
	Enter(TEXT("Save"));
	Enter(TEXT("Okay"));
	Enter(TEXT("Leave"));
	const auto reads = [&](const TCHAR* text) { return Bench.StepUntil([&] { return ReadScreen(Ann).Contains(text); }, 5.f); };
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->URL.Map.Contains(TEXT("Menu")) && GetBaseUI(Ann); }));

	Enter(TEXT("SavedGames"));
	for (const FString& name : {FString(TEXT("Evening")), game + TEXT(".sav")})
	{
		EXPECT_TRUE(reads(*(TEXT("[Load ") + name + TEXT("] Text \"saved ")))) << ReadScreen(Ann);
	}
	EXPECT_TRUE(reads(*(TEXT(" played, of the game \"") + game))) << ReadScreen(Ann);
	const auto enter = [&](const TCHAR* button, const FString& name)
	{
		Ann.Do([&] { Cast<UEditableText>(FindOnScreen(*GetBaseUI(Ann), TEXT("Line")))->SetText(FText::FromString(name)); });
		Enter(button);
	};
	// Only the whole name deletes a save.
	enter(TEXT("Delete"), game.LeftChop(1));
	EXPECT_TRUE(reads(TEXT("There is no saved game called")));
	Enter(TEXT("Okay"));
	EXPECT_TRUE(reads(*(TEXT("[Load ") + game + TEXT(".sav]"))));
	enter(TEXT("Delete"), game + TEXT(".sav"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(Ann).Contains(TEXT("[Load ") + game + TEXT(".sav]")); }, 5.f));
	// A friend has sent a save, and the player copies it into the folder while the menu is open.
	FString save;
	ASSERT_TRUE(UQPSaveSystem::GetAbsolutePathForSaveGame(Ann.GetWorld(), TEXT("Evening"), save));
	ASSERT_EQ(COPY_OK, IFileManager::Get().Copy(*(FPaths::GetPath(save) / TEXT("Sent.sav")), *save));
	Enter(TEXT("SavedGames"));
	EXPECT_TRUE(reads(TEXT("[Load Sent]"))) << ReadScreen(Ann);
	ASSERT_EQ(COPY_OK, IFileManager::Get().Copy(*(FPaths::GetPath(save) / TEXT("Sent 12:30.sav")), *save));
	enter(TEXT("Load"), TEXT("Sent 12:30"));
	EXPECT_TRUE(reads(TEXT("Rename the file"))) << ReadScreen(Ann);
	Enter(TEXT("Okay"));
	// The beginning of the name is enough to load one.
	enter(TEXT("Load"), TEXT("even"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->URL.Map.Contains(TEXT("FlatGround")) && GetBaseUI(Ann); }, 20.f));
	Bench.Step(4);
	Ann.GetScreen().Tap(EKeys::Escape);
	Enter(TEXT("Leave"));
	ASSERT_TRUE(Bench.StepUntil([&] { return Ann->URL.Map.Contains(TEXT("Menu")) && GetBaseUI(Ann); }));
	Enter(TEXT("SavedGames"));
	Enter(TEXT("Load Evening"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Ann->URL.Map.Contains(TEXT("FlatGround")); }, 20.f)) << "from the list";
}

TEST_F(MainMenu, ExplainsWhyAGameCannotBeJoined)
{
	Click(GetScreen(), TEXT("Join"));
	ASSERT_TRUE(GetScreen()->GetPopup());
	const FString read = ReadScreen(Ann);
	EXPECT_TRUE(read.Contains(TEXT("You cannot join this game"))) << read;
	EXPECT_TRUE(read.Contains(TEXT("Not a valid session id or address."))) << read;
	Click(GetScreen()->GetPopup(), TEXT("Okay"));
	EXPECT_FALSE(GetScreen()->GetPopup());
}
