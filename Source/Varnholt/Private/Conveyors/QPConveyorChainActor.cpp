#include "Conveyors/QPConveyorChainActor.h"

#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Conveyors/QPConveyorLines.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Environment/QPRadioactivitySubsystem.h"
#include "Net/Core/PushModel/PushModel.h"
#include "UObject/ReferenceCollector.h"

static constexpr float Spacing = AQPBuildableConveyorBase::ITEM_SPACING;

/**
 * Returns the offset at which a new item is placed.
 * @param space   distance from the start of the line to the item in front
 * @param beyond   how far the new item has already moved past the start
 * @param way   how far items move in this step
 */
static float GetOffsetOfNewItem(float space, float beyond, float way)
{
	// A new item that had to wait for room directly follows the item in front.
	const float room = space - Spacing;
	return room > way ? FMath::Min(room, beyond) : room;
}

/** Returns `offset`, adjusted so that a new item keeps at least the minimum distance to the item at the offset `rear`. */
static float GetOffsetBehind(float rear, float offset)
{
	// Rounds the free space down to a multiple of Grid. Otherwise, the gaps between items would vary with the tick duration.
	constexpr float Grid = 60.f;
	const float free = rear - offset - (Spacing - 1);
	return rear - Spacing - (free >= 0 ? Grid * FMath::FloorToFloat(free / Grid) : 0.f);
}

AQPConveyorChainActor::AQPConveyorChainActor()
{
	bReplicates = true;
	NetCullDistanceSquared = FMath::Square(20'000.f);
	NetUpdateFrequency = 16.f;
	RootComponent = CreateDefaultSubobject<USceneComponent>(TEXT("SceneComponent"));
}

void AQPConveyorChainActor::BeginPlay()
{
	Super::BeginPlay();
	if (!HasAuthority())
	{
		AQPBuildableSubsystem::Get(GetWorld())->GetConveyorLines().AddConveyorChainActor(this);
	}
}

void AQPConveyorChainActor::EndPlay(const EEndPlayReason::Type reason)
{
	if (!HasAuthority() && reason == EEndPlayReason::Destroyed)
	{
		// Moves the items back to the conveyors, which show them until the client receives the chain that replaces this one.
		MoveItemsFromChainToBelts();
		AQPBuildableSubsystem::Get(GetWorld())->GetConveyorLines().RemoveConveyorChainActor(this);
	}
	Super::EndPlay(reason);
}

void AQPConveyorChainActor::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	Super::AddReferencedObjects(self, collector);
	TArray<FInventoryItem>& items = static_cast<AQPConveyorChainActor*>(self)->mItems;
	for (int32 first = 0, end = 0; first < items.Num(); first = end)
	{
		const TSubclassOf<UQPItemDescriptor> kind = items[first].GetItemClass();
		// The garbage collector sets this pointer to null if the class is going to be destroyed.
		UClass* kept = kind;
		collector.AddReferencedObject(kept);
		for (; end < items.Num() && items[end].GetItemClass() == kind; ++end)
		{
			if (kept != kind)
			{
				items[end].SetItemClass(kept);
			}
			if (items[end].HasState())
			{
				collector.AddPropertyReferences(FInventoryItem::StaticStruct(), &items[end]);
			}
		}
	}
}

float AQPConveyorChainActor::GetAvailableSpace() const
{
	return GetNumItems() > 0 ? mOffsets.Last() - mLineStart : FMath::Max(mLineEnd - mLineStart, Spacing + 1);
}

void AQPConveyorChainActor::AddItem(const FInventoryItem& item, float offset)
{
	if (mOffsets.Num() == mOffsets.Max() && mLeadItemIndex > 0)
	{
		mItems.RemoveAt(0, mLeadItemIndex);
		mOffsets.RemoveAt(0, mLeadItemIndex);
		mLeadItemIndex = 0;
	}
	mItems.Add(item);
	mOffsets.Add(offset);
	++mStretches.Last().NumItems;
	mIsAtRest = false;
}

void AQPConveyorChainActor::RemoveItem(int32 index)
{
	int32 behind = index - mLeadItemIndex;
	FStretch* stretch = mStretches.GetData();
	while (behind >= stretch->NumItems)
	{
		behind -= stretch->NumItems;
		++stretch;
	}
	--stretch->NumItems;
	const int32 debt = index - (mOffsets.Num() - mTimeDebts.Num());
	if (debt >= 0)
	{
		mTimeDebts.RemoveAt(debt);
	}
	if (index == mLeadItemIndex)
	{
		mItems[index] = FInventoryItem();
		++mLeadItemIndex;
	}
	else
	{
		mItems.RemoveAt(index);
		mOffsets.RemoveAt(index);
	}
	mIsAtRest = false;
}

