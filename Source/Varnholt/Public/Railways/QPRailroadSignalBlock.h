#pragma once

#include "Delegates/Delegate.h"
#include "Railways/QPRailroadBlockReservation.h"
#include "UObject/ObjectMacros.h"
#include "QPRailroadSignalBlock.generated.h"

class AQPRailroadVehicle;
struct FRailroadPath;

/** Whether trains may use the block behind a signal, and why not. */
UENUM(BlueprintType)
enum class ERailroadBlockValidation : uint8
{
	/** The signal guards nothing. */
	RBV_Unvalidated,
	RBV_Valid,
	/** No train that leaves the block would meet a signal. */
	RBV_NoExitSignals,
	/** It leads back into itself. */
	RBV_ContainsLoop,
	/** Path signals and block signals lead into it. */
	RBV_ContainsMixedEntrySignals,
	/** Trains would stop at a station within a path block. */
	RBV_ContainsStation
};

UENUM(BlueprintType)
enum class ERailroadSignalAspect : uint8
{
	RSA_None,
	RSA_Clear,
	RSA_Stop,
	/** No signal shows it: the train's path ends here, at a station. */
	RSA_Dock
};

/**
 * The tracks between some signals. One train at a time uses them or, in a path block, as many as do not cross each other's ways.
 *
 * Its graph owns it and makes it anew whenever a track or signal in it or beside it changes; everybody else has weak pointers, which then
 * end.
 * It counts who is inside, keeps the reservations and tells its signals of each change. Server.
 */
class VARNHOLT_API FQPRailroadSignalBlock : public TSharedFromThis<FQPRailroadSignalBlock>
{
public:
	/** Heard by the signals that lead into it. */
	TMulticastDelegate<void()> mOnBlockChangedDelegate;

	int32 GetID() const { return mID; }
	bool IsPathBlock() const { return mIsPathBlock; }
	/** Whatever was reserved is dropped. */
	void SetIsPathBlock(bool isPathBlock);
	ERailroadBlockValidation GetBlockValidation() const;
	/** What such a signal shows, as far as the block is valid. */
	ERailroadSignalAspect GetAspectFor(const AQPBuildableRailroadSignal* signal) const;

	// Who is inside. A vehicle counts once for each track that it entered.

	void BlockEntered(AQPRailroadVehicle* vehicle);
	void BlockExited(AQPRailroadVehicle* vehicle);
	bool IsOccupied() const { return mIsOccupied; }
	bool IsOccupiedBy(const AQPTrain* train) const;

	// Reservations (QPRailroadSignalBlockReservations.cpp). Those that are made wait until somebody approves them.

	TWeakPtr<FQPRailroadBlockReservation> CreateExclusiveReservation(
		AQPTrain* train, AQPBuildableRailroadSignal* entrySignal, int32 entrySegment);
	/** None when the path does not lead through the block to a signal. */
	TWeakPtr<FQPRailroadBlockReservation> CreatePathReservation(
		AQPTrain* train, AQPBuildableRailroadSignal* entrySignal, int32 entrySegment, const TSharedPtr<FRailroadPath>& path);
	/** The same for a train that is in the block already. */
	TWeakPtr<FQPRailroadBlockReservation> CreatePathReservationFromInside(
		AQPTrain* train, int32 currentSegment, const TSharedPtr<FRailroadPath>& path);
	void ApproveReservation(FQPRailroadBlockReservation* reservation);
	void CancelReservation(FQPRailroadBlockReservation* reservation);
	void OnReservationsUpdated();
	const TArray<TSharedPtr<FQPRailroadBlockReservation>>& GetQueuedReservations() const { return mQueuedReservations; }
	const TArray<TSharedPtr<FQPRailroadBlockReservation>>& GetApprovedReservations() const { return mApprovedReservations; }

	bool AreReservationsOverlapping(const FQPRailroadBlockReservation& a, const FQPRailroadBlockReservation& b) const;
	// These append.
	void FindOverlappingApprovedReservations(const FQPRailroadBlockReservation* reservation, TSet<AQPTrain*>& inout_trains) const;
	void FindOverlappingTrains(const FQPRailroadBlockReservation* reservation, TSet<AQPTrain*>& inout_trains) const;
	bool HasOverlappingApprovedReservations(const FQPRailroadBlockReservation* reservation) const;
	bool HasOverlappingPendingReservationsForDependencies(
		const FQPRailroadBlockReservation* reservation, const TSet<TWeakObjectPtr<AQPTrain>>& dependencies) const;
	bool HasOverlappingTrains(const FQPRailroadBlockReservation* reservation) const;

private:
	friend class AQPRailroadSubsystem;

	void UpdateOccupancy();
	/** From that point of the path on, up to the first signal; empty when there is none. */
	TArray<AQPBuildableRailroadTrack*> GetTracksThroughBlock(int32 startIndex, const TSharedPtr<FRailroadPath>& path,
		TWeakObjectPtr<AQPBuildableRailroadSignal>& out_exitSignal, int32& out_exitIndex) const;

	bool mHasNoExitSignals = false;
	bool mContainsLoop = false;
	bool mContainsMixedEntrySignals = false;
	bool mContainsStation = false;
	/** Within its graph. Players see it as a colour. */
	int32 mID = INDEX_NONE;
	TArray<TWeakObjectPtr<AQPRailroadVehicle>> mOccupiedBy;
	bool mIsOccupied = false;
	bool mIsPathBlock = false;
	/** Oldest first. */
	TArray<TSharedPtr<FQPRailroadBlockReservation>> mQueuedReservations;
	TArray<TSharedPtr<FQPRailroadBlockReservation>> mApprovedReservations;
	/** It ends when its graph is brought up to date. */
	bool mIsOutOfDate = false;
	/** The last rebuild that came by. */
	uint32 mLastWalk = 0;
};
