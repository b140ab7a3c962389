#include "CommonSessionSubsystem.h"
#include "CommonSessionTypes.h"
#include "CommonUserSubsystem.h"
#include "Engine/GameInstance.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameState.h"
#include "Framework/QPLocalPlayer.h"
#include "GameFramework/GameModeBase.h"
#include "GameplayTagContainerViewModel.h"
#include "JoinedPlayers.h"
#include "LocalUserInfo.h"
#include "Misc/ConfigCacheIni.h"
#include "Online/QPJoinableGamesViewModel.h"
#include "Online/QPNetlaceSettings.h"
#include "Online/QPSessionCreationSummaryModel.h"
#include "Online/QPSessionInformationModel.h"
#include "Online/QPUserProfileListModel.h"
#include "OnlineFriend.h"
#include "OnlineUserInfo.h"
#include "Progression/QPGamePhaseManager.h"
#include "SampleContent.h"
#include "SessionInformation.h"
#include "SignalrySubsystem.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

TEST(Sessions, OfFriendsAreListedWithTheirSettings)
{
	UQPJoinableGamesViewModel* const games = NewObject<UQPJoinableGamesViewModel>();
	ULocalUserInfo* const user = NewObject<ULocalUserInfo>();
	UOnlineFriend* const ann = user->AddFriend(TEXT("Ann"));
	UOnlineFriend* const bob = user->AddFriend(TEXT("Bob"));
	USessionInformation* const first = NewObject<USessionInformation>();
	USessionInformation* const second = NewObject<USessionInformation>();
	first->UpdateCustomSettings(nullptr, UQPSessionInformationModel::GetInitialSessionSettingsForNewGame(TEXT("Valley"), true));
	ann->SetGameSession(first);
	games->SetLocalUser(user);
	const auto describe = [games]
	{
		FString text;
		for (const UQPGenericListItemDescriptor* const entry : games->GetListEntries())
		{
			const UQPSessionInformationModel* const session = CastChecked<UQPSessionInformationModel>(entry->mObject.Get());
			text += FString::Printf(
				TEXT("[%s%s]"), *session->GetSessionName(), session->IsCreativeModeEnabled() ? TEXT(" easy") : TEXT(""));
		}
		return text;
	};
	EXPECT_EQ(TEXT("[Valley easy]"), describe());

	bob->SetGameSession(first);
	EXPECT_EQ(TEXT("[Valley easy]"), describe()) << "one entry, however many friends";
	ann->SetGameSession(second);
	second->UpdateCustomSettings(nullptr, {{QPSessionAttributes::SaveSessionName, TEXT("Hills")}});
	EXPECT_EQ(TEXT("[Valley easy][Hills]"), describe());
	bob->SetGameSession(nullptr);
	EXPECT_EQ(TEXT("[Hills]"), describe());
	user->RemoveFriend(ann);
	ann->SetGameSession(first);
	EXPECT_EQ(TEXT(""), describe()) << "a friend no more";
}

