#include "CommonSessionSubsystem.h"
#include "Components/VerticalBox.h"
#include "Core/TestHooks.h"
#include "Engine/LatentActionManager.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPFrontendStateComponent.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "JoinedPlayers.h"
#include "KeyWidget.h"
#include "Rooted.h"
#include "Settings/QPGameUserSettings.h"
#include "TemporaryFolder.h"
#include "WaitingScript.h"

using FScripts = FJoinedPlayersTest;
using Library = UQPBlueprintFunctionLibrary;

TEST(Scripts, FormatTimesAndEvaluateMathExpressions)
{
	EXPECT_EQ(TEXT("01:02:05"), Library::SecondsToTimeString(3725.9f));
	EXPECT_EQ(TEXT("25:00:00"), Library::SecondsToTimeString(90000.f));
	for (const auto& [digits, expected] : {TPair<int32, float>(2, 1.25f), {1, 1.2f}, {0, 1.f}})
	{
		EXPECT_FLOAT_EQ(expected, Library::RoundFloatWithPrecision(1.234f, digits));
	}
	FText value;
	EXPECT_TRUE(Library::EvaluateMathExpression(TEXT("2+2"), value));
	EXPECT_FALSE(Library::EvaluateMathExpression(TEXT("2+"), value));
	EXPECT_EQ(TEXT("4"), value.ToString());
	TArray<FString> names = {TEXT("belt"), TEXT("Anvil"), TEXT("Crane")};
	Library::SortStrings(names, false);
	EXPECT_EQ(TEXT("Crane belt Anvil"), FString::Join(names, TEXT(" ")));

	const FQPDynamicStruct state = Library::MakeDynamicStruct(FVector(1, 2, 3));
	FVector held;
	FRotator other(4, 5, 6);
	EXPECT_TRUE(Library::BreakDynamicStruct(state, held));
	EXPECT_FALSE(Library::BreakDynamicStruct(state, other));
	EXPECT_FALSE(Library::BreakDynamicStruct(FQPDynamicStruct(), held));
	EXPECT_EQ(FVector(1, 2, 3), held);
	EXPECT_EQ(FRotator(4, 5, 6), other);
}

TEST_F(FScripts, WaitForHudPlayerStateAndSubsystems)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TRooted<UWaitingScript> rooted(NewObject<UWaitingScript>(GetController(ann)));
	UWaitingScript* const script = rooted;
	const auto link = [script](int32 number) { return FLatentActionInfo(number, number, TEXT("GoOn"), script); };
	FQPWaitPredicate isReady;
	isReady.BindDynamic(script, &UWaitingScript::IsReady);
	AQPHUD* hud = nullptr;
	UQPGameUI* gameUI = nullptr;
	AQPPlayerState* state = nullptr;
	AQPHUD* nobodys = nullptr;
	for (int32 attempt = 0; attempt < 2; ++attempt)
	{
		Library::WaitForCondition(script, link(1), isReady, false);
	}
	Library::WaitForQPHud(script, link(2), hud);
	Library::WaitForGameUI(script, link(3), gameUI);
	Library::WaitForPlayerState(script, link(4), GetController(ann), state);
	Library::WaitForValidSubsystems(script, link(5));
	// Nobody sits at a dedicated server, so its player controllers have no HUD and this link never runs.
	Library::WaitForQPHud(FindOnServer(TEXT("Ann")), link(6), nobodys);
	Bench.Step(3);
	EXPECT_EQ(TEXT("2345"), script->Done);
	EXPECT_TRUE(hud && gameUI == hud->GetGameUI());
	EXPECT_EQ(GetState(ann), state);
	EXPECT_EQ(0, Bench.Server->GetLatentActionManager().GetNumActionsForObject(script));

	script->bIsReady = true;
	Bench.Step(3);
	EXPECT_EQ(TEXT("23451"), script->Done);
}

TEST_F(FScripts, ReuseReleasedWidgets)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPHUD* const hud = GetController(ann)->GetHUD<AQPHUD>();
	ann.Do(
		[&]
		{
			UUserWidget* const row = hud->RequestWidget(UKeyWidget::StaticClass());
			ASSERT_TRUE(row);
			EXPECT_EQ(GetController(ann), row->GetOwningPlayer());
			EXPECT_NE(row, hud->RequestWidget(UKeyWidget::StaticClass()));
			UVerticalBox* const list = NewObject<UVerticalBox>(hud->GetGameUI());
			list->AddChild(row);
			Library::RemoveAndReleaseAllChildsFromPanel(hud, list);
			EXPECT_EQ(0, list->GetChildrenCount());
			EXPECT_EQ(row, hud->RequestWidget(UKeyWidget::StaticClass()));
		});
}

TEST_F(FScripts, LoginUsesThePreferredOnlineMode)
{
	const FTemporarySavedDir saved;
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	ASSERT_TRUE(settings);
	FNetMachine& ann = Join(TEXT("Ann"));
	const UCommonSessionSubsystem* const sessions = ann.GetGameInstance().GetSubsystem<UCommonSessionSubsystem>();
	UQPFrontendStateComponent* const menu = NewObject<UQPFrontendStateComponent>(GetController(ann));
	menu->RegisterComponent();
	EXPECT_EQ(0, sessions->GetStartupSessions().Num()) << "not before the login";
	Bench.Step(5);
	EXPECT_EQ(1, sessions->GetStartupSessions().Num());
	settings->SetPreferredNetlaceMode(ENetlaceMode::CrossPlay);
	Bench.Step(5);
	EXPECT_EQ(2, sessions->GetStartupSessions().Num());
	settings->SetPreferredNetlaceMode(ENetlaceMode::CrossPlay);
	settings->SetPreferredNetlaceMode(ENetlaceMode::PlatformOnly);
	Bench.Step(5);
	EXPECT_EQ(2, sessions->GetStartupSessions().Num()) << "the last word counts";
	menu->DestroyComponent();
	settings->SetPreferredNetlaceMode(ENetlaceMode::CrossPlay);
	settings->SetPreferredNetlaceMode(ENetlaceMode::Undefined);
	Bench.Step(5);
	EXPECT_EQ(2, sessions->GetStartupSessions().Num()) << "the menu is closed";
}

TEST_F(FScripts, SupportDebugConsoleCommands)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const FLogCapture log(FLogCapture::ELines::All);
	GetController(ann)->ConsoleCommand(TEXT("DumpPlayerCoordinates Quarry false"));
	GetController(ann)->ConsoleCommand(TEXT("DumpFactoryStatsToLog"));
	GetController(ann)->ConsoleCommand(TEXT("DumpCrashContext"));
	EXPECT_TRUE(log.Contains(TEXT("==BUGIT: [Quarry] ==")));
	EXPECT_TRUE(log.Contains(TEXT("\nLinux\n")));
	EXPECT_TRUE(log.Contains(TEXT("Buildables Built: 0")));
}
