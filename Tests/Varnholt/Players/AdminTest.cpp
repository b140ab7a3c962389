#include "AdminListener.h"
#include "Cheats/QPCheatManager.h"
#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Engine/LocalPlayer.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/WorldSettings.h"
#include "JoinedPlayers.h"
#include "Misc/App.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Online/QPChatManager.h"
#include "Rooted.h"
#include "ScreenKeys.h"
#include "TestPlayer.h"

using FAdmins = FJoinedPlayersTest;

TEST_F(FAdmins, CanAdministerTheServerFromTheirClient)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	Join(TEXT("Cid"));
	AQPGameSession& session = *CastChecked<AQPGameSession>(Bench.Server->GetAuthGameMode()->GameSession);
	session.AddAdmin(FindOnServer(TEXT("Ann"))->GetPlayerController());
	const auto getAdmin = [this](const FNetMachine& machine) { return GetController(machine)->GetAdminInterface(); };
	ASSERT_TRUE(Bench.StepUntil([&] { return getAdmin(ann) != nullptr; }));
	EXPECT_EQ(getAdmin(ben), nullptr);

	const TRooted<UAdminListener> listener;
	const auto hears = [&](const TCHAR* text)
	{
		const bool isHeard = Bench.StepUntil([&] { return !listener->Heard.IsEmpty(); });
		EXPECT_EQ(text, Exchange(listener->Heard, FString()));
		return isHeard;
	};
	AQPAdminInterface& admin = *getAdmin(ann);
	FOnAdminSaveGameComplete onSaved;
	onSaved.BindDynamic(listener, &UAdminListener::HearSaved);
	FOnAdminEnumerateSaveGamesComplete onListed;
	onListed.BindDynamic(listener, &UAdminListener::HearSaves);
	FOnAdminDeleteSaveGameComplete onDeleted;
	onDeleted.BindDynamic(listener, &UAdminListener::HearDeleted);
	Bench.Server->GetGameState<AQPGameState>()->SetCreativeModeEnabled();
	admin.SaveGame(false, TEXT("Evening"), onSaved);
	ASSERT_TRUE(hears(TEXT("saved ")));
	admin.EnumerateSaveGames(false, onListed);
	ASSERT_TRUE(hears(TEXT("Evening ")));
	const FSaveHeader evening = listener->Saves[0];
	EXPECT_EQ(TEXT("FlatGround"), evening.MapName);
	EXPECT_TRUE(evening.IsCreativeModeEnabled);
	admin.SaveGame(false, TEXT("Mistake"), onSaved);
	ASSERT_TRUE(hears(TEXT("saved ")));
	admin.DeleteSaveFile(false, TEXT("Mistake"), onDeleted);
	ASSERT_TRUE(hears(TEXT("deleted ")));
	FSaveHeader mistake = evening;
	mistake.SaveName = TEXT("Mistake");
	admin.LoadGame(false, mistake);
	ExpectOnScreen(Bench, ann, TEXT("There is no save"));

	FindOnServer(TEXT("Ann"))->GetOwningController()->AddCheats(true);
	const auto hasCheats = [&] { return GetController(ann)->GetCheatManager() != nullptr; };
	EXPECT_TRUE(Bench.StepUntil(hasCheats));

	// Only an admin can make other players admins, and admins cannot be kicked.
	admin.MakeAdmin(Cast<AQPPlayerState>(Bench.FindCopy(ann, FindOnServer(TEXT("Ben")))));
	ASSERT_TRUE(Bench.StepUntil([&] { return getAdmin(ben) != nullptr; }));
	for (const TCHAR* const name : {TEXT("Ben"), TEXT("Cid")})
	{
		admin.KickPlayer(Cast<AQPPlayerState>(Bench.FindCopy(ann, FindOnServer(name))));
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Cid")); }));
	ASSERT_TRUE(FindOnServer(TEXT("Ben")));

	// Ann's client may keep the admin interface for a moment after she has lost her rights.
	Bench.Server.Do([&] { GEngine->Exec(Bench.Server, TEXT("RemoveAdmin Ann"), *GLog); });
	admin.DeleteSaveFile(false, TEXT("Evening"), onDeleted);
	Bench.Settle(8);
	getAdmin(ben)->EnumerateSaveGames(false, onListed);
	ASSERT_TRUE(hears(TEXT("Evening ")));
	EXPECT_FALSE(hasCheats());

	getAdmin(ben)->SaveGame(false, TEXT("Draft"), onSaved);
	ASSERT_TRUE(hears(TEXT("saved ")));
	ben.GetScreen().Tap(EKeys::Escape);
	PressOnScreen(Bench, ben, TEXT("Administer"));
	PressOnScreen(Bench, ben, TEXT("Delete Draft"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(ben).Contains(TEXT("Draft")); })) << ReadScreen(ben);
	Bench.Server->GetWorldSettings()->SetTimeDilation(2);
	ExpectOnScreen(Bench, ann, TEXT("Time now runs 2 times as fast as normal"));
	PressOnScreen(Bench, ben, TEXT("Load Evening"));
	const auto isEveningAgain = [&]
	{
		// All clients share the login of this process, so the players need their ids again. On separate computers they would keep them.
		ann.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(TEXT("Ann")));
		ben.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(TEXT("Ben")));
		const AQPGameMode* const gameMode = Bench.Server->GetAuthGameMode<AQPGameMode>();
		return gameMode && gameMode->GetLoadData().IsLoadingSave && Bench.Server->GetNumPlayerControllers() == 2;
	};
	EXPECT_TRUE(Bench.StepUntil(isEveningAgain, 30)) << "with everybody who was there";
	const auto knowsWhoLoaded = [&]
	{
		const AQPChatManager* const chat = AQPChatManager::Get(ann.GetWorld());
		TArray<FChatMessageStruct> messages;
		if (chat)
		{
			chat->GetReceivedChatMessages(messages);
		}
		return messages.ContainsByPredicate([](const FChatMessageStruct& message)
			{ return message.MessageString.StartsWith(TEXT("Ben has loaded the save Evening of ")); });
	};
	EXPECT_TRUE(Bench.StepUntil(knowsWhoLoaded, 30));
	ExpectOnScreen(Bench, ann, TEXT("Time now runs at normal speed"));

	// Later the host loads the same save, which is not announced.
	Bench.Server.Do([&] { GEngine->Exec(Bench.Server, TEXT("Travel memory://FlatGround?loadgame=Evening"), *GLog); });
	EXPECT_TRUE(
		Bench.StepUntil([&] { return isEveningAgain() && AQPChatManager::Get(ann.GetWorld()) && !knowsWhoLoaded(); }, 30));
	Bench.Settle(Second);
	EXPECT_FALSE(knowsWhoLoaded());
}

