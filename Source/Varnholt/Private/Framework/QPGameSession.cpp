#include "Framework/QPGameSession.h"

#include "Player/QPPlayerControllerBase.h"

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
	mLoggedInAdmins.Add(player);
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
	mLoggedInAdmins.Remove(player);
	if (AQPPlayerControllerBase* const admin = Cast<AQPPlayerControllerBase>(player))
	{
		admin->OnAdminRightsRevoked();
	}
}
