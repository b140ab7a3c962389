#pragma once

#include "Containers/Array.h"
#include "Containers/Map.h"
#include "Containers/Set.h"
#include "Templates/UniquePtr.h"
#include "UObject/NameTypes.h"

class AActor;
class AQPBuildable;
class AQPBuildableConveyorBase;
class AQPConveyorChainActor;
enum class EConveyorLineEnd : uint8;

/** A line of conveyors joined end to end. */
struct FConveyorTickGroup
{
	/** Conveyors from the output end of the line to its input end. */
	TArray<AQPBuildableConveyorBase*> Conveyors;
	/** Chain that moves the items. If it is null, the next call of FQPConveyorLines::Update creates one. */
	AQPConveyorChainActor* ChainActor = nullptr;
	/**
	 * Building that feeds this line and has further outputs; otherwise null. All lines that it feeds are ticked by the same worker thread,
	 * because two threads must not access the building at the same time.
	 */
	const AQPBuildable* SharedFeeder = nullptr;
	/** Name of the feeder's output that is connected to this line. */
	FName FeedingOutput;

	/** Index of the worker group that ticks the line. A worker group contains the lines of one worker thread. */
	int32 WorkerGroup = INDEX_NONE;
	/** Number of conveyors that the line had when it was assigned to its worker group. They count toward the load of this group. */
	int32 Load = 0;
};

/**
 * Groups conveyors into lines. The items of conveyors that are joined end to end are moved together, by one worker thread.
 *
 * The buildable subsystem owns the only instance and calls Update at the start of each factory step. The items of a line are stored in a
 * chain (AQPConveyorChainActor). Clients receive only the chains from the server, and have no lines. Must be used only on the game thread.
 *
 * In the names of functions and members, "group" and "bucket" usually mean a line. Only mConveyorBucketGroups contains groups of several
 * lines, one group for each worker thread.
 */
class VARNHOLT_API FQPConveyorLines
{
public:
	/** Lines that one worker thread ticks, one after the other. */
	struct FWorkerGroup
	{
		TArray<FConveyorTickGroup*> Lines;
		int32 Load = 0;
	};

	/** Manages the lines in the owner's world. */
	explicit FQPConveyorLines(const AActor& owner) : Owner(owner) {}
	FQPConveyorLines(const FQPConveyorLines&) = delete;

	/** Returns false on clients, which have no lines of their own. */
	bool IsSimulated() const;

	void AddConveyor(AQPBuildableConveyorBase* conveyor);
	void RemoveConveyor(AQPBuildableConveyorBase* conveyor);
	/**
	 * Called after a splitter or merger was built into a belt. If `conveyor` has lost the connection to the next conveyor at one of its
	 * ends, splits the line there.
	 */
	void SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor);
	/** Called when the input of the conveyor was connected or disconnected. */
	void OnFeederChanged(const AQPBuildableConveyorBase* conveyor);
	void ForgetFeeder(const AQPBuildable* building) { mBuildableToSharedBucketIndexMap.Remove(building); }
	/**
	 * Destroys the chain actor that stores the items of a line, and moves the items back to the conveyors. `bucket` is the index of the
	 * line. The next call of Update creates a new chain actor.
	 */
	void RemoveChainActorFromConveyorGroup(int32 bucket);
	/** Clients: adds a chain that was received from the server. The factory ticks it from then on. */
	void AddConveyorChainActor(AQPConveyorChainActor* chain) { mConveyorChainActors.Add(chain); }
	void RemoveConveyorChainActor(AQPConveyorChainActor* chain) { mConveyorChainActors.RemoveSwap(chain); }

	/** Creates or updates the chain actor of each line that has changed, and assigns the line to a worker thread. */
	void Update(int32 numWorkers);

	const TArray<TUniquePtr<FConveyorTickGroup>>& GetLines() const { return mConveyorTickGroup; }
	const TArray<FWorkerGroup>& GetWorkerGroups() const { return mConveyorBucketGroups; }
	const TArray<AQPConveyorChainActor*>& GetChainsOfClient() const { return mConveyorChainActors; }

private:
	void AddLine(TArray<AQPBuildableConveyorBase*> conveyors);
	void RemoveLine(int32 bucket);
	/** Joins two lines. The conveyors of the shorter line are added to the longer one. */
	void JoinLines(int32 downstream, int32 upstream);
	/** Cuts the line on one side of a conveyor. The shorter part becomes a new line. */
	void CutLine(const AQPBuildableConveyorBase* conveyor, EConveyorLineEnd side);
	/**
	 * Puts the conveyor into the line of its neighbors `upstream` and `downstream`, in place of the old conveyor between them. Returns
	 * false if there is no old conveyor, or if the two conveyors differ in length or type.
	 */
	bool TakePlaceInLine(
		AQPBuildableConveyorBase* conveyor, const AQPBuildableConveyorBase* upstream, const AQPBuildableConveyorBase* downstream);
	/** Removes `count` conveyors from one end of a line, together with their items. Returns these conveyors. */
	TArray<AQPBuildableConveyorBase*> TakeOffLine(int32 bucket, int32 count, EConveyorLineEnd end);
	void MigrateConveyorGroupToChainActor(FConveyorTickGroup& line);
	/** Creates a group of lines for each worker thread. If the number of threads has changed, all lines are assigned again. */
	void UpdateWorkerGroups(int32 numWorkers);
	/**
	 * Assigns a line to a worker thread. Lines that are fed by the same building are ticked by the same thread, in the order of the
	 * building's outputs.
	 */
	void EnterWorkerGroup(FConveyorTickGroup& line);
	void LeaveWorkerGroup(FConveyorTickGroup& line);

	const AActor& Owner;
	/** Lines by their index, which is the bucket ID of their conveyors. */
	TArray<TUniquePtr<FConveyorTickGroup>> mConveyorTickGroup;
	TArray<FWorkerGroup> mConveyorBucketGroups;
	/** Lines that have changed since the last call of Update. */
	TSet<FConveyorTickGroup*> mConveyorGroupsPendingChainMigration;
	TArray<AQPConveyorChainActor*> mConveyorChainActors;
	/** For each building that feeds several lines, the worker group that ticks all these lines. */
	TMap<const AQPBuildable*, int32> mBuildableToSharedBucketIndexMap;
};
