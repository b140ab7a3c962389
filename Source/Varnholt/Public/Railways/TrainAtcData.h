#pragma once

#include "Railways/QPRailroadSignalBlock.h"
#include "TrainAtcData.generated.h"

class AQPBuildableRailroadSignal;
class FChangedTrackEnds;
class UQPRailroadTrackConnectionComponent;
struct FRailroadPath;
struct FRailroadPathFindingResult;

/** A track connection ahead of a train that is relevant for it: a switch, a signal, a station or the end of its path. */
USTRUCT()
struct VARNHOLT_API FTrainAtcPoint
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> TrackConnection;
	/** Index of the point in the path. INDEX_NONE if the train has no path. */
	int32 PathSegment = INDEX_NONE;
	/** Distance along the rails from the start of the train's current track to this point, in cm. */
	float PathDistance = 0;
	/** Distance of this point from the train, in cm. */
	float Distance = 0;
	/** Average slope from the train's current track to this point: height difference divided by length. Positive if the track descends. */
	float Grade = 0;
	bool IsPathEnd = false;
	ERailroadSignalAspect Aspect = ERailroadSignalAspect::RSA_None;
};

/**
 * Signals, switches and stations ahead of a train, and the speed at which it may drive.
 *
 * Updated each frame. Trains read signals through this data. The scheduler uses it to find the blocks that trains need. Server only.
 */
USTRUCT()
struct VARNHOLT_API FTrainAtcData
{
	GENERATED_BODY()

	struct FRestrictiveSignal
	{
		TWeakObjectPtr<UQPRailroadTrackConnectionComponent> Connection;
		float ApproachSpeed = 0;
		float Distance = 0;
		float Grade = 0;
		ERailroadSignalAspect Aspect = ERailroadSignalAspect::RSA_None;
		float StopOffset = 0;
	};
	struct FSignal
	{
		TWeakObjectPtr<UQPRailroadTrackConnectionComponent> Connection;
		int32 PathSegment = INDEX_NONE;
		float Distance = 0;
		ERailroadSignalAspect Aspect = ERailroadSignalAspect::RSA_None;
	};
	struct FSwitch
	{
		TWeakObjectPtr<UQPRailroadTrackConnectionComponent> Connection;
		float Distance = 0;
	};

	/** Uses the path of a search result. Returns false and removes the current path if the search has found none. */
	bool SetPath(const FRailroadPathFindingResult& result);
	void ClearPath();
	bool HasPath() const { return Path && CurrentPathSegment != INDEX_NONE; }
	/** Called when tracks have changed. Makes the train find its target points again in the next frame. */
	void OnTracksChanged() { CurrentConnection = nullptr; }
	/** Returns the index of the next path segment that ends at the signal. INDEX_NONE if there is none. */
	int32 FindSegment(const AQPBuildableRailroadSignal* signal) const;

	// Called by the train each frame. AdvanceTargetPoints and RefreshTargetPointsDistanceAndAspect return false if the train has left its
	// path.

	static bool IsRelevantForATC(const UQPRailroadTrackConnectionComponent* connection);
	/**
	 * Stores the signals, switches and stations within `range` in TargetPoints.
	 * @param changedEnds   track ends at which the railway has changed, or null. The path is corrected there first.
	 */
	bool AdvanceTargetPoints(
		UQPRailroadTrackConnectionComponent* current, float range, const FChangedTrackEnds* changedEnds = nullptr);
	bool RefreshTargetPointsDistanceAndAspect(float forwardOffset);
	void ForgetWhatIsNext();
	void UpdateNextRestrictiveSignal(float range);
	void UpdateNextSignal(float range);
	void UpdateNextSwitch(float range);

	TSharedPtr<FRailroadPath> Path;
	/** True if the path no longer leads to the next station. The train keeps its reservations until it has stopped. */
	bool IsPathAbandoned = false;
	int32 CurrentPathSegment = INDEX_NONE;
	/** Result of the last path search. 0: found. 1: no path. 2: only a path against the direction of signals. */
	int32 PathFindFailure = 0;
	/** End of the current track toward which the train drives. */
	TWeakObjectPtr<UQPRailroadTrackConnectionComponent> CurrentConnection;
	float CurrentConnectionDistance = 0;
	/** Signals, switches and stations ahead of the train, the nearest first. */
	UPROPERTY()
	TArray<FTrainAtcPoint> TargetPoints;
	float Speed = 0;
	float TargetSpeed = 0;
	float BrakeDistance = 0;
	/** Nearest place at which the train has to stop: a red signal or a station. */
	FRestrictiveSignal NextRestrictiveSignal;
	FSignal NextSignal;
	FSwitch NextSwitch;

private:
	bool AdvanceCurrentPathSegment(const UQPRailroadTrackConnectionComponent* current);
	/**
	 * Replaces each split track in the path by its two parts. Returns the index of the first changed path point, or the number of path
	 * points.
	 */
	int32 FollowSplitTracks(const FChangedTrackEnds& changedEnds);
	/** Ends the path at a gap between two tracks. Checks only the changed ends, from path point firstChanged on. */
	void EndPathAtGap(const FChangedTrackEnds& changedEnds, int32 firstChanged);
};
