#include "PushMarks.h"

#include "Math/MathUtility.h"
#include "Net/Core/PushModel/PushModel.h"
#include "UObject/Object.h"

namespace
{
	using FWord = TAtomic<uint64>;
	constexpr uint64 ReplicatedFlag = 1ull << 63;

	/** As the object table has its slots. Pages are made for objects that are replicated, and stay. */
	TAtomic<FWord*> Pages[FObjectTable::MaxChunks];

	FWord* FindWord(int64 slot)
	{
		FWord* const page = Pages[slot / FObjectTable::SlotsPerChunk].Load(EMemoryOrder::Acquire);
		return page ? page + slot % FObjectTable::SlotsPerChunk : nullptr;
	}
}

void FPushMarks::Begin(const UObject* object)
{
	const int32 slot = FObjectTable::GetIndex(object);
	TAtomic<FWord*>& page = Pages[slot / FObjectTable::SlotsPerChunk];
	if (!page.Load(EMemoryOrder::Relaxed))
	{
		page.Store(new FWord[FObjectTable::SlotsPerChunk]{}, EMemoryOrder::Release);
	}
	FindWord(slot)->Store(ReplicatedFlag, EMemoryOrder::Relaxed);
}

void FPushMarks::End(const FWeakObjectPtr& object)
{
	// A later object in the same place has marks of its own.
	if (const UObject* const alive = object.GetEvenIfUnreachable())
	{
		FindWord(FObjectTable::GetIndex(alive))->Store(0, EMemoryOrder::Relaxed);
	}
}

bool FPushMarks::IsAnySet(int32 slot)
{
	return (FindWord(slot)->Load(EMemoryOrder::Relaxed) & ~ReplicatedFlag) != 0;
}

uint64 FPushMarks::Take(int32 slot)
{
	// What was written before a mark was set is seen after this.
	return IsAnySet(slot) ? FindWord(slot)->FetchAnd(ReplicatedFlag, EMemoryOrder::AcquireRelease) & ~ReplicatedFlag : 0;
}

int64 UObject::GetNetPushIdDynamic() const
{
	const int32 slot = FObjectTable::GetIndex(this);
	const FWord* const word = FindWord(slot);
	return word && (word->Load(EMemoryOrder::Relaxed) & ReplicatedFlag) ? slot : INDEX_NONE;
}

void UEPushModelPrivate::MarkPropertyDirty(const UObject* object, int64 pushId, int32 repIndex)
{
	if (pushId < 0)
	{
		return;
	}
	const uint64 bit = 1ull << FMath::Min(repIndex, FPushMarks::LastBit);
	FindWord(pushId)->FetchOr(bit, EMemoryOrder::Release);
}
