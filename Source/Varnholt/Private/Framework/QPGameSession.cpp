#include "Framework/QPGameSession.h"

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "Misc/Parse.h"
#include "Online/QPChatManager.h"
#include "Online/QPSessionGameSubsystem.h"
#include "Online/QPSessionInformationModel.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Saving/QPSaveManagerInterface.h"
#include "TimerManager.h"

AQPGameSession* AQPGameSession::Get(const UWorld* world)
{
	const AGameModeBase* const gameMode = world ? world->GetAuthGameMode() : nullptr;
	return gameMode ? Cast<AQPGameSession>(gameMode->GameSession) : nullptr;
}

bool AQPGameSession::IsPlayerAdmin(const APlayerController* player)
{
	const AQPPlayerState* const state = player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
	return state && state->IsServerAdmin();
}

void AQPGameSession::PostLogin(APlayerController* newPlayer)
{
	Super::PostLogin(newPlayer);
	TellWhoLoaded(newPlayer);
	if (newPlayer->IsLocalPlayerController())
	{
		AddAdmin(newPlayer);
	}
	else if (GetNetMode() == NM_ListenServer)
	{
		// Waits until the next tick, because the game mode first has to restore the player's old player state.
		GetWorld()->GetTimerManager().SetTimerForNextTick(
			FTimerDelegate::CreateWeakLambda(newPlayer, [this, newPlayer] { GiveRightBack(newPlayer); }));
	}
}

void AQPGameSession::AnnounceLoad(const FString& adminName, const FSaveHeader& save)
{
	mIsLoadAnnounced = true;
	if (UQPTravellingAdmins* const travelling = UGameInstance::GetSubsystem<UQPTravellingAdmins>(GetGameInstance()))
	{
		travelling->LoadedSave = save.SaveName;
		travelling->LoadMessage = FText::Format(FText::FromStringTable(TEXT("Menus_UI"), TEXT("Players/Messages/LoadedGame")),
			adminName, save.SaveName, save.SaveDateTime.ToString(TEXT("%Y-%m-%d %H:%M")))
									  .ToString();
	}
}

void AQPGameSession::TellWhoLoaded(APlayerController* player) const
{
	// Players who join later do not need the message.
	constexpr float UntilAllAreBack = 120.f;
	const UQPTravellingAdmins* const travelling = UGameInstance::GetSubsystem<UQPTravellingAdmins>(GetGameInstance());
	AQPPlayerController* const reader = Cast<AQPPlayerController>(player);
	if (travelling && reader && GetGameTimeSinceCreation() < UntilAllAreBack && !travelling->LoadedSave.IsEmpty() &&
		GetWorld()->URL.GetOption(*AQPGameMode::LoadGameOption, TEXT("")) == travelling->LoadedSave)
	{
		AQPChatManager::TellNewPlayer(reader, travelling->LoadMessage);
	}
}

void AQPGameSession::GiveRightBack(APlayerController* player)
{
	UQPTravellingAdmins* const travelling = UGameInstance::GetSubsystem<UQPTravellingAdmins>(GetGameInstance());
	const AQPPlayerState* const state = player->GetPlayerState<AQPPlayerState>();
	const auto isTheirs = [state](const FClientIdentityInfo& admin)
	{ return FQPClientIdentityHelpers::IsSamePlayer(state->GetClientIdentity(), admin); };
	if (travelling && state && travelling->Identities.RemoveAll(isTheirs) > 0)
	{
		AddAdmin(player);
	}
}

void AQPGameSession::EndPlay(const EEndPlayReason::Type reason)
{
	// Stores the admins, so that they keep their rights in the next world. Dedicated servers save their admins elsewhere.
	UQPTravellingAdmins* const travelling = UGameInstance::GetSubsystem<UQPTravellingAdmins>(GetGameInstance());
	if (travelling && GetNetMode() != NM_DedicatedServer)
	{
		travelling->Identities.Empty();
		for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
		{
			const APlayerController* const player = it->Get();
			if (IsPlayerAdmin(player) && !player->IsLocalPlayerController())
			{
				travelling->Identities.Add(player->GetPlayerState<AQPPlayerState>()->GetClientIdentity());
			}
		}
	}
	if (travelling && !mIsLoadAnnounced)
	{
		travelling->LoadedSave.Empty();
	}
	Super::EndPlay(reason);
}

void AQPGameSession::NotifyLogout(const APlayerController* controller)
{
	if (IsPlayerAdmin(controller))
	{
		RemoveAdmin(const_cast<APlayerController*>(controller));
	}
	Super::NotifyLogout(controller);
}

void AQPGameSession::AddAdmin(APlayerController* player)
{
	if (!player || IsPlayerAdmin(player))
	{
		return;
	}
	Super::AddAdmin(player);
	if (AQPPlayerControllerBase* const admin = Cast<AQPPlayerControllerBase>(player))
	{
		admin->OnAdminRightsGranted();
	}
}

void AQPGameSession::RemoveAdmin(APlayerController* player)
{
	if (!player || !IsPlayerAdmin(player))
	{
		return;
	}
	Super::RemoveAdmin(player);
	if (player->IsLocalPlayerController())
	{
		return;
	}
	if (AQPPlayerControllerBase* const admin = Cast<AQPPlayerControllerBase>(player))
	{
		admin->OnAdminRightsRevoked();
	}
}

AQPPlayerControllerBase* AQPGameSession::RunningAdmin = nullptr;

FString AQPGameSession::RunAdminCommand(AQPPlayerControllerBase& admin, const FString& line)
{
	if (admin.IsLocalController())
	{
		return admin.ConsoleCommand(line, false);
	}
	const TArray<FString>& allowed = GetDefault<AQPGameSession>()->mAdminCommands;
	const TCHAR* text = *line;
	if (!allowed.Contains(FParse::Token(text, false)))
	{
		return TEXT("Only the host may do that. Admins can use these commands: ") + FString::Join(allowed, TEXT(", "));
	}
	const TGuardValue<AQPPlayerControllerBase*> guard(RunningAdmin, &admin);
	return admin.ConsoleCommand(line, false);
}

void AQPGameSessionOnline::HandleMatchHasStarted()
{
	Super::HandleMatchHasStarted();
	const UGameInstance* const game = GetGameInstance();
	const UQPSessionGameSubsystem* const sessions = UGameInstance::GetSubsystem<UQPSessionGameSubsystem>(game);
	AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	if (gameState && sessions && sessions->GetSessionInformationModel())
	{
		UQPSessionInformationModel* const session = sessions->GetSessionInformationModel();
		session->InitializeState(game->GetFirstLocalPlayerController(), gameState);
		const AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(GetWorld());
		session->SetSessionState(
			intro && intro->GetIsIntroSequenceDone() ? EFactorySessionState::Running : EFactorySessionState::IntroSequence,
			FTimespan::FromSeconds(gameState->GetTotalPlayDuration()));
	}
}
