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
	/** End of a track, where the train leaves this track. */
	TWeakObjectPtr<UQPRailroadTrackConnectionComponent> TrackConnection;
	/** Length of the tracks between TrackConnection and the end of the path, in cm. */
	float Distance = 0;
};

/** A path through the tracks. Segment i of the path is the track that ends at PathPoints[i]. */
struct FRailroadPath
{
	TWeakObjectPtr<AQPBuildableRailroadStation> DestinationStation;
	/** Begins with the first connection that the train reaches, and ends at the destination. */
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
	/** Null unless the search was successful. */
	TSharedPtr<FRailroadPath> Path;
	ERailroadPathFindingResult Result = ERailroadPathFindingResult::RPFR_Error;
};

/** Defines which tracks a path may use, and what they cost. */
struct VARNHOLT_API FRailroadGraphAStarFilter
{
	bool bWantsPartialSolution = false;
	/** If true, paths may also use tracks against the direction that their signals allow. */
	bool bIgnoreSignals = false;

	float GetHeuristicScale() const { return 1.f; }
	float GetHeuristicCost(const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const;
	float GetTraversalCost(const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const;
	bool IsTraversalAllowed(const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const;
	bool WantsPartialSolution() const { return bWantsPartialSolution; }
};

/** Finds the path of a locomotive to a station. The search runs synchronously, because it is requested rarely. Server only. */
struct VARNHOLT_API FRailroadNavigation
{
	static FRailroadPathFindingResult FindPathSync(const AQPLocomotive* locomotive, const AQPBuildableRailroadStation* station,
		const FRailroadGraphAStarFilter& filter = {});
};
