#pragma once

#include "UObject/ObjectPlaces.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/StructLayout.h"

#include <condition_variable>
#include <mutex>

/** Objects that one thread has reached, as one bit for each slot. */
class FReachedObjects
{
public:
	explicit FReachedObjects(int32 numSlots) { Words.SetNumZeroed(numSlots / 64 + 1); }

	void Add(uint32 index) { Words[index / 64] |= uint64(1) << index % 64; }
	void Add(const FReachedObjects& others)
	{
		for (int32 index = 0; index < Words.Num(); ++index)
		{
			Words[index] |= others.Words[index];
		}
	}
	template <typename Function>
	void ForEachMissing(int32 end, Function&& function) const
	{
		for (int32 index = 0; index < Words.Num(); ++index)
		{
			for (uint64 missing = ~Words[index]; missing != 0; missing &= missing - 1)
			{
				if (const int32 slot = index * 64 + __builtin_ctzll(missing); slot < end)
				{
					function(slot);
				}
			}
		}
	}

private:
	TArray<uint64> Words;
};

/** Distributes objects whose references have not been followed yet, from threads that have many to threads that have none. */
class FFollowersWork
{
public:
	/** Splits the objects into portions. */
	explicit FFollowersWork(TArray<UObject*>& objects);

	/** Called by a thread that has no objects left. Waits for more, and returns false if all work is done. */
	bool Take(TArray<UObject*>& objects);
	/** Returns true if a thread is waiting. Threads with many objects should then call Give. */
	bool IsWanted() const { return __atomic_load_n(&bWanted, __ATOMIC_RELAXED); }
	/** Takes half of the objects for other threads. */
	void Give(TArray<UObject*>& objects);

	/** Each thread has to call this once, before its first call of Take. */
	void Join();

private:
	void UpdateWanted();

	std::mutex Lock;
	std::condition_variable Changed;
	TArray<TArray<UObject*>> Portions;
	int32 NumPresent = 0;
	int32 NumWaiting = 0;
	bool bWanted = false;
};

/** Queue of items that are being loaded into the cache. Each item leaves the queue when `Length` others were added after it. */
template <typename T, int32 Length>
class TOnTheirWay
{
public:
	/** Adds an item. Returns the one that has been loaded by now, or an empty one. */
	T Add(T item) { return Exchange(Items[Next++ % Length], item); }
	/** Returns the item that is halfway through the queue. */
	T GetHalfway() const { return Items[(Next + Length / 2 - 1) % Length]; }
	template <typename Function>
	void TakeAll(Function&& function)
	{
		for (T& place : Items)
		{
			if (const T item = Exchange(place, T()))
			{
				function(item);
			}
		}
	}

private:
	T Items[Length] = {};
	uint32 Next = 0;
};

/**
 * Follows references from object to object, and clears those to dead objects. Each instance is used by one thread.
 *
 * Without special care, it would wait for memory nearly all the time. Therefore it prefetches everything it needs, and
 * continues with other work in the meantime.
 */
class FReferenceFollower final : public FReferenceCollector
{
public:
	/** @param work   shared with other threads that follow references at the same time */
	explicit FReferenceFollower(FReachedObjects& reached, FFollowersWork* work = nullptr) : Reached(reached), Work(work) {}

	void Reach(UObject* object)
	{
		if (FObjectPlaces::Reach(object))
		{
			Reached.Add(object->GetUniqueID());
			Waiting.Add(object);
			// One object may refer to a hundred thousand others, as a level does. Waiting threads get some of them at once.
			if (Waiting.Num() % LargestPortion == 0 && Work && Work->IsWanted())
			{
				Work->Give(Waiting);
			}
		}
	}
	void KeepObject(UObject* object) override { Reach(object); }

	/** Follows references until none is left. Gives objects to waiting threads on the way. */
	void Follow();

	/** Objects that were reached, but whose own references have not been followed yet. */
	TArray<UObject*> Waiting;

	// Functions that WalkReferences calls
	void Visit(UObject*& object);
	bool VisitKey(UObject*& object);
	void Report(const FReferencePlace& place, void* value);

private:
	/** Scans the object a little later, when its members are in the cache. */
	void Open(UObject* object);
	void HandleObjectReference(UObject*& object) override { VisitKey(object); }
	void HandleReferenceArray(TArray<UObject*>& objects) override;
	void VisitArray(TArray<UObject*>& objects);
	void AddReferencesBehind(const void* memory, void* holder, FReport report) override;
	void Scan(UObject* object);
	void Settle(UObject*& object);

	FReachedObjects& Reached;
	FFollowersWork* const Work;
	static constexpr int32 LargestPortion = 2048;

	struct FReporter
	{
		void* Holder = nullptr;
		FReport Report = nullptr;

		explicit operator bool() const { return Holder != nullptr; }
	};

	// Queues of data that is being loaded into the cache of the processor

	/** Objects whose members are loaded. */
	TOnTheirWay<UObject*, 16> Opened;
	/** Reporters that wait for the memory behind their pointers. */
	TOnTheirWay<FReporter, 8> Reporters;
	/** Arrays: first the array itself is loaded, then its elements. */
	TOnTheirWay<TArray<UObject*>*, 16> Arrays;
	/** References whose objects are loaded. */
	TOnTheirWay<UObject**, 16> Pending;
};
