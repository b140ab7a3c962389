// Sorts conveyors into lines: the items of those that are joined end to end are moved together, by one worker.

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"

namespace
{
	/** The conveyor at the other side of a connection, if it belongs to a line. */
	AQPBuildableConveyorBase* GetConnectedConveyorBelt(const UQPFactoryConnectionComponent* end)
	{
		const UQPFactoryConnectionComponent* const other = end ? end->GetConnection() : nullptr;
		AQPBuildableConveyorBase* const conveyor = other ? Cast<AQPBuildableConveyorBase>(other->GetOuterBuildable()) : nullptr;
		return conveyor && conveyor->GetConveyorBucketID() != INDEX_NONE ? conveyor : nullptr;
	}

	/** The building that feeds a line, if it may feed several: their workers would meet in it. */
	AQPBuildable* GetSharedFeeder(const AQPBuildableConveyorBase* upstreamEnd)
	{
		const UQPFactoryConnectionComponent* const input = upstreamEnd->GetConnection0();
		const UQPFactoryConnectionComponent* const other = input ? input->GetConnection() : nullptr;
		AQPBuildable* const feeder = other ? other->GetOuterBuildable() : nullptr;
		return IsValid(feeder) && feeder->GetNumFactoryOutputsCached() > 1 ? feeder : nullptr;
	}
}

bool AQPBuildableSubsystem::SimulatesConveyors() const
{
	return !GetWorld()->IsNetMode(NM_Client);
}

void AQPBuildableSubsystem::AddConveyor(AQPBuildableConveyorBase* conveyor)
{
	if (!SimulatesConveyors())
	{
		return;
	}
	const AQPBuildableConveyorBase* const upstream = GetConnectedConveyorBelt(conveyor->GetConnection0());
	const AQPBuildableConveyorBase* const downstream = GetConnectedConveyorBelt(conveyor->GetConnection1());
	mHasLinesWithoutChain = true;
	int32 bucket;
	if (downstream)
	{
		bucket = downstream->GetConveyorBucketID();
		RemoveChainActorFromConveyorGroup(bucket);
		mConveyorTickGroup[bucket]->Conveyors.Add(conveyor);
	}
	else if (upstream)
	{
		bucket = upstream->GetConveyorBucketID();
		RemoveChainActorFromConveyorGroup(bucket);
		mConveyorTickGroup[bucket]->Conveyors.Insert(conveyor, 0);
	}
	else
	{
		bucket = mConveyorTickGroup.Add(MakeUnique<FConveyorTickGroup>());
		mConveyorTickGroup[bucket]->Conveyors.Add(conveyor);
	}
	conveyor->SetConveyorBucketID(bucket);

	// It joins two lines: the upstream one moves behind it.
	if (upstream && upstream->GetConveyorBucketID() != bucket)
	{
		const int32 old = upstream->GetConveyorBucketID();
		RemoveChainActorFromConveyorGroup(old);
		for (AQPBuildableConveyorBase* const moved : mConveyorTickGroup[old]->Conveyors)
		{
			mConveyorTickGroup[bucket]->Conveyors.Add(moved);
			moved->SetConveyorBucketID(bucket);
		}
		RemoveConveyorBucket(old);
	}
}

void AQPBuildableSubsystem::RemoveChainActorFromConveyorGroup(int32 bucket)
{
	if (AQPConveyorChainActor* const chain = Exchange(mConveyorTickGroup[bucket]->ChainActor, nullptr))
	{
		chain->MoveItemsFromChainToBelts();
		chain->Destroy();
		mHasLinesWithoutChain = true;
	}
}

void AQPBuildableSubsystem::MigrateConveyorGroupsToChainActors()
{
	if (!Exchange(mHasLinesWithoutChain, false))
	{
		return;
	}
	for (const TUniquePtr<FConveyorTickGroup>& line : mConveyorTickGroup)
	{
		if (!line->ChainActor)
		{
			float length = 0.f;
			for (const AQPBuildableConveyorBase* const conveyor : line->Conveyors)
			{
				length += conveyor->GetIsConveyorLift() ? 0.f : conveyor->GetLength();
			}
			// Who is near is measured from the middle.
			const FVector middle = line->Conveyors[line->Conveyors.Num() / 2]->GetActorLocation();
			line->ChainActor = GetWorld()->SpawnActor<AQPConveyorChainActor>(
				AQPConveyorChainActor::GetClassForLength(length), middle, FRotator::ZeroRotator);
			line->ChainActor->BuildChain(line->Conveyors);
		}
	}
}

