#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "Engine/World.h"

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

bool UWorld::Listen(FURL&)
{
	UE_LOG(LogNet, Error, TEXT("This build cannot listen: it has no net driver"));
	return false;
}

bool UEngine::StartJoining(FWorldContext&, const FURL&, FString& error)
{
	error = TEXT("This build cannot join others: it has no net driver");
	return false;
}

void UEngine::TickJoining(FWorldContext&, float) {}
