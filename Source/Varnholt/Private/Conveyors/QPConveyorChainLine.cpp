// The segments of a chain: adding, removing and replacing conveyors.

#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Net/Core/PushModel/PushModel.h"

#include <cmath>

TMulticastDelegate<void(AQPConveyorChainActor*)> AQPConveyorChainActor::OnMiddleMoved;

UClass* AQPConveyorChainActor::GetClassForLength(double length)
{
	return length <= 20'000    ? AQPConveyorChainActor::StaticClass()
		   : length <= 50'000  ? AQPConveyorChainActor_RepSizeMedium::StaticClass()
		   : length <= 100'000 ? AQPConveyorChainActor_RepSizeLarge::StaticClass()
		   : length <= 300'000 ? AQPConveyorChainActor_RepSizeHuge::StaticClass()
							   : AQPConveyorChainActor_RepSizeNoCull::StaticClass();
}

void AQPConveyorChainActor::AddConveyors(TConstArrayView<AQPBuildableConveyorBase*> conveyors, EConveyorLineEnd end)
{
	const int32 count = conveyors.Num();
	int32 first = mSegments.Num();
	if (end == EConveyorLineEnd::Output)
	{
		MakeRoomForSegments(count);
		mFirstSegment -= count;
		first = mFirstSegment;
	}
	else
	{
		if (mSegments.IsEmpty())
		{
			// Leaves unused segments at the output end, so that the first belt added there does not shift all indices.
			first = mFirstSegment = count / 16;
		}
		mSegments.SetNum(first + count);
	}
	for (int32 index = 0; index < count; ++index)
	{
		AQPBuildableConveyorBase* const conveyor = conveyors[index];
		mSegments[first + index] = {conveyor, 0.f, conveyor->GetLength(), conveyor->GetSpeed()};
		mLengthOfBelts += conveyor->GetIsConveyorLift() ? 0. : conveyor->GetLength();
	}
	PlaceSegments(first, count, end);
	NoteLineChange();

	TArray<FConveyorBeltItem> items;
	for (int32 index = 0; index < count; ++index)
	{
		for (FConveyorBeltItem& item : conveyors[index]->JoinChain(this, first + index))
		{
			item.Offset += mSegments[first + index].ItemsStartAt;
			items.Add(MoveTemp(item));
		}
	}
	InsertItems(end == EConveyorLineEnd::Output ? mLeadItemIndex : mOffsets.Num(), MoveTemp(items));
}

void AQPConveyorChainActor::MakeRoomForSegments(int32 count)
{
	if (count <= mFirstSegment)
	{
		return;
	}
	// Inserts more segments than necessary, because each insertion changes all indices and replicates all segments again.
	const int32 numAdded = count + GetNumConveyors() / 4;
	mSegments.InsertDefaulted(0, numAdded);
	mFirstSegment += numAdded;
	for (int32 index = mFirstSegment; index < mSegments.Num(); ++index)
	{
		mSegments[index].Conveyor->JoinChain(this, index);
	}
}

void AQPConveyorChainActor::PlaceSegments(int32 first, int32 count, EConveyorLineEnd end)
{
	const int32 last = first + count - 1;
	for (int32 index = FMath::Max(first - 1, mFirstSegment); index <= last; ++index)
	{
		// Gaps exist only before or after a lift.
		const AQPBuildableConveyorBase* const conveyor = mSegments[index].Conveyor;
		const bool mayHaveGap = mSegments.IsValidIndex(index + 1) &&
								(conveyor->GetIsConveyorLift() || mSegments[index + 1].Conveyor->GetIsConveyorLift());
		mSegments[index].GapBefore = mayHaveGap ? conveyor->GetDistanceToPreviousConveyor() : 0.f;
	}
	if (end == EConveyorLineEnd::Input && first > mFirstSegment)
	{
		for (int32 index = first; index <= last; ++index)
		{
			const FConveyorChainSegment& next = mSegments[index - 1];
			mSegments[index].ItemsStartAt = next.ItemsStartAt - next.GapBefore - mSegments[index].Length;
		}
		return;
	}
	float offset = mSegments.IsValidIndex(last + 1) ? mSegments[last + 1].GetEnd() : 0.f;
	for (int32 index = last; index >= first; --index)
	{
		mSegments[index].ItemsStartAt = offset + mSegments[index].GapBefore;
		offset = mSegments[index].GetEnd();
	}
}

