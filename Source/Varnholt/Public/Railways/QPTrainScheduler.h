#pragma once

#include "GameFramework/Info.h"
#include "Railways/QPRailroadBlockReservation.h"
#include "Templates/UniquePtr.h"
#include "QPTrainScheduler.generated.h"

class AQPTrain;
class FChangedTrackEnds;
class FQPRailroadSignalBlock;
struct FRailroadPath;

/** What the scheduler keeps of a train. Whoever takes it out cancels its reservations first. */
struct FTrainSchedulerInfo
{
	explicit FTrainSchedulerInfo(AQPTrain* train) : Train(train) {}

	void AddReservation(const TWeakPtr<FQPRailroadBlockReservation>& reservation);
	/** The first one in that block; null without. */
	TSharedPtr<FQPRailroadBlockReservation> FindReservation(const TSharedPtr<FQPRailroadSignalBlock>& block) const;
	void CancelReservations();

	AQPTrain* Train;
	/** The one that the reservations were made for. */
	TSharedPtr<FRailroadPath> Path;
	/** Nearest first. */
	TArray<TWeakPtr<FQPRailroadBlockReservation>> Reservations;
	bool HasPendingReservations = false;
	/** How many trains have to go before it. */
	int32 DependencyLevel = INDEX_NONE;
	int32 ReservationNumber = 0;
	/** The lowest is served first. */
	uint32 Priority = 0;
	/** Those in its way. */
	TSet<TWeakObjectPtr<AQPTrain>> Dependencies;
};

/** Keeps what the scheduler did in its last ticks, for those who ask why trains wait or collide. */
struct FBlackBoxRecorder
{
	/** The lines of a tick are complete. They are kept only if they differ from those of the tick before. */
	void Commit();
	void Dump() const;

	/** 0 keeps none, and tells each at once. */
	int32 MaxCommits = 100;
	TArray<FString> Lines;
	uint32 LastCommitHash = 0;
	/** Oldest first. */
	TArray<TArray<FString>> Commits;
	int32 CommitCount = 0;
};

/**
 * Decides which train may enter which signal block, so that none meet and none wait for each other for good.
 *
 * Trains that follow a path are served by what it finds in their look-ahead; they only hear of it through their signals. The railroad
 * subsystem owns it and runs it once a frame. Server.
 */
UCLASS()
class VARNHOLT_API AQPTrainScheduler : public AInfo
{
	GENERATED_BODY()
public:
	void AddTrain(AQPTrain* train);
	void RemoveTrain(AQPTrain* train);
	void TickScheduler();
	/**
	 * Some blocks were made anew. Before anybody looks at the signals, trains get back what had been approved for them: those inside
	 * first, then those that can no longer stop.
	 */
	void RestoreReservations(const FChangedTrackEnds& changedEnds);
	/** The last segment of its path for which the train has an approved reservation; INDEX_NONE without one. */
	int32 GetLastApprovedSegment(const AQPTrain* train) const;

	// For those who look for mistakes (QPTrainSchedulerDebug.cpp).

	void DisplayDebug(UCanvas* canvas, const FDebugDisplayInfo& info, float& yl, float& yPos) override;
	/** Two trains that wait for each other; nulls without. */
	TPair<AQPTrain*, AQPTrain*> Debug_CheckForDeadlock() const;
	TArray<AQPTrain*> Debug_CheckForDerailments() const;
	void Debug_EnableBlackBox(bool isEnabled, int32 historySize);
	void Debug_DumpBlackBox() const { mBlackBox.Dump(); }

private:
	using FReservation = FQPRailroadBlockReservation;

	int32 GetNextReservationNumber();

	// The steps of a tick.

	void UpdateReservations();
	void UpdateApprovedReservation(FReservation& reservation) const;
	void MakeNewReservations();
	void UpdateDependencies();
	void UpdatePrioritiesAndSort();
	void Debug_UpdateBlackBox();
	void ApproveReservations();

	// The steps of RestoreReservations.

	struct FLostReservation;
	/** Trains find their place on their paths again, and those that stand in a new block have it. What others had is returned. */
	TArray<FLostReservation> MendPaths(const FChangedTrackEnds& changedEnds);
	static void ReserveAgain(const FLostReservation& lost);

	void ReserveFromInside(FTrainSchedulerInfo& info);
	void ReserveBehindSignals(FTrainSchedulerInfo& info);
	/** And all that follow, up to a block in which the train may stop. */
	void AddChain(FTrainSchedulerInfo& info, TWeakPtr<FReservation> reservation);
	/** None where the train has one already. */
	TWeakPtr<FReservation> MakeNextReservation(const FTrainSchedulerInfo& info, const TWeakPtr<FReservation>& previous) const;
	/** If nobody is in the way. */
	static void ApproveReservation(FReservation& reservation);
	/** ... and none of those trains wants to go there. */
	static void ApproveReservation(FReservation& reservation, const TSet<TWeakObjectPtr<AQPTrain>>& dependencies);
	/** The last one first: there the train may stop. */
	static bool ApproveChain(FTrainSchedulerInfo& info, const TSet<TWeakObjectPtr<AQPTrain>>* dependencies);
	static void FindBlockingTrains(const FReservation& reservation, TSet<AQPTrain*>& inout_trains);
	template <typename Function>
	void Debug_Describe(const TCHAR* vehiclesLabel, const Function& line) const;

	/** Served in this order. */
	TMap<AQPTrain*, TUniquePtr<FTrainSchedulerInfo>> mTrains;
	int32 mReservationNumber = 0;
	int32 mMaxReservationNumber = 100000;
	bool mIsBlackBoxEnabled = false;
	FBlackBoxRecorder mBlackBox;
};
