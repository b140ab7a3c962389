#pragma once

#include "Railways/QPRailroadSignalBlock.h"
#include "TrainAtcData.generated.h"

class AQPBuildableRailroadSignal;
class FChangedTrackEnds;
class UQPRailroadTrackConnectionComponent;
struct FRailroadPath;
struct FRailroadPathFindingResult;

/** An end of a track ahead of a train that matters to it: a switch, a signal or a station. */
USTRUCT()
struct VARNHOLT_API FTrainAtcPoint
{
	GENERATED_BODY()

	UPROPERTY()
	TObjectPtr<UQPRailroadTrackConnectionComponent> TrackConnection;
	/** Its place in the path; INDEX_NONE without one. */
	int32 PathSegment = INDEX_NONE;
	/** From the beginning of the track that the train is on. */
	float PathDistance = 0;
	/** From the train. */
	float Distance = 0;
	/** The mean one from here to there. Above 0 it goes down. */
	float Grade = 0;
	bool IsPathEnd = false;
	ERailroadSignalAspect Aspect = ERailroadSignalAspect::RSA_None;
};

/**
 * What a train knows of the way ahead, and how fast it may go.
 *
 * It looks anew in every frame: signals speak to trains through it, and the scheduler reads here what trains need. Server.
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

	/** False for one that leads nowhere: then there is none. */
	bool SetPath(const FRailroadPathFindingResult& result);
	void ClearPath();
	bool HasPath() const { return Path && CurrentPathSegment != INDEX_NONE; }
	/** Tracks have changed: it looks again at all that lies ahead. */
	void OnTracksChanged() { CurrentConnection = nullptr; }
	/** Where the path comes to that signal next; INDEX_NONE if it does not. */
	int32 FindSegment(const AQPBuildableRailroadSignal* signal) const;

	// For the train, in each frame. False when it has lost its way.

	static bool IsRelevantForATC(const UQPRailroadTrackConnectionComponent* connection);
	/** As far as the train has to look. The path follows the ends that have changed, if some have. */
	bool AdvanceTargetPoints(
		UQPRailroadTrackConnectionComponent* current, float range, const FChangedTrackEnds* changedEnds = nullptr);
	bool RefreshTargetPointsDistanceAndAspect(float forwardOffset);
	void ForgetWhatIsNext();
	void UpdateNextRestrictiveSignal(float range);
	void UpdateNextSignal(float range);
	void UpdateNextSwitch(float range);

	TSharedPtr<FRailroadPath> Path;
	/**
	 * The path does not lead to the next station any more. The train brakes on what is left of it, unless it finds a detour, and keeps
	 * until then what was reserved for it: it might not be able to stop before that.
	 */
	bool IsPathAbandoned = false;
	/** The one that the train is on. */
	int32 CurrentPathSegment = INDEX_NONE;
	/** Why none was found: 1 there is no way, 2 there is one against the signals. */
	int32 PathFindFailure = 0;
	/** The end of the track that the train is on, and how far it is. */
	TWeakObjectPtr<UQPRailroadTrackConnectionComponent> CurrentConnection;
	float CurrentConnectionDistance = 0;
	/** Nearest first. */
	UPROPERTY()
	TArray<FTrainAtcPoint> TargetPoints;
	float Speed = 0;
	float TargetSpeed = 0;
	float BrakeDistance = 0;
	/** The nearest place to stop, signal and switch. */
	FRestrictiveSignal NextRestrictiveSignal;
	FSignal NextSignal;
	FSwitch NextSwitch;

private:
	bool AdvanceCurrentPathSegment(const UQPRailroadTrackConnectionComponent* current);
	/** Answers the first point that has changed; the number of points without one. */
	int32 FollowSplitTracks(const FChangedTrackEnds& changedEnds);
	/** A point that has changed may no longer lead to the next one. */
	void EndPathAtGap(const FChangedTrackEnds& changedEnds, int32 firstChanged);
};
