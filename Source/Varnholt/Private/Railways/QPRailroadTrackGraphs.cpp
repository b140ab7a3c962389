// Track graphs: sets of tracks that reach each other

#include "Framework/QPFreeID.h"
#include "HAL/IConsoleManager.h"
#include "Power/QPPowerConnectionComponent.h"
#include "Railways/QPBuildableRailroadStation.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "Railways/QPRailroadVehicle.h"
#include "Railways/QPTrain.h"
#include "Railways/QPTrainScheduler.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<float> DebugRebuildGraphInterval(TEXT("Trains.DebugRebuildGraphInterval"), 0.f,
	TEXT("How often (seconds) to force a rebuild of the railroad graph, disabled by default (0).\n"));
static TAutoConsoleVariable<float> DebugRebuildGraphIntervalRandomness(TEXT("Trains.DebugRebuildGraphIntervalRandomness"), 0.f,
	TEXT("How much to vary the interval (seconds) of a forced rebuild of the railroad graph, a value in the range [-N, N] is "
		 "applied to the interval.\n"));

// Adding and removing tracks

void AQPRailroadSubsystem::AddTrack(AQPBuildableRailroadTrack* track)
{
	check(track);
	mTracks.Add(track);
	if (!HasAuthority())
	{
		return;
	}
	JoinLeftSignals(track);
	// Finds all graphs that the new track connects. The track joins the first one, and the others are merged into it.
	TArray<int32> graphIDs;
	if (track->UpdateOverlappingTracks())
	{
		for (const AQPBuildableRailroadTrack* const other : track->GetOverlappingTracks())
		{
			EndSignalBlock(other);
			graphIDs.AddUnique(other->GetTrackGraphID());
		}
	}
	for (int32 end = 0; end < 2; ++end)
	{
		for (const UQPRailroadTrackConnectionComponent* const connection : track->GetConnection(end)->GetConnections())
		{
			if (const AQPBuildableRailroadTrack* const other = connection ? connection->GetTrack() : nullptr)
			{
				EndSignalBlocksAround(connection);
				graphIDs.AddUnique(other->GetTrackGraphID());
			}
		}
	}
	for (const int32 graphID : graphIDs)
	{
		if (graphID != INDEX_NONE)
		{
			AddTrackToGraph(track, graphID);
		}
	}
	if (track->GetTrackGraphID() == INDEX_NONE)
	{
		AddTrackToGraph(track, CreateTrackGraph());
	}
}

void AQPRailroadSubsystem::RemoveTrack(AQPBuildableRailroadTrack* track)
{
	check(track);
	if (mTracks.Remove(track) == 0)
	{
		return;
	}
	track->StopBlockVisualization();
	if (HasAuthority())
	{
		UE_LOG(LogRailroad, Log, TEXT("RemoveTrack, remove '%s', currently part of graph '%i'."), *track->GetName(),
			track->GetTrackGraphID());
		EndSignalBlock(track);
		LeaveSignals(track);
		RemoveTrackFromGraph(track);
	}
}

void AQPRailroadSubsystem::AddTrackToGraph(AQPBuildableRailroadTrack* track, int32 graphID)
{
	check(track);
	check(graphID != INDEX_NONE);
	if (track->GetTrackGraphID() == INDEX_NONE)
	{
		UE_LOG(LogRailroad, Log, TEXT("AddTrackToGraph, add '%s' to graph '%i'."), *track->GetName(), graphID);
		FTrackGraph& graph = mTrackGraphs[graphID];
		graph.Tracks.Add(track);
		graph.HasChanged = true;
		track->SetTrackGraphID(graphID);
	}
	else if (track->GetTrackGraphID() != graphID)
	{
		MergeTrackGraphs(track->GetTrackGraphID(), graphID);
	}
}

