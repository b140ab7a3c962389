#include "Components/StaticMeshComponent.h"
#include "Map/QPActorRepresentation.h"
#include "Map/QPMapManager.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Settings/QPMapCompassSettings.h"

// Highlights: a player can draw the attention of all players to one map marker or actor at a time. Everybody sees the highlight at its
// location, in the color of that player.

void AQPMapManager::HighlightMapMarker(AQPPlayerController* player, const FMapMarker& mapMarker)
{
	if (AQPPlayerState* const playerState = player ? player->GetPlayerState<AQPPlayerState>() : nullptr)
	{
		OnSetHighLightMarker(playerState, mapMarker.MarkerID);
		player->Server_SetHighlighMarker(playerState, mapMarker.MarkerID);
	}
}

void AQPMapManager::HighlightRepresentation(AQPPlayerController* player, UQPActorRepresentation* representation)
{
	if (AQPPlayerState* const playerState = player ? player->GetPlayerState<AQPPlayerState>() : nullptr)
	{
		OnSetHighLightMarker(playerState, representation);
		player->Server_SetHighlightRepresentation(playerState, representation);
	}
}

const FHighlightedMarker* AQPMapManager::FindHighlightedMarker(const AQPPlayerState* playerState) const
{
	return mHighlightedMarkers.FindByPredicate(
		[playerState](const FHighlightedMarker& highlight) { return highlight.Player == playerState; });
}

void AQPMapManager::OnSetHighLightMarker(AQPPlayerState* playerState, int32 markerID)
{
	const int32 index = FindIndex(markerID);
	if (playerState && index != INDEX_NONE)
	{
		SetHighlight({playerState, markerID, nullptr}, mMapMarkers[index].Location);
	}
}

void AQPMapManager::OnSetHighLightMarker(AQPPlayerState* playerState, UQPActorRepresentation* representation)
{
	if (playerState && representation)
	{
		SetHighlight({playerState, FMapMarker::InvalidID, representation}, representation->GetActorLocation());
	}
}

void AQPMapManager::SetHighlight(const FHighlightedMarker& highlight, const FVector& location)
{
	const FHighlightedMarker* const known = FindHighlightedMarker(highlight.Player);
	if (known && known->MarkerID == highlight.MarkerID && known->Representation == highlight.Representation)
	{
		return;
	}
	ClearHighlight(highlight.Player);
	highlight.Player->OnDestroyed.AddUniqueDynamic(this, &AQPMapManager::ClearHighlight);
	FHighlightedMarker& added = mHighlightedMarkers[mHighlightedMarkers.Add(highlight)];
	if (GetNetMode() != NM_DedicatedServer)
	{
		const UQPMapCompassSettings* const settings = UQPMapCompassSettings::Get();
		added.Mesh = NewObject<UStaticMeshComponent>(this);
		added.Mesh->SetMobility(EComponentMobility::Movable);
		added.Mesh->SetCollisionEnabled(ECollisionEnabled::NoCollision);
		added.Mesh->SetStaticMesh(settings->GetHighlightedMarkerMesh());
		added.Mesh->SetWorldScale3D(settings->mHighlightMarkerMeshScale);
		added.Mesh->SetWorldLocation(location);
		added.Mesh->RegisterComponent();
		PaintMesh(*added.Mesh, settings->GetHighlightedMarkerMaterial(), highlight.Player->GetPingColor());
	}
	ShowAgain(highlight.MarkerID);
}

void AQPMapManager::ClearHighlight(AActor* playerState)
{
	const int32 index = mHighlightedMarkers.IndexOfByPredicate(
		[playerState](const FHighlightedMarker& highlight) { return highlight.Player == playerState; });
	if (index == INDEX_NONE)
	{
		return;
	}
	const FHighlightedMarker highlight = mHighlightedMarkers[index];
	mHighlightedMarkers.RemoveAt(index);
	if (highlight.Mesh)
	{
		highlight.Mesh->DestroyComponent();
	}
	ShowAgain(highlight.MarkerID);
}

void AQPMapManager::ClearHighlightsOf(int32 markerID, const UQPActorRepresentation* representation)
{
	for (const FHighlightedMarker& highlight : TArray<FHighlightedMarker>(mHighlightedMarkers))
	{
		if (highlight.MarkerID == markerID && highlight.Representation == representation)
		{
			ClearHighlight(highlight.Player);
		}
	}
}

/** Updates a marker whose look on the compass has changed. */
void AQPMapManager::ShowAgain(int32 markerID)
{
	const int32 index = FindIndex(markerID);
	if (index != INDEX_NONE)
	{
		Show(mMapMarkers[index]);
	}
}

void AQPMapManager::FollowHighlighted(const UQPActorRepresentation& representation)
{
	for (const FHighlightedMarker& highlight : mHighlightedMarkers)
	{
		if (highlight.Mesh && highlight.Representation == &representation)
		{
			highlight.Mesh->SetWorldLocation(representation.GetActorLocation());
		}
	}
}
