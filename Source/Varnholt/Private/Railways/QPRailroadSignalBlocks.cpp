// Division of a track graph into signal blocks

#include "Railways/QPBuildableRailroadSignal.h"
#include "Railways/QPBuildableRailroadTrack.h"
#include "Railways/QPRailroadSignalBlock.h"
#include "Railways/QPRailroadSubsystem.h"
#include "Railways/QPRailroadTrackConnectionComponent.h"
#include "VarnholtLog.h"

static int32 FindGraphOf(const AQPBuildableRailroadSignal* signal)
{
	for (const UQPRailroadTrackConnectionComponent* const connection : signal->GetGuardedConnections())
	{
		const AQPBuildableRailroadTrack* const track = connection ? connection->GetTrack() : nullptr;
		if (track && track->GetTrackGraphID() != INDEX_NONE)
		{
			return track->GetTrackGraphID();
		}
	}
	return INDEX_NONE;
}

void AQPRailroadSubsystem::AddSignal(AQPBuildableRailroadSignal* signal)
{
	check(signal);
	if (!signal->HasTrack())
	{
		mLeftSignals.Add(signal);
	}
	EndSignalBlocksAround(signal);
	const int32 graphID = FindGraphOf(signal);
	if (graphID != INDEX_NONE)
	{
		UE_LOG(LogRailroad, Log, TEXT("AddSignal, added '%s', currently part of graph '%i'."), *signal->GetName(), graphID);
		MarkGraphAsChanged(graphID);
	}
}

void AQPRailroadSubsystem::RemoveSignal(AQPBuildableRailroadSignal* signal)
{
	check(signal);
	mLeftSignals.Remove(signal);
	EndSignalBlocksAround(signal);
	const int32 graphID = FindGraphOf(signal);
	if (graphID != INDEX_NONE)
	{
		UE_LOG(LogRailroad, Log, TEXT("RemoveSignal, removed '%s', currently part of graph '%i'."), *signal->GetName(), graphID);
		MarkGraphAsChanged(graphID);
	}
}

void AQPRailroadSubsystem::LeaveSignals(const AQPBuildableRailroadTrack* track)
{
	for (const int32 end : {0, 1})
	{
		const UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
		for (AQPBuildableRailroadSignal* const signal : {connection->GetFacingSignal(), connection->GetTrailingSignal()})
		{
			if (signal && !signal->HasTrack())
			{
				mLeftSignals.AddUnique(signal);
			}
		}
	}
}

void AQPRailroadSubsystem::JoinLeftSignals(const AQPBuildableRailroadTrack* track)
{
	mLeftSignals.RemoveAll([track](const TWeakObjectPtr<AQPBuildableRailroadSignal>& signal)
		{ return !signal.IsValid() || signal->TryJoin(track->GetConnection(0)) || signal->TryJoin(track->GetConnection(1)); });
}

void AQPRailroadSubsystem::EndSignalBlock(const AQPBuildableRailroadTrack* track)
{
	if (const TSharedPtr<FQPRailroadSignalBlock> block = track ? track->GetSignalBlock().Pin() : nullptr)
	{
		block->mIsOutOfDate = true;
	}
}

void AQPRailroadSubsystem::EndSignalBlocksAround(const UQPRailroadTrackConnectionComponent* end)
{
	EndSignalBlock(end->GetTrack());
	for (const UQPRailroadTrackConnectionComponent* const neighbour : end->GetConnections())
	{
		EndSignalBlock(neighbour ? neighbour->GetTrack() : nullptr);
	}
}

void AQPRailroadSubsystem::EndSignalBlocksAround(const AQPBuildableRailroadSignal* signal)
{
	for (const auto* const ends : {&signal->mGuardedConnections, &signal->mObservedConnections})
	{
		for (const UQPRailroadTrackConnectionComponent* const end : *ends)
		{
			if (end)
			{
				EndSignalBlocksAround(end);
			}
		}
	}
}

void AQPRailroadSubsystem::EndAllSignalBlocks(const FTrackGraph& graph)
{
	for (const TSharedPtr<FQPRailroadSignalBlock>& block : graph.SignalBlocks)
	{
		block->mIsOutOfDate = true;
	}
}

TArray<AQPBuildableRailroadSignal*> AQPRailroadSubsystem::FindSignals(const TArray<AQPBuildableRailroadTrack*>& tracks)
{
	++mWalk;
	TArray<AQPBuildableRailroadSignal*> signals;
	for (const AQPBuildableRailroadTrack* const track : tracks)
	{
		for (int32 end = 0; end < 2; ++end)
		{
			const UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
			for (AQPBuildableRailroadSignal* const signal : {connection->GetFacingSignal(), connection->GetTrailingSignal()})
			{
				if (signal && Exchange(signal->mLastWalk, mWalk) != mWalk)
				{
					signals.Add(signal);
				}
			}
		}
	}
	return signals;
}

