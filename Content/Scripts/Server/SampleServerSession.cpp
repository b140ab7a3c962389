#include "SampleServerSession.h"

#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "SampleServer.h"

void ASampleServerSession::AddAdmin(APlayerController* player)
{
	Super::AddAdmin(player);
	AQPPlayerController* const admin = Cast<AQPPlayerController>(player);
	if (admin && IsPlayerAdmin(admin))
	{
		admin->SetDSPrivilegeLevel(EPrivilegeLevel::Administrator);
		GetGameInstance()->GetSubsystem<USampleServer>()->GetAdmins().Remember(*admin->GetPlayerState<AQPPlayerState>());
	}
}

void ASampleServerSession::RemoveAdmin(APlayerController* player)
{
	Super::RemoveAdmin(player);
	if (AQPPlayerController* const former = Cast<AQPPlayerController>(player))
	{
		former->SetDSPrivilegeLevel(EPrivilegeLevel::Client);
	}
}
