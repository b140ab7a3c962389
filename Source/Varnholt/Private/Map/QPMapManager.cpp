#include "Map/QPMapManager.h"

#include "Components/StaticMeshComponent.h"
#include "Engine/World.h"
#include "Framework/CollisionChannels.h"
#include "Framework/QPGameState.h"
#include "Map/QPActorRepresentationManager.h"
#include "Map/QPMapMarkerRepresentation.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Settings/QPMapCompassSettings.h"

AQPMapManager::AQPMapManager()
{
	// Unlike other subsystems, this one is visible and has collision, because players see its markers and aim at them.
	SetHidden(false);
	SetActorEnableCollision(true);
	PrimaryActorTick.bCanEverTick = true;
	PrimaryActorTick.bStartWithTickEnabled = false;
}

AQPMapManager* AQPMapManager::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetMapManager() : nullptr;
}

AQPMapManager* AQPMapManager::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetMapManager() : nullptr;
}

void AQPMapManager::BeginPlay()
{
	Super::BeginPlay();
	// On clients, AQPActorRepresentationManager may be created later. StartSync binds to its delegates then.
	if (HasAuthority())
	{
		WatchRepresentations();
	}
	// Shows loaded markers again, because the icon database could not resolve their icon IDs while the save was being loaded.
	for (const FMapMarker& marker : mMapMarkers)
	{
		Show(marker);
	}
}

bool AQPMapManager::StartSync()
{
	const bool isFirstTime = !Exchange(mHasStartedSync, true);
	if (isFirstTime)
	{
		WatchRepresentations();
	}
	return isFirstTime;
}

void AQPMapManager::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	mFogOfWar.DropIfBroken();
	UpdateFogOfWarTexture();
	for (const FMapMarker& marker : mMapMarkers)
	{
		Show(marker);
	}
}

AQPPlayerController* AQPMapManager::GetLocalPlayer() const
{
	return Cast<AQPPlayerController>(GetWorld()->GetFirstPlayerController());
}

// Markers

int32 AQPMapManager::FindIndex(int32 markerID) const
{
	return mMapMarkers.IndexOfByPredicate([markerID](const FMapMarker& marker) { return marker.MarkerID == markerID; });
}

bool AQPMapManager::FindFreeID(uint8& out_id) const
{
	// Starts at a different ID for each player, because two players may add markers at the same time.
	constexpr int32 Distance = 31;
	const AQPPlayerController* const player = GetLocalPlayer();
	const AQPPlayerState* const state = player ? player->GetPlayerState<AQPPlayerState>() : nullptr;
	const int32 first = state ? FMath::Max(state->GetSlotNum(), 0) * Distance : 0;
	for (int32 step = 0; step < MaxNumMapMarkers; ++step)
	{
		out_id = uint8((first + step) % MaxNumMapMarkers);
		if (FindIndex(out_id) == INDEX_NONE)
		{
			return true;
		}
	}
	return false;
}

bool AQPMapManager::AddNewMapMarker(const FMapMarker& mapMarker, FMapMarker& out_newMapMarker)
{
	out_newMapMarker = mapMarker;
	if (mapMarker.HasValidID() || !FindFreeID(out_newMapMarker.MarkerID))
	{
		return false;
	}
	AddIndexedMapMarker(out_newMapMarker);
	if (!HasAuthority())
	{
		if (AQPPlayerController* const player = GetLocalPlayer())
		{
			if (FNewMarker* const known = FindNewMarker(mapMarker.Location))
			{
				known->IsTakenBack = false;
			}
			else
			{
				mNewMarkers.Add({mapMarker.Location, false});
			}
			player->Server_AddMapMarker(out_newMapMarker);
		}
		return true;
	}
	for (FConstPlayerControllerIterator it = GetWorld()->GetPlayerControllerIterator(); it; ++it)
	{
		AQPPlayerController* const player = Cast<AQPPlayerController>(it->Get());
		if (player && !player->IsLocalController())
		{
			player->Client_OnMapMarkerAdded(out_newMapMarker);
		}
	}
	return true;
}

