#include "Conveyors/QPBuildableConveyorBase.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Inventory/QPInventoryLibrary.h"
#include "Items/QPItemDescriptor.h"
#include "Serialization/Archive.h"
#include "VarnholtLog.h"

AQPBuildableConveyorBase::AQPBuildableConveyorBase()
{
	mFactoryTickFunction.bCanEverTick = true;
	mRemoveBuildableFromSubsystemOnDismantle = true;
	NetDormancy = DORM_Initial;
	const auto createEnd = [this](const TCHAR* name)
	{
		UQPFactoryConnectionComponent* const end = CreateDefaultSubobject<UQPFactoryConnectionComponent>(name);
		end->SetupAttachment(RootComponent);
		end->SetDirection(EFactoryConnectionDirection::FCD_ANY);
		end->SetConnectorClearance(0.f);
		end->SetForwardPeekAndGrabToBuildable(true);
		return end;
	};
	mConnection0 = createEnd(TEXT("ConveyorAny0"));
	mConnection1 = createEnd(TEXT("ConveyorAny1"));
	mConnection1->SetRelativeLocation(FVector(100, 0, 0));
}

void AQPBuildableConveyorBase::BeginPlay()
{
	mCachedAvailableSpace = GetAvailableSpace();
	Super::BeginPlay();
}

void AQPBuildableConveyorBase::EndPlay(const EEndPlayReason::Type reason)
{
	if (AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld()))
	{
		radioactivity->RemoveEmitters(this);
	}
	Super::EndPlay(reason);
}

void AQPBuildableConveyorBase::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (!archive.IsSaveGame())
	{
		return;
	}
	int32 count = mItems.Num();
	archive << count;
	if (archive.IsLoading())
	{
		mItems.Reset();
	}
	for (int32 index = 0; index < count && !archive.IsError(); ++index)
	{
		// Grows with what there is, so that a wrong count takes no more memory than the file has.
		FConveyorBeltItem& item = archive.IsLoading() ? mItems.AddDefaulted_GetRef() : mItems[index];
		item.Item.Serialize(archive);
		archive << item.Offset;
	}
	if (archive.IsLoading() && (count < 0 || archive.IsError()))
	{
		archive.SetError();
		mItems.Reset();
	}
}

void AQPBuildableConveyorBase::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	Super::PostLoadGame_Implementation(saveVersion, gameVersion);
	const int32 removed = mItems.RemoveAll([](const FConveyorBeltItem& item) { return !item.Item.IsValid(); });
	if (removed > 0)
	{
		UE_LOG(LogSave, Warning, TEXT("Warning, found %i nullpointers in mItems during load"), removed);
	}
}

void AQPBuildableConveyorBase::GetClearanceData_Implementation(TArray<FQPClearanceData>& out_data) const
{
	Super::GetClearanceData_Implementation(out_data);
	if (mCachedClearanceData.IsEmpty())
	{
		const_cast<AQPBuildableConveyorBase*>(this)->GenerateCachedClearanceData(mCachedClearanceData);
	}
	out_data.Append(mCachedClearanceData);
}

void AQPBuildableConveyorBase::GetDismantleInventoryReturns(TArray<FInventoryStack>& out_returns) const
{
	Super::GetDismantleInventoryReturns(out_returns);
	for (const FConveyorBeltItem& item : mItems)
	{
		if (item.Item.IsValid())
		{
			UQPInventoryLibrary::MergeInventoryItem(out_returns, FInventoryStack(item.Item));
		}
	}
}

static float GetDistanceToPartner(const UQPFactoryConnectionComponent* connection)
{
	const UQPFactoryConnectionComponent* const partner = connection->GetConnection();
	return partner ? float(FVector::Dist(connection->GetComponentLocation(), partner->GetComponentLocation())) : 0.f;
}

float AQPBuildableConveyorBase::GetDistanceBetweenFirstConnection() const
{
	return GetDistanceToPartner(mConnection0);
}

float AQPBuildableConveyorBase::GetDistanceBetweenLastConnection() const
{
	return GetDistanceToPartner(mConnection1);
}

// Its items.

