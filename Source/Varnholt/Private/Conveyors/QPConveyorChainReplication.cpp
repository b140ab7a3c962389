// Replication of the items on conveyors.
//
// A message about the items of a line has one of two formats. Numbers are packed integers unless a type is named.
//
//	bit 1, all items:      number of changes so far, server time in units of TimeStep, number of items;
//	                       for each run of items of one class: class, length;
//	                       for each run of items at equal distances: length, first offset (float), distance (float)
//	bit 0, latest changes: number of the first change (lower 16 bits), number of changes, server time; for each change:
//	                       bit 1, item added:    bit 1 if its class is that of the last added item, else bit 0 and the class;
//	                                             bit 1 if it was added at the start, behind all others, else bit 0,
//	                                             0 for "behind all others" or 1 + the number of items in front, offset (float);
//	                                             age in units of TimeStep
//	                       bit 0, items removed: bit 1 if one item left at the end, else bit 0,
//	                                             number of items in front of the removed ones, number of removed items
//
// The segments of the line are an ordinary replicated property. They arrive before the items of the same moment. Offsets have the same
// meaning on the server and on clients.

#include "Buildables/QPBuildableSubsystem.h"
#include "Conveyors/QPBuildableConveyorBase.h"
#include "Conveyors/QPConveyorChainActor.h"
#include "Conveyors/QPConveyorChainSubsystem.h"
#include "HAL/IConsoleManager.h"
#include "Items/QPItemDescriptor.h"
#include "Net/Core/PushModel/PushModel.h"
#include "Net/Replication.h"
#include "Serialization/BitReader.h"
#include "Serialization/BitWriter.h"

namespace
{
	TAutoConsoleVariable<bool> ClientUsePerItemDebt(TEXT("QP.ConveyorChain.ClientUsePerItemDebt"), true,
		TEXT(
			"If true clients will track the time an item is received and attempt to pump more delta time into updates to move it "
			"into a more accurate position"));

	constexpr float Spacing = AQPBuildableConveyorBase::ITEM_SPACING;
	constexpr float TimeStep = 1.f / 64;
	/** Number of stored item changes, enough for some seconds of a fast line. Clients that missed more receive all items again. */
	constexpr int32 NumRemembered = 128;
	/** Upper limit for the number of items in a message. No line holds that many. */
	constexpr uint32 MaxItems = 1 << 20;
	/** Maximum delay that a client makes up for by moving items faster, in seconds. */
	constexpr float LongestDelay = 2.f;

	/** Tells which changes a client has received. Serves as the base state for the next message. */
	class FKnownItems final : public INetDeltaBaseState
	{
	public:
		FKnownItems(uint32 count, int32 numLineChanges, const FKnownItems* before)
			: Count(count)
			, NumLineChanges(numLineChanges)
			, CountBefore(before ? before->Count : count)
			, CountTwoBefore(before ? before->CountBefore : count)
		{
		}
		bool IsStateEqual(INetDeltaBaseState* other) override
		{
			const FKnownItems* const known = static_cast<FKnownItems*>(other);
			return known->Count == Count && known->NumLineChanges == NumLineChanges;
		}

		const uint32 Count;
		const int32 NumLineChanges;
		/** Number of item changes (Count) in the previous state, and in the one before it. */
		const uint32 CountBefore;
		const uint32 CountTwoBefore;
		/** True if the changes since this state were already sent. Sending them again means that the first message was lost. */
		mutable bool IsFollowed = false;
	};

	float GetSecondsFor(float way, float speed)
	{
		return speed > 0 ? way / speed : 0.f;
	}

	/** Returns true if the received segments can form a conveyor line. */
	bool IsSound(const TArray<FConveyorChainSegment>& segments, int32 first)
	{
		if (first < 0 || !segments.IsValidIndex(first))
		{
			return false;
		}
		const float start = segments.Last().ItemsStartAt;
		const float end = segments[first].GetEnd();
		bool isSound = FMath::Abs(start) < Spacing * float(MaxItems) && end - start < Spacing * float(MaxItems);
		for (int32 index = first; index < segments.Num(); ++index)
		{
			const FConveyorChainSegment& segment = segments[index];
			isSound &= segment.Length >= 0 && segment.GapBefore >= 0 && segment.Speed >= 0 && segment.ItemsStartAt >= start &&
					   segment.GetEnd() <= end;
		}
		return isSound;
	}

