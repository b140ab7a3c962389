#include "Containers/StringConv.h"
#include "Engine/Engine.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "GameFramework/CheatManager.h"
#include "GameFramework/GameStateBase.h"
#include "GameFramework/PlayerStartPIE.h"
#include "GameFramework/WorldSettings.h"
#include "LifeActors.h"
#include "NetBench.h"
#include "PlayerClasses.h"
#include "TestPlayer.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

namespace
{
	FString TakeEvents()
	{
		return FString::Join(Exchange(GetEvents(), TArray<FString>()), TEXT("\n"));
	}

	/** A running game. */
	class Players : public testing::Test
	{
	protected:
		~Players() override { GetEvents().Empty(); }

		FTestWorld World{{.GameMode = ARecordingGameMode::StaticClass()}};
		ARecordingGameMode& GameMode = *World->GetAuthGameMode<ARecordingGameMode>();
	};
}

TEST_F(Players, LoginCallsEventsInOrder)
{
	World.Spawn<APlayerStart>(FVector(500, 0, 100));
	TakeEvents();
	FTestPlayer ann(World, {.Options = TEXT("?Name=Ann")});
	EXPECT_EQ(TakeEvents(), TEXT("GameMode.Login()\n"
								 "Session.ApproveLogin()\n"
								 "Player.BeginPlay local()\n"
								 "Session.RegisterPlayer(Player)\n"
								 "GameMode.ChoosePlayerStart(Player)\n"
								 "GameMode.PostLogin(Ann)\n"
								 "GameMode.FindInactivePlayer(Ann)\n"
								 "Session.PostLogin(Ann)\n"
								 "GameMode.RestartPlayer(Ann)\n"
								 "GameMode.SpawnDefaultPawnAtTransform(Ann)\n"
								 "Ann.SetPawn(none > Pawn)\n"
								 "GameMode.InitStartSpot(Pawn > PlayerStart)\n"
								 "GameMode.FinishRestartPlayer(Ann)\n"
								 "Ann.OnPossess(Pawn)\n"
								 "Pawn.OnPlayerStateChanged(none > Ann)\n"
								 "Pawn.PossessedBy(Ann)\n"
								 "Ann.SetPawn(Pawn > Pawn)\n"
								 "Ann.ClientRestart(Pawn)\n"
								 "Ann.AcknowledgePossession(Pawn)\n"
								 "Pawn.SetupPlayerInputComponent()"));
	EXPECT_EQ(ann->GetPawn()->GetActorLocation(), FVector(500, 0, 100));
	EXPECT_EQ(World->GetFirstPlayerController(), ann.Get());

	// A player on another computer has neither input nor a HUD here, from the start.
	FTestPlayer bob(World, {.Options = TEXT("?Name=Bob"), .Remote = true});
	const FString events = TakeEvents();
	EXPECT_TRUE(events.Contains(TEXT("BeginPlay remote")));
	EXPECT_FALSE(events.Contains(TEXT("SetupPlayerInputComponent")));
	EXPECT_TRUE(ann->GetHUD() && !bob->GetHUD());
	EXPECT_EQ(World->GetGameState()->PlayerArray.Num(), 2);
}

TEST_F(Players, CanPossessAnotherPawn)
{
	FTestPlayer ann(World, {.Options = TEXT("?Name=Ann")});
	FTestPlayer bob(World, {.Options = TEXT("?Name=Bob"), .Remote = true});
	APawn* const body = ann->GetPawn();
	ARecordingPawn* const vehicle = World.Spawn<ARecordingPawn>(FVector(0, 900, 0));
	vehicle->SetActorRotation(FRotator(0, 90, 0));
	TakeEvents();

	ann->Possess(vehicle);
	EXPECT_EQ(TakeEvents(), TEXT("Ann.OnPossess(Pawn)\n"
								 "Ann.OnUnPossess()\n"
								 "Pawn.OnPlayerStateChanged(Ann > none)\n"
								 "Pawn.UnPossessed()\n"
								 "Ann.SetPawn(Pawn > none)\n"
								 "Pawn.OnPlayerStateChanged(none > Ann)\n"
								 "Pawn.PossessedBy(Ann)\n"
								 "Ann.SetPawn(none > Pawn)\n"
								 "Ann.ClientRestart(Pawn)\n"
								 "Ann.AcknowledgePossession(Pawn)\n"
								 "Pawn.SetupPlayerInputComponent()"));
	EXPECT_TRUE(IsValid(body) && !body->GetController() && !body->GetOwner() && !body->InputComponent);
	EXPECT_TRUE(vehicle->GetOwner() == ann.Get() && ann->PlayerState->GetPawn() == vehicle);

	// The view changes at once, before the next frame.
	FVector location;
	FRotator rotation;
	ann->GetPlayerViewPoint(location, rotation);
	EXPECT_EQ(location, vehicle->GetPawnViewLocation());
	EXPECT_TRUE(rotation.Equals(FRotator(0, 90, 0)));

	ann->Possess(vehicle);
	EXPECT_EQ(TakeEvents(), FString()) << "She has it already";

	// Only one player can control the vehicle.
	bob->Possess(vehicle);
	EXPECT_TRUE(vehicle->GetController() == bob.Get() && !ann->GetPawn());
	vehicle->Destroy();
	EXPECT_FALSE(bob->GetPawn());
	EXPECT_FALSE(bob->PlayerState->GetPawn());
}

