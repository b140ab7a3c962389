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
	/** Building with several outputs that feeds this line, or null. One worker thread ticks all lines of this building. */
	const AQPBuildable* SharedFeeder = nullptr;
	/** Name of the feeder's output that is connected to this line. */
	FName FeedingOutput;

	/** Index of the worker group that ticks the line. A worker group contains the lines of one worker thread. */
	int32 WorkerGroup = INDEX_NONE;
	/** Number of conveyors when the line was assigned to its worker group. */
	int32 Load = 0;
};

/**
 * Groups conveyors into lines. A line contains connected conveyors, whose items are moved together by one worker thread.
 *
 * The buildable subsystem owns the only instance and calls Update at the start of each factory step. Chains (AQPConveyorChainActor) store
 * the items. Clients receive only the chains, and have no lines. Must be used only on the game thread.
 *
 * In names, "group" and "bucket" usually mean a line. Worker groups and mConveyorBucketGroups are different: each contains the lines of one
 * worker thread.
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

	/** Manages the conveyor lines of the world that contains `owner`. */
	explicit FQPConveyorLines(const AActor& owner) : Owner(owner) {}
	FQPConveyorLines(const FQPConveyorLines&) = delete;

	/** Returns false on clients, which have no lines of their own. */
	bool IsSimulated() const;

	void AddConveyor(AQPBuildableConveyorBase* conveyor);
	void RemoveConveyor(AQPBuildableConveyorBase* conveyor);
	/** Called after a splitter or merger was built into a belt. Splits the line where `conveyor` has lost a neighbor. */
	void SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor);
	/** Called when the input of the conveyor was connected or disconnected. */
	void OnFeederChanged(const AQPBuildableConveyorBase* conveyor);
	void ForgetFeeder(const AQPBuildable* building) { mBuildableToSharedBucketIndexMap.Remove(building); }
	/** Destroys the chain actor of the line `bucket` and returns its items to the conveyors. The next Update creates a new one. */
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
	/** Adds the conveyors of the shorter line to the longer one. */
	void JoinLines(int32 downstream, int32 upstream);
	/** Cuts the line on one side of a conveyor. The shorter part becomes a new line. */
	void CutLine(const AQPBuildableConveyorBase* conveyor, EConveyorLineEnd side);
	/** Puts `conveyor` into the line in place of an old one. Returns false if the old conveyor had another length or type. */
	bool TakePlaceInLine(
		AQPBuildableConveyorBase* conveyor, const AQPBuildableConveyorBase* upstream, const AQPBuildableConveyorBase* downstream);
	/** Removes `count` conveyors from one end of a line, together with their items. Returns these conveyors. */
	TArray<AQPBuildableConveyorBase*> TakeOffLine(int32 bucket, int32 count, EConveyorLineEnd end);
	void MigrateConveyorGroupToChainActor(FConveyorTickGroup& line);
	/** Creates a group of lines for each worker thread. If the number of threads has changed, all lines are assigned again. */
	void UpdateWorkerGroups(int32 numWorkers);
	/** Assigns a line to a worker thread. All lines that the same building feeds get the same thread. */
	void EnterWorkerGroup(FConveyorTickGroup& line);
	void LeaveWorkerGroup(FConveyorTickGroup& line);

	const AActor& Owner;
	/** Conveyor lines. The index is the bucket ID of their conveyors. */
	TArray<TUniquePtr<FConveyorTickGroup>> mConveyorTickGroup;
	TArray<FWorkerGroup> mConveyorBucketGroups;
	/** Lines that have changed since the last call of Update. */
	TSet<FConveyorTickGroup*> mConveyorGroupsPendingChainMigration;
	TArray<AQPConveyorChainActor*> mConveyorChainActors;
	/** For each building that feeds several lines, the worker group that ticks all these lines. */
	TMap<const AQPBuildable*, int32> mBuildableToSharedBucketIndexMap;
};
