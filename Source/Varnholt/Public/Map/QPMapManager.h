#pragma once

#include "Framework/QPSubsystem.h"
#include "Map/QPMapMarker.h"
#include "Saving/QPSaveInterface.h"
#include "QPMapManager.generated.h"

class AQPPlayerController;
class AQPPlayerState;
class UQPActorRepresentation;
class UStaticMeshComponent;
struct FHitResult;

/** What a player shows to the others: a marker, or something else on the map. */
USTRUCT()
struct VARNHOLT_API FHighlightedMarker
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<AQPPlayerState> Player;
	int32 MarkerID = FMapMarker::InvalidID;
	UPROPERTY()
	TObjectPtr<UQPActorRepresentation> Representation;
};

/**
 * Keeps the markers that players put on the map.
 *
 * Every machine has them all, and changes its own at once; the player's controller tells the server, and the server the others. Whoever
 * joins gets them in one go.
 */
UCLASS()
class VARNHOLT_API AQPMapManager : public AQPSubsystem, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	static constexpr int32 MaxNumMapMarkers = 250;

	static AQPMapManager* Get(const UWorld* world);
	UFUNCTION(BlueprintPure)
	static AQPMapManager* Get(const UObject* worldContext);

	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Markers.

	/** Gives it an ID and tells everybody. False when it has one already, or there are too many. */
	UFUNCTION(BlueprintCallable)
	bool AddNewMapMarker(const FMapMarker& mapMarker, FMapMarker& out_newMapMarker);
	UFUNCTION(BlueprintPure)
	bool CanAddNewMapMarker() const { return mMapMarkers.Num() < MaxNumMapMarkers; }
	/** Everywhere. */
	UFUNCTION(BlueprintCallable)
	void RemoveMapMarker(const FMapMarker& mapMarker);
	UFUNCTION(BlueprintCallable)
	void GetMapMarkers(TArray<FMapMarker>& out_mapMarkers) const { out_mapMarkers = mMapMarkers; }

	/** Null without one there. Markers do not move, so it is the same one whatever its name and ID are by now. */
	const FMapMarker* FindMapMarkerAt(const FVector& location) const;

	/** On this machine, in place of the one with the same ID. */
	void AddIndexedMapMarker(const FMapMarker& mapMarker);
	void RemoveMapMarkerOnIndex(int32 index);
	/** Server: two players may have given the same ID to markers of theirs. The later one gets another. False when none is left. */
	bool SettleMarkerID(FMapMarker& mapMarker) const;

	// What players show to each other.

	/** The player at this machine, to everybody. */
	UFUNCTION(BlueprintCallable)
	void HighlightMapMarker(AQPPlayerController* player, const FMapMarker& mapMarker);
	UFUNCTION(BlueprintCallable)
	void HighlightRepresentation(AQPPlayerController* player, UQPActorRepresentation* representation);
	/** On this machine. */
	void OnSetHighLightMarker(AQPPlayerState* playerState, int32 markerID);
	void OnSetHighLightMarker(AQPPlayerState* playerState, UQPActorRepresentation* representation);
	/** Null when that player shows nothing. */
	const FHighlightedMarker* FindHighlightedMarker(const AQPPlayerState* playerState) const;

	// Those in the world, which players see while they set markers.

	void SetMapMarkerComponentsVisible(bool isVisible);
	bool FindMapMarkerFromHitResult(const FHitResult& hit, FMapMarker& out_mapMarker) const;
	void UpdateHoveredMapMarker(const FHitResult& hit);
	void ClearHoveredMapMarker() { mHoveredMapMarker = FMapMarker(); }
	/** Without an ID when the player looks at none. */
	UFUNCTION(BlueprintPure)
	FMapMarker GetHoveredMapMarker() const { return mHoveredMapMarker; }

	// For those who join.

	/** Client: true once, when it is time to ask. */
	bool StartSync() { return !Exchange(mHasAskedForMarkers, true); }
	/** Server: sends all that there is. */
	void RequestMapMarkerData(AQPPlayerController* player) const;
	void SyncMapMarkerChanges(const TArray<FMapMarker>& mapMarkers);

private:
	int32 FindIndex(int32 markerID) const;
	bool FindFreeID(uint8& out_id) const;
	FHighlightedMarker& GetHighlight(AQPPlayerState* playerState);
	AQPPlayerController* GetLocalPlayer() const;
	void ShowInWorld(const FMapMarker& mapMarker);
	void ApplyVisibility(UStaticMeshComponent& mesh) const;

	UPROPERTY(SaveGame)
	TArray<FMapMarker> mMapMarkers;
	UPROPERTY()
	TArray<FHighlightedMarker> mHighlightedMarkers;
	/** By the ID of the marker. None on a dedicated server. */
	UPROPERTY()
	TMap<uint8, TObjectPtr<UStaticMeshComponent>> mMapMarkerComponents;
	FMapMarker mHoveredMapMarker;
	bool mAreMapMarkerComponentsVisible = false;
	bool mHasAskedForMarkers = false;
};
