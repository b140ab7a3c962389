#include "Railways/RailroadNavigation.h"

#include "GraphAStar.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Railways/TrainConstants.h"
#include "VarnholtLog.h"

/** Node of the search: a track connection that a train reaches. */
struct FRailroadGraphAStarPathPoint
{
	bool operator==(const FRailroadGraphAStarPathPoint& other) const = default;
	friend uint32 GetTypeHash(const FRailroadGraphAStarPathPoint& point)
	{
		return HashCombine(PointerHash(point.Connection), uint32(point.IsTooLate));
	}

	const UQPRailroadTrackConnectionComponent* Connection = nullptr;
	/** True for the start node if the train has passed its stopping place at the station. The search then finds a way back. */
	bool IsTooLate = false;
};

namespace
{
	/**
	 * Graph for the search. Each node is the end of a track at which a train arrives. Its neighbors are the far ends of the next tracks.
	 */
	struct FRailroadGraph
	{
		using FNodeRef = FRailroadGraphAStarPathPoint;

		bool IsValidRef(const FNodeRef& node) const { return node.Connection != nullptr; }
		/** Also records the connection in Ends, because the search calls this function once for each visited connection. */
		int32 GetNeighbourCount(const FNodeRef& node) const
		{
			Ends.Add(node.Connection);
			return node.Connection->GetNumSwitchPositions();
		}
		FNodeRef GetNeighbour(const FNodeRef& node, int32 index) const
		{
			const UQPRailroadTrackConnectionComponent* const next = node.Connection->GetConnection(index);
			return {next && next->GetTrack() ? next->GetOpposite() : nullptr};
		}

		mutable TArray<const UQPRailroadTrackConnectionComponent*> Ends;
	};

	EGraphAStarResult Search(AQPRailroadSubsystem* railways, const FRailroadGraphAStarPathPoint& start,
		const FRailroadGraphAStarPathPoint& goal, const FRailroadGraphAStarFilter& filter,
		TArray<FRailroadGraphAStarPathPoint>& out_points)
	{
		if (!(start == goal) && railways->IsKnownUnreachable(goal.Connection, filter.bIgnoreSignals, start.Connection))
		{
			return GoalUnreachable;
		}
		const FRailroadGraph graph;
		const EGraphAStarResult result = FGraphAStar<FRailroadGraph>(graph).FindPath(start, goal, filter, out_points);
		railways->OnPathSearched(goal.Connection, filter.bIgnoreSignals, graph.Ends, result == GoalUnreachable);
		if (result == SearchSuccess)
		{
			out_points.Insert(start, 0);
		}
		return result;
	}
}

void AQPRailroadSubsystem::OnPathSearched(const UQPRailroadTrackConnectionComponent* goal, bool ignoresSignals,
	const TArray<const UQPRailroadTrackConnectionComponent*>& ends, bool isUnreachable)
{
	mNumEndsSearched += ends.Num();
	if (isUnreachable)
	{
		mUnreachableEnds.FindOrAdd({goal, ignoresSignals}).Append(ends);
	}
}

bool AQPRailroadSubsystem::IsKnownUnreachable(
	const UQPRailroadTrackConnectionComponent* goal, bool ignoresSignals, const UQPRailroadTrackConnectionComponent* from) const
{
	const TSet<const UQPRailroadTrackConnectionComponent*>* const ends = mUnreachableEnds.Find({goal, ignoresSignals});
	return ends && ends->Contains(from);
}