	bool SerializeBit(FArchive& archive, bool value = false)
	{
		uint32 bit = value;
		archive.SerializeInt(bit, 2);
		return bit != 0;
	}

	uint32 SerializeNumber(FArchive& archive, uint32 value = 0)
	{
		archive.SerializeIntPacked(value);
		return value;
	}

	/** Writes or reads a time or duration, rounded to a multiple of TimeStep. Sufficient for two years. */
	double SerializeTime(FArchive& archive, double seconds = 0.)
	{
		return SerializeNumber(archive, uint32(int64(FMath::Max(seconds, 0.) / TimeStep + 0.5))) * double(TimeStep);
	}

	/** Reads the length of a run of equal classes or distances. Sets an error if it is 0 or above `left`, the number of unread items. */
	int32 ReadRun(FArchive& in, int32 left)
	{
		const uint32 length = SerializeNumber(in);
		if (length == 0 || length > uint32(left))
		{
			in.SetError();
		}
		return in.IsError() ? 0 : int32(length);
	}

	TSubclassOf<UQPItemDescriptor> SerializeKind(FArchive& archive, TSubclassOf<UQPItemDescriptor> kind = nullptr)
	{
		UObject* object = kind;
		archive << object;
		return Cast<UClass>(object);
	}
}

void AQPConveyorChainActor::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	const FDoRepLifetimeParams pushed{.bIsPushBased = true};
	DOREPLIFETIME_WITH_PARAMS(AQPConveyorChainActor, mSegments, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPConveyorChainActor, mNumLineChanges, pushed);
	DOREPLIFETIME_WITH_PARAMS(AQPConveyorChainActor, mItemChanges, pushed);
}

bool FConveyorItemChanges::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	AQPConveyorChainActor* const chain = CastChecked<AQPConveyorChainActor>(info.Object);
	if (info.Writer)
	{
		return chain->WriteItems(info);
	}
	if (info.Reader)
	{
		chain->ReadItems(*info.Reader);
	}
	return info.Reader != nullptr;
}

// Server side

void AQPConveyorChainActor::NoteCame(float dt)
{
	if (mClock)
	{
		// Seconds from the item's entry to the end of this step, to which GetServerFactoryTickTime refers.
		const float time = GetSecondsFor(mOffsets.Last() - mLineStart, mStretches.Last().Speed) + dt;
		mItemChanges.Add(
			{mItems.Last().GetItemClass(), FConveyorItemChange::AtEnd, mLineStart, mClock->GetServerFactoryTickTime() - time});
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPConveyorChainActor, mItemChanges, this);
	}
}

void AQPConveyorChainActor::NoteInserted(int32 index, int32 count)
{
	if (!mClock)
	{
		return;
	}
	MARK_PROPERTY_DIRTY_FROM_NAME(AQPConveyorChainActor, mItemChanges, this);
	if (count > NumRemembered / 2)
	{
		mItemChanges.Forget();
		return;
	}
	for (int32 item = index; item < index + count; ++item)
	{
		mItemChanges.Add(
			{mItems[item].GetItemClass(), item - mLeadItemIndex, mOffsets[item], mClock->GetServerFactoryTickTime()});
	}
}

void AQPConveyorChainActor::NoteLeft(int32 numInFront, int32 count)
{
	if (mClock)
	{
		mItemChanges.Add({nullptr, numInFront, 0.f, 0., count});
		MARK_PROPERTY_DIRTY_FROM_NAME(AQPConveyorChainActor, mItemChanges, this);
	}
}

bool AQPConveyorChainActor::WriteItems(FNetDeltaSerializeInfo& info)
{
	if (!mClock)
	{
		mClock = AQPConveyorChainSubsystem::Get(GetWorld());
		mItemChanges.Latest.SetNum(NumRemembered);
	}
	const FKnownItems* const known = static_cast<const FKnownItems*>(info.OldState);
	const bool hasSameLine = known && known->NumLineChanges == mNumLineChanges;
	if (!mClock || (hasSameLine && known->Count == mItemChanges.Count))
	{
		return false;
	}
	// Sends all items if too many changes are missing, or if a message about a changed line was lost (see IsFollowed).
	const bool needsAll =
		!known || (!hasSameLine && known->IsFollowed) || mItemChanges.Count - known->CountTwoBefore > uint32(NumRemembered);
	if (known)
	{
		known->IsFollowed = true;
	}
	*info.NewState = MakeShared<FKnownItems>(mItemChanges.Count, mNumLineChanges, needsAll ? nullptr : known);
	SerializeBit(*info.Writer, needsAll);
	if (needsAll)
	{
		WriteAllItems(*info.Writer);
	}
	else
	{
		// Repeats the changes of the two previous messages, so that a lost message does not delay any items.
		WriteChanges(*info.Writer, known->CountTwoBefore);
	}
	return true;
}

