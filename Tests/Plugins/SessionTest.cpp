#include "CommonSessionStatics.h"
#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "GameFramework/PlayerController.h"
#include "LocalUserInfo.h"
#include "Misc/CoreDelegates.h"
#include "NetBench.h"
#include "NetlaceState.h"
#include "NetlaceSubsystem.h"
#include "OnlineBackend.h"
#include "OnlineFriend.h"
#include "OnlineUserInfo.h"
#include "Rooted.h"
#include "SessionDefinition.h"
#include "SessionHud.h"
#include "SessionMigrationSequence.h"
#include "SignalrySubsystem.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Package.h"

#include <gtest/gtest.h>

namespace
{
	/** A player in the menu, and a server. */
	struct FSessionTest : testing::Test
	{
		FNetBench Bench;
		FNetMachine& Player = *Bench.Clients.Add_GetRef(MakeUnique<FNetMachine>(nullptr, false));
		UGameInstance& Game = Player.GetGameInstance();
		UCommonUserSubsystem& Users = *Game.GetSubsystem<UCommonUserSubsystem>();
		UCommonSessionSubsystem& Sessions = *Game.GetSubsystem<UCommonSessionSubsystem>();
		UNetlaceState& State = *Game.GetSubsystem<UNetlaceSubsystem>()->GetNetlaceState();
		USessionDefinition* Private = NewObject<USessionDefinition>(CreatePackage(TEXT("/NetBench/Private")), TEXT("Private"));
		ULocalUserInfo* User;
		TArray<FString> Events;

		FSessionTest()
		{
			Private->AddToRoot();
			Private->bJoinable = false;
			State.AddSessionDefinition(Private);
			Player.Browse(TEXT("/NetBench/Field"));
			const FPlatformUserId id = FPlatformUserId::CreateFromInternalId(0);
			Users.InitializeUser({0, id, true});
			User = Users.GetUserInfoForPlatformUser(id);
		}
		~FSessionTest() override { Private->RemoveFromRoot(); }

		USessionMigrationSequence* Host(bool isPrivate)
		{
			FCommonSessionCreationSettings settings;
			settings.MapAssetPath = FTopLevelAssetPath(TEXT("/NetBench/Field"), TEXT("Field"));
			settings.Options = {{TEXT("sessionName"), TEXT("Ready? #1")}, {TEXT("a=b?listen"), TEXT("x")}};
			settings.UserInfo = User;
			settings.SessionDefinition = isPrivate ? Private : nullptr;
			USessionMigrationSequence* const sequence =
				CastChecked<USessionMigrationSequence>(Sessions.CreateSessionCreationSequence(settings));
			sequence->Start();
			return sequence;
		}
		ASessionHud* ShowHud() const
		{
			ASessionHud* const hud = Player->SpawnActor<ASessionHud>();
			Player.GetController()->MyHUD = hud;
			return hud;
		}
	};
}

