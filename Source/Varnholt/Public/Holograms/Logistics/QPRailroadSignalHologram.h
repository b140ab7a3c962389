#pragma once

#include "Holograms/QPBuildableHologram.h"
#include "QPRailroadSignalHologram.generated.h"

class AQPBuildableRailroadSignal;
class AQPBuildableRailroadTrack;
class UQPRailroadTrackConnectionComponent;

/**
 * Preview of a railroad signal. It is placed at the end of a track, or anywhere along a track, which is then split there.
 *
 * While a player holds the preview, the tracks show the colors of their blocks.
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
	/** If the player aims at a signal of another class, prepares to replace this signal and returns true. */
	bool TryUpgrade(const FHitResult& hitResult) override;
	bool TrySnapToActor(const FHitResult& hitResult) override;
	/** On a track, scrolling turns the signal around, so that it applies to trains in the other direction. */
	void ScrollRotate(int32 delta, int32 step) override;
	AActor* GetUpgradedActor() const override;
	bool CanNudgeHologram() const override { return false; }
	void PostConstructMessageDeserialization() override;

	/** Returns the track end at which the signal stands. Null if the signal stands along a track. */
	const UQPRailroadTrackConnectionComponent* GetSnappedConnection() const { return mSnappedConnection; }

protected:
	void CheckValidPlacement() override;
	void ConfigureActor(AQPBuildable* inBuildable) const override;

private:
	bool CanTakePlaceOf(const AActor* signal) const;
	void TakePlaceOfSignal();
	/**
	 * Calculates mSignalTrackOffset again. Unsnaps from a connection or track that is no longer at the signal's location. Also needed on the
	 * server, because a client can send any connection or track.
	 */
	void FindPlaceAgain();

	/** Track end at which the signal stands. The signal applies to trains that leave their track at this end. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<UQPRailroadTrackConnectionComponent> mSnappedConnection;
	/** Track along which the signal stands. Used instead of mSnappedConnection if the signal is not at a track end. */
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableRailroadTrack> mSnappedRailroadTrack;
	/** Distance of the signal from the start of mSnappedRailroadTrack, in cm */
	float mSignalTrackOffset = 0;
	/** True if the signal applies to trains that drive toward the start of this track */
	bool mIsSignalFlipped = false;
	UPROPERTY(Replicated, CustomSerialization)
	TObjectPtr<AQPBuildableRailroadSignal> mUpgradeTarget;
};