TEST(Sessions, DescribeTheGameOfTheHost)
{
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = LoadSample<AGameModeBase>(TEXT("Framework/BP_GameMode"))});
	FTestPlayer player(world);
	AQPGameState* const gameState = world->GetGameState<AQPGameState>();
	USessionInformation* const session = NewObject<USessionInformation>();
	UQPSessionInformationModel* const model = NewObject<UQPSessionInformationModel>();
	model->SetOnlineSessionInfo(session);
	model->InitializeState(world->GetFirstPlayerController(), gameState);
	const auto read = [session](const FGameplayTag& key) { return session->GetCustomSetting(key)->Value; };
	EXPECT_EQ(int64(EFactorySessionState::Running), read(QPSessionAttributes::SessionState).GetInt64());
	EXPECT_EQ(1, read(QPSessionAttributes::NumSessionMembers).GetInt64());
	EXPECT_FALSE(read(QPSessionAttributes::IsCreativeModeEnabled).GetBoolean());

	{
		const FTestPlayer guest(world, {.Remote = true});
		EXPECT_EQ(2, read(QPSessionAttributes::NumSessionMembers).GetInt64());
	}
	EXPECT_EQ(1, read(QPSessionAttributes::NumSessionMembers).GetInt64());

	gameState->SetSessionName(TEXT("Quarry"));
	gameState->SetCreativeModeEnabled();
	EXPECT_EQ(TEXT("Quarry"), read(QPSessionAttributes::SaveSessionName).GetString());
	EXPECT_TRUE(read(QPSessionAttributes::IsCreativeModeEnabled).GetBoolean());

	// Other players see the same data. Impossible values are ignored.
	UQPSessionInformationModel* const seen = NewObject<UQPSessionInformationModel>();
	seen->SetOnlineSessionInfo(session);
	EXPECT_TRUE(seen->GetCurrentGamePhase());
	EXPECT_EQ(gameState->GetGamePhaseManager()->GetCurrentGamePhase(), seen->GetCurrentGamePhase());
	session->UpdateCustomSettings(
		nullptr, {{QPSessionAttributes::SessionState, int64(77)}, {QPSessionAttributes::NumSessionMembers, int64(1) << 40},
					 {QPSessionAttributes::PlayDuration, TNumericLimits<int64>::Lowest()},
					 {QPSessionAttributes::CurrentGamePhase, TEXT("/Script/Varnholt.QPGameState")}});
	EXPECT_EQ(EFactorySessionState::Running, seen->GetSessionState());
	EXPECT_EQ(TNumericLimits<int32>::Max(), seen->GetNumSessionMembers());
	EXPECT_EQ(FTimespan::Zero(), seen->GetLastUpdateDuration());
	EXPECT_FALSE(seen->GetCurrentGamePhase());
}

TEST(Sessions, SummariesAreDefinedInDataTables)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Lines.json"), R"({
		"Line": { "parent": "UserWidget" },
		"Model": { "parent": "QPSessionCreationSummaryItemModel", "Title": "Map" },
		"Summary": { "type": "DataTable", "rowStruct": "/Script/Varnholt.SessionValidationInfoRowDescriptor", "rows": {
			"Plain": { "WidgetClass": "Line" }, "Told": { "WidgetClass": "Line", "ModelClass": "Model" },
			"Wrong": { "WidgetClass": "Model", "ModelClass": "Line" } } },
		"Profile": { "type": "DataTable", "rowStruct": "/Script/Varnholt.UserProfileRowDesc", "rows": {
			"Always": { "WidgetClass": "Line" },
			"Linked": { "WidgetClass": "Line",
				"RequiredUserTags": { "GameplayTags": [{ "TagName": "Online.User.LoggedInToSecondaryBackend" }] } } } }
	})");
	GConfig->SetString(TEXT("/Script/Varnholt.QPNetlaceSettings"), TEXT("mSessionValidationRowDescTable"),
		TEXT("/Test/Summary.Summary"), GGameIni);
	GetMutableDefault<UQPNetlaceSettings>()->ReloadConfig();
	const auto describe = [](const UQPGenericListModel& list)
	{
		FString text;
		for (const UQPGenericListItemDescriptor* const entry : list.GetListEntries())
		{
			text += FString::Printf(TEXT("[%s %s]"), *GetNameSafe(entry->mWidgetClass),
				entry->mObject ? *entry->mObject->GetClass()->GetName() : TEXT("-"));
		}
		return text;
	};
	const UQPSessionCreationSummaryModel* const summary = NewObject<UQPSessionCreationSummaryModel>();
	EXPECT_EQ(TEXT("[Line_C -][Line_C Model_C][None -]"), describe(*summary));
	const auto* const line = Cast<UQPGenericListEntryModel>(summary->GetListEntries()[1]->mObject.Get());
	EXPECT_EQ(TEXT("Map"), line ? line->GetTitle().ToString() : FString());

	FTestWorld world;
	const FPlatformUserId id = FPlatformUserId::CreateFromInternalId(0);
	UCommonUserSubsystem* const users = world.GetGameInstance().GetSubsystem<UCommonUserSubsystem>();
	users->InitializeUser({0, id, true});
	ULocalUserInfo* const user = users->GetUserInfoForPlatformUser(id);
	UQPUserProfileListModel* const profile = NewObject<UQPUserProfileListModel>();
	profile->SetLocalUserInfo(user);
	EXPECT_EQ(TEXT(""), describe(*profile));
	profile->SetRowDescriptorTable(LoadObject<UDataTable>(nullptr, TEXT("/Test/Profile.Profile")));
	EXPECT_EQ(TEXT("[Line_C LocalUserInfo]"), describe(*profile));
	FGameplayTagContainer tags;
	tags.AddTag(FGameplayTag::RequestGameplayTag(TEXT("Online.User.LoggedInToSecondaryBackend")));
	user->GetOnlineUserInfo()->GetTagContainer()->SetTags(tags);
	profile->RebuildList();
	EXPECT_EQ(TEXT("[Line_C LocalUserInfo][Line_C LocalUserInfo]"), describe(*profile));
}

