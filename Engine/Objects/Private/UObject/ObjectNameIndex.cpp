#include "UObject/ObjectNameIndex.h"
#include "HAL/Memory.h"
#include "UObject/Object.h"

TAtomic<FObjectNameIndex::FTable*> FObjectNameIndex::Shards[NumShards];
FObjectNameIndex::FTable* FObjectNameIndex::Retired;

uint32 FObjectNameIndex::Hash(const UObject* outer, FName name)
{
	const uint32 outerIndex = outer ? outer->GetUniqueID() + 1 : 0;
	const uint32 number = name.GetNumber();
	uint64 mixed = (uint64(outerIndex) << 32 | name.GetComparisonIndex()) * 0x9E3779B97F4A7C15;
	const uint32 first = uint32(mixed >> 61);
	mixed = ((mixed ^ mixed >> 32) + (number >> 3)) * 0xD6E8FEB86659FD93;
	// Names that differ only in their number get neighboring hashes, so that groups of eight share a cache line.
	return (uint32(mixed >> 32) & ~7u) | ((number + first) & 7);
}

void FObjectNameIndex::Insert(FTable& table, uint64 entry)
{
	uint32 place = uint32(entry >> 32) & table.Mask;
	while (table.Entries[place].Load(EMemoryOrder::Relaxed) != Empty)
	{
		place = (place + 1) & table.Mask;
	}
	table.Entries[place].Store(entry, EMemoryOrder::Release);
	++table.NumUsed;
	++table.NumLive;
}

FObjectNameIndex::FTable* FObjectNameIndex::Grow(TAtomic<FTable*>& shard)
{
	FTable* const old = shard.Load(EMemoryOrder::Relaxed);
	uint32 size = 64;
	while (old && size < old->NumLive * 3)
	{
		size *= 2;
	}
	FTable* const table = static_cast<FTable*>(FMemory::Malloc(sizeof(FTable) + size * sizeof(uint64), PLATFORM_CACHE_LINE_SIZE));
	FMemory::Memzero(static_cast<void*>(table), sizeof(FTable) + size * sizeof(uint64));
	table->Mask = size - 1;
	if (old)
	{
		for (uint32 place = 0; place <= old->Mask; ++place)
		{
			const uint64 entry = old->Entries[place].Load(EMemoryOrder::Relaxed);
			if (entry != Empty && entry != Removed)
			{
				Insert(*table, entry);
			}
		}
		// Frees the old table later, because other threads may still search it.
		old->NextRetired = Retired;
		Retired = old;
	}
	shard.Store(table, EMemoryOrder::Release);
	return table;
}

void FObjectNameIndex::Add(const UObjectBase* object)
{
	const uint32 hash = Hash(object->GetOuter(), object->GetFName());
	TAtomic<FTable*>& shard = GetShard(hash);
	FTable* table = shard.Load(EMemoryOrder::Relaxed);
	if (!table || table->NumUsed * 2 > table->Mask)
	{
		table = Grow(shard);
	}
	Insert(*table, uint64(hash) << 32 | (object->GetUniqueID() + 1));
}

void FObjectNameIndex::Remove(const UObjectBase* object)
{
	const uint32 hash = Hash(object->GetOuter(), object->GetFName());
	const uint64 wanted = uint64(hash) << 32 | (object->GetUniqueID() + 1);
	FTable* const table = GetShard(hash).Load(EMemoryOrder::Relaxed);
	for (uint32 place = hash & (table ? table->Mask : 0); table; place = (place + 1) & table->Mask)
	{
		const uint64 entry = table->Entries[place].Load(EMemoryOrder::Relaxed);
		if (entry == Empty)
		{
			return;
		}
		if (entry == wanted)
		{
			// Searches stop at the first Empty entry. So this entry may become Empty only if the next one is Empty.
			const bool endsRow = table->Entries[(place + 1) & table->Mask].Load(EMemoryOrder::Relaxed) == Empty;
			table->Entries[place].Store(endsRow ? Empty : Removed, EMemoryOrder::Release);
			table->NumUsed -= endsRow;
			--table->NumLive;
			return;
		}
	}
}

void FObjectNameIndex::Prefetch(const UObject* outer, FName name)
{
	const uint32 hash = Hash(outer, name);
	if (const FTable* const table = GetShard(hash).Load(EMemoryOrder::Acquire))
	{
		__builtin_prefetch(&table->Entries[hash & table->Mask], 1);
	}
}

void FObjectNameIndex::FreeRetiredTables()
{
	while (FTable* const table = Retired)
	{
		Retired = table->NextRetired;
		FMemory::Free(table);
	}
}
