#pragma once

#include "CoreMinimal.h"
#include "Templates/SharedPointer.h"
#include "UObject/WeakObjectPtr.h"

class AQPBuildableRailroadStation;
class AQPLocomotive;
class UQPRailroadTrackConnectionComponent;
struct FRailroadGraphAStarPathPoint;

struct FRailroadPathPoint
{
	/** The end of a track that the train leaves it by. */
	TWeakObjectPtr<UQPRailroadTrackConnectionComponent> TrackConnection;
	/** How far it is from there to the goal. */
	float Distance = 0;
};

/** A way through the tracks. Segment i of it is the track of point i, driven towards that point. */
struct FRailroadPath
{
	TWeakObjectPtr<AQPBuildableRailroadStation> DestinationStation;
	/** From the first end that the train comes to up to the goal. */
	TArray<FRailroadPathPoint> PathPoints;
};

enum class ERailroadPathFindingResult : uint8
{
	RPFR_Error,
	RPFR_Unreachable,
	RPFR_Success
};

struct FRailroadPathFindingResult
{
	TWeakObjectPtr<AQPLocomotive> Locomotive;
	TWeakObjectPtr<UQPRailroadTrackConnectionComponent> Goal;
	/** Only of a success. */
	TSharedPtr<FRailroadPath> Path;
	ERailroadPathFindingResult Result = ERailroadPathFindingResult::RPFR_Error;
};

/** Which ways may be taken, and what they cost. */
struct VARNHOLT_API FRailroadGraphAStarFilter
{
	bool bWantsPartialSolution = false;
	/** Also against signals that only face the other way. */
	bool bIgnoreSignals = false;

	float GetHeuristicScale() const { return 1.f; }
	float GetHeuristicCost(const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const;
	float GetTraversalCost(const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const;
	bool IsTraversalAllowed(const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const;
	bool WantsPartialSolution() const { return bWantsPartialSolution; }
};

/** Finds the way of a locomotive to a station. Takes its time at once: callers ask rarely. Server. */
struct VARNHOLT_API FRailroadNavigation
{
	static FRailroadPathFindingResult FindPathSync(const AQPLocomotive* locomotive, const AQPBuildableRailroadStation* station,
		const FRailroadGraphAStarFilter& filter = {});
};