TEST_F(Players, SpectateUntilTheyGetAPawn)
{
	GameMode.bStartPlayersAsSpectators = true;
	FTestPlayer ann(World);
	const TWeakObjectPtr<APawn> spectator = ann->GetPawnOrSpectator();
	ASSERT_TRUE(spectator.IsValid() && !ann->GetPawn());
	EXPECT_EQ(ann->GetViewTarget(), spectator.Get());
	GameMode.RestartPlayer(ann.Get());
	ASSERT_TRUE(ann->GetPawn());
	EXPECT_EQ(ann->GetPawnOrSpectator(), ann->GetPawn());
	EXPECT_EQ(ann->GetViewTarget(), ann->GetPawn());
	EXPECT_FALSE(spectator.IsValid());
}

TEST_F(Players, KeepTheirPlayerStateWhenTheyRejoin)
{
	const FUniqueNetIdRepl id = MakeTestId(TEXT("ann"));
	FTestPlayer ann(World, {.Options = TEXT("?Name=Ann"), .Id = id});
	const TWeakObjectPtr<APlayerState> state = ann->PlayerState;
	const TWeakObjectPtr<APawn> body = ann->GetPawn();
	ann.GetController<ARecordingController>()->KeepsBody = true;
	TakeEvents();

	ann.LogOut();
	EXPECT_EQ(TakeEvents(), TEXT("Ann.PawnLeavingGame()\n"
								 "Ann.OnUnPossess()\n"
								 "Pawn.OnPlayerStateChanged(Ann > none)\n"
								 "Pawn.UnPossessed()\n"
								 "Ann.SetPawn(Pawn > none)\n"
								 "GameMode.Logout(Ann)\n"
								 "Session.NotifyLogout(Ann)\n"
								 "Session.UnregisterPlayer(Ann)\n"
								 "Ann.UnregisterPlayerWithSession()"));
	EXPECT_EQ(World->GetNumPlayerControllers(), 0);
	EXPECT_TRUE(World->GetGameState()->PlayerArray.IsEmpty());
	ASSERT_TRUE(body.IsValid() && state.IsValid());
	EXPECT_TRUE(state->IsInactive() && !state->GetIsReplicated() && !state->GetOwner());
	EXPECT_EQ(GameMode.InactivePlayerArray, TArray<TObjectPtr<APlayerState>>{state.Get()});

	FTestPlayer stranger(World, {.Id = MakeTestId(TEXT("bob"))});
	EXPECT_NE(stranger->PlayerState, state.Get());

	// The name is cleaned, because hosts have to be able to type it.
	FTestPlayer back(World, {.Options = TEXT("?Name= \n\"Anna\"\t"), .Id = id});
	EXPECT_EQ(back->PlayerState, state.Get());
	EXPECT_EQ(state->GetPlayerName(), TEXT("Anna"));
	EXPECT_TRUE(!state->IsInactive() && state->GetIsReplicated() && state->GetPlayerController() == back.Get());
	EXPECT_EQ(World->GetGameState()->PlayerArray, (TArray<TObjectPtr<APlayerState>>{stranger->PlayerState, state.Get()}));
	EXPECT_TRUE(GameMode.InactivePlayerArray.IsEmpty());
	const FString events = TakeEvents();
	EXPECT_TRUE(events.Contains(TEXT("Anna.OnReactivated()\nSession.PostLogin(Anna)")));
	EXPECT_FALSE(events.Contains(TEXT("UnregisterPlayerWithSession"))) << "The state that made room is no player who left";
}

TEST_F(Players, AreRefusedWhenThereIsNoRoom)
{
	GameMode.GameSession->MaxPlayers = 1;
	FTestPlayer ann(World);
	FTestPlayer bob(World, {.Remote = true});
	EXPECT_FALSE(bob.Get());
	EXPECT_EQ(bob.GetError(), TEXT("Server full."));
	ann.LogOut();
	EXPECT_TRUE(FTestPlayer(World, {.Remote = true}).Get());
}