void AQPMapManager::RemoveMapMarker(const FMapMarker& mapMarker)
{
	// Removes the marker on this computer immediately, and asks the server to remove it for all players.
	if (AQPPlayerController* const player = mapMarker.HasValidID() ? GetLocalPlayer() : nullptr)
	{
		RemoveMapMarkerOnIndex(mapMarker.MarkerID);
		if (FNewMarker* const asked = FindNewMarker(mapMarker.Location))
		{
			// The server may still change the marker's ID. SyncMapMarkerChanges removes the marker later.
			asked->IsTakenBack = true;
			return;
		}
		player->Server_RemoveMapMarker(mapMarker.MarkerID);
	}
}

void AQPMapManager::AddIndexedMapMarker(const FMapMarker& mapMarker)
{
	if (mapMarker.MarkerID >= MaxNumMapMarkers)
	{
		return;
	}
	// This computer may have the same marker under another ID, because the server can change the ID of a new marker.
	const FMapMarker* const known = FindMapMarkerAt(mapMarker.Location);
	if (known && known->MarkerID != mapMarker.MarkerID)
	{
		RemoveMapMarkerOnIndex(known->MarkerID);
	}
	const int32 index = FindIndex(mapMarker.MarkerID);
	if (index == INDEX_NONE)
	{
		mMapMarkers.Add(mapMarker);
	}
	else
	{
		mMapMarkers[index] = mapMarker;
	}
	Show(mapMarker);
}

void AQPMapManager::RemoveMapMarkerOnIndex(int32 index)
{
	const int32 place = FindIndex(index);
	if (place == INDEX_NONE)
	{
		return;
	}
	mMapMarkers.RemoveAt(place);
	ClearHighlightsOf(index, nullptr);
	TObjectPtr<UStaticMeshComponent> mesh;
	if (mMapMarkerComponents.RemoveAndCopyValue(uint8(index), mesh) && mesh)
	{
		mesh->DestroyComponent();
	}
	TObjectPtr<UQPMapMarkerRepresentation> mark;
	AQPActorRepresentationManager* const marks = AQPActorRepresentationManager::Get(this);
	if (mMapMarkerRepresentations.RemoveAndCopyValue(uint8(index), mark) && marks)
	{
		marks->RemoveRepresentation(mark);
	}
	if (mHoveredMapMarker.MarkerID == index)
	{
		ClearHoveredMapMarker();
	}
}

AQPMapManager::FNewMarker* AQPMapManager::FindNewMarker(const FVector& location)
{
	return mNewMarkers.FindByPredicate([&location](const FNewMarker& marker) { return marker.Location.Equals(location, 1.); });
}

const FMapMarker* AQPMapManager::FindMapMarkerAt(const FVector& location) const
{
	return mMapMarkers.FindByPredicate([&location](const FMapMarker& marker) { return marker.Location.Equals(location, 1.); });
}

bool AQPMapManager::SettleMarkerID(FMapMarker& mapMarker) const
{
	if (const FMapMarker* const known = FindMapMarkerAt(mapMarker.Location))
	{
		mapMarker.MarkerID = known->MarkerID;
		return true;
	}
	return FindIndex(mapMarker.MarkerID) == INDEX_NONE || FindFreeID(mapMarker.MarkerID);
}

// Display of markers for the local player

void AQPMapManager::Show(const FMapMarker& mapMarker)
{
	if (GetNetMode() != NM_DedicatedServer)
	{
		ShowInWorld(mapMarker);
		ShowOnCompass(mapMarker);
	}
}

void AQPMapManager::ShowOnCompass(const FMapMarker& mapMarker)
{
	AQPActorRepresentationManager* const marks = AQPActorRepresentationManager::Get(this);
	if (!marks)
	{
		// This client is still joining. It shows its markers later.
		return;
	}
	const bool isHighlighted = mHighlightedMarkers.ContainsByPredicate(
		[&mapMarker](const FHighlightedMarker& highlight) { return highlight.MarkerID == mapMarker.MarkerID; });
	TObjectPtr<UQPMapMarkerRepresentation>& mark = mMapMarkerRepresentations.FindOrAdd(mapMarker.MarkerID);
	const bool isNew = !mark;
	mark = isNew ? NewObject<UQPMapMarkerRepresentation>(marks) : mark.Get();
	mark->SetupMapMarkerRepresentation(mapMarker, isHighlighted);
	isNew ? marks->AddRepresentation(mark) : marks->UpdateRepresentation(mark);
}