void AQPConveyorChainActor::ReleaseConveyors(int32 count, EConveyorLineEnd end)
{
	check(count > 0 && count < GetNumConveyors());
	const int32 first = end == EConveyorLineEnd::Output ? mFirstSegment : mSegments.Num() - count;
	const int32 firstItem = FindItems(first).First;
	const int32 numItems = FindItems(first + count - 1).End - firstItem;
	for (int32 index = first; index < first + count; ++index)
	{
		AQPBuildableConveyorBase* const conveyor = mSegments[index].Conveyor;
		mLengthOfBelts -= conveyor->GetIsConveyorLift() ? 0. : conveyor->GetLength();
		conveyor->LeaveChain(GetItemsForSegment(index));
	}
	if (numItems > 0)
	{
		NoteLeft(firstItem - mLeadItemIndex, numItems);
		RemoveItems(firstItem, numItems);
	}
	if (end == EConveyorLineEnd::Output)
	{
		for (; mFirstSegment < first + count; ++mFirstSegment)
		{
			mSegments[mFirstSegment] = FConveyorChainSegment();
		}
	}
	else
	{
		mSegments.SetNum(first, false);
		mSegments.Last().GapBefore = 0.f;
	}
	NoteLineChange();
}

void AQPConveyorChainActor::ReplaceConveyor(AQPBuildableConveyorBase* old, AQPBuildableConveyorBase* conveyor)
{
	const int32 segment = old->GetChainSegmentIndex();
	old->LeaveChain(old->TakeItems());
	mSegments[segment].Conveyor = conveyor;
	mSegments[segment].Speed = conveyor->GetSpeed();
	NoteLineChange();
	SetItemsForSegment(segment, conveyor->JoinChain(this, segment));
}

void AQPConveyorChainActor::NoteLineChange()
{
	mConnection0 = mSegments.Last().Conveyor->GetConnection0();
	const FVector middle = mSegments[(mFirstSegment + mSegments.Num()) / 2].Conveyor->GetActorLocation();
	if (middle != GetActorLocation())
	{
		SetActorLocation(middle);
		OnMiddleMoved.Broadcast(this);
	}
	++mNumLineChanges;
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPConveyorChainActor, mSegments, this);
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPConveyorChainActor, mNumLineChanges, this);
	MeasureLine();
}

void AQPConveyorChainActor::MeasureLine()
{
	mLineStart = mSegments.Last().ItemsStartAt;
	mLineEnd = mSegments[mFirstSegment].GetEnd();
	const float farthest = FMath::Max(FMath::Max(FMath::Abs(mLineStart), FMath::Abs(mLineEnd)), 1.f);
	mOffsetGrid = std::nextafter(farthest, TNumericLimits<float>::Max()) - farthest;
	mStretches.Reset();
	for (int32 index = mFirstSegment; index < mSegments.Num(); ++index)
	{
		const FConveyorChainSegment& segment = mSegments[index];
		if (mStretches.IsEmpty() || mStretches.Last().GapBefore > 0 || mStretches.Last().Speed != segment.Speed)
		{
			mStretches.Add({segment.Speed, 0.f, segment.GetEnd()});
		}
		mStretches.Last().GapBefore = segment.GapBefore;
	}

	// Reserves twice the memory that a full line needs, so that AddItem seldom has to move all items.
	const int32 most =
		2 * GetNumConveyors() + 1 + FMath::FloorToInt((mLineEnd - mLineStart) / AQPBuildableConveyorBase::ITEM_SPACING);
	if (mOffsets.Max() < most + most / 2)
	{
		mItems.Reserve(2 * most);
		mOffsets.Reserve(2 * most);
	}
	CountItemsOfStretches();
}