void AQPRailroadSubsystem::RemoveTrackFromGraph(AQPBuildableRailroadTrack* track)
{
	const int32 graphID = track->GetTrackGraphID();
	if (graphID == INDEX_NONE)
	{
		return;
	}
	if (FTrackGraph* const graph = mTrackGraphs.Find(graphID))
	{
		UE_LOG(LogRailroad, Log, TEXT("RemoveTrackFromGraph, remove '%s' from graph '%i'."), *track->GetName(), graphID);
		graph->Tracks.Remove(track);
		graph->NeedFullRebuild = true;
	}
	else
	{
		UE_LOG(LogRailroad, Warning, TEXT("RemoveTrackFromGraph failed to remove '%s' from graph '%i', graph not found."),
			*track->GetName(), graphID);
	}
	track->SetTrackGraphID(INDEX_NONE);
}

void AQPRailroadSubsystem::OnTrackEndChanged(UQPRailroadTrackConnectionComponent* end)
{
	if (HasAuthority())
	{
		mChangedEnds.Add(end);
		EndSignalBlocksAround(end);
	}
}

// Creating, merging and removing graphs

int32 AQPRailroadSubsystem::CreateTrackGraph()
{
	const int32 graphID = TakeFreeID(mTrackGraphIDCounter, mTrackGraphs);
	// Not saved, because everything is connected to the third rail again when a save is loaded.
	UQPPowerConnectionComponent* const thirdRail = NewObject<UQPPowerConnectionComponent>(this, NAME_None, RF_Transient);
	thirdRail->SetIsReplicated(false);
	thirdRail->SetIsHidden(true);
	thirdRail->RegisterComponent();
	mTrackGraphs.Add(graphID).ThirdRail = thirdRail;
	return graphID;
}

void AQPRailroadSubsystem::RemoveTrackGraph(int32 graphID)
{
	FTrackGraph* const graph = mTrackGraphs.Find(graphID);
	if (!graph)
	{
		UE_LOG(LogRailroad, Warning, TEXT("RemoveTrackGraph failed, no graphs found, id was '%i'."), graphID);
		return;
	}
	graph->ThirdRail->DestroyComponent();
	mTrackGraphs.Remove(graphID);
	UE_LOG(LogRailroad, Log, TEXT("RemoveTrackGraph, removed graph '%i'."), graphID);
}

void AQPRailroadSubsystem::MergeTrackGraphs(int32 first, int32 second)
{
	check(first != INDEX_NONE);
	check(second != INDEX_NONE);
	check(first != second);
	FTrackGraph* const firstGraph = mTrackGraphs.Find(first);
	FTrackGraph* const secondGraph = mTrackGraphs.Find(second);
	if (!firstGraph || !secondGraph)
	{
		const auto describe = [](int32 graphID, const FTrackGraph* graph)
		{ return graph ? FString::FromInt(graphID) : FString(TEXT("nullptr")); };
		UE_LOG(LogRailroad, Warning,
			TEXT("MergeTrackGraphs failed, one or more graphs were not found. Target '%s', source '%s'."),
			*describe(first, firstGraph), *describe(second, secondGraph));
		return;
	}
	// Merges the smaller graph into the larger one. Otherwise, one new track could move a long line to another graph.
	const bool isFirstLarger = firstGraph->Tracks.Num() >= secondGraph->Tracks.Num();
	const int32 targetID = isFirstLarger ? first : second;
	FTrackGraph& target = isFirstLarger ? *firstGraph : *secondGraph;
	FTrackGraph& source = isFirstLarger ? *secondGraph : *firstGraph;
	UE_LOG(LogRailroad, Log, TEXT("MergeTrackGraphs, moving %i tracks from graph '%i' to graph '%i'."), source.Tracks.Num(),
		isFirstLarger ? second : first, targetID);
	for (AQPBuildableRailroadTrack* const track : source.Tracks)
	{
		track->SetTrackGraphID(targetID);
	}
	// The moved tracks need new blocks, because block IDs are unique only within a graph.
	EndAllSignalBlocks(source);
	target.Tracks.Append(MoveTemp(source.Tracks));
	source.Tracks.Empty();
	// If a track of `source` was removed in this frame, the moved tracks may not be connected to each other.
	target.NeedFullRebuild |= source.NeedFullRebuild;
	source.NeedFullRebuild = true;
	target.HasChanged = true;
}

