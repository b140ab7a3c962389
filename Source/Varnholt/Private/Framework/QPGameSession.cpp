#include "Framework/QPGameSession.h"

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Misc/Parse.h"
#include "Online/QPSessionGameSubsystem.h"
#include "Online/QPSessionInformationModel.h"
#include "Player/QPPlayerControllerBase.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPTutorialIntroManager.h"

bool AQPGameSession::IsPlayerAdmin(const APlayerController* player)
{
	const AQPPlayerState* const state = player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
	return state && state->IsServerAdmin();
}

void AQPGameSession::PostLogin(APlayerController* newPlayer)
{
	Super::PostLogin(newPlayer);
	if (newPlayer->IsLocalPlayerController())
	{
		AddAdmin(newPlayer);
	}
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

bool AQPGameSession::IsForAdmin = false;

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
		return TEXT("Only the host may do that. Admins may type: ") + FString::Join(allowed, TEXT(", "));
	}
	const TGuardValue<bool> guard(IsForAdmin, true);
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
