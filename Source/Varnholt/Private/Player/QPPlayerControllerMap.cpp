#include "Engine/World.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Player/QPServerCall.h"

// How the map's markers travel: AQPMapManager of the player's machine asks here, and the server tells the others.

namespace
{
	/** Of names, which all players get and the game saves. */
	constexpr int32 MaxNameLength = 128;

	/** All players. But whoever asked on the server's own machine has it already. */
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

// The player's own machine has done all of this already. So even the dead may: what is refused would stay there alone.
QP_SERVER_CALL(AQPPlayerController, Server_AddMapMarker).EvenDead().PerSecond(5);
void AQPPlayerController::Server_AddMapMarker_Implementation(FMapMarker mapMarker)
{
	AQPMapManager* const map = AQPMapManager::Get(GetWorld());
	const FLinearColor& color = mapMarker.Color;
	const bool isSound = mapMarker.MarkerID < AQPMapManager::MaxNumMapMarkers && !mapMarker.Location.ContainsNaN() &&
						 FMath::IsFinite(mapMarker.Scale) && FMath::IsFinite(color.R + color.G + color.B + color.A);
	if (!map || !isSound || !map->SettleMarkerID(mapMarker))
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
	// Nobody points for another.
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
			// Whoever asked has seen to it already, and so has this machine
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

// On the player's machine.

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