TEST_F(Players, SpawnAtFreePlayerStarts)
{
	const auto getStart = [this] { return FTestPlayer(World, {.Remote = true})->StartSpot.Get(); };
	EXPECT_EQ(getStart(), World->GetWorldSettings()) << "Without any start, the origin";

	APlayerStart* const taken = World.Spawn<APlayerStart>();
	APlayerStart* const free = World.Spawn<APlayerStart>(FVector(2000, 0, 0));
	free->PlayerStartTag = TEXT("Beach");
	World.Spawn<ARecordingPawn>();
	for (int32 attempt = 0; attempt < 8; ++attempt)
	{
		EXPECT_EQ(getStart(), free);
	}
	taken->PlayerStartTag = TEXT("Hill");
	FString error;
	const APlayerController* const byName =
		GameMode.Login(nullptr, ROLE_AutonomousProxy, TEXT("hill"), FString(), FUniqueNetIdRepl(), error);
	EXPECT_EQ(byName->StartSpot.Get(), taken);

	APlayerStart* const trial = World.Spawn<APlayerStartPIE>(FVector(5000, 0, 0));
	EXPECT_EQ(getStart(), trial);
}

TEST(Matches, SpawnWaitingPlayersWhenStarted)
{
	FTestWorld world({.Prepare = [](UWorld& world)
					  {
						  world.GetWorldSettings()->DefaultGameMode = ARecordingGameMode::StaticClass();
						  world.SetGameMode(FURL());
						  world.GetAuthGameMode<AGameMode>()->bDelayedStart = true;
					  }});
	AGameMode& gameMode = *world->GetAuthGameMode<AGameMode>();
	EXPECT_TRUE(world->HasBegunPlay());
	EXPECT_EQ(gameMode.GetMatchState(), MatchState::WaitingToStart);
	FTestPlayer early(world, {.Options = TEXT("?Name=Ann")});
	EXPECT_FALSE(early->GetPawn());
	TakeEvents();

	gameMode.StartMatch();
	EXPECT_TRUE(gameMode.IsMatchInProgress());
	EXPECT_TRUE(early->GetPawn());
	EXPECT_TRUE(TakeEvents().StartsWith(TEXT("Session.HandleMatchHasStarted()\nGameMode.RestartPlayer(Ann)\n")));
}

TEST_F(Players, StayPausedUntilUnpausingIsAllowed)
{
	FTestPlayer ann(World);
	bool isReady = false;
	EXPECT_TRUE(GameMode.SetPause(ann.Get()));
	EXPECT_TRUE(GameMode.SetPause(ann.Get(), AGameModeBase::FCanUnpause::CreateLambda([&isReady] { return isReady; })));
	const double time = World->GetTimeSeconds();
	World.Step(0.1f, 3);
	EXPECT_EQ(World->GetTimeSeconds(), time);
	EXPECT_FALSE(GameMode.ClearPause());
	isReady = true;
	EXPECT_TRUE(GameMode.ClearPause());
	World.Step();
	EXPECT_GT(World->GetTimeSeconds(), time);
}

TEST_F(Players, ConsoleCommandRestoresTheirView)
{
	FTestPlayer ann(World);
	ann.LookFrom(FVector(100, 200, 300), FRotator(-30, 45, 0));
	World.Step(0.1f, 2);
	FVector location;
	FRotator rotation;
	ann->GetPlayerViewPoint(location, rotation);
	EXPECT_EQ(location, FVector(100, 200, 300));
	EXPECT_TRUE(rotation.Equals(FRotator(-30, 45, 0)));

	// The text of a bug report restores the view.
	ASSERT_TRUE(ann->CheatManager) << "Whoever plays alone may cheat";
	FString go;
	FString where;
	ann->CheatManager->BugItStringCreator(location, rotation, go, where);
	ann->SetViewTarget(ann->GetPawn());
	EXPECT_EQ(ann->ConsoleCommand(go), FString());
	World.Step();
	ann->GetPlayerViewPoint(location, rotation);
	EXPECT_TRUE(location.Equals(FVector(100, 200, 300), 0.01) && rotation.Equals(FRotator(-30, 45, 0), 0.01))
		<< TCHAR_TO_UTF8(*go);

	EXPECT_TRUE(ann->ConsoleCommand(TEXT("FlyToTheMoon now")).Contains(TEXT("FlyToTheMoon")));
	ann->ClientMessage(TEXT("Lunch"));
	EXPECT_EQ(ann->GetShownMessages(), TArray<FString>{TEXT("Lunch")});
}