namespace
{
	class Guests : public FJoinedPlayersTest
	{
	protected:
		/** Puts the client's player into a session, as the menu does. */
		static USessionInformation* EnterSession(const FNetMachine& machine)
		{
			const FPlatformUserId id = FPlatformUserId::CreateFromInternalId(0);
			UCommonUserSubsystem* const users = machine.GetGameInstance().GetSubsystem<UCommonUserSubsystem>();
			users->InitializeUser({0, id, true});
			USessionInformation* const session = NewObject<USessionInformation>(&machine.GetGameInstance());
			users->GetUserInfoForPlatformUser(id)->SetGameSession(session);
			return session;
		}
	};
}

TEST_F(Guests, ReceiveTheSessionSettingsOfTheHost)
{
	USessionInformation* const hosted = EnterSession(Bench.Server);
	hosted->UpdateCustomSettings(nullptr, UQPSessionInformationModel::GetInitialSessionSettingsForNewGame(TEXT("Valley"), true));
	FNetMachine& ann = Bench.StartClient(TEXT("?Name=Ann"));
	const USessionInformation* const seen = EnterSession(ann);
	ASSERT_TRUE(Bench.StepUntil([&] { return seen->GetSessionId() == hosted->GetSessionId(); }));
	Bench.Settle(0);
	EXPECT_EQ(seen->GetCustomSettings(), hosted->GetCustomSettings());

	hosted->RemoveCustomSettings({QPSessionAttributes::SaveSessionName});
	hosted->UpdateCustomSettings(nullptr, {{QPSessionAttributes::NumSessionMembers, int64(2)}});
	Bench.Settle(8);
	EXPECT_EQ(seen->GetCustomSettings(), hosted->GetCustomSettings());
}

TEST_F(Guests, JoinSessionsThatWereFound)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const USessionInformation* const hosted = EnterSession(Bench.Server);
	EnterSession(ann);
	UQPGameInstance& game = *CastChecked<UQPGameInstance>(&ann.GetGameInstance());
	ULocalPlayer* const player = game.GetFirstGamePlayer();
	const auto join = [&](const FString& id)
	{
		EXPECT_TRUE(game.JoinSession(player, FOnlineSessionSearchResult(id)));
		return game.GetCurrentJoinSessionState();
	};
	EXPECT_FALSE(game.JoinSession(player, FOnlineSessionSearchResult()));
	EXPECT_EQ(join(TEXT("nowhere at all")), EJoinSessionState::JSS_NotJoiningSession);
	const FString id = game.GetSubsystem<UCommonSessionSubsystem>()->OnlineSessionIdToString(hosted->GetSessionId());
	{
		const TGuardValue<TObjectPtr<APlayerController>> nobody(player->PlayerController, nullptr);
		join(id);
		Bench.Step();
		EXPECT_EQ(game.GetCurrentJoinSessionState(), EJoinSessionState::JSS_NotJoiningSession) << "the way ends before it begins";
	}
	EXPECT_EQ(join(id), EJoinSessionState::JSS_ConnectingToHost);
}