void AQPBuildableConveyorBase::Factory_EnqueueItem(const FInventoryItem& item, float offset)
{
	// Behind others, items lie on a grid: those of one machine then keep equal distances, however long its steps are.
	constexpr float Grid = 60.f;
	if (!mItems.IsEmpty())
	{
		const float rear = mItems.Last().Offset;
		const float free = rear - offset - (ITEM_SPACING - 1);
		offset = rear - ITEM_SPACING - (free >= 0 ? Grid * FMath::FloorToFloat(free / Grid) : 0.f);
	}
	mItems.Emplace(item, offset);
	SetStalled(false);
}

void AQPBuildableConveyorBase::Factory_RemoveItemAt(int32 index)
{
	if (HasAuthority())
	{
		check(mItems.IsValidIndex(index));
		mItems.RemoveAt(index);
		DropInvalidItemsAtEnd();
		SetStalled(false);
	}
}

TArray<FConveyorBeltItem> AQPBuildableConveyorBase::TakeItems()
{
	mCachedAvailableSpace = mLength;
	return Exchange(mItems, TArray<FConveyorBeltItem>());
}

void AQPBuildableConveyorBase::SetItems(TArray<FConveyorBeltItem> items)
{
	mItems = MoveTemp(items);
	mCachedAvailableSpace = GetAvailableSpace();
	SetStalled(false);
}

void AQPBuildableConveyorBase::DropInvalidItemsAtEnd()
{
	while (!mItems.IsEmpty() && !mItems[0].Item.IsValid() && mItems[0].Offset >= mLength)
	{
		mItems.RemoveAt(0);
	}
}

bool AQPBuildableConveyorBase::HasRoomOnBelt(float& out_space) const
{
	out_space = GetAvailableSpace();
	return out_space > ITEM_SPACING;
}

const FConveyorBeltItem* AQPBuildableConveyorBase::FindItemClosestToLocation(const FVector& location) const
{
	float nearest = 150.f;
	const FConveyorBeltItem* found = nullptr;
	const float offset = FindOffsetClosestToLocation(location);
	for (const FConveyorBeltItem& item : mItems)
	{
		const float distance = FMath::Abs(item.Offset - offset);
		if (item.Item.IsValid() && distance < nearest)
		{
			nearest = distance;
			found = &item;
		}
	}
	return found;
}

// The factory.

bool AQPBuildableConveyorBase::IsStalled() const
{
	// Whoever feeds a line does not wake it, so its first conveyor keeps asking.
	const bool isFed = mConveyorChainFlags & CCF_Tail && mConnection0->IsConnected();
	return mIsStalled.Load(EMemoryOrder::Relaxed) && !isFed && !mItems.IsEmpty();
}

void AQPBuildableConveyorBase::Factory_Tick(float dt)
{
	Super::Factory_Tick(dt);
	bool hasMoved = MoveItems(dt * mSpeed);
	if (HasAuthority())
	{
		hasMoved |= TakeItemsIn(dt);
	}
	WakeNextConveyor();
	if (hasMoved)
	{
		FlushMovementStalledCounter();
	}
	else
	{
		SetStalled(!mItems.IsEmpty());
		IncrementMovementStalledCounter(dt);
	}
	if (mIsSignificant && AQPBuildableSubsystem::IsLastFactorySubStep())
	{
		if (AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld()))
		{
			UpdateRadioactivity(radioactivity);
		}
	}
	mCachedAvailableSpace.Store(GetAvailableSpace(), EMemoryOrder::Relaxed);
}

bool AQPBuildableConveyorBase::MoveItems(float distance)
{
	if (mItems.IsEmpty())
	{
		return false;
	}
	const float oldRear = mItems.Last().Offset;
	// The first one goes on until it is past the end: how far tells the next conveyor where to put it.
	float ahead = mItems[0].Offset + (mItems[0].Offset > mLength ? 0.f : distance);
	mItems[0].Offset = ahead;
	for (int32 index = 1; index < mItems.Num(); ++index)
	{
		ahead = FMath::Min(ahead - ITEM_SPACING, mItems[index].Offset + distance);
		mItems[index].Offset = ahead;
	}
	return FMath::Abs(ahead - oldRear) > 0.000001f;
}