void AQPRailroadSubsystem::RebuildSignalBlocks(int32 graphID)
{
	FTrackGraph& graph = mTrackGraphs[graphID];
	++mWalk;
	TArray<AQPBuildableRailroadTrack*> tracks;
	TSet<int32> formerIDs;
	TSet<int32> takenIDs;
	for (AQPBuildableRailroadTrack* const track : graph.Tracks)
	{
		const TSharedPtr<FQPRailroadSignalBlock> block = track->GetSignalBlock().Pin();
		if (!block)
		{
			tracks.Add(track);
			formerIDs.Add(track->mSignalBlockID);
		}
		else if (Exchange(block->mLastWalk, mWalk) != mWalk)
		{
			graph.SignalBlocks.Add(block);
			takenIDs.Add(block->mID);
		}
	}
	UE_LOG(LogRailroad, Log,
		TEXT("RebuildSignalBlocks, rebuilding signal blocks in graph '%i' with %i tracks and %i blocks. %i tracks have none."),
		graphID, graph.Tracks.Num(), graph.SignalBlocks.Num(), tracks.Num());

	// Blocks keep their IDs where possible, so that unchanged tracks are not replicated again.
	int32 counter = 0;
	const auto takeID = [&](const AQPBuildableRailroadSignal* signal)
	{
		const AQPBuildableRailroadTrack* const track = signal->mObservedConnections[0]->GetTrack();
		int32 id = track ? track->mSignalBlockID : INDEX_NONE;
		if (id == INDEX_NONE || takenIDs.Contains(id))
		{
			while (formerIDs.Contains(counter) || takenIDs.Contains(counter))
			{
				++counter;
			}
			id = counter;
		}
		takenIDs.Add(id);
		return id;
	};

	const TArray<AQPBuildableRailroadSignal*> signals = FindSignals(tracks);
	for (AQPBuildableRailroadSignal* const signal : signals)
	{
		signal->UpdateConnections();
	}
	for (AQPBuildableRailroadSignal* const signal : signals)
	{
		if (!signal->HasValidConnections())
		{
			signal->SetObservedBlock(nullptr);
			signal->OnBlockChanged();
		}
		else if (!signal->HasObservedBlock())
		{
			const TSharedPtr<FQPRailroadSignalBlock> block = MakeShared<FQPRailroadSignalBlock>();
			block->mID = takeID(signal);
			block->mHasNoExitSignals = true;
			graph.SignalBlocks.Add(block);
			signal->SetObservedBlock(block);
			FillSignalBlock(block, signal);
		}
	}
}

void AQPRailroadSubsystem::FillSignalBlock(
	const TSharedPtr<FQPRailroadSignalBlock>& block, const AQPBuildableRailroadSignal* firstSignal)
{
	TArray<AQPBuildableRailroadTrack*> stack;
	const auto addTrackOf = [&](const UQPRailroadTrackConnectionComponent* connection)
	{
		AQPBuildableRailroadTrack* const track = connection ? connection->GetTrack() : nullptr;
		if (track && !track->HasSignalBlock())
		{
			stack.Add(track);
		}
	};
	const auto isInBlock = [&](const UQPRailroadTrackConnectionComponent* connection)
	{ return connection && connection->GetSignalBlock().Pin() == block; };

	for (const UQPRailroadTrackConnectionComponent* const connection : firstSignal->mObservedConnections)
	{
		addTrackOf(connection);
	}
	while (!stack.IsEmpty())
	{
		AQPBuildableRailroadTrack* const track = stack.Pop();
		if (track->HasSignalBlock())
		{
			continue;
		}
		track->SetSignalBlock(block);
		for (int32 end = 0; end < 2; ++end)
		{
			const UQPRailroadTrackConnectionComponent* const connection = track->GetConnection(end);
			const AQPBuildableRailroadSignal* const exitSignal = connection->GetFacingSignal();
			block->mContainsStation |= connection->GetStation() != nullptr;
			block->mHasNoExitSignals &= exitSignal == nullptr;
			for (const UQPRailroadTrackConnectionComponent* const neighbour : connection->GetConnections())
			{
				AQPBuildableRailroadSignal* const entrySignal = IsValid(neighbour) ? neighbour->GetFacingSignal() : nullptr;
				if (!entrySignal && !exitSignal)
				{
					addTrackOf(neighbour);
				}
				if (entrySignal && entrySignal->HasValidConnections())
				{
					block->mContainsMixedEntrySignals |= entrySignal->IsPathSignal() != firstSignal->IsPathSignal();
					entrySignal->SetObservedBlock(block);
					block->mContainsLoop |= entrySignal->mGuardedConnections.ContainsByPredicate(isInBlock);
					for (const UQPRailroadTrackConnectionComponent* const observed : entrySignal->mObservedConnections)
					{
						addTrackOf(observed);
					}
				}
				if (exitSignal)
				{
					block->mContainsLoop |= exitSignal->GetObservedBlock().Pin() == block;
				}
			}
		}
		// Crossing tracks belong to the same block, because trains on them could collide.
		for (AQPBuildableRailroadTrack* const other : track->GetOverlappingTracks())
		{
			if (!other->HasSignalBlock())
			{
				stack.Add(other);
			}
		}
	}
}
