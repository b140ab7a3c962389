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

	void Extend(FConveyorTickGroup& line, int32 bucket, const TArray<AQPBuildableConveyorBase*>& conveyors, EConveyorLineEnd end)
	{
		for (AQPBuildableConveyorBase* const conveyor : conveyors)
		{
			conveyor->SetConveyorBucketID(bucket);
		}
		line.Conveyors.Insert(conveyors, end == EConveyorLineEnd::Output ? 0 : line.Conveyors.Num());
		line.IsFeederKnown &= end == EConveyorLineEnd::Output;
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
	if (upstream && downstream && TakePlaceInConveyorBucket(conveyor, upstream, downstream))
	{
		return;
	}
	// One that is replaced may still stand in the middle of the line, although its neighbours have turned to this one.
	if (downstream)
	{
		CutConveyorBucket(downstream, EConveyorLineEnd::Input);
	}
	if (upstream)
	{
		CutConveyorBucket(upstream, EConveyorLineEnd::Output);
	}
	if (!downstream && !upstream)
	{
		AddConveyorBucket({conveyor});
		return;
	}
	const int32 bucket = (downstream ? downstream : upstream)->GetConveyorBucketID();
	FConveyorTickGroup* const line = mConveyorTickGroup[bucket].Get();
	Extend(*line, bucket, {conveyor}, downstream ? EConveyorLineEnd::Input : EConveyorLineEnd::Output);
	mConveyorGroupsPendingChainMigration.Add(line);
	// Another building may feed it now.
	mConveyorBucketGroups.IsDirty |= downstream != nullptr;
	// Unless it closes a loop.
	if (upstream && upstream->GetConveyorBucketID() != bucket)
	{
		JoinConveyorBuckets(conveyor->GetConveyorBucketID(), upstream->GetConveyorBucketID());
	}
}

bool AQPBuildableSubsystem::TakePlaceInConveyorBucket(
	AQPBuildableConveyorBase* conveyor, const AQPBuildableConveyorBase* upstream, const AQPBuildableConveyorBase* downstream)
{
	const int32 bucket = downstream->GetConveyorBucketID();
	TArray<AQPBuildableConveyorBase*>& line = mConveyorTickGroup[bucket]->Conveyors;
	if (upstream->GetConveyorBucketID() != bucket || line.Last() == downstream)
	{
		return false;
	}
	const int32 place = line.Find(const_cast<AQPBuildableConveyorBase*>(downstream)) + 1;
	if (!line.IsValidIndex(place + 1) || line[place + 1] != upstream || line[place]->GetLength() != conveyor->GetLength() ||
		line[place]->GetIsConveyorLift() != conveyor->GetIsConveyorLift())
	{
		return false;
	}
	AQPBuildableConveyorBase* const old = Exchange(line[place], conveyor);
	conveyor->SetConveyorBucketID(bucket);
	if (AQPConveyorChainActor* const chain = old->GetConveyorChainActor())
	{
		chain->ReplaceConveyor(old, conveyor);
	}
	AddConveyorBucket({old});
	return true;
}

void AQPBuildableSubsystem::AddConveyorBucket(TArray<AQPBuildableConveyorBase*> conveyors)
{
	const int32 bucket = mConveyorTickGroup.Add(MakeUnique<FConveyorTickGroup>());
	Extend(*mConveyorTickGroup[bucket], bucket, conveyors, EConveyorLineEnd::Input);
	mConveyorGroupsPendingChainMigration.Add(mConveyorTickGroup[bucket].Get());
	mConveyorBucketGroups.IsDirty = true;
}