void AQPConveyorChainActor::WriteAllItems(FArchive& out) const
{
	const int32 count = GetNumItems();
	const FInventoryItem* const items = mItems.GetData() + mLeadItemIndex;
	const float* const offsets = mOffsets.GetData() + mLeadItemIndex;
	SerializeNumber(out, mItemChanges.Count);
	SerializeTime(out, mClock->GetServerFactoryTickTime());
	SerializeNumber(out, uint32(count));
	for (int32 first = 0, end = 0; first < count; first = end)
	{
		const TSubclassOf<UQPItemDescriptor> kind = items[first].GetItemClass();
		while (end < count && items[end].GetItemClass() == kind)
		{
			++end;
		}
		SerializeKind(out, kind);
		SerializeNumber(out, uint32(end - first));
	}
	for (int32 first = 0, end = 0; first < count; first = end)
	{
		constexpr float Tolerance = 1.f;
		float start = offsets[first];
		float distance = first + 1 < count ? start - offsets[first + 1] : 0.f;
		const auto isInPlace = [&](int32 index)
		{ return FMath::Abs(start - float(index - first) * distance - offsets[index]) <= Tolerance; };
		for (end = first + 1; end < count && isInPlace(end);)
		{
			++end;
		}
		SerializeNumber(out, uint32(end - first));
		out << start << distance;
	}
}

void AQPConveyorChainActor::WriteChanges(FArchive& out, uint32 first) const
{
	uint16 number = uint16(first);
	out << number;
	SerializeNumber(out, mItemChanges.Count - first);
	const double time = SerializeTime(out, mClock->GetServerFactoryTickTime());
	TSubclassOf<UQPItemDescriptor> last;
	for (uint32 index = first; index != mItemChanges.Count; ++index)
	{
		const FConveyorItemChange& change = mItemChanges.Get(index);
		if (!SerializeBit(out, change.ItemClass != nullptr))
		{
			if (!SerializeBit(out, change.NumInFront == FConveyorItemChange::AtEnd))
			{
				SerializeNumber(out, uint32(change.NumInFront));
				SerializeNumber(out, uint32(change.NumLeft));
			}
			continue;
		}
		if (!SerializeBit(out, change.ItemClass == last))
		{
			last = SerializeKind(out, change.ItemClass);
		}
		// One bit is enough for an item at the start of the line, behind all others.
		if (!SerializeBit(out, change.NumInFront == FConveyorItemChange::AtEnd && change.Offset == mLineStart))
		{
			float offset = change.Offset;
			SerializeNumber(out, uint32(change.NumInFront + 1));
			out << offset;
		}
		SerializeTime(out, time - change.CameAt);
	}
}

// Client side

void AQPConveyorChainActor::OnRep_Segments(const TArray<FConveyorChainSegment>& previous)
{
	if (mNumLineChangesFollowed != mNumLineChanges)
	{
		FollowLine();
	}
	for (int32 index = mFirstSegment; index < mSegments.Num(); ++index)
	{
		AQPBuildableConveyorBase* const conveyor = mSegments[index].Conveyor;
		if (conveyor && (!previous.IsValidIndex(index) || previous[index].Conveyor != conveyor))
		{
			conveyor->JoinChain(this, index);
		}
	}
	for (const FConveyorChainSegment& segment : previous)
	{
		AQPBuildableConveyorBase* const conveyor = segment.Conveyor;
		if (IsValid(conveyor) && conveyor->GetConveyorChainActor() == this && !HasConveyor(conveyor))
		{
			conveyor->LeaveChain({});
		}
	}
}