void AQPConveyorChainActor::InsertItems(int32 index, TArray<FConveyorBeltItem> items)
{
	const int32 count = items.Num();
	if (count == 0)
	{
		return;
	}
	const int32 debt = index - (mOffsets.Num() - mTimeDebts.Num());
	if (debt > 0)
	{
		mTimeDebts.InsertZeroed(debt, count);
	}
	mItems.InsertDefaulted(index, count);
	mOffsets.InsertZeroed(index, count);
	for (int32 item = 0; item < count; ++item)
	{
		mItems[index + item] = MoveTemp(items[item].Item);
		mOffsets[index + item] = items[item].Offset;
	}
	// Keeps the offsets in descending order, because an inserted item may be slightly past the end of its conveyor.
	for (int32 item = FMath::Max(index, mLeadItemIndex + 1);
		 item < mOffsets.Num() && (item < index + count || mOffsets[item] > mOffsets[item - 1]); ++item)
	{
		mOffsets[item] = FMath::Min(mOffsets[item], mOffsets[item - 1]);
	}
	CountItemsOfStretches();
	NoteInserted(index, count);
}

void AQPConveyorChainActor::RemoveItems(int32 index, int32 count)
{
	const int32 firstWithDebt = mOffsets.Num() - mTimeDebts.Num();
	const int32 debt = FMath::Max(index - firstWithDebt, 0);
	const int32 numDebts = FMath::Max(index + count - firstWithDebt, 0) - debt;
	mTimeDebts.RemoveAt(debt, numDebts, false);
	mItems.RemoveAt(index, count, false);
	mOffsets.RemoveAt(index, count, false);
	CountItemsOfStretches();
}

void AQPConveyorChainActor::ClearItems()
{
	mItems.Reset();
	mOffsets.Reset();
	mTimeDebts.Reset();
	mLeadItemIndex = 0;
	CountItemsOfStretches();
}

void AQPConveyorChainActor::Factory_RemoveItemAt(int32 segment, int32 index)
{
	const FItemRange range = FindItems(segment);
	check(index >= 0 && range.First + index < range.End);
	Factory_RemoveItemAt(range.First + index - mLeadItemIndex);
}

void AQPConveyorChainActor::Factory_RemoveItemAt(int32 place)
{
	if (mClock && IsBehindSlowerConveyor(place))
	{
		// Clients remove the item later, so items behind it fall back there. Sends all items again after ResendDelay seconds.
		constexpr float ResendDelay = 1.f;
		mSecondsToResend = ResendDelay;
	}
	NoteLeft(place);
	RemoveItem(mLeadItemIndex + place);
}

bool AQPConveyorChainActor::IsBehindSlowerConveyor(int32 place) const
{
	for (int32 index = 0; index < mStretches.Num() && place >= 0; ++index)
	{
		place -= mStretches[index].NumItems;
		if (place >= 0 && mStretches.IsValidIndex(index + 1) && mStretches[index].Speed < mStretches[index + 1].Speed)
		{
			return true;
		}
	}
	return false;
}

int32 AQPConveyorChainActor::FindItemClosestToOffset(
	int32 segment, float offset, float reach, TSubclassOf<UQPItemDescriptor> type) const
{
	const float wanted = mSegments[segment].ItemsStartAt + offset;
	int32 found = INDEX_NONE;
	for (int32 index = mLeadItemIndex; index < mOffsets.Num() && mOffsets[index] > wanted - reach; ++index)
	{
		const float distance = FMath::Abs(mOffsets[index] - wanted);
		if (distance < reach && mItems[index].GetItemClass() == type)
		{
			reach = distance;
			found = index - mLeadItemIndex;
		}
	}
	return found;
}

bool AQPConveyorChainActor::Factory_PeekOutput(TArray<FInventoryItem>& out_items, TSubclassOf<UQPItemDescriptor> type) const
{
	const bool hasItem =
		GetNumItems() > 0 && mOffsets[mLeadItemIndex] >= mLineEnd && (!type || mItems[mLeadItemIndex].GetItemClass() == type);
	if (hasItem)
	{
		out_items.Add(mItems[mLeadItemIndex]);
	}
	return hasItem;
}

bool AQPConveyorChainActor::Factory_GrabOutput(FInventoryItem& out_item, TSubclassOf<UQPItemDescriptor> type)
{
	if (GetNumItems() == 0 || mOffsets[mLeadItemIndex] < mLineEnd || (type && mItems[mLeadItemIndex].GetItemClass() != type))
	{
		return false;
	}
	out_item = MoveTemp(mItems[mLeadItemIndex]);
	NoteLeft(FConveyorItemChange::AtEnd);
	RemoveItem(mLeadItemIndex);
	return true;
}

// Factory tick

float AQPConveyorChainActor::FStretch::GetWay(float dt, float grid)
{
	const float wanted = dt * Speed + WayLeft;
	const float way = grid * FMath::FloorToFloat(wanted / grid);
	WayLeft = wanted - way;
	return way;
}

