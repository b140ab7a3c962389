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
	/** The downstream end, where items leave, comes first. */
	TArray<AQPBuildableConveyorBase*> Conveyors;
	/** Moves the items. Null until the next step where the line is new, or has given them back to its conveyors. */
	AQPConveyorChainActor* ChainActor = nullptr;
	/** Gives items to this line and may give to others: their workers would meet in it. */
	const AQPBuildable* SharedFeeder = nullptr;
	/** By which the feeder does it. */
	FName FeedingOutput;

	/** Whose worker ticks it, and what it counted there when it came. */
	int32 WorkerGroup = INDEX_NONE;
	int32 Load = 0;
};

/**
 * Sorts conveyors into lines: the items of those that are joined end to end are moved together, by one worker.
 *
 * The buildable subsystem has one, and each step of the factory begins with Update. Clients know no lines, only the chains that they are
 * told of. All of this belongs to the game thread.
 *
 * Names also call a line a group, and its number a bucket id; mConveyorBucketGroups says which lines go to which worker.
 */
class VARNHOLT_API FQPConveyorLines
{
public:
	/** Lines that one worker ticks, one after the other. */
	struct FWorkerGroup
	{
		TArray<FConveyorTickGroup*> Lines;
		int32 Load = 0;
	};

	/** In the world of that actor. */
	explicit FQPConveyorLines(const AActor& owner) : Owner(owner) {}
	FQPConveyorLines(const FQPConveyorLines&) = delete;

	/** Whether there are lines: wherever it is decided what belts carry. Those of clients only follow. */
	bool IsSimulated() const;

	void AddConveyor(AQPBuildableConveyorBase* conveyor);
	void RemoveConveyor(AQPBuildableConveyorBase* conveyor);
	/** Cuts a line where something was built in beside that conveyor. */
	void SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor);
	/** Another building gives items to that conveyor now, or none does. */
	void OnFeederChanged(const AQPBuildableConveyorBase* conveyor);
	void ForgetFeeder(const AQPBuildable* building) { mBuildableToSharedBucketIndexMap.Remove(building); }
	/** Gives the items of a line back to its conveyors, until the next step takes them over again. */
	void RemoveChainActorFromConveyorGroup(int32 bucket);
	/** Clients: moves its items from now on. */
	void AddConveyorChainActor(AQPConveyorChainActor* chain) { mConveyorChainActors.Add(chain); }
	void RemoveConveyorChainActor(AQPConveyorChainActor* chain) { mConveyorChainActors.RemoveSwap(chain); }

	/** Lines that have changed get a chain, or theirs takes over what is new, and a worker. */
	void Update(int32 numWorkers);

	const TArray<TUniquePtr<FConveyorTickGroup>>& GetLines() const { return mConveyorTickGroup; }
	const TArray<FWorkerGroup>& GetWorkerGroups() const { return mConveyorBucketGroups; }
	const TArray<AQPConveyorChainActor*>& GetChainsOfClient() const { return mConveyorChainActors; }

private:
	void AddLine(TArray<AQPBuildableConveyorBase*> conveyors);
	void RemoveLine(int32 bucket);
	/** The shorter line moves to the end of the longer one. */
	void JoinLines(int32 downstream, int32 upstream);
	/** On that side of a conveyor. The shorter part becomes a line of its own. */
	void CutLine(const AQPBuildableConveyorBase* conveyor, EConveyorLineEnd side);
	/** In place of the one between its neighbours, if it is as long. */
	bool TakePlaceInLine(
		AQPBuildableConveyorBase* conveyor, const AQPBuildableConveyorBase* upstream, const AQPBuildableConveyorBase* downstream);
	/** Takes that many off one end of a line, and out of its chain. */
	TArray<AQPBuildableConveyorBase*> TakeOffLine(int32 bucket, int32 count, EConveyorLineEnd end);
	void MigrateConveyorGroupToChainActor(FConveyorTickGroup& line);
	/** Makes as many groups for the workers as are wanted. If that changes, all lines are dealt out anew. */
	void UpdateWorkerGroups(int32 numWorkers);
	/** Lines that one building feeds are ticked by one worker, in the order of its outputs. */
	void EnterWorkerGroup(FConveyorTickGroup& line);
	void LeaveWorkerGroup(FConveyorTickGroup& line);

	const AActor& Owner;
	/** A conveyor's bucket id is an index here. */
	TArray<TUniquePtr<FConveyorTickGroup>> mConveyorTickGroup;
	TArray<FWorkerGroup> mConveyorBucketGroups;
	/** Lines that have changed since the last step. */
	TSet<FConveyorTickGroup*> mConveyorGroupsPendingChainMigration;
	TArray<AQPConveyorChainActor*> mConveyorChainActors;
	/** Lines that one building feeds stay together for good, whatever their loads. */
	TMap<const AQPBuildable*, int32> mBuildableToSharedBucketIndexMap;
};