void AQPConveyorChainActor::CountItemsOfStretches()
{
	for (FStretch& stretch : mStretches)
	{
		stretch.NumItems = 0;
	}
	int32 stretch = 0;
	for (int32 index = mLeadItemIndex; index < mOffsets.Num(); ++index)
	{
		while (mStretches.IsValidIndex(stretch + 1) && mOffsets[index] <= mStretches[stretch + 1].EndsAt)
		{
			++stretch;
		}
		++mStretches[stretch].NumItems;
	}
	mCachedAvailableSpace = GetAvailableSpace();
	mIsAtRest = false;
}

bool AQPConveyorChainActor::HasConveyor(const AQPBuildableConveyorBase* conveyor) const
{
	const int32 segment = conveyor->GetChainSegmentIndex();
	return HasSegment(segment) && mSegments[segment].Conveyor == conveyor;
}

AQPConveyorChainActor::FItemRange AQPConveyorChainActor::FindItems(int32 segment) const
{
	// Returns the index of the first item that has not passed `offset`. The items are sorted, with the foremost item first.
	const auto findFirstUpTo = [this](float offset)
	{
		int32 first = mLeadItemIndex;
		int32 end = mOffsets.Num();
		while (first < end)
		{
			const int32 middle = (first + end) / 2;
			(mOffsets[middle] > offset ? first : end) = mOffsets[middle] > offset ? middle + 1 : middle;
		}
		return first;
	};
	if (!HasSegment(segment))
	{
		// On clients, a conveyor may still ask for its items after its segment was removed.
		return {mLeadItemIndex, mLeadItemIndex};
	}
	return {segment == mFirstSegment ? mLeadItemIndex : findFirstUpTo(mSegments[segment].GetEnd()),
		segment == mSegments.Num() - 1 ? mOffsets.Num() : findFirstUpTo(mSegments[segment + 1].GetEnd())};
}

TArray<FConveyorBeltItem> AQPConveyorChainActor::GetItemsForSegment(int32 segment) const
{
	TArray<FConveyorBeltItem> items;
	const FItemRange range = FindItems(segment);
	items.Reserve(range.End - range.First);
	for (int32 index = range.First; index < range.End; ++index)
	{
		items.Emplace(mItems[index], mOffsets[index] - mSegments[segment].ItemsStartAt);
	}
	return items;
}

void AQPConveyorChainActor::SetItemsForSegment(int32 segment, TArray<FConveyorBeltItem> items)
{
	const FItemRange range = FindItems(segment);
	if (range.End > range.First)
	{
		NoteLeft(range.First - mLeadItemIndex, range.End - range.First);
		RemoveItems(range.First, range.End - range.First);
	}
	for (FConveyorBeltItem& item : items)
	{
		item.Offset += mSegments[segment].ItemsStartAt;
	}
	InsertItems(range.First, MoveTemp(items));
}

void AQPConveyorChainActor::MoveItemsFromChainToBelts()
{
	for (int32 segment = 0; segment < mSegments.Num(); ++segment)
	{
		// On clients, the conveyor may be missing, or may already belong to a newer chain.
		AQPBuildableConveyorBase* const conveyor = mSegments[segment].Conveyor;
		if (IsValid(conveyor) && conveyor->GetConveyorChainActor() == this)
		{
			conveyor->LeaveChain(GetItemsForSegment(segment));
		}
	}
	mSegments.Empty();
	mFirstSegment = 0;
	mStretches.Empty();
	ClearItems();
}

void AQPConveyorChainActor::SetSignificant(AQPBuildableConveyorBase* conveyor, bool isSignificant)
{
	if (isSignificant)
	{
		mSignificantConveyors.AddUnique(conveyor);
	}
	else
	{
		mSignificantConveyors.RemoveSwap(conveyor);
	}
}
