#pragma once

#include "Common/QPSaveInterface.h"
#include "Common/QPSubsystem.h"
#include "Map/QPFogOfWar.h"
#include "Map/QPMapMarker.h"
#include "QPMapManager.generated.h"

class AQPPlayerController;
class AQPPlayerState;
class FQPFogOfWarTask;
class UMaterialInterface;
class UQPActorRepresentation;
class UQPMapMarkerRepresentation;
class UStaticMeshComponent;
class UTexture2D;
struct FHitResult;
template <typename T>
class FAsyncTask;

/** A map marker, or an actor that the map shows, to which a player draws the attention of the other players. */
USTRUCT()
struct VARNHOLT_API FHighlightedMarker
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AQPPlayerState> Player;
	int32 MarkerID = FMapMarker::InvalidID;
	UPROPERTY()
	TObjectPtr<UQPActorRepresentation> Representation;
	/** Null on a dedicated server. */
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> Mesh;
};

/**
 * Manages the markers that players set on the map, and the parts of the map that they have seen.
 *
 * The server and all clients have all markers. A client shows its player's changes immediately. The player controller sends them to the
 * server, which sends them to the other clients.
 *
 * Actors with a symbol on the map reveal the area around them. The server and each client calculate this themselves. A player who joins
 * receives all markers and the revealed parts of the map.
 */
UCLASS()
class VARNHOLT_API AQPMapManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static constexpr int32 MaxNumMapMarkers = 250;

	AQPMapManager();
	static AQPMapManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPMapManager* Get(const UObject* worldContext);

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	/** Reveals the areas in mNewCircles. The tick is disabled while there are none. */
	void Tick(float deltaSeconds) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override { FinishFogOfWar(); }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	/** Assigns an ID and sends the marker to all players. False if it already has an ID, or if there are too many. */
	UFUNCTION(BlueprintCallable)
	bool AddNewMapMarker(const FMapMarker& mapMarker, FMapMarker& out_newMapMarker);
	UFUNCTION(BlueprintPure)
	bool CanAddNewMapMarker() const { return mMapMarkers.Num() < MaxNumMapMarkers; }
	/** Removes the marker for all players. */
	UFUNCTION(BlueprintCallable)
	void RemoveMapMarker(const FMapMarker& mapMarker);
	UFUNCTION(BlueprintCallable)
	void GetMapMarkers(TArray<FMapMarker>& out_mapMarkers) const { out_mapMarkers = mMapMarkers; }

	/** Returns the marker at this location, or null. Markers never move, but their names and IDs can change. */
	const FMapMarker* FindMapMarkerAt(const FVector& location) const;

	/** Adds the marker on this computer only, and replaces a marker with the same ID. */
	void AddIndexedMapMarker(const FMapMarker& mapMarker);
	void RemoveMapMarkerOnIndex(int32 index);
	/** Changes the marker's ID if two players have assigned the same one. Returns false if there is no free ID. Server only. */
	bool SettleMarkerID(FMapMarker& mapMarker) const;

	// Highlights. A player can highlight a marker or an actor for the other players (QPMapManagerHighlights.cpp)

	/** Highlight a marker, or an actor that the map shows, for all players. `player` has to be the local player. */
	UFUNCTION(BlueprintCallable)
	void HighlightMapMarker(AQPPlayerController* player, const FMapMarker& mapMarker);
	UFUNCTION(BlueprintCallable)
	void HighlightRepresentation(AQPPlayerController* player, UQPActorRepresentation* representation);
	/** Set what a player highlights, without notifying other computers. */
	void OnSetHighLightMarker(AQPPlayerState* playerState, int32 markerID);
	void OnSetHighLightMarker(AQPPlayerState* playerState, UQPActorRepresentation* representation);
	/** Returns the marker or actor that the player highlights, or null. */
	const FHighlightedMarker* FindHighlightedMarker(const AQPPlayerState* playerState) const;

	// Meshes of the markers in the world. Visible while the player is in map marker mode

	void SetMapMarkerComponentsVisible(bool isVisible);
	bool FindMapMarkerFromHitResult(const FHitResult& hit, FMapMarker& out_mapMarker) const;
	void UpdateHoveredMapMarker(const FHitResult& hit);
	void ClearHoveredMapMarker() { mHoveredMapMarker = FMapMarker(); }

	// Fog of war: the parts of the map that players have not seen (QPMapManagerFog.cpp)

	/** Texture for widgets, black where nobody has been. It is updated when more is revealed. */
	UFUNCTION(BlueprintCallable)
	UTexture2D* GetFogOfWarTexture();
	const FQPFogOfWar& GetFogOfWar() const { return mFogOfWar; }

	// Synchronization of players who join

	/** Client only. Called when all subsystems exist. Returns true if markers and fog of war still have to be requested. */
	bool StartSync();
	// Server only. Answer the request of a joining player with all markers, or the whole fog of war.
	void RequestMapMarkerData(AQPPlayerController* player) const;
	void RequestFogOfWarData(AQPPlayerController* player);
	// Client only
	void SyncMapMarkerChanges(const TArray<FMapMarker>& mapMarkers);
	void SyncFogOfWarChanges(const TArray<uint8>& fogOfWarRawData, int32 finalIndex);

