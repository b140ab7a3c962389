#pragma once

#include "UObject/Object.h"
#include "UObject/ObjectTable.h"

/**
 * Index of all objects by outer and name.
 *
 * Any thread may search the index without a lock. Only one thread at a time may add and remove objects, and has to hold the lock of the
 * object table. The hash table is divided into shards, so that enlarging one of them is fast. Names with the same base and consecutive
 * numbers are next to each other in memory, because most objects are created with such names.
 */
class FObjectNameIndex
{
public:
	static void Add(const UObjectBase* object);
	/** Does nothing if the object is not in the index. */
	static void Remove(const UObjectBase* object);
	/** Loads the index entry of an object into the processor cache. For code that will search for the object soon. */
	static void Prefetch(const UObject* outer, FName name);

	/** Returns the first object that passes the test. Prefers objects for which IsValid returns true. */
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

	/** Frees tables that were replaced by larger ones. May be called only while no thread searches the index. */
	static void FreeRetiredTables();

private:
	/** Special values. Other entries contain the hash (upper 32 bits) and the slot number plus 1 (lower 32 bits). */
	static constexpr uint64 Empty = 0;
	static constexpr uint64 Removed = 0xFFFFFFFF;
	static constexpr uint32 NumShards = 64;

	struct FTable
	{
		uint32 Mask;
		/** Number of entries that are in use or marked as Removed. */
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