void AQPRailroadSubsystem::MarkGraphAsChanged(int32 graphID)
{
	UE_LOG(LogRailroad, Log, TEXT("MarkGraphAsChanged, marking graph '%i' as changed."), graphID);
	if (FTrackGraph* const graph = mTrackGraphs.Find(graphID))
	{
		graph->HasChanged = true;
	}
}

void AQPRailroadSubsystem::Debug_MarkAllGraphsAsChanged()
{
	UE_LOG(LogRailroad, Warning, TEXT("Debug: All track graphs marked as changed."));
	for (auto& [graphID, graph] : mTrackGraphs)
	{
		EndAllSignalBlocks(graph);
		graph.HasChanged = true;
	}
}

void AQPRailroadSubsystem::Debug_MarkAllGraphsForFullRebuild()
{
	UE_LOG(LogRailroad, Warning, TEXT("Debug: All track graphs marked for full rebuild."));
	for (auto& [graphID, graph] : mTrackGraphs)
	{
		EndAllSignalBlocks(graph);
		graph.NeedFullRebuild = true;
	}
}

// Update once per frame

void AQPRailroadSubsystem::TickTrackGraphs(float dt)
{
	Debug_RebuildAtIntervals(dt);
	// Keeps the reservations of outdated blocks alive until RestoreReservations has restored them in the new blocks.
	TArray<TSharedPtr<FQPRailroadBlockReservation>> formerReservations;
	// Prevents the deletion of blocks that are still valid, until RebuildChangedGraphs has added them to the new graphs.
	TArray<TSharedPtr<FQPRailroadSignalBlock>> remainingBlocks;
	TakeSignalBlocksOfChangedGraphs(formerReservations, remainingBlocks);
	const TArray<int32> changed = RebuildChangedGraphs();
	remainingBlocks.Empty();
	if (changed.IsEmpty())
	{
		mNumEndsSearched = 0;
		return;
	}
	// Prevents path searches in the rest of this frame, because the rebuild has already taken much time.
	mNumEndsSearched = mMaxEndsSearched;
	mUnreachableEnds.Reset();
	if (mTrainScheduler)
	{
		mTrainScheduler->RestoreReservations(mChangedEnds);
	}
	mChangedEnds.Reset();
	for (const int32 graphID : changed)
	{
		for (const TSharedPtr<FQPRailroadSignalBlock>& block : mTrackGraphs[graphID].SignalBlocks)
		{
			block->mOnBlockChangedDelegate.Broadcast();
		}
	}
	UE_LOG(LogRailroad, Log, TEXT("Tick, track graphs have changed."));
	UpdateGraphsOfTrainsAndStations();
}

void AQPRailroadSubsystem::Debug_RebuildAtIntervals(float dt)
{
	static float timeToRebuild = 0.f;
	const float interval = DebugRebuildGraphInterval.GetValueOnGameThread();
	if (interval > 0.0001f && (timeToRebuild -= dt) < 0)
	{
		const float randomness = DebugRebuildGraphIntervalRandomness.GetValueOnGameThread();
		timeToRebuild = interval + FMath::FRandRange(-randomness, randomness);
		Debug_MarkAllGraphsForFullRebuild();
	}
}

void AQPRailroadSubsystem::TakeSignalBlocksOfChangedGraphs(
	TArray<TSharedPtr<FQPRailroadBlockReservation>>& out_formerReservations,
	TArray<TSharedPtr<FQPRailroadSignalBlock>>& out_remainingBlocks)
{
	for (auto& [graphID, graph] : mTrackGraphs)
	{
		if (!graph.NeedFullRebuild && !graph.HasChanged)
		{
			continue;
		}
		for (const TSharedPtr<FQPRailroadSignalBlock>& block : graph.SignalBlocks)
		{
			if (block->mIsOutOfDate)
			{
				out_formerReservations.Append(block->mApprovedReservations);
			}
			else
			{
				out_remainingBlocks.Add(block);
			}
		}
		graph.SignalBlocks.Empty();
	}
}

