#pragma once

#include "Containers/Set.h"
#include "Templates/SharedPointer.h"
#include "UObject/WeakObjectPtr.h"

class AQPBuildableRailroadSignal;
class AQPBuildableRailroadTrack;
class AQPTrain;
class FQPRailroadSignalBlock;

enum class ERailroadBlockReservationStatus : uint8
{
	/** Waits in its block. */
	RBRS_Pending,
	RBRS_Approved,
	/** Its block has forgotten it. */
	RBRS_Cancelled
};

/**
 * What a train claims of one signal block: all of it, or the tracks that its path runs along.
 *
 * Trains never see their reservations. AQPTrainScheduler makes, approves and ends them, and the signals at the block show what came of it.
 * Only the block owns them: whoever keeps one keeps a weak pointer, and pins it for as long as it works with it. Server.
 */
struct VARNHOLT_API FQPRailroadBlockReservation
{
	/** The block does it, if there still is one. */
	void Approve();
	void Cancel();
	/** Signals look again at what the block has. */
	void UpdateSignalAspects();

	/** For whoever changes RemainingTracks. */
	void UpdateRemainingTracks() { InvalidateTrackCache(); }
	const TSet<AQPBuildableRailroadTrack*>& Tracks() const;
	/** Those that cross them. */
	const TSet<AQPBuildableRailroadTrack*>& OverlappingTracks() const;

	TWeakPtr<FQPRailroadSignalBlock> Block;
	TWeakObjectPtr<AQPTrain> Train;
	/** Claims only the tracks of its path. */
	bool IsPathReservation = false;
	ERailroadBlockReservationStatus Status = ERailroadBlockReservationStatus::RBRS_Pending;
	/** Where the train comes in; null when it was inside already, and once it is. */
	TWeakObjectPtr<AQPBuildableRailroadSignal> EntrySignal;
	TWeakObjectPtr<AQPBuildableRailroadSignal> ExitSignal;

	// Segments of the train's path: the tracks that end at those signals.

	int32 EntrySegment = INDEX_NONE;
	int32 ExitSegment = 0;
	/** The last one at which RemainingTracks was shortened. */
	int32 LastUpdatedSegment = INDEX_NONE;

	/** Of a path reservation, in the order of the path. */
	TArray<AQPBuildableRailroadTrack*> RemainingTracks;

private:
	void FillTrackCache() const;
	void InvalidateTrackCache();

	mutable bool IsTrackCacheDirty = true;
	mutable TSet<AQPBuildableRailroadTrack*> CachedTracks;
	mutable TSet<AQPBuildableRailroadTrack*> CachedOverlappingTracks;
};
