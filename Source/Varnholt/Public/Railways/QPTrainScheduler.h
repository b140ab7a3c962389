#pragma once

#include "GameFramework/Info.h"
#include "Railways/QPRailroadBlockReservation.h"
#include "Templates/UniquePtr.h"
#include "QPTrainScheduler.generated.h"

class AQPTrain;
class FChangedTrackEnds;
class FQPRailroadSignalBlock;
struct FRailroadPath;

/** Data that the scheduler keeps for one train. */
struct FTrainSchedulerInfo
{
	explicit FTrainSchedulerInfo(AQPTrain* train) : Train(train) {}

	void AddReservation(const TWeakPtr<FQPRailroadBlockReservation>& reservation);
	/** Returns the train's first reservation in the block, or null. */
	TSharedPtr<FQPRailroadBlockReservation> FindReservation(const TSharedPtr<FQPRailroadSignalBlock>& block) const;
	void CancelReservations();

	AQPTrain* Train;
	/** Path for which the reservations were made. */
	TSharedPtr<FRailroadPath> Path;
	/** The reservation of the nearest block comes first. */
	TArray<TWeakPtr<FQPRailroadBlockReservation>> Reservations;
	bool HasPendingReservations = false;
	/** 0 if this train waits for no others. Otherwise, 1 more than their highest level. INDEX_NONE if not calculated yet. */
	int32 DependencyLevel = INDEX_NONE;
	int32 ReservationNumber = 0;
	/** Trains with lower values are served first. */
	uint32 Priority = 0;
	/** Trains that prevent the approval of this train's pending reservations. */
	TSet<TWeakObjectPtr<AQPTrain>> Dependencies;
};

/** Records what the scheduler did in its last ticks, to find out why trains wait or collide. */
struct FBlackBoxRecorder
{
	/** Called when Lines contains all lines of a tick. Stores them only if they differ from those of the previous tick. */
	void Commit();
	void Dump() const;

	/** Number of recorded ticks to keep. 0 keeps none, and logs each tick immediately. */
	int32 MaxCommits = 100;
	TArray<FString> Lines;
	uint32 LastCommitHash = 0;
	/** Recorded ticks, the oldest first. Each element contains the lines of one tick. */
	TArray<TArray<FString>> Commits;
	int32 CommitCount = 0;
};

/**
 * Decides which train may enter which signal block, so that trains neither collide nor wait for each other forever.
 *
 * Serves trains that follow a path, and reads their FTrainAtcData. The decisions reach the trains only through signals. The railroad
 * subsystem owns the scheduler and runs it once per frame. Server only.
 */
UCLASS()
class VARNHOLT_API AQPTrainScheduler : public AInfo
{
	GENERATED_BODY()
public:
	void AddTrain(AQPTrain* train);
	void RemoveTrain(AQPTrain* train);
	void TickScheduler();
	/** Called after signal blocks were replaced. Renews the approved reservations, first for trains that can no longer stop. */
	void RestoreReservations(const FChangedTrackEnds& changedEnds);
	/** Returns the last path segment for which the train has an approved reservation. INDEX_NONE if there is none. */
	int32 GetLastApprovedSegment(const AQPTrain* train) const;

	// Debug output (QPTrainSchedulerDebug.cpp)

	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	/** Returns two trains that wait for each other, or two null pointers. */
	TPair<AQPTrain*, AQPTrain*> Debug_CheckForDeadlock() const;
	TArray<AQPTrain*> Debug_CheckForDerailments() const;
	void Debug_EnableBlackBox(bool isEnabled, int32 historySize);
	void Debug_DumpBlackBox() const { mBlackBox.Dump(); }

private:
	using FReservation = FQPRailroadBlockReservation;

	int32 GetNextReservationNumber();

	// Steps of a tick

	void UpdateReservations();
	void UpdateApprovedReservation(FReservation& reservation) const;
	void MakeNewReservations();
	void UpdateDependencies();
	void UpdatePrioritiesAndSort();
	void Debug_UpdateBlackBox();
	void ApproveReservations();

	// Steps of RestoreReservations

	struct FLostReservation;
	/** Updates the trains' positions and paths after tracks have changed. Returns the approved reservations that have to be renewed. */
	TArray<FLostReservation> MendPaths(const FChangedTrackEnds& changedEnds);
	static void ReserveAgain(const FLostReservation& lost);

	void ReserveFromInside(FTrainSchedulerInfo& info);
	void ReserveBehindSignals(FTrainSchedulerInfo& info);
	/** Adds the reservation, and reservations for the following blocks up to the first block in which the train may stop. */
	void AddChain(FTrainSchedulerInfo& info, TWeakPtr<FReservation> reservation);
	/** Creates the reservation after `previous` on the train's path. Null if it exists already, or if the block cannot be reserved. */
	TWeakPtr<FReservation> MakeNextReservation(const FTrainSchedulerInfo& info, const TWeakPtr<FReservation>& previous) const;
	/** Approves the reservation if no train is in the way. */
	static void ApproveReservation(FReservation& reservation);
	/**
	 * Approves the reservation if no train is in the way, and if it does not block a train in `dependencies`.
	 *
	 * @param dependencies   trains for which the reservation's train waits
	 */
	static void ApproveReservation(FReservation& reservation, const TSet<TWeakObjectPtr<AQPTrain>>& dependencies);
	/**
	 * Approves the last reservation first, because the train must not stop halfway. Then approves the others until one fails. Returns true
	 * if any was approved.
	 */
	static bool ApproveChain(FTrainSchedulerInfo& info, const TSet<TWeakObjectPtr<AQPTrain>>* dependencies);
	static void FindBlockingTrains(const FReservation& reservation, TSet<AQPTrain*>& inout_trains);
	template <typename Function>
	void Debug_Describe(const TCHAR* vehiclesLabel, const Function& line) const;

	/** UpdatePrioritiesAndSort sorts this map by priority. */
	TMap<AQPTrain*, TUniquePtr<FTrainSchedulerInfo>> mTrains;
	int32 mReservationNumber = 0;
	int32 mMaxReservationNumber = 100000;
	bool mIsBlackBoxEnabled = false;
	FBlackBoxRecorder mBlackBox;
};
