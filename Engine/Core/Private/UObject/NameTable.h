#pragma once

#include "Containers/StringView.h"

#include <atomic>
#include <mutex>

/**
 * The texts of all names, each once, numbered in the order they came.
 *
 * Looking up takes no lock: texts and slots, once there, stay as they are until the process ends, and a shard that outgrows its
 * slots publishes a larger copy beside them. Only a new text locks, and only its shard.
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
	FStringView GetText(uint32 index) const;

private:
	/** The numbers below this belong to EName. */
	static constexpr uint32 FirstFreeIndex = 1024;
	static constexpr uint32 EntriesPerChunk = 1 << 14;
	static constexpr uint32 MaxChunks = 1 << 12;
	static constexpr uint32 ShardBits = 6;

	struct FEntry
	{
		const TCHAR* Text;
		int32 Length;
	};

	/** An open hash table. A slot holds the hash in its upper half and index + 1 in its lower; 0 is free. */
	struct FSlots
	{
		explicit FSlots(uint32 count, FSlots* smaller)
			: Slots(new std::atomic<uint64>[count]()), Mask(count - 1), Smaller(smaller)
		{
		}

		std::atomic<uint64>* Slots;
		uint32 Mask;
		/** What this one replaced. Readers may still be in there, so it stays. */
		FSlots* Smaller;
	};

	struct alignas(PLATFORM_CACHE_LINE_SIZE) FShard
	{
		std::atomic<FSlots*> Slots{new FSlots(64, nullptr)};
		std::mutex Lock;
		uint32 Used = 0;
		/** Room for further texts. */
		TCHAR* Free = nullptr;
		int32 NumFree = 0;
	};

	FNameTable();
	int32 Find(const FShard& shard, FStringView text, uint32 hash) const;
	void Add(FShard& shard, FStringView text, uint32 hash, uint32 index);
	FShard& ShardOf(uint32 hash) { return Shards[hash >> (32 - ShardBits)]; }

	FShard Shards[1 << ShardBits];
	std::atomic<FEntry*> Chunks[MaxChunks] = {};
	std::atomic<uint32> NumEntries{FirstFreeIndex};
};