bool AQPBuildableConveyorBase::TakeItemsIn(float dt)
{
	if (mConveyorChainFlags & CCF_Tail)
	{
		const float way = dt * mSpeed;
		bool hasTaken = false;
		FInventoryItem item;
		float beyond = 0.f;
		float space;
		while (mConnection0->IsConnected() && HasRoomOnBelt(space) && mConnection0->Factory_GrabOutput(item, beyond))
		{
			// When the last one has only just made room, this one has waited for it and follows at once.
			const float room = space - ITEM_SPACING;
			Factory_EnqueueItem(item, room > way ? FMath::Min(room, beyond) : room);
			hasTaken = true;
		}
		return hasTaken;
	}
	FConveyorBeltItem item;
	const float space = GetAvailableSpace();
	if (!mNextConveyor || (!mItems.IsEmpty() && space < ITEM_SPACING) || !mNextConveyor->QuickPull(item, space, dt))
	{
		return false;
	}
	mItems.Add(MoveTemp(item));
	return true;
}

bool AQPBuildableConveyorBase::QuickPull(FConveyorBeltItem& out_item, float space, float dt)
{
	if (mItems.IsEmpty() || mItems[0].Offset < mLength)
	{
		return false;
	}
	out_item = MoveTemp(mItems[0]);
	out_item.Offset = FMath::Min(dt * mSpeed + (out_item.Offset - mLength), space - ITEM_SPACING);
	mItems.RemoveAt(0);
	SetStalled(false);
	return true;
}

void AQPBuildableConveyorBase::WakeNextConveyor()
{
	constexpr float Near = ITEM_SPACING / 2;
	if (mItems.IsEmpty() || FMath::Abs(mItems[0].Offset - mLength) > Near)
	{
		return;
	}
	const UQPFactoryConnectionComponent* const partner = mConnection1->GetConnection();
	AQPBuildableConveyorBase* const next = partner ? Cast<AQPBuildableConveyorBase>(partner->GetOuterBuildable()) : nullptr;
	if (next && next->GetCachedAvailableSpace_Threadsafe() > ITEM_SPACING)
	{
		next->SetStalled(false);
	}
}

bool AQPBuildableConveyorBase::Factory_PeekOutput_Implementation(
	const UQPFactoryConnectionComponent* connection, TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	check(connection);
	const int32 countBefore = out_items.Num();
	for (const FConveyorBeltItem& item : mItems)
	{
		if (item.Offset < mLength || (type && item.Item.GetItemClass() != type))
		{
			break;
		}
		if (item.Item.IsValid())
		{
			out_items.Add(item.Item);
		}
	}
	return out_items.Num() > countBefore;
}

bool AQPBuildableConveyorBase::Factory_GrabOutput_Implementation(UQPFactoryConnectionComponent* connection,
	FInventoryItem& out_item, float& out_OffsetBeyond, TSubclassOf<UQPItemDescriptor> type)
{
	if (!HasAuthority())
	{
		return false;
	}
	check(connection);
	DropInvalidItemsAtEnd();
	if (mItems.IsEmpty() || mItems[0].Offset < mLength || (type && mItems[0].Item.GetItemClass() != type))
	{
		return false;
	}
	out_item = MoveTemp(mItems[0].Item);
	out_OffsetBeyond = mItems[0].Offset - mLength;
	mItems.RemoveAt(0);
	SetStalled(false);
	return true;
}

uint8 AQPBuildableConveyorBase::MaxNumGrab(float delta) const
{
	float space;
	if (!HasRoomOnBelt(space))
	{
		return 0;
	}
	const int32 room = FMath::FloorToInt(space / ITEM_SPACING);
	const int32 moved = FMath::FloorToInt(delta * mSpeed / ITEM_SPACING);
	return uint8(FMath::Clamp(FMath::Min(room, moved), 1, 255));
}

uint8 AQPBuildableConveyorBase::EstimatedMaxNumGrab_Threadsafe(float delta) const
{
	return delta * mSpeed + GetCachedAvailableSpace_Threadsafe() >= ITEM_SPACING ? 1 : 0;
}

void AQPBuildableConveyorBase::UpdateRadioactivity(AQPRadioactivitySubsystem* radioactivity)
{
	TArray<FVector> locations;
	TArray<TSubclassOf<UQPItemDescriptor>> classes;
	for (const FConveyorBeltItem& item : mItems)
	{
		if (item.Item.IsValid() && UQPItemDescriptor::IsRadioactive(item.Item.GetItemClass()))
		{
			locations.Add(GetLocalLocationAtOffset(item.Offset));
			classes.Add(item.Item.GetItemClass());
		}
	}
	radioactivity->ResetEmitters(this);
	if (!locations.IsEmpty())
	{
		radioactivity->SetEmitterArray_Threadsafe(this, RootComponent, locations, classes, 1, INDEX_NONE);
	}
}
