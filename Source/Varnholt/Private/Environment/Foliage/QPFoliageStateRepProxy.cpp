#include "Environment/Foliage/QPFoliageStateRepProxy.h"

#include "Engine/World.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "Net/Replication.h"
#include "Player/QPServerCall.h"

// Contents of a bundle

namespace
{
	/** Records that an array was sent to a client. The array does not change afterwards, so it is sent only once. */
	class FWholeSent final : public INetDeltaBaseState
	{
	public:
		bool IsStateEqual(INetDeltaBaseState* other) override { return other != nullptr; }
	};
}

bool FFoliageRemovalHashArray::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	if (info.Writer && !info.OldState && !Items.IsEmpty())
	{
		*info.NewState = MakeShared<FWholeSent>();
		int32 count = Items.Num();
		*info.Writer << count;
		for (FFoliageLocationHash& item : Items)
		{
			*info.Writer << item.Hash;
		}
		return true;
	}
	if (!info.Reader)
	{
		return false;
	}
	int32 count = 0;
	*info.Reader << count;
	if (!info.Reader->AcceptCount(count, sizeof(uint32), sizeof(FFoliageLocationHash)))
	{
		return false;
	}
	TArray<int32> added;
	Items.SetNum(count);
	for (int32 index = 0; index < count; ++index)
	{
		*info.Reader << Items[index].Hash;
		added.Add(index);
	}
	if (!info.Reader->IsError())
	{
		OnHashesAdded.ExecuteIfBound(added, count);
	}
	return true;
}

void UQPFoliageRemovalBundle::PostInitProperties()
{
	Super::PostInitProperties();
	ReplicationBuffer.OnHashesAdded.BindUObject(this, &UQPFoliageRemovalBundle::OnHashesAdded);
}

void UQPFoliageRemovalBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPFoliageRemovalBundle, ReplicationBuffer, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPFoliageRemovalBundle, FoliageType, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPFoliageRemovalBundle, FoliageCell, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPFoliageRemovalBundle, NumHashes, COND_InitialOnly);
}

void UQPFoliageRemovalBundle::OnHashesAdded(const TArrayView<int32>& addedIndices, int32 finalSize)
{
	AQPFoliageStateRepProxy* const proxy = CastChecked<AQPFoliageStateRepProxy>(GetOuter());
	TSet<uint32> hashes;
	for (const int32 index : addedIndices)
	{
		hashes.Add(ReplicationBuffer.Items[index].Hash);
	}
	AQPFoliageRemovalSubsystem* const subsystem = AQPFoliageRemovalSubsystem::Get(proxy->GetWorld());
	if (subsystem && FoliageType && !hashes.IsEmpty())
	{
		subsystem->RemoveFoliageInstanceHashes(nullptr, FoliageCell, FoliageType, hashes);
	}
	if (finalSize == NumHashes)
	{
		proxy->Server_ConfirmFullyReplicated(this);
	}
}

// Proxy that sends the removed plants to one player

AQPFoliageStateRepProxy::AQPFoliageStateRepProxy()
{
	NetPriority = 0.5f;
}

void AQPFoliageStateRepProxy::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPFoliageStateRepProxy, mPendingBundles);
}

void AQPFoliageStateRepProxy::BeginPlay()
{
	Super::BeginPlay();
	mSubsystem = AQPFoliageRemovalSubsystem::Get(GetWorld());
	if (!HasAuthority() || !mSubsystem)
	{
		SetActorTickEnabled(false);
		return;
	}
	for (const auto& [cell, data] : mSubsystem->GetSaveData())
	{
		for (const auto& [type, record] : data.SaveDataMap)
		{
			if (type && !record.RemovedLocations.IsEmpty())
			{
				mUnsentPerCell.FindOrAdd(cell).Add(type, 0);
			}
		}
	}
	mSubsystem->mOnFoliageBucketRemoved.AddUObject(this, &AQPFoliageStateRepProxy::OnFoliageBucketRemoved);
}

