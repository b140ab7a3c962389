#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPRailroadSignalHologram.generated.h"

class AQPBuildableRailroadSignal;
class AQPBuildableRailroadTrack;
class UQPRailroadTrackConnectionComponent;

/**
 * The preview of a signal. It stands where tracks meet, or anywhere along one, which is then cut there.
 *
 * While a player holds it, the tracks show the colours of their blocks.
 */
UCLASS()
class VARNHOLT_API AQPRailroadSignalHologram : public AQPBuildableHologram
{
	GENERATED_BODY()
public:
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsValidHitResult(const FHitResult& hitResult) const override;
	void PreHologramPlacement(const FHitResult& hitResult) override;
	/** Takes the place of a signal of another kind. */
	bool TryUpgrade(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** Along a track, it turns to the trains that come the other way. */
	void ScrollRotate(int32 delta, int32 step) override;
	AActor* GetUpgradedActor() const override;
	bool CanNudgeHologram() const override { return false; }
	void PostConstructMessageDeserialization() override;

protected:
	void CheckValidPlacement() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

private:
	bool CanTakePlaceOf(const AActor* signal) const;
	void TakePlaceOfSignal();
	/** Forgets what a message names, but is not there. */
	void FindPlaceAgain();

	/** The end of a track whose trains will see it. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPRailroadTrackConnectionComponent> mSnappedConnection;
	/** Or the track that it stands along, how far from its begin, and whether it faces against the track. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableRailroadTrack> mSnappedRailroadTrack;
	float mSignalTrackOffset = 0;
	bool mIsSignalFlipped = false;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableRailroadSignal> mUpgradeTarget;
};
