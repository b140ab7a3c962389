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
	/** The reservation is queued in its block. */
	RBRS_Pending,
	RBRS_Approved,
	/** The reservation was removed from its block. */
	RBRS_Cancelled
};

/**
 * Reservation of a signal block for a train: of the whole block, or only of the tracks on its path. AQPTrainScheduler creates, approves and
 * cancels it. Only the block owns reservations. Other code keeps weak pointers and pins them during use. Server only.
 */
struct VARNHOLT_API FQPRailroadBlockReservation
{
	/** Approve, Cancel and UpdateSignalAspects call functions of the block. They do nothing if the block no longer exists. */
	void Approve();
	void Cancel();
	void UpdateSignalAspects();

	/** Has to be called after RemainingTracks was changed. */
	void UpdateRemainingTracks() { InvalidateTrackCache(); }
	const TSet<AQPBuildableRailroadTrack*>& Tracks() const;
	/** Tracks that cross the reserved tracks. */
	const TSet<AQPBuildableRailroadTrack*>& OverlappingTracks() const;

	TWeakPtr<FQPRailroadSignalBlock> Block;
	TWeakObjectPtr<AQPTrain> Train;
	/** True if only the tracks of the path are reserved, not the whole block. */
	bool IsPathReservation = false;
	ERailroadBlockReservationStatus Status = ERailroadBlockReservationStatus::RBRS_Pending;
	/** Signal where the train enters the block. Null if the train is already inside. */
	TWeakObjectPtr<AQPBuildableRailroadSignal> EntrySignal;
	TWeakObjectPtr<AQPBuildableRailroadSignal> ExitSignal;

	// Indices of the path segments that end at EntrySignal and at ExitSignal

	int32 EntrySegment = INDEX_NONE;
	int32 ExitSegment = 0;
	/** Path segment on which the train was when RemainingTracks was last shortened. */
	int32 LastUpdatedSegment = INDEX_NONE;

	/** Tracks of a path reservation that the train has not passed yet, in path order. */
	TArray<AQPBuildableRailroadTrack*> RemainingTracks;

private:
	void FillTrackCache() const;
	void InvalidateTrackCache();

	mutable bool IsTrackCacheDirty = true;
	mutable TSet<AQPBuildableRailroadTrack*> CachedTracks;
	mutable TSet<AQPBuildableRailroadTrack*> CachedOverlappingTracks;
};