TEST_F(FSessionTest, LoginNotifiesItsListeners)
{
	int32 numCreated = 0;
	Users.WhenLocalUserInfoIsCreated_Native(User->GetPlatformUserId(), [&](ULocalUserInfo*) { ++numCreated; });
	Users.WhenLocalUserInfoIsCreated_Native(
		FPlatformUserId::CreateFromInternalId(1), [&](ULocalUserInfo* user) { numCreated += user == User ? 0 : 10; });
	EXPECT_EQ(numCreated, 1);
	Users.InitializeUser({1, FPlatformUserId::CreateFromInternalId(1), true});
	Users.InitializeUser({1, FPlatformUserId::CreateFromInternalId(1), true});
	EXPECT_EQ(numCreated, 11);

	TArray<UE::Online::ELoginStatus> logins;
	User->AddOnLoginStateChangeDelegate(
		TDelegate<void(ULocalUserInfo*, const FOnlineAccountInfo&, UOnlineBackend*)>::CreateLambda(
			[&](ULocalUserInfo*, const FOnlineAccountInfo& account, UOnlineBackend*) { logins.Add(account.LoginStatus); }));
	int32 numFinished = 0;
	const auto enqueue = [&](const TCHAR* name)
	{
		UOnlineAsyncOperation* const sequence = Users.CreateAuthenticationSequence(User->GetPlatformUserId(), name);
		ASSERT_TRUE(sequence) << FString(name);
		sequence->AddOperationFinishedDelegate(
			TDelegate<void(UOnlineAsyncOperation*)>::CreateLambda([&](UOnlineAsyncOperation*) { ++numFinished; }));
		Users.EnqueueAuthenticationSequence(sequence);
	};
	enqueue(TEXT("Initial"));
	enqueue(TEXT("CrossPlay"));
	EXPECT_EQ(numFinished, 0);
	CollectGarbage();
	Bench.Step(3);
	EXPECT_EQ(numFinished, 2);
	EXPECT_EQ(logins, TArray<UE::Online::ELoginStatus>{UE::Online::ELoginStatus::LoggedIn})
		<< "one login, however often asked for";
	EXPECT_TRUE(User->GetOnlineUserInfo()->GetBackendLink(State.GetPlatformBackend())->GetAccountId().IsValid());
	EXPECT_EQ(Users.CreateAuthenticationSequence(User->GetPlatformUserId(), TEXT("Dance")), nullptr);
	User->LogOut(State.GetPlatformBackend());
	EXPECT_EQ(logins.Num(), 2);
}

TEST_F(FSessionTest, HostingNotifiesListenersInOrder)
{
	Bench.Step(2);
	USessionMigrationSequence* const sequence = Host(true);
	const TWeakObjectPtr<USessionMigrationSequence> weak = sequence;
	const auto note = [this](const TCHAR* event) { return [this, event](auto&&...) { Events.Add(event); }; };
	State.AddFieldValueChangedDelegate(
		TEXT("PendingSessionMigration"), FFieldValueChangedDelegate::CreateLambda(note(TEXT("pending"))));
	const auto onSession = [this, weak](UObject*, UE::FieldNotification::FFieldId)
	{
		Events.Add(TEXT("session"));
		EXPECT_TRUE(!User->GetGameSession() || User->GetGameSession() == weak->GetSessionInformation());
	};
	User->AddFieldValueChangedDelegate(TEXT("GameSession"), FFieldValueChangedDelegate::CreateLambda(onSession));
	sequence->AddOnSessionSetupCompleteDelegate(FSimpleDelegate::CreateLambda(note(TEXT("set up"))));
	sequence->AddOperationFinishedDelegate(TDelegate<void(UOnlineAsyncOperation*)>::CreateLambda(note(TEXT("finished"))));
	const FDelegateHandle travel = FSessionDelegates::OnJustAboutToTravel.AddLambda(
		[this](ULocalUserInfo* user, TMap<FString, FString>& options)
		{
			Events.Add(TEXT("travel"));
			options.Add(TEXT("Greeting"), TEXT("0a0b"));
			EXPECT_EQ(user, User);
		});
	const FDelegateHandle loaded = FCoreUObjectDelegates::PostLoadMapWithWorld.AddLambda(
		[this](UWorld* world)
		{
			Events.Add(TEXT("loaded"));
			EXPECT_EQ(UCommonSessionStatics::GetSessionDefinitionForWorld(world), Private);
		});
	EXPECT_TRUE(Events.IsEmpty());
	CollectGarbage();
	Bench.Step(6);
	FSessionDelegates::OnJustAboutToTravel.Remove(travel);
	FCoreUObjectDelegates::PostLoadMapWithWorld.Remove(loaded);

	EXPECT_EQ(FString::Join(Events, TEXT(", ")), TEXT("pending, set up, travel, session, pending, finished, loaded"));
	EXPECT_EQ(Player->GetNetMode(), NM_Standalone) << "what players type opens no game to others";
	EXPECT_EQ(FString(Player->URL.GetOption(TEXT("sessionName="), TEXT(""))), TEXT("Ready？ #1"));
	EXPECT_EQ(FString(Player->URL.GetOption(TEXT("Greeting="), TEXT(""))), TEXT("0a0b"));
	EXPECT_TRUE(User->GetGameSession());

	Player.Browse(TEXT("/NetBench/Field"));
	EXPECT_FALSE(User->GetGameSession()) << "back in the menu";
}

