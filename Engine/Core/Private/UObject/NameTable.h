#pragma once

#include "Containers/StringView.h"
#include "HAL/CriticalSection.h"
#include "Templates/Atomic.h"

/**
 * The texts of all names, each once, numbered in the order they came.
 *
 * Looking up takes no lock: entries stay where they are until the process ends, and a shard that outgrows its slots puts a larger
 * copy in their place. Only a new text locks, and only its shard.
 */
class FNameTable
{
public:
	/** Made by the first caller, who may be the constructor of a global object. */
	static FNameTable& Get();

	/** The number of a text regardless of case, or INDEX_NONE. */
	int32 Find(FStringView text) const;
	int32 FindOrAdd(FStringView text);
	/** The text as it was first spelt. */
	FStringView GetText(uint32 index) const
	{
		return Chunks[index / EntriesPerChunk].Load(EMemoryOrder::Acquire)[index % EntriesPerChunk]->GetText();
	}

private:
	/** The numbers below this belong to EName. */
	static constexpr uint32 FirstFreeIndex = 1024;
	static constexpr uint32 EntriesPerChunk = 1 << 14;
	static constexpr uint32 MaxChunks = 1 << 12;
	static constexpr uint32 ShardBits = 6;
	static constexpr uint64 AddressMask = (uint64(1) << 48) - 1;

	/** Its characters lie behind it. */
	struct FEntry
	{
		uint32 Hash;
		uint32 Index;
		int32 Length;

		TCHAR* GetCharacters() { return reinterpret_cast<TCHAR*>(this + 1); }
		FStringView GetText() const { return FStringView(reinterpret_cast<const TCHAR*>(this + 1), Length); }
	};

	/**
	 * An open hash table. A slot holds the address of an entry in its lower 48 bits and some of the hash above, so that few others
	 * are looked at in vain. 0 is free.
	 */
	struct FSlots
	{
		FSlots(uint32 count, FSlots* smaller) : Slots(new TAtomic<uint64>[count]()), Mask(count - 1), Smaller(smaller) {}
		void Put(const FEntry& entry);

		TAtomic<uint64>* const Slots;
		const uint32 Mask;
		/** What this one replaced. Readers may still be in there, so it stays. */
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
	/** Under the lock of the shard that the hash leads to. */
	void Add(FStringView text, uint32 hash, uint32 index);

	FShard Shards[1 << ShardBits];
	/** The entries by their numbers. */
	TAtomic<const FEntry**> Chunks[MaxChunks] = {};
	TAtomic<uint32> NextIndex{FirstFreeIndex};
};