bool AQPConveyorChainActor::FollowLine()
{
	mNumLineChangesFollowed = mNumLineChanges;
	mFirstSegment = mSegments.IndexOfByPredicate(
		[](const FConveyorChainSegment& segment) { return segment.Length > 0 || segment.Speed > 0; });
	if (!IsSound(mSegments, mFirstSegment))
	{
		mSegments.Reset();
		mFirstSegment = 0;
		mStretches.Reset();
		mNumLeaving = 0;
		ClearItems();
		return false;
	}
	const float end = mLineEnd;
	MeasureLine();
	if (end != mLineEnd)
	{
		// The end of the line has moved. Removes items that were still moving to the old end on this client.
		RemoveItems(mLeadItemIndex, mNumLeaving);
		mNumLeaving = 0;
	}
	return true;
}

double AQPConveyorChainActor::GetClientTime(double serverTime) const
{
	const AQPConveyorChainSubsystem* const clock = AQPConveyorChainSubsystem::Get(GetWorld());
	const double time = clock ? clock->GetClientFactoryTickTime() : 0.;
	return time > 0 ? FMath::Clamp(time, serverTime - LongestDelay, serverTime + LongestDelay) : serverTime;
}

void AQPConveyorChainActor::ReadItems(FArchive& in)
{
	const bool isLine = mNumLineChangesFollowed == mNumLineChanges ? !mStretches.IsEmpty() : FollowLine();
	if (!isLine)
	{
		in.SetError();
	}
	else if (SerializeBit(in))
	{
		ReadAllItems(in);
	}
	else
	{
		ReadChanges(in);
	}
}

void AQPConveyorChainActor::ReadAllItems(FArchive& in)
{
	mItemChanges.Count = SerializeNumber(in);
	const double time = SerializeTime(in);
	const uint32 count = SerializeNumber(in);
	if (count > MaxItems)
	{
		in.SetError();
		return;
	}
	ClearItems();
	while (mItems.Num() < int32(count) && !in.IsError())
	{
		const FInventoryItem item(SerializeKind(in));
		for (int32 length = ReadRun(in, int32(count) - mItems.Num()); length > 0; --length)
		{
			mItems.Add(item);
		}
	}
	while (mOffsets.Num() < int32(count) && !in.IsError())
	{
		float start = 0.f;
		float distance = 0.f;
		const int32 length = ReadRun(in, int32(count) - mOffsets.Num());
		in << start << distance;
		if (!FMath::IsFinite(start) || !FMath::IsFinite(distance))
		{
			in.SetError();
		}
		for (int32 index = 0; index < length && !in.IsError(); ++index)
		{
			mOffsets.Add(start - float(index) * distance);
		}
	}
	if (in.IsError())
	{
		ClearItems();
	}
	CountItemsOfStretches();
	mNumLeaving = 0;
	mTimeBehind = FMath::Max(0.f, float(GetClientTime(time) - time));
}

void AQPConveyorChainActor::ReadChanges(FArchive& in)
{
	uint16 first = 0;
	in << first;
	const uint32 count = SerializeNumber(in);
	const double time = SerializeTime(in);
	if (count > uint32(NumRemembered))
	{
		in.SetError();
		return;
	}
	// Number of changes in this message that are already known. If negative, earlier changes are missing, so the message is ignored.
	const int32 numKnown = int16(uint16(mItemChanges.Count) - first);
	const float delay = float(GetClientTime(time) - time);
	TSubclassOf<UQPItemDescriptor> last;
	for (int32 index = 0; index < int32(count) && !in.IsError(); ++index)
	{
		const bool isNew = numKnown >= 0 && index >= numKnown;
		mItemChanges.Count += isNew;
		if (SerializeBit(in))
		{
			last = SerializeBit(in) ? last : SerializeKind(in);
			float offset = mLineStart;
			uint32 place = 0;
			if (!SerializeBit(in))
			{
				place = SerializeNumber(in);
				in << offset;
			}
			const float age = float(SerializeTime(in));
			if (!FMath::IsFinite(offset) || (isNew && place > uint32(GetNumItems() - mNumLeaving + 1)))
			{
				in.SetError();
			}
			else if (isNew)
			{
				AddReceivedItem(
					last, place ? mLeadItemIndex + mNumLeaving + int32(place) - 1 : mOffsets.Num(), offset, delay + age);
			}
		}
		else if (SerializeBit(in))
		{
			mNumLeaving += isNew;
			if (mNumLeaving > GetNumItems())
			{
				in.SetError();
				mNumLeaving = GetNumItems();
			}
		}
		else
		{
			const uint64 numInFront = SerializeNumber(in);
			const uint64 numLeft = SerializeNumber(in);
			const int32 firstLeft = mLeadItemIndex + mNumLeaving + int32(numInFront);
			if (isNew && numInFront + numLeft > uint64(GetNumItems() - mNumLeaving))
			{
				in.SetError();
			}
			else if (isNew && numLeft == 1)
			{
				RemoveItem(firstLeft);
			}
			else if (isNew)
			{
				RemoveItems(firstLeft, int32(numLeft));
			}
		}
	}
}