TEST_F(FSessionTest, AsksBeforeHostingAnOfflineSession)
{
	Bench.Step(2);
	FWorldContext& context = *Game.GetWorldContext();
	Host(false);
	ASSERT_TRUE(Bench.StepUntil([&] { return context.TravelURL.Contains(TEXT("?listen")); }));
	State.GetPendingSessionMigrationSequence()->Finish(false);
	context.TravelURL.Empty();

	User->LogOut(State.GetPlatformBackend());
	ASessionHud* const hud = ShowHud();
	USessionMigrationSequence* waiting = Host(false);
	Bench.Step(5);
	EXPECT_EQ(hud->NumAsked, 1);
	EXPECT_TRUE(waiting->IsRunning() && context.TravelURL.IsEmpty());
	hud->Answer.Execute(EOfflineSessionPromptResult::Cancel);
	EXPECT_TRUE(waiting->IsFinished() && waiting->HasFailed());
	EXPECT_EQ(State.GetPendingSessionMigrationSequence(), nullptr);

	hud->AnswerAtOnce = EOfflineSessionPromptResult::CreateOfflineSession;
	waiting = Host(false);
	Bench.Step(2);
	EXPECT_TRUE(waiting->IsRunning()) << "only one answer counts";
	EXPECT_FALSE(context.TravelURL.IsEmpty() || context.TravelURL.Contains(TEXT("?listen")));
}

TEST_F(FSessionTest, JoinsByAddressAndById)
{
	FSessionJoinParams params;
	EXPECT_EQ(Sessions.CreateSessionJoiningSequence(params), nullptr);
	params.Address = FString::Printf(TEXT("memory://Server:%d"), FURL::DefaultPort);
	const TRooted<USessionMigrationSequence> byAddress(Sessions.CreateSessionJoiningSequence(params));
	byAddress->Start();
	EXPECT_TRUE(Bench.StepUntil([&] { return byAddress->IsFinished(); }));
	EXPECT_FALSE(byAddress->HasFailed());
	EXPECT_EQ(Player->GetNetMode(), NM_Client);
	EXPECT_EQ(User->GetGameSession()->GetHostAddress(), params.Address);

	const TRooted<USessionInformation> session(NewObject<USessionInformation>(&Game));
	const FString text = Sessions.OnlineSessionIdToString(session->GetSessionId());
	const auto resolve = [&](const FString& id)
	{
		USessionInformation* found = session;
		int32 numAnswers = 0;
		Sessions.ResolveOnlineSession(User, Sessions.MakeOnlineSessionId(id))
			.Next(
				[&](USessionInformation* answer)
				{
					found = answer;
					++numAnswers;
				});
		EXPECT_EQ(numAnswers, 0);
		Bench.Step(2);
		EXPECT_EQ(numAnswers, 1);
		return found;
	};
	EXPECT_EQ(resolve(text), session);
	EXPECT_EQ(resolve(TEXT("00000000000000000000000000000001")), nullptr);
	for (const TCHAR* const other : {TEXT(""), TEXT("10.0.0.1"), TEXT("a-host-with-22-letters")})
	{
		EXPECT_FALSE(Sessions.MakeOnlineSessionId(other).IsValid()) << FString(other);
	}

	params = FSessionJoinParams{nullptr, session};
	const TRooted<USessionMigrationSequence> closed(Sessions.CreateSessionJoiningSequence(params));
	closed->Start();
	Bench.Step(2);
	EXPECT_TRUE(closed->HasFailed());
	const auto& errors = Game.GetSubsystem<USignalrySubsystem>()->GetRecords();
	ASSERT_EQ(errors.Num(), 1);
	EXPECT_TRUE(errors[0].Tag.MatchesTag(FCommonUserTags::OnlineError));
}

