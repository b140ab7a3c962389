// How clients see the same items on belts as the server.
//
// A message about the items of a line is one of these. Numbers are packed unless a type is named.
//
//	bit 1, all items:     the count of changes so far, the server's time (float), the number of items,
//	                      runs of one kind: class, length; then runs at equal distances: length, first offset (float), distance (float)
//	bit 0, the latest:    the lower half of their first number (16 bits), how many, the server's time (float), and for each
//	                      bit 1, it came:  bit 1 for the same kind as the last that came, else bit 0 and the class;
//	                                       how long ago it passed the start, in steps of TimeStep
//	                      bit 0, it left:  bit 1 for "at the end", else bit 0 and how many were in front of it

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
	/** How many changes a client may have missed before it gets everything anew: some seconds of a fast line. */
	constexpr int32 NumRemembered = 128;
	/** More than lie on any line. */
	constexpr uint32 MaxItems = 1 << 20;
	/** Whatever takes longer was no delay on the way. */
	constexpr float LongestDelay = 2.f;

	/** Which changes a connection has. */
	class FKnownItems final : public INetDeltaBaseState
	{
	public:
		FKnownItems(uint32 count, const FKnownItems* before)
			: Count(count), CountBefore(before ? before->Count : count), CountBeforeThat(before ? before->CountBefore : count)
		{
		}
		bool IsStateEqual(INetDeltaBaseState* other) override { return static_cast<FKnownItems*>(other)->Count == Count; }

		const uint32 Count;
		/** What it had before the last message, and before the one ahead of that. */
		const uint32 CountBefore;
		const uint32 CountBeforeThat;
	};

	float GetSecondsFor(float way, float speed)
	{
		return speed > 0 ? way / speed : 0.f;
	}

	/** Whether there can be a line like this. */
	bool IsSound(const TArray<FConveyorChainSegment>& segments)
	{
		float length = 0.f;
		for (const FConveyorChainSegment& segment : segments)
		{
			const bool isSound = segment.Length >= 0 && segment.GapBefore >= 0 && segment.Speed >= 0;
			length += isSound ? segment.Length + segment.GapBefore : TNumericLimits<float>::Max();
		}
		return !segments.IsEmpty() && length < Spacing * float(MaxItems);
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

	/** The length of a run, of which at most so many are left. */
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
	// Never changes, so nobody needs to look.
	DOREPLIFETIME_WITH_PARAMS(
		AQPConveyorChainActor, mSegments, (FDoRepLifetimeParams{.Condition = COND_InitialOnly, .bIsPushBased = true}));
	DOREPLIFETIME(AQPConveyorChainActor, mItemChanges);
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

// The server.

void AQPConveyorChainActor::NoteCame(float dt)
{
	if (mClock)
	{
		// It still moves in this step.
		const float time = GetSecondsFor(mOffsets.Last(), mStretches.Last().Speed) + dt;
		mItemChanges.Add({mItems.Last().GetItemClass(), mClock->GetServerFactoryTickTime() - time});
	}
}

void AQPConveyorChainActor::NoteLeft(int32 numInFront)
{
	if (mClock)
	{
		mItemChanges.Add({nullptr, 0.f, numInFront});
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
	if (!mClock || (known && known->Count == mItemChanges.Count))
	{
		return false;
	}
	const bool needsAll = !known || mItemChanges.Count - known->CountBeforeThat > uint32(NumRemembered);
	*info.NewState = MakeShared<FKnownItems>(mItemChanges.Count, needsAll ? nullptr : known);
	SerializeBit(*info.Writer, needsAll);
	if (needsAll)
	{
		WriteAllItems(*info.Writer);
	}
	else
	{
		// Once more what the two messages before this one said: then items need not wait when some get lost.
		WriteChanges(*info.Writer, known->CountBeforeThat);
	}
	return true;
}

void AQPConveyorChainActor::WriteAllItems(FArchive& out) const
{
	const int32 count = GetNumItems();
	const FInventoryItem* const items = mItems.GetData() + mLeadItemIndex;
	const float* const offsets = mOffsets.GetData() + mLeadItemIndex;
	float time = mClock->GetServerFactoryTickTime();
	SerializeNumber(out, mItemChanges.Count);
	out << time;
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
	float time = mClock->GetServerFactoryTickTime();
	out << number;
	SerializeNumber(out, mItemChanges.Count - first);
	out << time;
	TSubclassOf<UQPItemDescriptor> last;
	for (uint32 index = first; index != mItemChanges.Count; ++index)
	{
		const FConveyorItemChange& change = mItemChanges.Get(index);
		if (!SerializeBit(out, change.ItemClass != nullptr))
		{
			if (!SerializeBit(out, change.NumInFront == FConveyorItemChange::AtEnd))
			{
				SerializeNumber(out, uint32(change.NumInFront));
			}
			continue;
		}
		if (!SerializeBit(out, change.ItemClass == last))
		{
			last = SerializeKind(out, change.ItemClass);
		}
		SerializeNumber(out, uint32(FMath::Max(0, FMath::RoundToInt((time - change.EnteredAt) / TimeStep))));
	}
}

// A client.

void AQPConveyorChainActor::OnRep_Segments()
{
	for (int32 index = 0; index < mSegments.Num(); ++index)
	{
		AQPBuildableConveyorBase* const conveyor = mSegments[index].Conveyor;
		if (conveyor && conveyor->GetConveyorChainActor() != this)
		{
			conveyor->JoinChain(this, index);
		}
	}
}

float AQPConveyorChainActor::GetClientTime(float serverTime) const
{
	const AQPConveyorChainSubsystem* const clock = AQPConveyorChainSubsystem::Get(GetWorld());
	const float time = clock ? clock->GetClientFactoryTickTime() : 0.f;
	return time > 0 ? FMath::Clamp(time, serverTime - LongestDelay, serverTime + LongestDelay) : serverTime;
}

void AQPConveyorChainActor::ReadItems(FArchive& in)
{
	if (mStretches.IsEmpty() && IsSound(mSegments))
	{
		MeasureSegments();
	}
	if (mStretches.IsEmpty())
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
	float time = 0.f;
	mItemChanges.Count = SerializeNumber(in);
	in << time;
	const uint32 count = SerializeNumber(in);
	if (count > MaxItems || !FMath::IsFinite(time))
	{
		in.SetError();
		return;
	}
	MeasureSegments();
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
		MeasureSegments();
	}
	CountItemsOfStretches();
	mNumLeaving = 0;
	mTimeDebts.Reset();
	mTimeBehind = FMath::Max(0.f, GetClientTime(time) - time);
}

void AQPConveyorChainActor::ReadChanges(FArchive& in)
{
	uint16 first = 0;
	float time = 0.f;
	in << first;
	uint32 count = SerializeNumber(in);
	in << time;
	if (count > uint32(NumRemembered) || !FMath::IsFinite(time))
	{
		in.SetError();
		return;
	}
	// Something before them may have been lost. The server notices, and sends all of it again; then some come twice.
	const int32 numKnown = int16(uint16(mItemChanges.Count) - first);
	const float now = GetClientTime(time);
	TSubclassOf<UQPItemDescriptor> last;
	for (int32 index = 0; index < int32(count) && !in.IsError(); ++index)
	{
		const bool isNew = numKnown >= 0 && index >= numKnown;
		mItemChanges.Count += isNew;
		if (SerializeBit(in))
		{
			last = SerializeBit(in) ? last : SerializeKind(in);
			const float age = float(SerializeNumber(in)) * TimeStep;
			if (isNew)
			{
				AddReceivedItem(last, now - time + age);
			}
		}
		else if (SerializeBit(in))
		{
			mNumLeaving += isNew;
		}
		else
		{
			const uint32 numInFront = SerializeNumber(in);
			if (isNew && numInFront < uint32(GetNumItems() - mNumLeaving))
			{
				RemoveItem(mLeadItemIndex + mNumLeaving + int32(numInFront));
			}
			else if (isNew)
			{
				in.SetError();
			}
		}
	}
	if (mNumLeaving > GetNumItems())
	{
		in.SetError();
		mNumLeaving = GetNumItems();
	}
}

void AQPConveyorChainActor::AddReceivedItem(TSubclassOf<UQPItemDescriptor> itemClass, float missedTime)
{
	// Several that come at once queue up before the start.
	const float offset = GetNumItems() > 0 ? FMath::Min(0.f, mOffsets.Last() - Spacing) : 0.f;
	AddItem(FInventoryItem(itemClass), offset);
	if (!ClientUsePerItemDebt.GetValueOnGameThread())
	{
		return;
	}
	mTimeDebts.Add(FMath::Min(missedTime - mTimeBehind - GetSecondsFor(offset, mStretches.Last().Speed), LongestDelay));
}

float AQPConveyorChainActor::FollowServer(float dt)
{
	while (mNumLeaving > 0 && mOffsets[mLeadItemIndex] >= mTotalLength)
	{
		RemoveItem(mLeadItemIndex);
		--mNumLeaving;
	}
	if (mNumLeaving > 0)
	{
		// A removal takes its time to get here, but what has left long ago must not be far from the end.
		constexpr float Tolerated = 0.1f;
		const float way = mTotalLength - mOffsets[mLeadItemIndex + mNumLeaving - 1];
		mTimeBehind = FMath::Max(mTimeBehind, FMath::Min(GetSecondsFor(way, mStretches[0].Speed) - Tolerated, LongestDelay));
	}
	const float extra = FMath::Min(dt, mTimeBehind);
	mTimeBehind -= extra;
	return dt + extra;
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
