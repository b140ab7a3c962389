#include "Conveyors/QPConveyorLines.h"

#include "Buildables/QPBuildable.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Engine/World.h"
#include "HAL/IConsoleManager.h"

namespace
{
	TAutoConsoleVariable<int32> UseGroupedConveyors(TEXT("t.UseGroupedParallelConveyorsTick"), 1,
		TEXT("Enable / Disable Grouping of conveyors to create longer threads\n"), ECVF_RenderThreadSafe | ECVF_Scalability);
	TAutoConsoleVariable<int32> UseConveyorLoadBalancing(TEXT("t.UseParallelConveyorLoadBalancing"), 1,
		TEXT("Enable / Disable load balancing across conveyor groups\n"), ECVF_RenderThreadSafe | ECVF_Scalability);

	/** Returns the conveyor connected to the given end. Null if there is none, or if it belongs to no line. */
	AQPBuildableConveyorBase* GetConnectedConveyorBelt(const UQPFactoryConnectionComponent* end)
	{
		const UQPFactoryConnectionComponent* const other = end ? end->GetConnection() : nullptr;
		AQPBuildableConveyorBase* const conveyor = other ? Cast<AQPBuildableConveyorBase>(other->GetOuterBuildable()) : nullptr;
		return conveyor && conveyor->GetConveyorBucketID() != INDEX_NONE ? conveyor : nullptr;
	}

	void FindSharedFeeder(FConveyorTickGroup& line)
	{
		const UQPFactoryConnectionComponent* const input = line.Conveyors.Last()->GetConnection0();
		const UQPFactoryConnectionComponent* const output = input ? input->GetConnection() : nullptr;
		const AQPBuildable* const feeder = output ? output->GetOuterBuildable() : nullptr;
		const bool isShared = IsValid(feeder) && feeder->GetNumFactoryOutputsCached() > 1;
		line.SharedFeeder = isShared ? feeder : nullptr;
		line.FeedingOutput = isShared ? output->GetFName() : FName();
	}

	void Extend(FConveyorTickGroup& line, int32 bucket, const TArray<AQPBuildableConveyorBase*>& conveyors, EConveyorLineEnd end)
	{
		for (AQPBuildableConveyorBase* const conveyor : conveyors)
		{
			conveyor->SetConveyorBucketID(bucket);
		}
		line.Conveyors.Insert(conveyors, end == EConveyorLineEnd::Output ? 0 : line.Conveyors.Num());
	}
}

bool FQPConveyorLines::IsSimulated() const
{
	return !Owner.GetWorld()->IsNetMode(NM_Client);
}

void FQPConveyorLines::AddConveyor(AQPBuildableConveyorBase* conveyor)
{
	if (!IsSimulated())
	{
		return;
	}
	const AQPBuildableConveyorBase* const upstream = GetConnectedConveyorBelt(conveyor->GetConnection0());
	const AQPBuildableConveyorBase* const downstream = GetConnectedConveyorBelt(conveyor->GetConnection1());
	if (upstream && downstream && TakePlaceInLine(conveyor, upstream, downstream))
	{
		return;
	}
	// The neighbors may still belong to the line of an old conveyor that was replaced. Removes them from that line.
	if (downstream)
	{
		CutLine(downstream, EConveyorLineEnd::Input);
	}
	if (upstream)
	{
		CutLine(upstream, EConveyorLineEnd::Output);
	}
	if (!downstream && !upstream)
	{
		AddLine({conveyor});
		return;
	}
	const int32 bucket = (downstream ? downstream : upstream)->GetConveyorBucketID();
	FConveyorTickGroup* const line = mConveyorTickGroup[bucket].Get();
	Extend(*line, bucket, {conveyor}, downstream ? EConveyorLineEnd::Input : EConveyorLineEnd::Output);
	mConveyorGroupsPendingChainMigration.Add(line);
	// If both neighbors are in the same line, the conveyor closes a loop and there is nothing to join.
	if (upstream && upstream->GetConveyorBucketID() != bucket)
	{
		JoinLines(conveyor->GetConveyorBucketID(), upstream->GetConveyorBucketID());
	}
}

bool FQPConveyorLines::TakePlaceInLine(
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
	AddLine({old});
	return true;
}

void FQPConveyorLines::AddLine(TArray<AQPBuildableConveyorBase*> conveyors)
{
	const int32 bucket = mConveyorTickGroup.Add(MakeUnique<FConveyorTickGroup>());
	Extend(*mConveyorTickGroup[bucket], bucket, conveyors, EConveyorLineEnd::Input);
	mConveyorGroupsPendingChainMigration.Add(mConveyorTickGroup[bucket].Get());
}