TEST_F(FSessionTest, GameSessionIsClearedWhenTheUserLeavesIt)
{
	Host(false);
	EXPECT_TRUE(Bench.StepUntil([&] { return Player->GetNetMode() == NM_ListenServer; }));
	const TRooted<USessionInformation> hosted(User->GetGameSession());
	EXPECT_FALSE(hosted->GetHostAddress().IsEmpty());

	FSessionJoinParams params;
	params.Address = TEXT("memory://127.0.0.1:1");
	const TRooted<USessionMigrationSequence> joining(Sessions.CreateSessionJoiningSequence(params));
	joining->Start();
	EXPECT_TRUE(Bench.StepUntil([&] { return joining->IsFinished(); }, 60.f));
	EXPECT_TRUE(joining->HasFailed());
	EXPECT_EQ(User->GetGameSession(), Player->GetNetMode() == NM_ListenServer ? hosted : nullptr);
	Player.Browse(TEXT("/NetBench/Field"));
	EXPECT_FALSE(User->GetGameSession());
	EXPECT_TRUE(hosted->GetHostAddress().IsEmpty()) << "nobody can join any more";
}

TEST_F(FSessionTest, ChangesOfFriendsAndAttributesNotifyListeners)
{
	User->BindOnFriendAddedDelegate(TDelegate<void(UOnlineFriend*)>::CreateLambda(
		[&](UOnlineFriend* buddy) { Events.Add(TEXT("+") + buddy->GetNickname()); }));
	User->BindOnFriendRemovedDelegate(TDelegate<void(UOnlineFriend*)>::CreateLambda(
		[&](UOnlineFriend* buddy) { Events.Add(TEXT("-") + buddy->GetNickname()); }));
	UOnlineFriend* const ann = User->AddFriend(TEXT("Ann"));
	User->AddFriend(TEXT("Bob"));
	USessionInformation* const session = NewObject<USessionInformation>(&Game);
	ann->AddFieldValueChangedDelegate(
		TEXT("GameSession"), FFieldValueChangedDelegate::CreateLambda(
								 [&](UObject*, UE::FieldNotification::FFieldId) { Events.Add(TEXT("Ann moved")); }));
	ann->SetGameSession(session);
	ann->SetGameSession(session);
	User->RemoveFriend(ann);
	User->RemoveFriend(ann);

	const FGameplayTag name = FCommonUserTags::OnlineError;
	const FGameplayTag count = FCommonUserTags::FindSessionFailure;
	const auto note = [this](const TCHAR* what)
	{ return [this, what](const TArray<FGameplayTag>& keys) { Events.Add(FString::Printf(TEXT("%s %d"), what, keys.Num())); }; };
	session->OnAttributesAdded().AddLambda(note(TEXT("added")));
	session->OnAttributesUpdated().AddLambda(note(TEXT("updated")));
	session->OnAttributesRemoved().AddLambda(note(TEXT("removed")));
	session->UpdateCustomSettings(nullptr, {{name, TEXT("Home")}, {count, int64(1)}});
	session->UpdateCustomSettings(nullptr, {{name, TEXT("Home")}, {count, int64(2)}});
	EXPECT_EQ(session->GetCustomSetting(count)->Value.GetInt64(), 2);
	session->RemoveCustomSettings({name});
	EXPECT_EQ(session->GetCustomSetting(name), nullptr);
	EXPECT_EQ(FString::Join(Events, TEXT(", ")), TEXT("+Ann, +Bob, Ann moved, -Ann, added 2, updated 1, removed 1"));
}
