#pragma once

#include "Containers/StringView.h"
#include "HAL/CriticalSection.h"
#include "Templates/Atomic.h"

/**
 * Texts of all FNames. Each text is stored once and has a number.
 *
 * The table is divided into shards by the hash of the text. Searching needs no lock: entries keep their addresses until the process ends,
 * and when a shard is full, its slots are replaced by a larger copy. Adding a text locks only one shard.
 */
class FNameTable
{
public:
	/** Returns the table. The first call creates it, and may come from the constructor of a global object. */
	static FNameTable& Get();

	/** Returns the index of a text in the table, or INDEX_NONE. Not case-sensitive. */
	int32 Find(FStringView text) const;
	int32 FindOrAdd(FStringView text);
	/** Returns the text with the letter case in which it was first added. */
	FStringView GetText(uint32 index) const
	{
		return Chunks[index / EntriesPerChunk].Load(EMemoryOrder::Acquire)[index % EntriesPerChunk]->GetText();
	}

private:
	/** Indices below this value are reserved for the texts in EName. */
	static constexpr uint32 FirstFreeIndex = 1024;
	static constexpr uint32 EntriesPerChunk = 1 << 14;
	static constexpr uint32 MaxChunks = 1 << 12;
	static constexpr uint32 ShardBits = 6;
	static constexpr uint64 AddressMask = (uint64(1) << 48) - 1;

	/** Header of an entry. Its characters follow in memory. */
	struct FEntry
	{
		uint32 Hash;
		uint32 Index;
		int32 Length;

		TCHAR* GetCharacters() { return reinterpret_cast<TCHAR*>(this + 1); }
		FStringView GetText() const { return FStringView(reinterpret_cast<const TCHAR*>(this + 1), Length); }
	};

	/**
	 * Open hash table. The lower 48 bits of a slot are the address of an entry, the upper 16 bits a part of its hash. 0 means that the slot
	 * is free.
	 */
	struct FSlots
	{
		FSlots(uint32 count, FSlots* smaller) : Slots(new TAtomic<uint64>[count]()), Mask(count - 1), Smaller(smaller) {}
		void Put(const FEntry& entry);

		TAtomic<uint64>* const Slots;
		const uint32 Mask;
		/** Table that this larger table has replaced. Kept, because other threads may still read it. */
		FSlots* const Smaller;
	};

	struct alignas(PLATFORM_CACHE_LINE_SIZE) FShard
	{
		TAtomic<FSlots*> Slots{new FSlots(64, nullptr)};
		FCriticalSection Lock;
		uint32 NumEntries = 0;
		/** Memory for further entries. */
		uint8* Free = nullptr;
		SIZE_T FreeBytes = 0;
	};

	FNameTable();
	static constexpr uint32 ShardOf(uint32 hash) { return hash >> (32 - ShardBits); }
	static constexpr uint64 TagOf(uint32 hash) { return uint64(hash >> 10) << 48; }
	int32 Find(FStringView text, uint32 hash) const;
	/** The caller has to hold the lock of the shard for this hash. */
	void Add(FStringView text, uint32 hash, uint32 index);

	FShard Shards[1 << ShardBits];
	/** All entries, divided into chunks. `index / EntriesPerChunk` is the chunk that contains an entry. */
	TAtomic<const FEntry**> Chunks[MaxChunks] = {};
	TAtomic<uint32> NextIndex{FirstFreeIndex};
};