TEST(RemotePlayers, PossessPawnsAndCanBeKicked)
{
	FNetBench bench({.GameMode = ARecordingGameMode::StaticClass()});
	bench.Network.SetConditions({.Delay = 0.05f, .Jitter = 0.1f, .Loss = 0.2f});
	FNetMachine& client = bench.AddClient(TEXT("?Name=Ann"));
	APlayerController& served = *bench.Server->GetFirstPlayerController();
	APlayerController& owned = *client.GetController();
	const auto hasArrived = [&] { return served.AcknowledgedPawn == served.GetPawn() && owned.PlayerState && owned.GetHUD(); };
	ASSERT_TRUE(bench.StepUntil(hasArrived));
	EXPECT_EQ(owned.PlayerState->GetPlayerName(), TEXT("Ann"));
	const APawn* const body = owned.GetPawn();
	EXPECT_TRUE(body->IsLocallyControlled() && body->InputComponent && body->GetLocalRole() == ROLE_AutonomousProxy);
	TakeEvents();

	APawn* const vehicle = bench.Server->SpawnActor<ARecordingPawn>(FVector(0, 900, 0), FRotator::ZeroRotator);
	served.Possess(vehicle);
	ASSERT_TRUE(bench.StepUntil(hasArrived));
	const FString events = TakeEvents();
	// Depending on the connection, the client may first be told that Ann has left the old pawn.
	EXPECT_TRUE(events.Contains(TEXT(" > Pawn)\n"
									 "client: Ann.ClientRestart(Pawn)\n"
									 "client: Ann.AcknowledgePossession(Pawn)\n"
									 "client: Pawn.SetupPlayerInputComponent()")))
		<< TCHAR_TO_UTF8(*events);
	EXPECT_TRUE(owned.GetPawn() == bench.FindCopy(client, vehicle) && owned.GetViewTarget() == owned.GetPawn());
	EXPECT_TRUE(!body->GetController() && !body->InputComponent && body->GetLocalRole() == ROLE_SimulatedProxy);

	served.UnPossess();
	ASSERT_TRUE(bench.StepUntil([&] { return !owned.GetPawn(); }));
	EXPECT_EQ(owned.GetViewTarget(), &owned);

	// A kicked player is told the reason, and only the player state stays.
	AGameMode& gameMode = *bench.Server->GetAuthGameMode<AGameMode>();
	FString reason;
	const FDelegateHandle failure = GEngine->OnNetworkFailure().AddLambda(
		[&reason](UWorld*, UNetDriver*, ENetworkFailure::Type, const FString& message) { reason = message; });
	EXPECT_TRUE(gameMode.GameSession->KickPlayer(&served, FText::FromString(TEXT("Too loud"))));
	EXPECT_TRUE(bench.StepUntil([&] { return !reason.IsEmpty() && bench.Server->GetNumPlayerControllers() == 0; }));
	EXPECT_EQ(reason, TEXT("Too loud"));
	GEngine->OnNetworkFailure().Remove(failure);
	EXPECT_EQ(gameMode.InactivePlayerArray.Num(), 1);
}

TEST(RemotePlayers, LeavingAndRejoiningIsReplicatedToOthers)
{
	FNetBench bench({.GameMode = ARecordingGameMode::StaticClass()});
	FNetMachine& bob = bench.AddClient(TEXT("?Name=Bob"));
	const auto whoIsThere = [&]
	{
		FString names;
		for (const APlayerState* state : bob->GetGameState()->PlayerArray)
		{
			names += state->GetPlayerName();
		}
		return names;
	};
	FNetMachine& ann = bench.AddClient(TEXT("?Name=Ann"));
	EXPECT_TRUE(bench.StepUntil([&] { return whoIsThere() == TEXT("BobAnn"); }));
	const APlayerState* const state = bench.Server->GetGameState()->PlayerArray[1];
	ann->GetNetDriver()->ServerConnection->Close();
	EXPECT_TRUE(bench.StepUntil([&] { return whoIsThere() == TEXT("Bob"); }));

	FNetMachine& back = bench.AddClient(TEXT("?Name=Ann"));
	EXPECT_TRUE(bench.StepUntil([&] { return whoIsThere() == TEXT("BobAnn") && back.GetController()->PlayerState; }));
	EXPECT_EQ(bench.Server->GetGameState()->PlayerArray[1], state);
	EXPECT_EQ(back.GetController()->PlayerState, bench.FindCopy(back, const_cast<APlayerState*>(state)));
}
