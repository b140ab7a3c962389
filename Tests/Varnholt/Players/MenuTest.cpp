#include "Blueprint/UserWidget.h"
#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "EngineUtils.h"
#include "Framework/QPFrontendStateComponent.h"
#include "Interface/QPBaseUI.h"
#include "Interface/QPMainMenuHUD.h"
#include "Interface/QPPopupWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "JoinedPlayers.h"
#include "LocalUserInfo.h"
#include "SampleContent.h"
#include "Settings/QPGameUserSettings.h"
#include "TemporaryFolder.h"

// Somebody at a machine of their own, in front of the main menu.

namespace
{
	class MainMenu : public testing::Test
	{
	protected:
		MainMenu() : Bench({.Map = TEXT("Menu"), .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false})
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

		const FTemporarySavedDir Saved;
		FNetBench Bench;
		FNetMachine& Ann = Bench.Server;
	};
}

TEST_F(MainMenu, AsksHowPeopleWantToPlayOnline)
{
	UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	const UCommonSessionSubsystem* const sessions = Ann.GetGameInstance().GetSubsystem<UCommonSessionSubsystem>();
	EXPECT_EQ(1, sessions->GetStartupSessions().Num());
	for (const bool isSure : {false, true})
	{
		Click(GetScreen(), TEXT("Online"));
		ASSERT_TRUE(GetScreen()->GetPopup());
		Click(GetScreen()->GetPopup()->GetContent(), TEXT("Everybody"));
		EXPECT_NE(ENetlaceMode::CrossPlay, settings->GetPreferredNetlaceMode()) << "not confirmed yet";
		isSure ? Click(GetScreen()->GetPopup(), TEXT("Okay")) : (void)Ann.GetScreen().Tap(EKeys::Escape);
		Bench.Step(4);
	}
	EXPECT_EQ(ENetlaceMode::CrossPlay, settings->GetPreferredNetlaceMode());
	EXPECT_EQ(2, sessions->GetStartupSessions().Num()) << "with the new login";
	EXPECT_FALSE(GetScreen()->GetPopup());

	// Whoever asks hears of it, too, when nobody answers.
	TOptional<ENetlaceMode> answer;
	for (const AActor* const actor : TActorRange<AActor>(Ann.GetWorld()))
	{
		if (UQPFrontendStateComponent* const login = actor->FindComponentByClass<UQPFrontendStateComponent>())
		{
			UClass* const question = LoadSample<UQPPopupWidgetContent>(TEXT("Interface/Question_Online"));
			login->AskForNetlaceMode(question).Next([&answer](ENetlaceMode mode) { answer = mode; });
		}
	}
	Bench.Step(4);
	EXPECT_FALSE(answer);
	Ann.GetScreen().Tap(EKeys::Escape);
	EXPECT_TRUE(answer == ENetlaceMode::CrossPlay);
	settings->SetPreferredNetlaceMode(ENetlaceMode::Undefined);
}

TEST_F(MainMenu, LetsThosePlayAloneWhoAreNotOnline)
{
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