void FQPConveyorLines::RemoveLine(int32 bucket)
{
	mConveyorGroupsPendingChainMigration.Remove(mConveyorTickGroup[bucket].Get());
	LeaveWorkerGroup(*mConveyorTickGroup[bucket]);
	mConveyorTickGroup.RemoveAtSwap(bucket);
	if (mConveyorTickGroup.IsValidIndex(bucket))
	{
		for (AQPBuildableConveyorBase* const moved : mConveyorTickGroup[bucket]->Conveyors)
		{
			moved->SetConveyorBucketID(bucket);
		}
	}
}

void FQPConveyorLines::JoinLines(int32 downstream, int32 upstream)
{
	const bool growsUpstream = mConveyorTickGroup[downstream]->Conveyors.Num() >= mConveyorTickGroup[upstream]->Conveyors.Num();
	const int32 kept = growsUpstream ? downstream : upstream;
	const int32 old = growsUpstream ? upstream : downstream;
	RemoveChainActorFromConveyorGroup(old);
	FConveyorTickGroup* const line = mConveyorTickGroup[kept].Get();
	Extend(*line, kept, mConveyorTickGroup[old]->Conveyors, growsUpstream ? EConveyorLineEnd::Input : EConveyorLineEnd::Output);
	mConveyorGroupsPendingChainMigration.Add(line);
	RemoveLine(old);
}

void FQPConveyorLines::RemoveChainActorFromConveyorGroup(int32 bucket)
{
	if (AQPConveyorChainActor* const chain = Exchange(mConveyorTickGroup[bucket]->ChainActor, nullptr))
	{
		chain->MoveItemsFromChainToBelts();
		chain->Destroy();
		mConveyorGroupsPendingChainMigration.Add(mConveyorTickGroup[bucket].Get());
	}
}

void FQPConveyorLines::Update(int32 numWorkers)
{
	UpdateWorkerGroups(numWorkers);
	for (FConveyorTickGroup* const line : mConveyorGroupsPendingChainMigration)
	{
		MigrateConveyorGroupToChainActor(*line);
		LeaveWorkerGroup(*line);
		EnterWorkerGroup(*line);
	}
	mConveyorGroupsPendingChainMigration.Reset();
}

void FQPConveyorLines::MigrateConveyorGroupToChainActor(FConveyorTickGroup& line)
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
		// Longer lines need a chain class with a larger replication distance. Replaces the chain, because it has the wrong class now.
		line.ChainActor->MoveItemsFromChainToBelts();
		line.ChainActor->Destroy();
	}
	double length = 0.;
	for (const AQPBuildableConveyorBase* const conveyor : conveyors)
	{
		length += conveyor->GetIsConveyorLift() ? 0. : conveyor->GetLength();
	}
	line.ChainActor = Owner.GetWorld()->SpawnActor<AQPConveyorChainActor>(
		AQPConveyorChainActor::GetClassForLength(length), conveyors[0]->GetActorLocation(), FRotator::ZeroRotator);
	line.ChainActor->AddConveyors(conveyors, EConveyorLineEnd::Input);
}

void FQPConveyorLines::RemoveConveyor(AQPBuildableConveyorBase* conveyorToRemove)
{
	const int32 bucketID = conveyorToRemove->GetConveyorBucketID();
	if (bucketID == INDEX_NONE)
	{
		return;
	}
	const int32 index = mConveyorTickGroup[bucketID]->Conveyors.Find(conveyorToRemove);
	if (index == INDEX_NONE)
	{
		// Server operators search their logs for the text of this assertion, including its blanks.
		// clang-format off
		check(mConveyorTickGroup[ bucketID ]->Conveyors.Contains( conveyorToRemove ));
		// clang-format on
	}
	if (index > 0 && index < mConveyorTickGroup[bucketID]->Conveyors.Num() - 1)
	{
		CutLine(conveyorToRemove, EConveyorLineEnd::Output);
	}
	const int32 bucket = conveyorToRemove->GetConveyorBucketID();
	const bool isFirst = mConveyorTickGroup[bucket]->Conveyors[0] == conveyorToRemove;
	TakeOffLine(bucket, 1, isFirst ? EConveyorLineEnd::Output : EConveyorLineEnd::Input);
	conveyorToRemove->SetConveyorBucketID(INDEX_NONE);
	if (mConveyorTickGroup[bucket]->Conveyors.IsEmpty())
	{
		RemoveLine(bucket);
	}
}

