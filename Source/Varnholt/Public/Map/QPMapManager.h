#pragma once

#include "Framework/QPSubsystem.h"
#include "Map/QPFogOfWar.h"
#include "Map/QPMapMarker.h"
#include "Saving/QPSaveInterface.h"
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
	/** Null on a dedicated server. */
	UPROPERTY()
	TObjectPtr<UStaticMeshComponent> Mesh;
};

/**
 * Keeps what players make of the map: their markers, and what they have seen of it.
 *
 * Every machine has all markers, and changes its own at once; the player's controller tells the server, and the server the others. What
 * uncovers the map are the marks of AQPActorRepresentationManager, so that each machine does it by itself. Whoever joins gets both in one
 * go.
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
	/** While the map is uncovered on another thread. */
	void Tick(float deltaSeconds) override;
	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	bool ShouldSave_Implementation() const override { return true; }
	void PreSaveGame_Implementation(int32 saveVersion, int32 gameVersion) override { FinishFogOfWar(); }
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

	// What players show to each other (QPMapManagerHighlights.cpp).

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

	// What players have seen of the map (QPMapManagerFog.cpp).

	/** For widgets: black where nobody was. It goes on to change. */
	UFUNCTION(BlueprintCallable)
	UTexture2D* GetFogOfWarTexture();
	const FQPFogOfWar& GetFogOfWar() const { return mFogOfWar; }

	// For those who join.

	/** Client, once all services are there: true the first time, when it is to ask for both. */
	bool StartSync();
	// Server: sends all that there is.
	void RequestMapMarkerData(AQPPlayerController* player) const;
	void RequestFogOfWarData(AQPPlayerController* player);
	// Client.
	void SyncMapMarkerChanges(const TArray<FMapMarker>& mapMarkers);
	void SyncFogOfWarChanges(const TArray<uint8>& fogOfWarRawData, int32 finalIndex);

private:
	/** On its way to the server, which may give it another ID. */
	struct FNewMarker
	{
		FVector Location;
		/** The player has removed it again since. */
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
	/** It is gone. */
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
	/** Takes over what the other thread has uncovered. */
	void TakeFogOfWar();
	/** Whoever reads the whole map calls this first. */
	void FinishFogOfWar();
	void RevealNewCircles(int32 most);

	UPROPERTY(SaveGame)
	FQPFogOfWar mFogOfWar;
	/** Null until something is to be uncovered on another thread. */
	TSharedPtr<FAsyncTask<FQPFogOfWarTask>> mFogOfWarTask;
	/** It waits for the task. */
	TArray<FQPFogOfWarCircle> mNewCircles;
	/** Null until somebody looks at the map. */
	UPROPERTY()
	TObjectPtr<UTexture2D> mFogOfWarTexture;

	UPROPERTY(SaveGame)
	TArray<FMapMarker> mMapMarkers;
	UPROPERTY()
	TArray<FHighlightedMarker> mHighlightedMarkers;
	// By the ID of the marker. None on a dedicated server.
	UPROPERTY()
	TMap<uint8, TObjectPtr<UStaticMeshComponent>> mMapMarkerComponents;
	UPROPERTY()
	TMap<uint8, TObjectPtr<UQPMapMarkerRepresentation>> mMapMarkerRepresentations;
	/** Client: of the player at this machine. */
	TArray<FNewMarker> mNewMarkers;
	FMapMarker mHoveredMapMarker;
	bool mAreMapMarkerComponentsVisible = false;
	bool mHasStartedSync = false;
};
