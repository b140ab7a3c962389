#include "UObject/NameTable.h"

#include "Misc/AssertionMacros.h"
#include "UObject/NameTypes.h"

#include <cstring>

FNameTable& FNameTable::Get()
{
	// Never destroyed: global objects print names to the very end.
	static FNameTable& table = *new FNameTable;
	return table;
}

FNameTable::FNameTable()
{
	const auto addFixed = [this](EName name, FStringView text)
	{
		const uint32 hash = GetTypeHash(text);
		Add(ShardOf(hash), text, hash, uint32(name));
	};
	addFixed(EName::None, TEXT("None"));
	addFixed(EName::Zlib, TEXT("Zlib"));
}

int32 FNameTable::Find(FStringView text) const
{
	const uint32 hash = GetTypeHash(text);
	return Find(const_cast<FNameTable*>(this)->ShardOf(hash), text, hash);
}

int32 FNameTable::FindOrAdd(FStringView text)
{
	const uint32 hash = GetTypeHash(text);
	FShard& shard = ShardOf(hash);
	int32 index = Find(shard, text, hash);
	if (index == INDEX_NONE)
	{
		const std::lock_guard lock(shard.Lock);
		// Another thread may have been faster.
		index = Find(shard, text, hash);
		if (index == INDEX_NONE)
		{
			index = NumEntries.fetch_add(1, std::memory_order_relaxed);
			Add(shard, text, hash, index);
		}
	}
	return index;
}

FStringView FNameTable::GetText(uint32 index) const
{
	const FEntry& entry = Chunks[index / EntriesPerChunk].load(std::memory_order_acquire)[index % EntriesPerChunk];
	return FStringView(entry.Text, entry.Length);
}

int32 FNameTable::Find(const FShard& shard, FStringView text, uint32 hash) const
{
	const FSlots& slots = *shard.Slots.load(std::memory_order_acquire);
	for (uint32 place = hash & slots.Mask;; place = (place + 1) & slots.Mask)
	{
		const uint64 slot = slots.Slots[place].load(std::memory_order_acquire);
		if (!slot)
		{
			return INDEX_NONE;
		}
		const uint32 index = uint32(slot) - 1;
		if (uint32(slot >> 32) == hash && GetText(index).Equals(text, ESearchCase::IgnoreCase))
		{
			return int32(index);
		}
	}
}

void FNameTable::Add(FShard& shard, FStringView text, uint32 hash, uint32 index)
{
	checkf(index < MaxChunks * EntriesPerChunk, TEXT("There are more names than the table can hold"));
	std::atomic<FEntry*>& chunk = Chunks[index / EntriesPerChunk];
	FEntry* entries = chunk.load(std::memory_order_acquire);
	if (!entries)
	{
		FEntry* const fresh = new FEntry[EntriesPerChunk];
		if (chunk.compare_exchange_strong(entries, fresh, std::memory_order_acq_rel))
		{
			entries = fresh;
		}
		else
		{
			delete[] fresh;
		}
	}

	constexpr int32 blockSize = 4096;
	if (text.Len() > shard.NumFree)
	{
		shard.NumFree = text.Len() > blockSize ? text.Len() : blockSize;
		shard.Free = new TCHAR[shard.NumFree];
	}
	std::memcpy(shard.Free, text.GetData(), text.Len() * sizeof(TCHAR));
	entries[index % EntriesPerChunk] = {shard.Free, text.Len()};
	shard.Free += text.Len();
	shard.NumFree -= text.Len();

	const auto put = [](FSlots& slots, uint64 slot)
	{
		uint32 place = uint32(slot >> 32) & slots.Mask;
		while (slots.Slots[place].load(std::memory_order_relaxed))
		{
			place = (place + 1) & slots.Mask;
		}
		slots.Slots[place].store(slot, std::memory_order_release);
	};
	FSlots* slots = shard.Slots.load(std::memory_order_relaxed);
	if (++shard.Used > slots->Mask / 2)
	{
		FSlots* const larger = new FSlots((slots->Mask + 1) * 2, slots);
		for (uint32 place = 0; place <= slots->Mask; ++place)
		{
			if (const uint64 slot = slots->Slots[place].load(std::memory_order_relaxed))
			{
				put(*larger, slot);
			}
		}
		shard.Slots.store(larger, std::memory_order_release);
		slots = larger;
	}
	put(*slots, uint64(hash) << 32 | (index + 1));
}
