#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPRailroadTrackConnectionComponent.generated.h"

class AQPBuildableRailroadSignal;
class AQPBuildableRailroadStation;
class AQPBuildableRailroadSwitchControl;
class FQPRailroadSignalBlock;

/** Arguments: the switch position, and the number of positions. */
DECLARE_MULTICAST_DELEGATE_TwoParams(FOnConnectionSwitched, int32, int32);

/**
 * One end of a track, connected to the ends of other tracks that meet it.
 *
 * If several tracks are connected, the connection is a switch. Its position determines the track on which a train continues. Signals,
 * station and switch lever at this end are found through the connection.
 */
UCLASS()
class VARNHOLT_API UQPRailroadTrackConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
public:
	UQPRailroadTrackConnectionComponent();

	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Track to which this end belongs

	AQPBuildableRailroadTrack* GetTrack() const { return mTrackPosition.Track.Get(); }
	/** Track position of this end. Its direction points into the track. */
	const FRailroadTrackPosition& GetTrackPosition() const { return mTrackPosition; }
	/** Has to be called before the component is registered. */
	void SetTrackPosition(const FRailroadTrackPosition& position);
	FVector GetConnectorLocation() const { return GetComponentLocation(); }
	/** The other end of the track. */
	UQPRailroadTrackConnectionComponent* GetOpposite() const;
	/** Signal block of the track. Null on clients. */
	TWeakPtr<FQPRailroadSignalBlock> GetSignalBlock() const;
	/** Returns true if a vehicle on the track is closer to this end than `distance`. */
	bool IsOccupied(float distance) const;

	// Connected tracks

	/** Connects both components to each other. */
	UFUNCTION(BlueprintCallable)
	void AddConnection(UQPRailroadTrackConnectionComponent* toComponent);
	UFUNCTION(BlueprintCallable)
	void RemoveConnection(UQPRailroadTrackConnectionComponent* toComponent);
	void ClearConnections();
	/**
	 * Takes over the neighbors, signals, station and switch lever of `from`, which this connection replaces. The neighbors' switch
	 * positions stay.
	 */
	void TakeOver(UQPRailroadTrackConnectionComponent* from);
	const TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>>& GetConnections() const { return mConnectedComponents; }
	/** Null if the index is invalid. */
	UQPRailroadTrackConnectionComponent* GetConnection(int32 index) const;
	/** Connection that the switch leads to. Null at the end of a line. */
	UQPRailroadTrackConnectionComponent* GetConnection() const { return GetConnection(mSwitchPosition); }
	/** Opposite end of the next track, to which the switch leads. Null at the end of a line. */
	UQPRailroadTrackConnectionComponent* GetNext() const;
	bool IsConnected() const { return !mConnectedComponents.IsEmpty(); }

	// Switch. Positions are sorted from left to right, as seen from a train that leaves its track here.

	/** True if a train that leaves its track here can continue on several tracks. */
	bool IsFacingSwitch() const { return mConnectedComponents.Num() > 1; }
	/** True if this track and other tracks merge into one track here. */
	bool IsTrailingSwitch() const;
	int32 GetNumSwitchPositions() const { return mConnectedComponents.Num(); }
	int32 GetSwitchPosition() const { return mSwitchPosition; }
	/** Clamps to the existing positions. */
	void SetSwitchPosition(int32 position);
	/** INDEX_NONE if the switch does not lead to `track`. */
	int32 GetSwitchPositionForTrack(const AQPBuildableRailroadTrack* track) const;
	/** Returns true if no vehicle stands on the switch. Only then may players change it. */
	bool IsSwitchClear() const;
	/** Sorts the tracks from left to right. Afterwards, the same switch position may lead to another track. */
	void SortConnections();
	FOnConnectionSwitched mOnConnectionSwitchedDelegate;

	// Objects at this end

	AQPBuildableRailroadSwitchControl* GetSwitchControl() const { return mSwitchControl; }
	void SetSwitchControl(AQPBuildableRailroadSwitchControl* control) { mSwitchControl = control; }
	/** Station for which trains stop at this end of the track. */
	AQPBuildableRailroadStation* GetStation() const { return mStation; }
	void SetStation(AQPBuildableRailroadStation* station) { mStation = station; }
	/** Signal for trains that drive across this end to the next track. */
	AQPBuildableRailroadSignal* GetFacingSignal() const { return mFacingSignal; }
	void SetFacingSignal(AQPBuildableRailroadSignal* signal) { mFacingSignal = signal; }
	/** Signal for the opposite direction. Trains that leave the track here pass it, but it does not apply to them. */
	AQPBuildableRailroadSignal* GetTrailingSignal() const { return mTrailingSignal; }
	void SetTrailingSignal(AQPBuildableRailroadSignal* signal) { mTrailingSignal = signal; }

	// Search by location

	/**
	 * Returns the nearest connection within the radius. out_connections receives others that are equally near. If allowPlatformTracks is
	 * false, ignores connections between a platform's track and another track.
	 */
	static UQPRailroadTrackConnectionComponent* FindOverlappingConnections(const USceneComponent* worldContext,
		const FVector& location, float radius, bool allowPlatformTracks,
		TArray<UQPRailroadTrackConnectionComponent*>* out_connections = nullptr);
	/**
	 * Returns the connection at the same location as `component`. Used on clients while the connected components are not replicated yet.
	 */
	static UQPRailroadTrackConnectionComponent* FindProbableClientConnection(
		const UQPRailroadTrackConnectionComponent* component);

private:
	void AddConnectionInternal(UQPRailroadTrackConnectionComponent* toComponent);
	void RemoveConnectionInternal(UQPRailroadTrackConnectionComponent* toComponent);
	void ClampSwitchPosition();
	void OnConnectionsChangedInternal();

	UPROPERTY(Replicated)
	FRailroadTrackPosition mTrackPosition;
	UPROPERTY(SaveGame, Replicated)
	TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>> mConnectedComponents;
	/** INDEX_NONE without connected tracks. */
	UPROPERTY(SaveGame, Replicated)
	int32 mSwitchPosition = INDEX_NONE;

	UPROPERTY()
	TObjectPtr<AQPBuildableRailroadSwitchControl> mSwitchControl;
	UPROPERTY()
	TObjectPtr<AQPBuildableRailroadStation> mStation;
	UPROPERTY()
	TObjectPtr<AQPBuildableRailroadSignal> mFacingSignal;
	UPROPERTY()
	TObjectPtr<AQPBuildableRailroadSignal> mTrailingSignal;
};