private:
	/** A new marker that the server has not confirmed yet. */
	struct FNewMarker
	{
		FVector Location;
		/** True if the player has removed the marker before the server has confirmed it. */
		bool IsTakenBack;
	};

	int32 FindIndex(int32 markerID) const;
	FNewMarker* FindNewMarker(const FVector& location);
	bool FindFreeID(uint8& out_id) const;
	AQPPlayerController* GetLocalPlayer() const;
	void Show(const FMapMarker& mapMarker);
	void ShowInWorld(const FMapMarker& mapMarker);
	void ShowOnCompass(const FMapMarker& mapMarker);
	void ApplyVisibility(UStaticMeshComponent& mesh) const;
	static void PaintMesh(UStaticMeshComponent& mesh, UMaterialInterface* material, const FLinearColor& color);

	void SetHighlight(const FHighlightedMarker& highlight, const FVector& location);
	UFUNCTION()
	void ClearHighlight(AActor* playerState);
	/** Removes the highlights of a marker or representation that no longer exists. */
	void ClearHighlightsOf(int32 markerID, const UQPActorRepresentation* representation);
	void ShowAgain(int32 markerID);
	void FollowHighlighted(const UQPActorRepresentation& representation);

	void WatchRepresentations();
	UFUNCTION()
	void OnRepresentationChanged(UQPActorRepresentation* representation);
	UFUNCTION()
	void OnRepresentationRemoved(UQPActorRepresentation* representation);
	void DrawCircle(const FVector& location, float radius, bool hasGradient);
	void UpdateFogOfWarTexture();
	/** Replaces mFogOfWar with the result of the worker thread. */
	void TakeFogOfWar();
	/** Reveals all pending areas immediately, so that mFogOfWar is complete, for example before it is saved. */
	void FinishFogOfWar();
	void RevealNewCircles(int32 most);

	UPROPERTY(SaveGame)
	FQPFogOfWar mFogOfWar;
	/** Null while no worker thread is revealing the map. */
	TSharedPtr<FAsyncTask<FQPFogOfWarTask>> mFogOfWarTask;
	/** Areas that wait to be revealed. */
	TArray<FQPFogOfWarCircle> mNewCircles;
	/** Null until a widget asks for the texture. */
	UPROPERTY()
	TObjectPtr<UTexture2D> mFogOfWarTexture;

	UPROPERTY(SaveGame)
	TArray<FMapMarker> mMapMarkers;
	UPROPERTY()
	TArray<FHighlightedMarker> mHighlightedMarkers;
	// Mesh component of each marker in the world, by marker ID. Empty on a dedicated server.
	UPROPERTY()
	TMap<uint8, TObjectPtr<UStaticMeshComponent>> mMapMarkerComponents;
	/** Object that shows each marker on the map and the compass, by marker ID. Empty on a dedicated server. */
	UPROPERTY()
	TMap<uint8, TObjectPtr<UQPMapMarkerRepresentation>> mMapMarkerRepresentations;
	/** Client only: markers of the local player that the server has not confirmed yet. */
	TArray<FNewMarker> mNewMarkers;
	FMapMarker mHoveredMapMarker;
	bool mAreMapMarkerComponentsVisible = false;
	bool mHasStartedSync = false;
};
