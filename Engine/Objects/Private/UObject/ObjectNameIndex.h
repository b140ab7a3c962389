#pragma once

#include "UObject/Object.h"
#include "UObject/ObjectTable.h"

/**
 * Finds objects by outer and name.
 *
 * Hash tables that any thread searches without locks while one writer, which holds the lock of the object table, adds and
 * removes. Split into shards, so that growing one never takes long. Consecutive numbers of one base name share a cache line:
 * most objects are made in such rows.
 */
class FObjectNameIndex
{
public:
	static void Add(const UObjectBase* object);
	/** Does nothing for an object that is not there. */
	static void Remove(const UObjectBase* object);
	/** Brings the place of an object into the cache, for whoever looks there soon. */
	static void Prefetch(const UObject* outer, FName name);

	/** The first live object that passes the test, else the first dead one. */
	template <typename Test>
	static UObject* Find(const UObject* outer, FName name, Test&& passes)
	{
		UObject* dead = nullptr;
		const uint32 hash = Hash(outer, name);
		const FTable* const table = GetShard(hash).Load(EMemoryOrder::Acquire);
		if (!table)
		{
			return nullptr;
		}
		for (uint32 place = hash;; ++place)
		{
			const uint64 entry = table->Entries[place & table->Mask].Load(EMemoryOrder::Acquire);
			if (entry == Empty)
			{
				return dead;
			}
			if (uint32(entry >> 32) != hash || entry == Removed)
			{
				continue;
			}
			UObject* const object = FObjectTable::GetSlot(int32(uint32(entry)) - 1).Object.Load(EMemoryOrder::Relaxed);
			if (object && object->GetOuter() == outer && object->GetFName() == name && passes(object))
			{
				if (IsValid(object))
				{
					return object;
				}
				dead = dead ? dead : object;
			}
		}
	}

	/** Frees tables that grew out of use. Only while nobody searches. */
	static void FreeRetiredTables();

private:
	/** The hash in the upper half, the slot number + 1 in the lower one. */
	static constexpr uint64 Empty = 0;
	static constexpr uint64 Removed = 0xFFFFFFFF;
	static constexpr uint32 NumShards = 64;

	struct FTable
	{
		uint32 Mask;
		/** Entries that are not empty, removed ones included. */
		uint32 NumUsed;
		uint32 NumLive;
		FTable* NextRetired;
		alignas(PLATFORM_CACHE_LINE_SIZE) TAtomic<uint64> Entries[];
	};

	static uint32 Hash(const UObject* outer, FName name);
	static TAtomic<FTable*>& GetShard(uint32 hash) { return Shards[hash >> 26]; }
	static FTable* Grow(TAtomic<FTable*>& shard);
	static void Insert(FTable& table, uint64 entry);

	static TAtomic<FTable*> Shards[NumShards];
	static FTable* Retired;
};
