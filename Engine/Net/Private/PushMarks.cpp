#include "PushMarks.h"

#include "Math/MathUtility.h"
#include "Net/Core/PushModel/PushModel.h"
#include "UObject/Object.h"

#include <bit>

namespace
{
	using FWord = TAtomic<uint64>;
	constexpr uint64 ReplicatedFlag = 1ull << 63;
	constexpr int32 SlotsPerBit = 64;
	constexpr int32 SlotsPerNews = SlotsPerBit * 64;

	/** Dirty flags for one chunk of the object table. Created on first use, and never freed. */
	struct FPage
	{
		FWord Marks[FObjectTable::SlotsPerChunk] = {};
		/** Bits that tell ForEachNews which objects may have new dirty flags. Each word covers SlotsPerNews objects. */
		FWord News[FObjectTable::SlotsPerChunk / SlotsPerNews] = {};
		FServedActor* Owners[FObjectTable::SlotsPerChunk] = {};
	};
	TAtomic<FPage*> Pages[FObjectTable::MaxChunks];

	FPage* FindPage(int64 slot)
	{
		return Pages[slot / FObjectTable::SlotsPerChunk].Load(EMemoryOrder::Acquire);
	}

	FWord* FindWord(int64 slot)
	{
		FPage* const page = FindPage(slot);
		return page ? page->Marks + slot % FObjectTable::SlotsPerChunk : nullptr;
	}

	FServedActor*& GetOwnerPlace(int32 slot)
	{
		return FindPage(slot)->Owners[slot % FObjectTable::SlotsPerChunk];
	}
}

void FPushMarks::Begin(const UObject* object)
{
	const int32 slot = FObjectTable::GetIndex(object);
	TAtomic<FPage*>& page = Pages[slot / FObjectTable::SlotsPerChunk];
	if (!page.Load(EMemoryOrder::Relaxed))
	{
		page.Store(new FPage, EMemoryOrder::Release);
	}
	FindWord(slot)->Store(ReplicatedFlag, EMemoryOrder::Relaxed);
}

void FPushMarks::End(const FWeakObjectPtr& object)
{
	// If the object was destroyed, a new object may use its index. The new object's dirty flags must stay.
	if (const UObject* const alive = object.GetEvenIfUnreachable())
	{
		FindWord(FObjectTable::GetIndex(alive))->Store(0, EMemoryOrder::Relaxed);
	}
}

bool FPushMarks::IsAnySet(int32 slot)
{
	return Get(slot) != 0;
}

uint64 FPushMarks::Get(int32 slot)
{
	return FindWord(slot)->Load(EMemoryOrder::Relaxed) & ~ReplicatedFlag;
}

uint64 FPushMarks::Take(int32 slot)
{
	// The acquire order makes everything visible that another thread wrote before it set a dirty flag.
	return IsAnySet(slot) ? FindWord(slot)->FetchAnd(ReplicatedFlag, EMemoryOrder::AcquireRelease) & ~ReplicatedFlag : 0;
}

void FPushMarks::SetOwner(int32 slot, FServedActor* owner)
{
	GetOwnerPlace(slot) = owner;
}

FServedActor* FPushMarks::GetOwner(int32 slot)
{
	return GetOwnerPlace(slot);
}

void FPushMarks::ForEachNews(TFunctionRef<bool(FServedActor&)> takes)
{
	for (const TAtomic<FPage*>& place : Pages)
	{
		FPage* const page = place.Load(EMemoryOrder::Relaxed);
		for (int32 group = 0; page && group < int32(UE_ARRAY_COUNT(page->News)); ++group)
		{
			FWord& news = page->News[group];
			uint64 bits = news.Load(EMemoryOrder::Relaxed) ? news.Exchange(0, EMemoryOrder::AcquireRelease) : 0;
			for (; bits; bits &= bits - 1)
			{
				const int32 bit = std::countr_zero(bits);
				const int32 first = group * SlotsPerNews + bit * SlotsPerBit;
				for (int32 slot = first; slot < first + SlotsPerBit; ++slot)
				{
					const bool isMarked = page->Marks[slot].Load(EMemoryOrder::Relaxed) & ~ReplicatedFlag;
					if (isMarked && page->Owners[slot] && !takes(*page->Owners[slot]))
					{
						news.FetchOr(1ull << bit, EMemoryOrder::Relaxed);
					}
				}
			}
		}
	}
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
	const int32 slot = int32(pushId % FObjectTable::SlotsPerChunk);
	FWord& news = FindPage(pushId)->News[slot / SlotsPerNews];
	const uint64 newsBit = 1ull << slot / SlotsPerBit % 64;
	// Reads the bit first, because it is usually set. An unnecessary write to shared memory would be slow.
	if (!(news.Load(EMemoryOrder::Relaxed) & newsBit))
	{
		news.FetchOr(newsBit, EMemoryOrder::Release);
	}
}