// clang-format off
void AQPBuildableSubsystem::RemoveConveyor(AQPBuildableConveyorBase* conveyorToRemove)
{
	const int32 bucketID = conveyorToRemove->GetConveyorBucketID();
	if (bucketID == INDEX_NONE)
	{
		return;
	}
	check(mConveyorTickGroup[ bucketID ]->Conveyors.Contains( conveyorToRemove ));
	RemoveChainActorFromConveyorGroup(bucketID);
	const TArray<AQPBuildableConveyorBase*>& conveyors = mConveyorTickGroup[bucketID]->Conveyors;
	if (conveyorToRemove != conveyors[0] && conveyorToRemove != conveyors.Last())
	{
		// What is still joined finds together again, on each side of the gap.
		for (AQPBuildableConveyorBase* const member : DissolveConveyorBucket(bucketID))
		{
			if (member != conveyorToRemove)
			{
				AddConveyor(member);
			}
		}
	}
	else
	{
		RemoveConveyorFromBucket(conveyorToRemove);
	}
}
// clang-format on

void AQPBuildableSubsystem::RemoveConveyorFromBucket(AQPBuildableConveyorBase* conveyor)
{
	const int32 bucket = conveyor->GetConveyorBucketID();
	conveyor->SetConveyorBucketID(INDEX_NONE);
	mConveyorTickGroup[bucket]->Conveyors.Remove(conveyor);
	if (mConveyorTickGroup[bucket]->Conveyors.IsEmpty())
	{
		RemoveConveyorBucket(bucket);
	}
}

TArray<AQPBuildableConveyorBase*> AQPBuildableSubsystem::DissolveConveyorBucket(int32 bucket)
{
	TArray<AQPBuildableConveyorBase*> line = MoveTemp(mConveyorTickGroup[bucket]->Conveyors);
	for (AQPBuildableConveyorBase* const member : line)
	{
		member->SetConveyorBucketID(INDEX_NONE);
	}
	RemoveConveyorBucket(bucket);
	return line;
}

void AQPBuildableSubsystem::RemoveConveyorBucket(int32 bucket)
{
	// The groups point to the line that goes.
	mConveyorBucketGroups.IsDirty = true;
	mConveyorTickGroup.RemoveAtSwap(bucket);
	if (mConveyorTickGroup.IsValidIndex(bucket))
	{
		for (AQPBuildableConveyorBase* const moved : mConveyorTickGroup[bucket]->Conveyors)
		{
			moved->SetConveyorBucketID(bucket);
		}
	}
}

void AQPBuildableSubsystem::SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor)
{
	if (conveyor->GetConveyorBucketID() == INDEX_NONE)
	{
		return;
	}
	RemoveChainActorFromConveyorGroup(conveyor->GetConveyorBucketID());
	for (AQPBuildableConveyorBase* const member : DissolveConveyorBucket(conveyor->GetConveyorBucketID()))
	{
		AddConveyor(member);
	}
	mConveyorBucketGroups.IsDirty = true;
}

void AQPBuildableSubsystem::RebuildConveyorBucketGroups(bool isGrouped, bool balanceLoad)
{
	mConveyorBucketGroups.IsDirty = false;
	const int32 numGroups = isGrouped ? mCurrentTickGroupCount : mConveyorTickGroup.Num();
	mConveyorBucketGroups.Clear(numGroups);
	TArray<int32> loads;
	loads.SetNumZeroed(numGroups);
	const auto findLeastLoaded = [&loads]
	{
		int32 least = 0;
		for (int32 group = 1; group < loads.Num(); ++group)
		{
			least = loads[group] < loads[least] ? group : least;
		}
		return least;
	};

	TMap<const AQPBuildable*, int32> firstLines;
	for (int32 bucket = 0; bucket < mConveyorTickGroup.Num(); ++bucket)
	{
		FConveyorTickGroup* const line = mConveyorTickGroup[bucket].Get();
		// Asked only now: buildings also take over lines that stand already.
		const AQPBuildable* const feeder = GetSharedFeeder(line->Conveyors.Last());
		int32 group;
		if (!isGrouped)
		{
			group = feeder ? firstLines.FindOrAdd(feeder, bucket) : bucket;
		}
		else if (!balanceLoad)
		{
			group = feeder ? 0 : bucket % numGroups;
		}
		else if (const int32* const known = feeder ? mBuildableToSharedBucketIndexMap.Find(feeder) : nullptr;
				 known && *known < numGroups)
		{
			group = *known;
		}
		else
		{
			group = findLeastLoaded();
			if (feeder)
			{
				mBuildableToSharedBucketIndexMap.Add(feeder, group);
			}
		}
		mConveyorBucketGroups.Groups[group].Add(line);
		loads[group] += line->Conveyors.Num();
	}
}
