#include "UObject/NameTable.h"

#include "Misc/AssertionMacros.h"
#include "Misc/ScopeLock.h"
#include "UObject/NameTypes.h"

#include <cstring>
#include <new>

FNameTable& FNameTable::Get()
{
	// Never destroyed, because global objects print names in their destructors.
	static FNameTable& table = *new FNameTable;
	return table;
}

FNameTable::FNameTable()
{
	Add(TEXT("None"), GetTypeHash(FStringView(TEXT("None"))), uint32(EName::None));
	Add(TEXT("Zlib"), GetTypeHash(FStringView(TEXT("Zlib"))), uint32(EName::Zlib));
}

int32 FNameTable::Find(FStringView text) const
{
	return Find(text, GetTypeHash(text));
}

int32 FNameTable::FindOrAdd(FStringView text)
{
	const uint32 hash = GetTypeHash(text);
	int32 index = Find(text, hash);
	if (index == INDEX_NONE)
	{
		const FScopeLock lock(&Shards[ShardOf(hash)].Lock);
		// Another thread may have added the text before the lock was taken.
		index = Find(text, hash);
		if (index == INDEX_NONE)
		{
			index = int32(NextIndex.FetchAdd(1, EMemoryOrder::Relaxed));
			Add(text, hash, index);
		}
	}
	return index;
}

void FNameTable::FSlots::Put(const FEntry& entry)
{
	uint32 place = entry.Hash & Mask;
	while (Slots[place].Load(EMemoryOrder::Relaxed))
	{
		place = (place + 1) & Mask;
	}
	Slots[place].Store(TagOf(entry.Hash) | reinterpret_cast<uint64>(&entry), EMemoryOrder::Release);
}

int32 FNameTable::Find(FStringView text, uint32 hash) const
{
	const FSlots& slots = *Shards[ShardOf(hash)].Slots.Load(EMemoryOrder::Acquire);
	for (uint32 place = hash & slots.Mask;; place = (place + 1) & slots.Mask)
	{
		const uint64 slot = slots.Slots[place].Load(EMemoryOrder::Acquire);
		if (!slot)
		{
			return INDEX_NONE;
		}
		if ((slot & ~AddressMask) == TagOf(hash))
		{
			const FEntry& entry = *reinterpret_cast<const FEntry*>(slot & AddressMask);
			if (entry.Hash == hash && entry.GetText().Equals(text, ESearchCase::IgnoreCase))
			{
				return int32(entry.Index);
			}
		}
	}
}

void FNameTable::Add(FStringView text, uint32 hash, uint32 index)
{
	checkf(index < MaxChunks * EntriesPerChunk, TEXT("There are more names than the table can hold"));
	FShard& shard = Shards[ShardOf(hash)];

	constexpr SIZE_T blockBytes = 8192;
	const SIZE_T bytes = (sizeof(FEntry) + text.Len() * sizeof(TCHAR) + alignof(FEntry) - 1) & ~(alignof(FEntry) - 1);
	if (bytes > shard.FreeBytes)
	{
		shard.FreeBytes = bytes > blockBytes ? bytes : blockBytes;
		shard.Free = new uint8[shard.FreeBytes];
	}
	FEntry* const entry = new (shard.Free) FEntry{hash, index, text.Len()};
	std::memcpy(entry->GetCharacters(), text.GetData(), text.Len() * sizeof(TCHAR));
	shard.Free += bytes;
	shard.FreeBytes -= bytes;

	TAtomic<const FEntry**>& chunk = Chunks[index / EntriesPerChunk];
	const FEntry** entries = chunk.Load(EMemoryOrder::Acquire);
	if (!entries)
	{
		const FEntry** const fresh = new const FEntry*[EntriesPerChunk];
		if (chunk.CompareExchange(entries, fresh, EMemoryOrder::AcquireRelease))
		{
			entries = fresh;
		}
		else
		{
			delete[] fresh;
		}
	}
	entries[index % EntriesPerChunk] = entry;

	FSlots* slots = shard.Slots.Load(EMemoryOrder::Relaxed);
	if (++shard.NumEntries > slots->Mask / 2)
	{
		FSlots* const larger = new FSlots((slots->Mask + 1) * 2, slots);
		for (uint32 place = 0; place <= slots->Mask; ++place)
		{
			if (const uint64 slot = slots->Slots[place].Load(EMemoryOrder::Relaxed))
			{
				larger->Put(*reinterpret_cast<const FEntry*>(slot & AddressMask));
			}
		}
		shard.Slots.Store(larger, EMemoryOrder::Release);
		slots = larger;
	}
	slots->Put(*entry);
}