void AQPMapManager::PaintMesh(UStaticMeshComponent& mesh, UMaterialInterface* material, const FLinearColor& color)
{
	if (UMaterialInstanceDynamic* const paint = mesh.CreateDynamicMaterialInstance(0, material))
	{
		paint->SetVectorParameterValue(TEXT("Color"), color);
	}
}

void AQPMapManager::ShowInWorld(const FMapMarker& mapMarker)
{
	TObjectPtr<UStaticMeshComponent>& mesh = mMapMarkerComponents.FindOrAdd(mapMarker.MarkerID);
	if (!mesh)
	{
		mesh = NewObject<UStaticMeshComponent>(this);
		mesh->SetMobility(EComponentMobility::Movable);
		mesh->SetStaticMesh(UQPMapCompassSettings::Get()->GetMapMarkerMesh());
		mesh->SetCollisionResponseToAllChannels(ECR_Ignore);
		mesh->SetCollisionResponseToChannel(WeaponChannel, ECR_Block);
		ApplyVisibility(*mesh);
		mesh->RegisterComponent();
	}
	PaintMesh(*mesh, UQPMapCompassSettings::Get()->GetMapMarkerDefaultMaterial(), mapMarker.Color);
	mesh->SetWorldLocation(mapMarker.Location);
}

void AQPMapManager::ApplyVisibility(UStaticMeshComponent& mesh) const
{
	mesh.SetVisibility(mAreMapMarkerComponentsVisible);
	// Traces must not hit a marker that the player cannot see.
	mesh.SetCollisionEnabled(mAreMapMarkerComponentsVisible ? ECollisionEnabled::QueryOnly : ECollisionEnabled::NoCollision);
}

void AQPMapManager::SetMapMarkerComponentsVisible(bool isVisible)
{
	if (Exchange(mAreMapMarkerComponentsVisible, isVisible) != isVisible)
	{
		for (const auto& [id, mesh] : mMapMarkerComponents)
		{
			ApplyVisibility(*mesh);
		}
	}
}

bool AQPMapManager::FindMapMarkerFromHitResult(const FHitResult& hit, FMapMarker& out_mapMarker) const
{
	for (const auto& [id, mesh] : mMapMarkerComponents)
	{
		if (mesh && mesh == hit.GetComponent())
		{
			out_mapMarker = mMapMarkers[FindIndex(id)];
			return true;
		}
	}
	return false;
}

void AQPMapManager::UpdateHoveredMapMarker(const FHitResult& hit)
{
	if (!FindMapMarkerFromHitResult(hit, mHoveredMapMarker))
	{
		ClearHoveredMapMarker();
	}
}

// Synchronization of players who join

void AQPMapManager::RequestMapMarkerData(AQPPlayerController* player) const
{
	constexpr int32 PerMessage = 25;
	for (int32 first = 0; first < mMapMarkers.Num(); first += PerMessage)
	{
		player->Client_TransferMapMarkerData(
			TArray<FMapMarker>(mMapMarkers.GetData() + first, FMath::Min(PerMessage, mMapMarkers.Num() - first)));
	}
	for (const FHighlightedMarker& highlight : mHighlightedMarkers)
	{
		if (highlight.Representation)
		{
			player->Client_OnRepresentationHighlighted(highlight.Player, highlight.Representation);
		}
		else
		{
			player->Client_OnMarkerHighlighted(highlight.Player, highlight.MarkerID);
		}
	}
}

void AQPMapManager::SyncMapMarkerChanges(const TArray<FMapMarker>& mapMarkers)
{
	for (const FMapMarker& marker : mapMarkers)
	{
		const FNewMarker* const own = FindNewMarker(marker.Location);
		const bool isTakenBack = own && own->IsTakenBack;
		if (own)
		{
			mNewMarkers.RemoveAt(int32(own - mNewMarkers.GetData()));
		}
		if (isTakenBack)
		{
			GetLocalPlayer()->Server_RemoveMapMarker(marker.MarkerID);
		}
		else
		{
			AddIndexedMapMarker(marker);
		}
	}
}