void AQPFoliageStateRepProxy::OnFoliageBucketRemoved(const FIntVector& cell, const UFoliageType* type, int32 bucketId)
{
	const FFoliageRemovalSaveDataForFoliageType* const record = mSubsystem->GetSaveDataForCellForFoliageType(cell, type);
	if (type && record && !record->RemovedLocations.IsEmpty())
	{
		// Index of the first new removal. If earlier removals are still unsent, FindOrAdd keeps their lower index.
		mUnsentPerCell.FindOrAdd(cell).FindOrAdd(type, record->RemovalBuckets[bucketId].GetLowerBoundValue());
	}
}

void AQPFoliageStateRepProxy::FollowPlayer()
{
	const APlayerController* const controller = GetOwner<APlayerController>();
	if (const APawn* const pawn = controller ? controller->GetPawn() : nullptr)
	{
		SetActorLocation(pawn->GetActorLocation());
	}
}

AQPFoliageStateRepProxy::FReach AQPFoliageStateRepProxy::GetReach() const
{
	const uint32 size = mSubsystem->GetFoliageGridSize();
	return {AQPFoliageRemovalSubsystem::GetFoliageCellForLocation(GetActorLocation() - double(mReplicationRadius), size),
		AQPFoliageRemovalSubsystem::GetFoliageCellForLocation(GetActorLocation() + double(mReplicationRadius), size)};
}

bool AQPFoliageStateRepProxy::FReach::Contains(const FIntVector& cell) const
{
	return cell.X >= Min.X && cell.Y >= Min.Y && cell.Z >= Min.Z && cell.X <= Max.X && cell.Y <= Max.Y && cell.Z <= Max.Z;
}

bool AQPFoliageStateRepProxy::IsUpToDate() const
{
	const FReach reach = GetReach();
	for (const auto& [cell, types] : mUnsentPerCell)
	{
		if (reach.Contains(cell))
		{
			return false;
		}
	}
	return mPendingBundles.IsEmpty();
}

void AQPFoliageStateRepProxy::Tick(float dt)
{
	Super::Tick(dt);
	FollowPlayer();
	const FReach reach = GetReach();
	// Spreads the removals over several frames, because serializing all in one frame would take too long
	const int32 maxPending = FMath::Min(mPendingBundles.Num() + FMath::Max(mMaxPendingBundles / 4, 1), mMaxPendingBundles);
	for (auto cell = mUnsentPerCell.CreateIterator(); cell && mPendingBundles.Num() < maxPending; ++cell)
	{
		if (!reach.Contains(cell->Key))
		{
			continue;
		}
		for (auto type = cell->Value.CreateIterator(); type && mPendingBundles.Num() < maxPending; ++type)
		{
			if (SendNext(cell->Key, type->Key, type->Value, maxPending))
			{
				type.RemoveCurrent();
			}
		}
		if (cell->Value.IsEmpty())
		{
			cell.RemoveCurrent();
		}
	}
}

bool AQPFoliageStateRepProxy::SendNext(const FIntVector& cell, const UFoliageType* type, int32& firstUnsent, int32 maxPending)
{
	const FFoliageRemovalSaveDataForFoliageType* const record = mSubsystem->GetSaveDataForCellForFoliageType(cell, type);
	const int32 end = record ? record->RemovedLocations.Num() : 0;
	while (firstUnsent < end && mPendingBundles.Num() < maxPending)
	{
		UQPFoliageRemovalBundle* const bundle = AddBundle(mPendingBundles);
		bundle->FoliageCell = cell;
		bundle->FoliageType = const_cast<UFoliageType*>(type);
		bundle->NumHashes = FMath::Min(end - firstUnsent, FMath::Max(mMaxHashesPerBundle, 1));
		bundle->ReplicationBuffer.Items.SetNum(bundle->NumHashes);
		for (FFoliageLocationHash& item : bundle->ReplicationBuffer.Items)
		{
			item.Hash = AQPFoliageRemovalSubsystem::HashFoliageInstanceLocation(record->RemovedLocations[firstUnsent++]);
		}
	}
	return firstUnsent >= end;
}

QP_SERVER_CALL(AQPFoliageStateRepProxy, Server_ConfirmFullyReplicated).EvenDead().PerSecond(1000);
void AQPFoliageStateRepProxy::Server_ConfirmFullyReplicated_Implementation(UQPFoliageRemovalBundle* bundle)
{
	RetireBundle(mPendingBundles, bundle);
}
