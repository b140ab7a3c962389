#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "Engine/World.h"
#include "Engine/GameInstance.h"

ENetMode UWorld::GetNetMode() const
{
	if (NetDriver)
	{
		return NetDriver->GetNetMode();
	}
	return OwningGameInstance && OwningGameInstance->IsDedicatedServerInstance() ? NM_DedicatedServer : NM_Standalone;
}

void UWorld::TakeOverConnection(UPendingNetGame& pending)
{
	NetDriver = pending.NetDriver;
	pending.NetDriver = nullptr;
	NetDriver->SetWorld(this);
}

void UWorld::CloseConnections()
{
	if (NetDriver)
	{
		NetDriver->Shutdown();
		NetDriver = nullptr;
	}
}