TArray<int32> AQPRailroadSubsystem::RebuildChangedGraphs()
{
	TArray<int32> graphIDs;
	for (const auto& [graphID, graph] : mTrackGraphs)
	{
		if (graph.NeedFullRebuild)
		{
			graphIDs.Add(graphID);
		}
	}
	UE_CLOG(!graphIDs.IsEmpty(), LogRailroad, Log, TEXT("Tick, rebuilding %i track graphs."), graphIDs.Num());
	while (!graphIDs.IsEmpty())
	{
		RebuildTrackGraph(graphIDs.Pop());
	}
	for (const auto& [graphID, graph] : mTrackGraphs)
	{
		if (graph.HasChanged)
		{
			graphIDs.Add(graphID);
		}
	}
	for (const int32 graphID : graphIDs)
	{
		mTrackGraphs[graphID].HasChanged = false;
		RebuildSignalBlocks(graphID);
	}
	return graphIDs;
}

TArray<AQPBuildableRailroadTrack*> AQPRailroadSubsystem::FindReachableTracks(AQPBuildableRailroadTrack* first)
{
	TArray<AQPBuildableRailroadTrack*> tracks;
	TArray<AQPBuildableRailroadTrack*> stack;
	const auto reach = [&](AQPBuildableRailroadTrack* track)
	{
		if (Exchange(track->mLastWalk, mWalk) != mWalk)
		{
			stack.Add(track);
		}
	};
	reach(first);
	while (!stack.IsEmpty())
	{
		AQPBuildableRailroadTrack* const track = stack.Pop();
		check(IsValid(track));
		tracks.Add(track);
		for (int32 end = 0; end < 2; ++end)
		{
			for (const UQPRailroadTrackConnectionComponent* const connection : track->GetConnection(end)->GetConnections())
			{
				AQPBuildableRailroadTrack* const next = IsValid(connection) ? connection->GetTrack() : nullptr;
				if (next)
				{
					reach(next);
				}
				else
				{
					UE_LOG(LogRailroad, Warning,
						TEXT("Tick, found invalid child connection on '%s' while rebuilding graph '%i', ignoring connection here "
							 "but "
							 "this might cause other issues later."),
						*track->GetName(), track->GetTrackGraphID());
				}
			}
		}
		for (AQPBuildableRailroadTrack* const other : track->GetOverlappingTracks())
		{
			reach(other);
		}
	}
	return tracks;
}