TArray<AQPBuildableConveyorBase*> FQPConveyorLines::TakeOffLine(int32 bucket, int32 count, EConveyorLineEnd end)
{
	FConveyorTickGroup& line = *mConveyorTickGroup[bucket];
	const int32 first = end == EConveyorLineEnd::Output ? 0 : line.Conveyors.Num() - count;
	TArray<AQPBuildableConveyorBase*> taken(line.Conveyors.GetData() + first, count);
	line.Conveyors.RemoveAt(first, count, false);
	mConveyorGroupsPendingChainMigration.Add(&line);
	if (line.ChainActor)
	{
		// Conveyors that were added since the last call of Update() are not in the chain yet.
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

void FQPConveyorLines::CutLine(const AQPBuildableConveyorBase* conveyor, EConveyorLineEnd side)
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
	AddLine(numUpstream <= numDownstream ? TakeOffLine(bucket, numUpstream, EConveyorLineEnd::Input)
										 : TakeOffLine(bucket, numDownstream, EConveyorLineEnd::Output));
	if (GetConnectedConveyorBelt(inputEnd->GetConnection0()) == outputEnd)
	{
		// The line was a loop, so the two parts are still connected at their other ends. Joins them there.
		JoinLines(inputEnd->GetConveyorBucketID(), outputEnd->GetConveyorBucketID());
	}
}

void FQPConveyorLines::SplitConveyorGroupFromAttachment(AQPBuildableConveyorBase* conveyor)
{
	if (conveyor->GetConveyorBucketID() == INDEX_NONE)
	{
		return;
	}
	if (!GetConnectedConveyorBelt(conveyor->GetConnection0()))
	{
		CutLine(conveyor, EConveyorLineEnd::Input);
	}
	if (!GetConnectedConveyorBelt(conveyor->GetConnection1()))
	{
		CutLine(conveyor, EConveyorLineEnd::Output);
	}
}

void FQPConveyorLines::OnFeederChanged(const AQPBuildableConveyorBase* conveyor)
{
	const int32 bucket = conveyor->GetConveyorBucketID();
	if (bucket == INDEX_NONE)
	{
		return;
	}
	const AQPBuildableConveyorBase* const upstream = GetConnectedConveyorBelt(conveyor->GetConnection0());
	if (upstream && upstream->GetConveyorBucketID() != bucket)
	{
		// Connected conveyors have to be in the same line. Otherwise, two worker threads would access the items at the connection.
		CutLine(conveyor, EConveyorLineEnd::Input);
		CutLine(upstream, EConveyorLineEnd::Output);
		JoinLines(conveyor->GetConveyorBucketID(), upstream->GetConveyorBucketID());
	}
	else if (mConveyorTickGroup[bucket]->Conveyors.Last() == conveyor)
	{
		mConveyorGroupsPendingChainMigration.Add(mConveyorTickGroup[bucket].Get());
	}
}

void FQPConveyorLines::UpdateWorkerGroups(int32 numWorkers)
{
	const int32 numGroups = UseGroupedConveyors.GetValueOnGameThread() ? numWorkers : mConveyorTickGroup.Num();
	if (numGroups == mConveyorBucketGroups.Num())
	{
		return;
	}
	mConveyorBucketGroups.Reset();
	mConveyorBucketGroups.SetNum(numGroups);
	for (const TUniquePtr<FConveyorTickGroup>& line : mConveyorTickGroup)
	{
		line->WorkerGroup = INDEX_NONE;
		mConveyorGroupsPendingChainMigration.Add(line.Get());
	}
}

void FQPConveyorLines::EnterWorkerGroup(FConveyorTickGroup& line)
{
	FindSharedFeeder(line);
	const AQPBuildable* const feeder = line.SharedFeeder;
	const int32 bucket = line.Conveyors[0]->GetConveyorBucketID();
	const int32* const known = feeder ? mBuildableToSharedBucketIndexMap.Find(feeder) : nullptr;
	int32 number = 0;
	if (known && *known < mConveyorBucketGroups.Num())
	{
		number = *known;
	}
	else if (!UseGroupedConveyors.GetValueOnGameThread() || !UseConveyorLoadBalancing.GetValueOnGameThread())
	{
		number = bucket % mConveyorBucketGroups.Num();
	}
	else
	{
		for (int32 other = 1; other < mConveyorBucketGroups.Num(); ++other)
		{
			number = mConveyorBucketGroups[other].Load < mConveyorBucketGroups[number].Load ? other : number;
		}
	}
	if (feeder)
	{
		mBuildableToSharedBucketIndexMap.Add(feeder, number);
	}
	FWorkerGroup& group = mConveyorBucketGroups[number];
	const int32 next =
		feeder ? group.Lines.IndexOfByPredicate([&](const FConveyorTickGroup* other)
					 { return other->SharedFeeder == feeder && line.FeedingOutput.LexicalLess(other->FeedingOutput); })
			   : INDEX_NONE;
	group.Lines.Insert(&line, next == INDEX_NONE ? group.Lines.Num() : next);
	line.WorkerGroup = number;
	line.Load = line.Conveyors.Num();
	group.Load += line.Load;
}

void FQPConveyorLines::LeaveWorkerGroup(FConveyorTickGroup& line)
{
	if (line.WorkerGroup != INDEX_NONE)
	{
		FWorkerGroup& group = mConveyorBucketGroups[Exchange(line.WorkerGroup, INDEX_NONE)];
		group.Lines.RemoveSingle(&line);
		group.Load -= line.Load;
	}
}