void AQPBuildableSubsystem::RemoveConveyorBucket(int32 bucket)
{
	mConveyorGroupsPendingChainMigration.Remove(mConveyorTickGroup[bucket].Get());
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

void AQPBuildableSubsystem::JoinConveyorBuckets(int32 downstream, int32 upstream)
{
	const bool growsUpstream = mConveyorTickGroup[downstream]->Conveyors.Num() >= mConveyorTickGroup[upstream]->Conveyors.Num();
	const int32 kept = growsUpstream ? downstream : upstream;
	const int32 old = growsUpstream ? upstream : downstream;
	RemoveChainActorFromConveyorGroup(old);
	FConveyorTickGroup* const line = mConveyorTickGroup[kept].Get();
	Extend(*line, kept, mConveyorTickGroup[old]->Conveyors, growsUpstream ? EConveyorLineEnd::Input : EConveyorLineEnd::Output);
	mConveyorGroupsPendingChainMigration.Add(line);
	RemoveConveyorBucket(old);
}

void AQPBuildableSubsystem::RemoveChainActorFromConveyorGroup(int32 bucket)
{
	if (AQPConveyorChainActor* const chain = Exchange(mConveyorTickGroup[bucket]->ChainActor, nullptr))
	{
		chain->MoveItemsFromChainToBelts();
		chain->Destroy();
		mConveyorGroupsPendingChainMigration.Add(mConveyorTickGroup[bucket].Get());
	}
}

void AQPBuildableSubsystem::MigrateConveyorGroupsToChainActors()
{
	for (FConveyorTickGroup* const line : mConveyorGroupsPendingChainMigration)
	{
		MigrateConveyorGroupToChainActor(*line);
	}
	mConveyorGroupsPendingChainMigration.Reset();
}

void AQPBuildableSubsystem::MigrateConveyorGroupToChainActor(FConveyorTickGroup& line)
{
	const TConstArrayView<AQPBuildableConveyorBase*> conveyors = line.Conveyors;
	if (line.ChainActor)
	{
		int32 numAhead = 0;
		while (!conveyors[numAhead]->GetConveyorChainActor())
		{
			++numAhead;
		}
		const int32 numBehind = conveyors.Num() - numAhead - line.ChainActor->GetNumConveyors();
		if (numAhead > 0)
		{
			line.ChainActor->AddConveyors(conveyors.Left(numAhead), EConveyorLineEnd::Output);
		}
		if (numBehind > 0)
		{
			line.ChainActor->AddConveyors(conveyors.Right(numBehind), EConveyorLineEnd::Input);
		}
		if (line.ChainActor->GetClass() == AQPConveyorChainActor::GetClassForLength(line.ChainActor->GetLengthOfBelts()))
		{
			return;
		}
		// Players hear of it from another distance.
		line.ChainActor->MoveItemsFromChainToBelts();
		line.ChainActor->Destroy();
	}
	double length = 0.;
	for (const AQPBuildableConveyorBase* const conveyor : conveyors)
	{
		length += conveyor->GetIsConveyorLift() ? 0. : conveyor->GetLength();
	}
	line.ChainActor = GetWorld()->SpawnActor<AQPConveyorChainActor>(
		AQPConveyorChainActor::GetClassForLength(length), conveyors[0]->GetActorLocation(), FRotator::ZeroRotator);
	line.ChainActor->AddConveyors(conveyors, EConveyorLineEnd::Input);
}

// clang-format off
void AQPBuildableSubsystem::RemoveConveyor(AQPBuildableConveyorBase* conveyorToRemove)
{
	const int32 bucketID = conveyorToRemove->GetConveyorBucketID();
	if (bucketID == INDEX_NONE)
	{
		return;
	}
	const int32 index = mConveyorTickGroup[bucketID]->Conveyors.Find(conveyorToRemove);
	if (index == INDEX_NONE)
	{
		check(mConveyorTickGroup[ bucketID ]->Conveyors.Contains( conveyorToRemove ));
	}
	if (index > 0 && index < mConveyorTickGroup[bucketID]->Conveyors.Num() - 1)
	{
		CutConveyorBucket(conveyorToRemove, EConveyorLineEnd::Output);
	}
	const int32 bucket = conveyorToRemove->GetConveyorBucketID();
	const bool isFirst = mConveyorTickGroup[bucket]->Conveyors[0] == conveyorToRemove;
	TakeConveyorsFromBucket(bucket, 1, isFirst ? EConveyorLineEnd::Output : EConveyorLineEnd::Input);
	conveyorToRemove->SetConveyorBucketID(INDEX_NONE);
	if (mConveyorTickGroup[bucket]->Conveyors.IsEmpty())
	{
		RemoveConveyorBucket(bucket);
	}
}
// clang-format on

TArray<AQPBuildableConveyorBase*> AQPBuildableSubsystem::TakeConveyorsFromBucket(int32 bucket, int32 count, EConveyorLineEnd end)
{
	FConveyorTickGroup& line = *mConveyorTickGroup[bucket];
	const int32 first = end == EConveyorLineEnd::Output ? 0 : line.Conveyors.Num() - count;
	TArray<AQPBuildableConveyorBase*> taken(line.Conveyors.GetData() + first, count);
	line.Conveyors.RemoveAt(first, count, false);
	line.IsFeederKnown &= end == EConveyorLineEnd::Output;
	mConveyorBucketGroups.IsDirty |= end == EConveyorLineEnd::Input;
	mConveyorGroupsPendingChainMigration.Add(&line);
	if (line.ChainActor)
	{
		// Those that came since the last step are not in it yet.
		int32 numInChain = 0;
		for (const AQPBuildableConveyorBase* const conveyor : taken)
		{
			numInChain += conveyor->GetConveyorChainActor() != nullptr;
		}
		if (numInChain == line.ChainActor->GetNumConveyors())
		{
			RemoveChainActorFromConveyorGroup(bucket);
		}
		else if (numInChain > 0)
		{
			line.ChainActor->ReleaseConveyors(numInChain, end);
		}
	}
	return taken;
}

void AQPBuildableSubsystem::CutConveyorBucket(const AQPBuildableConveyorBase* conveyor, EConveyorLineEnd side)
{
	const int32 bucket = conveyor->GetConveyorBucketID();
	const TArray<AQPBuildableConveyorBase*>& line = mConveyorTickGroup[bucket]->Conveyors;
	if (conveyor == (side == EConveyorLineEnd::Input ? line.Last() : line[0]))
	{
		return;
	}
	const int32 numDownstream =
		line.Find(const_cast<AQPBuildableConveyorBase*>(conveyor)) + (side == EConveyorLineEnd::Input ? 1 : 0);
	const int32 numUpstream = line.Num() - numDownstream;
	const AQPBuildableConveyorBase* const outputEnd = line[0];
	const AQPBuildableConveyorBase* const inputEnd = line.Last();
	AddConveyorBucket(numUpstream <= numDownstream ? TakeConveyorsFromBucket(bucket, numUpstream, EConveyorLineEnd::Input)
												   : TakeConveyorsFromBucket(bucket, numDownstream, EConveyorLineEnd::Output));
	if (GetConnectedConveyorBelt(inputEnd->GetConnection0()) == outputEnd)
	{
		// It was a loop, and is a line now.
		JoinConveyorBuckets(inputEnd->GetConveyorBucketID(), outputEnd->GetConveyorBucketID());
	}
}

void AQPBuildableSubsystem::SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor)
{
	if (conveyor->GetConveyorBucketID() == INDEX_NONE)
	{
		return;
	}
	if (!GetConnectedConveyorBelt(conveyor->GetConnection0()))
	{
		CutConveyorBucket(conveyor, EConveyorLineEnd::Input);
	}
	if (!GetConnectedConveyorBelt(conveyor->GetConnection1()))
	{
		CutConveyorBucket(conveyor, EConveyorLineEnd::Output);
	}
}