void AQPConveyorChainActor::Factory_Tick(float dt)
{
	if (HasAuthority())
	{
		TakeItemsIn(dt);
		if (mSecondsToResend > 0)
		{
			mSecondsToResend -= dt;
			if (mSecondsToResend <= 0)
			{
				mItemChanges.Forget();
				MARK_PROPERTY_DIRTY_FROM_NAME(AQPConveyorChainActor, mItemChanges, this);
			}
		}
	}
	else
	{
		dt = FollowServer(dt);
	}
	if (!mIsAtRest && GetNumItems() > 0)
	{
		MoveItems(dt);
	}
	mCachedAvailableSpace.Store(GetAvailableSpace(), EMemoryOrder::Relaxed);
	if (!mSignificantConveyors.IsEmpty() && AQPBuildableSubsystem::IsLastFactorySubStep())
	{
		if (AQPRadioactivitySubsystem* const radioactivity = AQPRadioactivitySubsystem::Get(GetWorld()))
		{
			for (AQPBuildableConveyorBase* const conveyor : mSignificantConveyors)
			{
				conveyor->UpdateRadioactivity(radioactivity);
			}
		}
	}
}

void AQPConveyorChainActor::TakeItemsIn(float dt)
{
	if (!mConnection0->IsConnected())
	{
		return;
	}
	const float way = dt * mStretches.Last().Speed;
	FInventoryItem item;
	float beyond = 0.f;
	for (float space = GetAvailableSpace(); space > Spacing && mConnection0->Factory_GrabOutput(item, beyond);
		 space = GetAvailableSpace())
	{
		const float offset = GetOffsetOfNewItem(space, beyond, way);
		AddItem(item, mLineStart + (GetNumItems() > 0 ? GetOffsetBehind(space, offset) : offset));
		NoteCame(dt);
	}
}

void AQPConveyorChainActor::MoveItems(float dt)
{
	float* offsets = mOffsets.GetData() + mLeadItemIndex;
	// If the first item has already passed the end of the line, it stays where it is until it is removed.
	float limit = *offsets > mLineEnd ? *offsets : TNumericLimits<float>::Max();
	bool hasMoved = false;
	for (int32 index = 0; index < mStretches.Num(); ++index)
	{
		FStretch& stretch = mStretches[index];
		const int32 count = stretch.NumItems;
		if (count == 0)
		{
			continue;
		}
		const float way = stretch.GetWay(dt, mOffsetGrid);
		if (offsets + count > mOffsets.GetData() + mOffsets.Num() - mTimeDebts.Num())
		{
			PayTimeDebts(offsets, count, stretch.Speed, dt, limit - dt * stretch.Speed);
			hasMoved = true;
		}
		// `way` can be 0, because GetWay rounds it down. This does not mean that the items are blocked.
		hasMoved |= MoveItems(offsets, count, way, limit) || way == 0;
		limit -= stretch.GapBefore;
		if (index > 0 && *offsets > stretch.EndsAt)
		{
			FStretch& next = mStretches[index - 1];
			*offsets += next.GapBefore;
			--stretch.NumItems;
			++next.NumItems;
			hasMoved = true;
		}
		offsets += count;
	}
	mIsAtRest = !hasMoved;
	int32 numPaid = 0;
	while (mTimeDebts.IsValidIndex(numPaid) && mTimeDebts[numPaid] == 0)
	{
		++numPaid;
	}
	mTimeDebts.RemoveAt(0, numPaid, false);
}

bool AQPConveyorChainActor::MoveItems(float* offsets, int32 count, float way, float& limit)
{
	// Distance to the item in front at which an item is not blocked. Less than Spacing, because of rounding errors.
	constexpr float Free = Spacing - 0.01f;
	constexpr int32 BlockSize = 32;
	bool hasMoved = false;
	for (int32 start = 0; start < count; start += BlockSize)
	{
		float* const block = offsets + start;
		const int32 size = FMath::Min(count - start, BlockSize);
		// Usually no item is in the way of another. Then all can be moved independently, which is faster.
		bool isFree = block[0] + way <= limit;
		for (int32 index = 1; index < size; ++index)
		{
			isFree &= block[index - 1] - block[index] >= Free;
		}
		if (isFree)
		{
			for (int32 index = 0; index < size; ++index)
			{
				block[index] += way;
			}
			limit = block[size - 1] - Spacing;
			hasMoved |= way > 0;
			continue;
		}
		for (int32 index = 0; index < size; ++index)
		{
			const float old = block[index];
			// Never moves items back. `limit` may be less than `old` if items of a newly added conveyor are too close.
			const float moved = FMath::Max(FMath::Min(old + way, limit), old);
			hasMoved |= moved != old;
			block[index] = moved;
			limit = moved - Spacing;
		}
	}
	return hasMoved;
}
