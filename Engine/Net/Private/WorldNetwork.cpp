#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PendingNetGame.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"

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

bool UWorld::Listen(FURL& url)
{
	if (NetDriver)
	{
		GEngine->BroadcastNetworkFailure(
			this, NetDriver, ENetworkFailure::NetDriverAlreadyExists, TEXT("The world already accepts players"));
		return false;
	}
	FParse::Value(FCommandLine::Get(), TEXT("port="), url.Port);
	UNetDriver* const driver = NewObject<UNetDriver>();
	FString error;
	if (!driver->InitListen(url, error))
	{
		GEngine->BroadcastNetworkFailure(this, driver, ENetworkFailure::NetDriverListenFailure, error);
		UE_LOG(LogNet, Error, TEXT("Nobody can join: %s"), *error);
		return false;
	}
	UE_LOG(LogNet, Display, TEXT("Others can join at port %d"), url.Port);
	NetDriver = driver;
	driver->SetWorld(this);
	return true;
}

bool UWorld::ServerTravel(const FString& url, bool absolute, bool)
{
	if (!NextURL.IsEmpty() || !AuthorityGameMode)
	{
		return false;
	}
	AuthorityGameMode->ProcessServerTravel(url, absolute);
	if (!NetDriver || NextURL.IsEmpty())
	{
		return true;
	}
	for (UNetConnection* const connection : NetDriver->ClientConnections)
	{
		// Clients without a player controller cannot be told to travel, so they have to connect again.
		if (!connection->PlayerController)
		{
			connection->Close(ENetCloseResult::Travels, TEXT("The server changes the map"));
		}
	}
	return true;
}