void AQPRailroadSubsystem::RebuildTrackGraph(int32 graphID)
{
	checkf(mTrackGraphs.Contains(graphID), TEXT("Rebuilding invalid graph %i"), graphID);
	const TArray<TObjectPtr<AQPBuildableRailroadTrack>> oldTracks = mTrackGraphs[graphID].Tracks;
	UE_LOG(LogRailroad, Log, TEXT("Tick, rebuilding graph '%i' with %i tracks."), graphID, oldTracks.Num());

	++mWalk;
	TArray<TArray<AQPBuildableRailroadTrack*>> parts;
	for (AQPBuildableRailroadTrack* const track : oldTracks)
	{
		if (track->mLastWalk != mWalk)
		{
			parts.Add(FindReachableTracks(track));
		}
	}
	if (parts.IsEmpty())
	{
		RemoveTrackGraph(graphID);
		return;
	}

	UE_CLOG(parts.Last().Num() > oldTracks.Num(), LogRailroad, Log,
		TEXT("Tick, graph '%i' has %i reachable tracks but %i listed. Re-adding reached tracks. This can happen after a load."),
		graphID, parts.Last().Num(), oldTracks.Num());

	// Each group of connected tracks gets a new graph, except the last one, which keeps this graph.
	TArray<int32> formerIDs;
	for (int32 index = 0; index < parts.Num(); ++index)
	{
		const bool isLast = index == parts.Num() - 1;
		const int32 newID = isLast ? graphID : CreateTrackGraph();
		UE_CLOG(!isLast, LogRailroad, Log, TEXT("Tick, break out %i tracks to a new graph '%i'."), parts[index].Num(), newID);
		FTrackGraph& graph = mTrackGraphs[newID];
		for (AQPBuildableRailroadTrack* const track : parts[index])
		{
			const int32 formerID = track->GetTrackGraphID();
			if (formerID != newID)
			{
				graph.Tracks.Add(track);
				track->SetTrackGraphID(newID);
				if (formerID != INDEX_NONE)
				{
					formerIDs.AddUnique(formerID);
				}
			}
		}
		graph.NeedFullRebuild = false;
		graph.HasChanged = true;
	}
	for (const int32 formerID : formerIDs)
	{
		if (FTrackGraph* const graph = mTrackGraphs.Find(formerID))
		{
			graph->Tracks.RemoveAll(
				[formerID](const AQPBuildableRailroadTrack* track) { return track->GetTrackGraphID() != formerID; });
			graph->NeedFullRebuild = formerID != graphID;
		}
	}
	UE_LOG(
		LogRailroad, Log, TEXT("Tick, graph '%i' rebuilt, now contains %i tracks."), graphID, mTrackGraphs[graphID].Tracks.Num());
}

void AQPRailroadSubsystem::UpdateGraphsOfTrainsAndStations()
{
	for (AQPTrain* const train : mTrains)
	{
		const AQPRailroadVehicle* const vehicle = train ? train->GetFirstVehicle() : nullptr;
		const int32 graphID = vehicle ? vehicle->GetTrackGraphID() : INDEX_NONE;
		if (train && graphID != train->GetTrackGraphID())
		{
			UE_LOG(LogRailroad, Log, TEXT("Tick, updating train '%s', Track: %i to %i"), *train->GetTrainName().ToString(),
				train->GetTrackGraphID(), graphID);
			train->SetTrackGraphID(graphID);
			ReconnectTrainToThirdRail(train);
		}
		else if (train)
		{
			UE_LOG(
				LogRailroad, Log, TEXT("Tick, SKIP updating train '%s', Track: %i"), *train->GetTrainName().ToString(), graphID);
		}
	}
	for (AQPTrainStationIdentifier* const identifier : mTrainStationIdentifiers)
	{
		check(identifier);
		AQPBuildableRailroadStation* const station = identifier->GetStation();
		check(station);
		const int32 graphID = station->GetTrackGraphID();
		UE_LOG(LogRailroad, Log, TEXT("Tick, updating station '%s', Track: %i to %i"), *identifier->GetStationName().ToString(),
			identifier->GetTrackGraphID(), graphID);
		UpdateTrainStation(station);
	}
}

void AQPRailroadSubsystem::ReconnectTrainToThirdRail(AQPTrain* train)
{
	UQPPowerConnectionComponent* const thirdRail =
		train->IsDerailed() ? nullptr : GetThirdRailForTrackGraph(train->GetTrackGraphID());
	for (const AQPRailroadVehicle* const vehicle : train->GetConsist().Vehicles)
	{
		if (UQPPowerConnectionComponent* const slidingShoe = vehicle ? vehicle->GetSlidingShoe() : nullptr)
		{
			JoinThirdRail(slidingShoe, thirdRail);
		}
	}
}

UQPPowerConnectionComponent* AQPRailroadSubsystem::GetThirdRailForTrack(const AQPBuildableRailroadTrack* track) const
{
	return IsValid(track) ? GetThirdRailForTrackGraph(track->GetTrackGraphID()) : nullptr;
}

UQPPowerConnectionComponent* AQPRailroadSubsystem::GetThirdRailForTrackGraph(int32 graphID) const
{
	const FTrackGraph* const graph = mTrackGraphs.Find(graphID);
	return graph ? graph->ThirdRail : nullptr;
}
