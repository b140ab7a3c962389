#include "Engine/World.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"

// Replication of map markers. AQPMapManager on the player's computer sends its requests here, and the server informs the other players.

namespace
{
	/** Limit for names, because all players receive them and the game saves them. */
	constexpr int32 MaxNameLength = 128;

	/** Calls the function for all players. Skips `caller` if it is the server's own player, whose map has already changed. */
	template <typename Call>
	void TellPlayers(const AQPPlayerController& caller, Call&& call)
	{
		for (FConstPlayerControllerIterator it = caller.GetWorld()->GetPlayerControllerIterator(); it; ++it)
		{
			AQPPlayerController* const player = Cast<AQPPlayerController>(it->Get());
			if (player && (player != &caller || !caller.IsLocalController()))
			{
				call(*player);
			}
		}
	}
}

// Allowed for dead players too, because their map has already added the marker before the server is asked.
QP_SERVER_CALL(AQPPlayerController, Server_AddMapMarker).EvenDead().PerSecond(5);
void AQPPlayerController::Server_AddMapMarker_Implementation(FMapMarker mapMarker)
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	if (!map || mapMarker.MarkerID >= AQPMapManager::MaxNumMapMarkers || !map->SettleMarkerID(mapMarker))
	{
		return;
	}
	mapMarker.Name = mapMarker.Name.Left(MaxNameLength);
	mapMarker.CategoryName = mapMarker.CategoryName.Left(MaxNameLength);
	map->AddIndexedMapMarker(mapMarker);
	TellPlayers(*this, [&](AQPPlayerController& player) { player.Client_OnMapMarkerAdded(mapMarker); });
}

QP_SERVER_CALL(AQPPlayerController, Server_RemoveMapMarker).EvenDead();
void AQPPlayerController::Server_RemoveMapMarker_Implementation(int32 index)
{
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->RemoveMapMarkerOnIndex(index);
		TellPlayers(*this, [&](AQPPlayerController& player) { player.Client_OnMapMarkerRemoved(index); });
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetHighlighMarker).EvenDead();
void AQPPlayerController::Server_SetHighlighMarker_Implementation(AQPPlayerState* qpPlayerState, int32 markerID)
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	// Players can only set their own highlight.
	if (map && qpPlayerState && qpPlayerState == PlayerState)
	{
		map->OnSetHighLightMarker(qpPlayerState, markerID);
		TellPlayers(*this, [&](AQPPlayerController& player) { player.Client_OnMarkerHighlighted(qpPlayerState, markerID); });
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_SetHighlightRepresentation).EvenDead().FromAfar();
void AQPPlayerController::Server_SetHighlightRepresentation_Implementation(
	AQPPlayerState* qpPlayerState, UQPActorRepresentation* actorRepresentation)
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	if (!map || !qpPlayerState || qpPlayerState != PlayerState || !actorRepresentation)
	{
		return;
	}
	map->OnSetHighLightMarker(qpPlayerState, actorRepresentation);
	TellPlayers(*this,
		[&](AQPPlayerController& player)
		{
			// Leaves out the caller and the server, where the highlight is already set.
			if (&player != this && !player.IsLocalController())
			{
				player.Client_OnRepresentationHighlighted(qpPlayerState, actorRepresentation);
			}
		});
}

QP_SERVER_CALL(AQPPlayerController, Server_RequestMapMarkerData).EvenDead();
void AQPPlayerController::Server_RequestMapMarkerData_Implementation()
{
	const AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	if (map && !Exchange(mHasAskedForMapMarkers, true))
	{
		map->RequestMapMarkerData(this);
	}
}

QP_SERVER_CALL(AQPPlayerController, Server_RequestFogOfWarData).EvenDead();
void AQPPlayerController::Server_RequestFogOfWarData_Implementation()
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	if (map && !Exchange(mHasAskedForFogOfWar, true))
	{
		map->RequestFogOfWarData(this);
	}
}

void AQPPlayerController::Client_OnMapMarkerAdded_Implementation(FMapMarker mapMarker)
{
	Client_TransferMapMarkerData_Implementation({mapMarker});
}

void AQPPlayerController::Client_TransferMapMarkerData_Implementation(const TArray<FMapMarker>& mapMarkers)
{
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->SyncMapMarkerChanges(mapMarkers);
	}
}

void AQPPlayerController::Client_TransferFogOfWarData_Implementation(const TArray<uint8>& fogOfWarRawData, int32 finalIndex)
{
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->SyncFogOfWarChanges(fogOfWarRawData, finalIndex);
	}
}

void AQPPlayerController::Client_OnMapMarkerRemoved_Implementation(int32 index)
{
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->RemoveMapMarkerOnIndex(index);
	}
}

void AQPPlayerController::Client_OnMarkerHighlighted_Implementation(AQPPlayerState* qpPlayerState, int32 markerID)
{
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->OnSetHighLightMarker(qpPlayerState, markerID);
	}
}

void AQPPlayerController::Client_OnRepresentationHighlighted_Implementation(
	AQPPlayerState* qpPlayerState, UQPActorRepresentation* actorRepresentation)
{
	if (AQPMapManager* const map = AQPMapManager::Get(GetWorld()))
	{
		map->OnSetHighLightMarker(qpPlayerState, actorRepresentation);
	}
}