void AQPConveyorChainActor::AddReceivedItem(TSubclassOf<UQPItemDescriptor> itemClass, int32 index, float offset, float missedTime)
{
	float debt = missedTime - mTimeBehind;
	const int32 numFromHere = mOffsets.Num() - index + 1;
	if (index == mOffsets.Num())
	{
		// If necessary, places the new item before the start of the line, to keep the minimum distance to the last item.
		const float free = GetNumItems() > 0 ? FMath::Min(offset, mOffsets.Last() - Spacing) : offset;
		debt -= GetSecondsFor(free - offset, mStretches.Last().Speed);
		AddItem(FInventoryItem(itemClass), free);
		mTimeDebts.Add(0.f);
	}
	else
	{
		InsertItems(index, {FConveyorBeltItem(FInventoryItem(itemClass), offset)});
	}
	if (ClientUsePerItemDebt.GetValueOnGameThread())
	{
		// The elements of mTimeDebts belong to the rearmost items. Adds elements at its front until the new item has one.
		if (mTimeDebts.Num() < numFromHere)
		{
			mTimeDebts.InsertZeroed(0, numFromHere - mTimeDebts.Num());
		}
		mTimeDebts[mTimeDebts.Num() - numFromHere] = FMath::Min(debt, LongestDelay);
	}
}

float AQPConveyorChainActor::FollowServer(float dt)
{
	while (mNumLeaving > 0 && mOffsets[mLeadItemIndex] >= mLineEnd)
	{
		RemoveItem(mLeadItemIndex);
		--mNumLeaving;
	}
	if (GetNumItems() > 0 && mOffsets[mLeadItemIndex] > mLineEnd + Spacing)
	{
		BringItemsBack();
	}
	if (mNumLeaving > 0)
	{
		// This client is behind if items that have left the server's line need more than `tolerated` seconds to leave here.
		const int32 numStepsLeft =
			AQPBuildableSubsystem::GetLastSubStepIteration() - AQPBuildableSubsystem::GetCurrentSubStepIteration() + 1;
		const AQPConveyorChainSubsystem* const clock = AQPConveyorChainSubsystem::Get(GetWorld());
		const float tolerated = 0.1f + dt * float(numStepsLeft) + (clock ? clock->GetAverageServerTickDeltaTime() : 0.f);
		const float way = mLineEnd - mOffsets[mLeadItemIndex + mNumLeaving - 1];
		mTimeBehind = FMath::Max(mTimeBehind, FMath::Min(GetSecondsFor(way, mStretches[0].Speed) - tolerated, LongestDelay));
	}
	const float extra = FMath::Min(dt, mTimeBehind);
	mTimeBehind -= extra;
	return dt + extra;
}

void AQPConveyorChainActor::BringItemsBack()
{
	float limit = mLineEnd;
	for (int32 index = mLeadItemIndex; index < mOffsets.Num() && mOffsets[index] > limit; ++index)
	{
		mOffsets[index] = limit;
		limit -= Spacing;
	}
	CountItemsOfStretches();
}

void AQPConveyorChainActor::PayTimeDebts(float* offsets, int32 count, float speed, float dt, float limit)
{
	const float* const firstWithDebt = mOffsets.GetData() + mOffsets.Num() - mTimeDebts.Num();
	for (int32 index = 0; index < count; ++index)
	{
		float& offset = offsets[index];
		if (&offset >= firstWithDebt)
		{
			float& debt = mTimeDebts[int32(&offset - firstWithDebt)];
			const float paid = FMath::Clamp(debt, -dt, dt);
			debt -= paid;
			offset = FMath::Min(offset + paid * speed, FMath::Max(offset, limit));
		}
		limit = offset - Spacing;
	}
}
