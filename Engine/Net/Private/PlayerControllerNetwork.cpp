#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "GameFramework/PlayerController.h"

UNetConnection* APlayerController::GetNetConnection() const
{
	return NetConnection;
}

void APlayerController::OnNetCleanup(UNetConnection*)
{
	NetConnection = nullptr;
	Player = nullptr;
	Destroy(true);
}

void APlayerController::SetNetSpeed(int32 speed)
{
	if (Player)
	{
		Player->CurrentNetSpeed = speed;
	}
}

bool APlayerController::IsNetRelevantFor(const AActor* realViewer, const AActor*, const FVector&) const
{
	return this == realViewer;
}
