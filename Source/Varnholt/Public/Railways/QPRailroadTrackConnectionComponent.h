#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "Railways/RailroadTrackPosition.h"
#include "QPRailroadTrackConnectionComponent.generated.h"

class AQPBuildableRailroadSignal;
class AQPBuildableRailroadStation;
class AQPBuildableRailroadSwitchControl;
class FQPRailroadSignalBlock;

/** Where the switch stands now, and how many positions it has. */
DECLARE_MULTICAST_DELEGATE_TwoParams(FOnConnectionSwitched, int32, int32);

/**
 * One end of a track, joined to the ends of other tracks that meet it.
 *
 * Where there are several, it is a switch: its position says on which of them a train goes on that leaves its track here. Whatever
 * stands at this end (signals, a station, a lever) is found through it.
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

	// Its own track.

	AQPBuildableRailroadTrack* GetTrack() const { return mTrackPosition.Track.Get(); }
	/** Looks into the track. */
	const FRailroadTrackPosition& GetTrackPosition() const { return mTrackPosition; }
	/** Before it is registered. */
	void SetTrackPosition(const FRailroadTrackPosition& position);
	FVector GetConnectorLocation() const { return GetComponentLocation(); }
	/** The other end of the track. */
	UQPRailroadTrackConnectionComponent* GetOpposite() const;
	/** The block that the track belongs to; none at clients. */
	TWeakPtr<FQPRailroadSignalBlock> GetSignalBlock() const;
	/** Whether something stands on the track, closer to this end than that. */
	bool IsOccupied(float distance) const;

	// The tracks that it is joined to.

	/** Joins both ends. */
	UFUNCTION(BlueprintCallable)
	void AddConnection(UQPRailroadTrackConnectionComponent* toComponent);
	UFUNCTION(BlueprintCallable)
	void RemoveConnection(UQPRailroadTrackConnectionComponent* toComponent);
	void ClearConnections();
	/** Comes into the place of another end, with its neighbours and all that stands there. Their switches lead where they led before. */
	void TakeOver(UQPRailroadTrackConnectionComponent* from);
	const TArray<TObjectPtr<UQPRailroadTrackConnectionComponent>>& GetConnections() const { return mConnectedComponents; }
	/** Null beyond the last. */
	UQPRailroadTrackConnectionComponent* GetConnection(int32 index) const;
	/** The one that the switch leads to; null where the line ends. */
	UQPRailroadTrackConnectionComponent* GetConnection() const { return GetConnection(mSwitchPosition); }
	/** Where a train that leaves the track here reaches the end of the next one; null where the line ends. */
	UQPRailroadTrackConnectionComponent* GetNext() const;
	bool IsConnected() const { return !mConnectedComponents.IsEmpty(); }

	// The switch. Positions are sorted from left to right.

	/** A train that comes from this track has a choice. */
	bool IsFacingSwitch() const { return mConnectedComponents.Num() > 1; }
	/** Others join its way here. */
	bool IsTrailingSwitch() const;
	int32 GetNumSwitchPositions() const { return mConnectedComponents.Num(); }
	int32 GetSwitchPosition() const { return mSwitchPosition; }
	/** The nearest that there is. */
	void SetSwitchPosition(int32 position);
	/** INDEX_NONE when it does not lead there. */
	int32 GetSwitchPositionForTrack(const AQPBuildableRailroadTrack* track) const;
	/** Whether nothing stands on it: only then may it be set. */
	bool IsSwitchClear() const;
	/** Puts the tracks in order, which may change where the present position leads. */
	void SortConnections();
	FOnConnectionSwitched mOnConnectionSwitchedDelegate;

	// What stands here.

	AQPBuildableRailroadSwitchControl* GetSwitchControl() const { return mSwitchControl; }
	void SetSwitchControl(AQPBuildableRailroadSwitchControl* control) { mSwitchControl = control; }
	/** Whose trains stop before this end. */
	AQPBuildableRailroadStation* GetStation() const { return mStation; }
	void SetStation(AQPBuildableRailroadStation* station) { mStation = station; }
	/** The signal that trains see which leave the track here. */
	AQPBuildableRailroadSignal* GetFacingSignal() const { return mFacingSignal; }
	void SetFacingSignal(AQPBuildableRailroadSignal* signal) { mFacingSignal = signal; }
	/** The signal that they pass from behind. */
	AQPBuildableRailroadSignal* GetTrailingSignal() const { return mTrailingSignal; }
	void SetTrailingSignal(AQPBuildableRailroadSignal* signal) { mTrailingSignal = signal; }

	// Previews and clients look for ends around a place.

	/**
	 * The nearest within the radius. The list gets all others that are as near. Ends between platforms, and such as are joined to one,
	 * only count where they are asked for.
	 */
	static UQPRailroadTrackConnectionComponent* FindOverlappingConnections(const USceneComponent* worldContext,
		const FVector& location, float radius, bool allowPlatformTracks,
		TArray<UQPRailroadTrackConnectionComponent*>* out_connections = nullptr);
	/** The one in the same place, for clients who have not heard yet what the end is joined to. */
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
	/** INDEX_NONE while nothing is joined. */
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