void AQPBuildableSubsystem::OnFeederChanged(const AQPBuildableConveyorBase* conveyor)
{
	const int32 bucket = conveyor->GetConveyorBucketID();
	if (bucket != INDEX_NONE && mConveyorTickGroup[bucket]->Conveyors.Last() == conveyor)
	{
		mConveyorTickGroup[bucket]->IsFeederKnown = false;
		mConveyorBucketGroups.IsDirty = true;
	}
}

void AQPBuildableSubsystem::RebuildConveyorBucketGroups(bool isGrouped, bool balanceLoad)
{
	mConveyorBucketGroups.IsDirty = false;
	const int32 numGroups = isGrouped ? mCurrentTickGroupCount : mConveyorTickGroup.Num();
	mConveyorBucketGroups.Clear(numGroups);
	TArray<int32> loads;
	loads.SetNumZeroed(numGroups);
	// The least loaded on top, of several the first. Loads only grow: who has more than is noted here sinks when its turn comes.
	struct FNotedLoad
	{
		int32 Load;
		int32 Group;
		bool operator<(const FNotedLoad& other) const { return Load < other.Load || (Load == other.Load && Group < other.Group); }
	};
	TArray<FNotedLoad> byLoad;
	byLoad.Reserve(numGroups);
	for (int32 group = 0; group < numGroups; ++group)
	{
		byLoad.Add({0, group});
	}
	const auto findLeastLoaded = [&]
	{
		while (byLoad.HeapTop().Load != loads[byLoad.HeapTop().Group])
		{
			FNotedLoad top;
			byLoad.HeapPop(top, false);
			byLoad.HeapPush({loads[top.Group], top.Group});
		}
		return byLoad.HeapTop().Group;
	};

	TMap<const AQPBuildable*, int32> firstLines;
	for (int32 bucket = 0; bucket < mConveyorTickGroup.Num(); ++bucket)
	{
		FConveyorTickGroup* const line = mConveyorTickGroup[bucket].Get();
		if (!Exchange(line->IsFeederKnown, true))
		{
			line->SharedFeeder = GetSharedFeeder(line->Conveyors.Last());
		}
		const AQPBuildable* const feeder = line->SharedFeeder;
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
	for (auto& lines : mConveyorBucketGroups.Groups)
	{
		TMap<const AQPBuildable*, TArray<int32>> places;
		for (int32 index = 0; index < lines.Num(); ++index)
		{
			if (lines[index]->SharedFeeder)
			{
				places.FindOrAdd(lines[index]->SharedFeeder).Add(index);
			}
		}
		for (const auto& [feeder, own] : places)
		{
			TArray<FConveyorTickGroup*> sorted;
			for (const int32 index : own)
			{
				sorted.Add(lines[index]);
			}
			sorted.Sort(
				[](const FConveyorTickGroup& a, const FConveyorTickGroup& b)
				{
					return a.Conveyors.Last()->GetConnection0()->GetConnection()->GetName() <
						   b.Conveyors.Last()->GetConnection0()->GetConnection()->GetName();
				});
			for (int32 index = 0; index < own.Num(); ++index)
			{
				lines[own[index]] = sorted[index];
			}
		}
	}
}