float FRailroadGraphAStarFilter::GetHeuristicCost(
	const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const
{
	return float(FVector::Dist(from.Connection->GetConnectorLocation(), to.Connection->GetConnectorLocation()) + 1);
}

float FRailroadGraphAStarFilter::GetTraversalCost(
	const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const
{
	constexpr float ThroughStation = 10000.f;
	return to.Connection->GetTrack()->GetLength() + (to.Connection->GetStation() ? ThroughStation : 0.f);
}

bool FRailroadGraphAStarFilter::IsTraversalAllowed(
	const FRailroadGraphAStarPathPoint& from, const FRailroadGraphAStarPathPoint& to) const
{
	const auto canLeaveBy = [](const UQPRailroadTrackConnectionComponent* end)
	{ return end->GetFacingSignal() || !end->GetTrailingSignal(); };
	// Also checks `from`, because the start of the search is never passed as `to`.
	return bIgnoreSignals || (canLeaveBy(from.Connection) && canLeaveBy(to.Connection));
}

FRailroadPathFindingResult FRailroadNavigation::FindPathSync(
	const AQPLocomotive* locomotive, const AQPBuildableRailroadStation* station, const FRailroadGraphAStarFilter& filter)
{
	const AQPTrain* const train = locomotive ? locomotive->GetTrain() : nullptr;
	const AQPTrainStationIdentifier* const identifier = station ? station->GetStationIdentifier() : nullptr;
	const FString trainName = train ? train->GetTrainName().ToString() : FString(TEXT("Invalid Train"));
	const FString stationName = identifier ? identifier->GetStationName().ToString() : FString(TEXT("Invalid Station"));
	FRailroadPathFindingResult result;
	if (!IsValid(locomotive) || !IsValid(station))
	{
		UE_LOG(LogRailroad, Warning, TEXT("FindPathSync, no valid locomotive '%s' or station '%s'."), *trainName, *stationName);
		return result;
	}
	UE_LOG(LogRailroad, Verbose, TEXT("FindPathSync, '%s' is finding a path to station '%s'."), *trainName, *stationName);

	const FRailroadTrackPosition position = locomotive->GetTrackPosition();
	const UQPRailroadTrackConnectionComponent* const start = position.GetForwardConnection();
	UQPRailroadTrackConnectionComponent* const end = station->GetTrackPosition().GetForwardConnection();
	if (!IsValid(start) || !IsValid(end))
	{
		UE_LOG(
			LogRailroad, Warning, TEXT("FindPathSync, no valid start '%s' or end '%s'."), *GetNameSafe(start), *GetNameSafe(end));
		return result;
	}

	constexpr float LastPlaceToDock = TrainConstants::DOCK_STOP_OFFSET - 0.75f * TrainConstants::DOCK_DISTANCE;
	const bool isTooLate = start == end && position.GetReverseOffset() < LastPlaceToDock;
	TArray<FRailroadGraphAStarPathPoint> points;
	// Tracks of another graph cannot be reached. A search would notice that only after visiting all tracks.
	const bool isSameGraph = start->GetTrack()->GetTrackGraphID() == end->GetTrack()->GetTrackGraphID();
	switch (isSameGraph ? Search(AQPRailroadSubsystem::Get(locomotive->GetWorld()), {start, isTooLate}, {end}, filter, points)
						: GoalUnreachable)
	{
	case SearchFail:
		UE_LOG(LogRailroad, Verbose, TEXT("FindPathSync, Search fail."));
		return result;
	case GoalUnreachable:
		UE_LOG(LogRailroad, Verbose, TEXT("FindPathSync, Goal unreachable."));
		result.Result = ERailroadPathFindingResult::RPFR_Unreachable;
		return result;
	case InfiniteLoop:
		UE_LOG(LogRailroad, Verbose, TEXT("FindPathSync, Infinite loop."));
		return result;
	case SearchSuccess:
		UE_LOG(LogRailroad, Verbose, TEXT("FindPathSync, Search success."));
		break;
	}

	result.Result = ERailroadPathFindingResult::RPFR_Success;
	result.Locomotive = const_cast<AQPLocomotive*>(locomotive);
	result.Goal = end;
	result.Path = MakeShared<FRailroadPath>();
	result.Path->DestinationStation = const_cast<AQPBuildableRailroadStation*>(station);
	result.Path->PathPoints.SetNum(points.Num());
	float distance = 0.f;
	for (int32 index = points.Num() - 1; index >= 0; --index)
	{
		FRailroadPathPoint& point = result.Path->PathPoints[index];
		point.TrackConnection = const_cast<UQPRailroadTrackConnectionComponent*>(points[index].Connection);
		point.Distance = distance;
		distance += points[index].Connection->GetTrack()->GetLength();
	}
	UE_LOG(LogRailroad, Verbose, TEXT("FindPathSync, Points: %i, Distance: %.1f m."), points.Num(),
		result.Path->PathPoints[0].Distance / 100);
	return result;
}
