#pragma once

#include "Delegates/Delegate.h"
#include "Railways/QPRailroadBlockReservation.h"
#include "UObject/ObjectMacros.h"
#include "QPRailroadSignalBlock.generated.h"

class AQPRailroadVehicle;
struct FRailroadPath;

/** Tells whether trains may use the block behind a signal. If not, gives the reason. */
UENUM(BlueprintType)
enum class ERailroadBlockValidation : uint8
{
	/** The signal guards no block. */
	RBV_Unvalidated,
	RBV_Valid,
	RBV_NoExitSignals,
	/** A signal leads from the block into the same block. */
	RBV_ContainsLoop,
	/** The block has both path signals and block signals as entries. */
	RBV_ContainsMixedEntrySignals,
	/** A path block contains a station, where trains would stop. */
	RBV_ContainsStation
};

UENUM(BlueprintType)
enum class ERailroadSignalAspect : uint8
{
	RSA_None,
	RSA_Clear,
	RSA_Stop,
	/** Never shown by a signal. Marks the station where the path of a train ends. */
	RSA_Dock
};

/**
 * A group of connected tracks with signals at its borders. Only one train at a time may use a block. In a path block, several trains may
 * drive at the same time if their paths do not cross.
 *
 * The track graph owns the block, and replaces it when a track or signal in it or beside it changes. All other code keeps weak pointers,
 * which then expire. The block counts its vehicles, keeps the reservations, and notifies its signals of changes. Server only.
 */
class VARNHOLT_API FQPRailroadSignalBlock : public TSharedFromThis<FQPRailroadSignalBlock>
{
public:
	/** Broadcast when the block was rebuilt, and when its occupancy or reservations change. Its signals subscribe to it. */
	TMulticastDelegate<void()> mOnBlockChangedDelegate;

	int32 GetID() const { return mID; }
	bool IsPathBlock() const { return mIsPathBlock; }
	/** Defines whether this is a path block, and removes all reservations. */
	void SetIsPathBlock(bool isPathBlock);
	ERailroadBlockValidation GetBlockValidation() const;
	/** Returns the aspect of a signal that guards the block: Clear or Stop. Call it only if the block is valid. */
	ERailroadSignalAspect GetAspectFor(const AQPBuildableRailroadSignal* signal) const;

	// Occupancy. BlockEntered and BlockExited are called for each track of the block, so the block can contain the same vehicle twice.

	void BlockEntered(AQPRailroadVehicle* vehicle);
	void BlockExited(AQPRailroadVehicle* vehicle);
	bool IsOccupied() const { return mIsOccupied; }
	bool IsOccupiedBy(const AQPTrain* train) const;

	// Reservations (QPRailroadSignalBlockReservations.cpp). New reservations are queued until Approve() is called.

	TWeakPtr<FQPRailroadBlockReservation> CreateExclusiveReservation(
		AQPTrain* train, AQPBuildableRailroadSignal* entrySignal, int32 entrySegment);
	/** Returns null if the path does not lead through the block to a signal. */
	TWeakPtr<FQPRailroadBlockReservation> CreatePathReservation(
		AQPTrain* train, AQPBuildableRailroadSignal* entrySignal, int32 entrySegment, const TSharedPtr<FRailroadPath>& path);
	/** Like CreatePathReservation, for a train that is already in the block. */
	TWeakPtr<FQPRailroadBlockReservation> CreatePathReservationFromInside(
		AQPTrain* train, int32 currentSegment, const TSharedPtr<FRailroadPath>& path);
	void ApproveReservation(FQPRailroadBlockReservation* reservation);
	void CancelReservation(FQPRailroadBlockReservation* reservation);
	void OnReservationsUpdated();
	const TArray<TSharedPtr<FQPRailroadBlockReservation>>& GetQueuedReservations() const { return mQueuedReservations; }
	const TArray<TSharedPtr<FQPRailroadBlockReservation>>& GetApprovedReservations() const { return mApprovedReservations; }

	bool AreReservationsOverlapping(const FQPRailroadBlockReservation& a, const FQPRailroadBlockReservation& b) const;
	// The two Find functions append the trains that they find to inout_trains.
	void FindOverlappingApprovedReservations(const FQPRailroadBlockReservation* reservation, TSet<AQPTrain*>& inout_trains) const;
	void FindOverlappingTrains(const FQPRailroadBlockReservation* reservation, TSet<AQPTrain*>& inout_trains) const;
	bool HasOverlappingApprovedReservations(const FQPRailroadBlockReservation* reservation) const;
	bool HasOverlappingPendingReservationsForDependencies(
		const FQPRailroadBlockReservation* reservation, const TSet<TWeakObjectPtr<AQPTrain>>& dependencies) const;
	bool HasOverlappingTrains(const FQPRailroadBlockReservation* reservation) const;

private:
	friend class AQPRailroadSubsystem;

	void UpdateOccupancy();
	/** Returns the tracks of the path from startIndex up to the first signal. Empty if there is no signal. */
	TArray<AQPBuildableRailroadTrack*> GetTracksThroughBlock(int32 startIndex, const TSharedPtr<FRailroadPath>& path,
		TWeakObjectPtr<AQPBuildableRailroadSignal>& out_exitSignal, int32& out_exitIndex) const;

	bool mHasNoExitSignals = false;
	bool mContainsLoop = false;
	bool mContainsMixedEntrySignals = false;
	bool mContainsStation = false;
	/** Unique within the track graph. Determines the color in which players see the block. */
	int32 mID = INDEX_NONE;
	TArray<TWeakObjectPtr<AQPRailroadVehicle>> mOccupiedBy;
	bool mIsOccupied = false;
	bool mIsPathBlock = false;
	/** Reservations that are not approved yet, the oldest first. */
	TArray<TSharedPtr<FQPRailroadBlockReservation>> mQueuedReservations;
	TArray<TSharedPtr<FQPRailroadBlockReservation>> mApprovedReservations;
	/** True if the next update of the track graph will remove the block. */
	bool mIsOutOfDate = false;
	/** ID of the last graph traversal that visited the block. See AQPRailroadSubsystem::mWalk. */
	uint32 mLastWalk = 0;
};