TEST_F(FAdmins, CannotUseConsoleCommandsReservedForTheHost)
{
	const FNetMachine& ann = Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	AQPGameSession& session = *CastChecked<AQPGameSession>(Bench.Server->GetAuthGameMode()->GameSession);
	for (const TCHAR* const name : {TEXT("Ann"), TEXT("Ben")})
	{
		session.AddAdmin(FindOnServer(name)->GetPlayerController());
	}
	AQPPlayerController& player = *GetController(ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return player.GetAdminInterface() != nullptr; }));
	const TCHAR* const refusal = TEXT("Only the host may do that");
	const TPair<const TCHAR*, const TCHAR*> lines[] = {{TEXT("players"), TEXT("Ben (admin)")},
		{TEXT("Option QP.AutosaveInterval 600"), TEXT("QP.AutosaveInterval 600")},
		{TEXT("Option QP.SendGameplayData 1"), refusal}, {TEXT("Kick Ben"), refusal},
		{TEXT("Kick Cid"), TEXT("No player called \"Cid\"")}, {TEXT("\"RemoveAdmin\" Ben"), refusal},
		{TEXT("WriteWorld Evening"), refusal}, {TEXT("CrashTheGame"), refusal}, {TEXT("t.MaxFPS 1"), refusal},
		{TEXT("Admin Players"), refusal}, {TEXT(""), refusal},
		{TEXT("TriggerWorldSave Evening"), TEXT("The game is saved as Evening")},
		{TEXT("TriggerWorldSave a/b"), TEXT("invalid filename")}, {TEXT("Travel Menu"), TEXT("main menu")},
		{TEXT("Travel FlatGround?loadgame=Evenning"), TEXT("There is no save")}};
	for (const auto& [line, answer] : lines)
	{
		const int32 numAnswers = player.GetShownMessages().Num();
		player.Server_Admin(line);
		EXPECT_TRUE(Bench.StepUntil([&] { return player.GetShownMessages().Num() > numAnswers; })) << FString(line);
		EXPECT_TRUE(player.GetShownMessages().Last().Contains(answer)) << FString(line) << player.GetShownMessages().Last();
	}

	// Players must not return as somebody else or with other rules, so the server removes these options.
	player.Server_Admin(TEXT("Travel FlatGround?sessionName=Moved?allowPossessAny?game=/Script/Engine.GameMode"));
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.Server.GetWorld() && Bench.Server->URL.HasOption(TEXT("sessionName")); }, 30));
	EXPECT_FALSE(Bench.Server->URL.HasOption(TEXT("allowPossessAny")));
	EXPECT_FALSE(Bench.Server->URL.HasOption(TEXT("game")));
}

namespace
{
	class GuestsOfAPlayer : public FJoinedPlayersTest
	{
	protected:
		GuestsOfAPlayer() : FJoinedPlayersTest(TEXT("FlatGround"), EHost::Playing) {}
	};
}

TEST_F(GuestsOfAPlayer, StayAdminsAfterAMapChange)
{
	const TGuardValue<FString> machine(FProcessFacts::Get().LoginSecret, TEXT("Desk"));
	const FNetMachine& ann = Join(TEXT("Ann"));
	const FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Server->GetAuthGameMode()->GameSession->AddAdmin(FindOnServer(TEXT("Ben"))->GetPlayerController());
	Bench.Server.Do([&] { Bench.Server.GetController()->ConsoleCommand(TEXT("Travel memory://FlatGround?sessionName=Moved")); });
	const auto isBenBack = [&]
	{
		// All clients share the login of this process, so the players need their ids again. On separate computers they would keep them.
		ann.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(TEXT("Ann")));
		ben.GetGameInstance().GetFirstGamePlayer()->SetCachedUniqueNetId(MakeTestId(TEXT("Ben")));
		return Bench.Server.GetWorld() && Bench.Server->URL.HasOption(TEXT("sessionName")) && GetController(ben) &&
			   GetController(ben)->GetAdminInterface() && Bench.Server->GetNumPlayerControllers() == 3;
	};
	EXPECT_TRUE(Bench.StepUntil(isBenBack, 30));
	EXPECT_FALSE(GetController(ann) && GetController(ann)->GetAdminInterface());
}
