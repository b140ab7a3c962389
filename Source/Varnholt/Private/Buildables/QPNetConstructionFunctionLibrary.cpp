#include "Buildables/QPNetConstructionFunctionLibrary.h"

#include "Buildables/QPNetConstructionID.h"
#include "Engine/NetConnection.h"
#include "Engine/NetDriver.h"
#include "Engine/PackageMapClient.h"
#include "GameFramework/PlayerController.h"
#include "Player/QPPlayerState.h"

FNetworkGUID UQPNetConstructionFunctionLibrary::GetNetworkGUID(const UNetDriver* netDriver, const UObject* object)
{
	check(netDriver);
	const UNetConnection* const connection = netDriver->ServerConnection;
	const UPackageMapClient* const map = connection ? Cast<UPackageMapClient>(connection->PackageMap) : nullptr;
	return map ? map->GetNetGUIDFromObject(object) : FNetworkGUID();
}

UObject* UQPNetConstructionFunctionLibrary::GetObjectFromNetGUID(
	const UNetDriver* netDriver, const FNetConstructionID& constructionID, FNetworkGUID guid)
{
	check(netDriver);
	if (!guid.IsValid())
	{
		return nullptr;
	}
	for (const UNetConnection* const connection : netDriver->ClientConnections)
	{
		const APlayerController* const controller = connection->PlayerController;
		const AQPPlayerState* const player = controller ? controller->GetPlayerState<AQPPlayerState>() : nullptr;
		UPackageMapClient* const map = Cast<UPackageMapClient>(connection->PackageMap);
		if (player && map && player->GetSlotNum() == constructionID.NetPlayerID)
		{
			if (UObject* const object = map->GetObjectFromNetGUID(guid))
			{
				return object;
			}
		}
	}
	return nullptr;
}
