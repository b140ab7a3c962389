#pragma once

#include "Containers/StringView.h"
#include "HAL/CriticalSection.h"
#include "Templates/Atomic.h"

/**
 * Texts of all names. Each text is stored once and has a number.
 *
 * The table is split into shards by the hash of the text. Searching takes no lock: entries keep their addresses until the
 * process ends, and a full shard replaces its slots by a larger copy. Adding a text locks only its shard.
 */
class FNameTable
{
public:
	/** Created on first use, possibly by the constructor of a global object. */
	static FNameTable& Get();

	/** Returns the number of a text, or INDEX_NONE. Not case-sensitive. */
	int32 Find(FStringView text) const;
	int32 FindOrAdd(FStringView text);
	/** Returns the text in the spelling that was added first. */
	FStringView GetText(uint32 index) const
	{
		return Chunks[index / EntriesPerChunk].Load(EMemoryOrder::Acquire)[index % EntriesPerChunk]->GetText();
	}

private:
	/** Numbers below this are reserved for EName. */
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
	 * Open hash table. The lower 48 bits of a slot are the address of an entry. The upper bits are a part of its hash, so that
	 * few other entries have to be compared. 0 means that the slot is free.
	 */
	struct FSlots
	{
		FSlots(uint32 count, FSlots* smaller) : Slots(new TAtomic<uint64>[count]()), Mask(count - 1), Smaller(smaller) {}
		void Put(const FEntry& entry);

		TAtomic<uint64>* const Slots;
		const uint32 Mask;
		/** Smaller table that this one replaced. It is kept, because other threads may still read it. */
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
	/** Entries by number, in chunks. */
	TAtomic<const FEntry**> Chunks[MaxChunks] = {};
	TAtomic<uint32> NextIndex{FirstFreeIndex};
};
