#pragma once

#include "UObject/ObjectPlaces.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/StructLayout.h"

#include <condition_variable>
#include <mutex>

/** Objects that one thread has reached in a garbage collection. One bit for each slot of the object table. */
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

/** Distributes objects among the threads of a garbage collection. Each thread follows the references of its objects. */
class FFollowersWork
{
public:
	/** Divides the objects into portions, which the threads get by calling Take. */
	explicit FFollowersWork(TArray<UObject*>& objects);

	/** Gets further objects for a thread that has none left. May wait. Returns false if all threads have finished. */
	bool Take(TArray<UObject*>& objects);
	/** Returns true if a thread is waiting. Threads with many objects should then call Give. */
	bool IsWanted() const { return __atomic_load_n(&bWanted, __ATOMIC_RELAXED); }
	/** Passes half of the objects to a waiting thread. A small array is passed as a whole. */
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

/** Queue of items whose data is being loaded into the processor cache. Each item leaves after `Length` further calls of Add. */
template <typename T, int32 Length>
class TOnTheirWay
{
public:
	/** Adds an item whose data is being loaded. Returns the item added `Length` calls ago, or an empty item. */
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

/** Follows references for the garbage collector, and sets references to destroyed objects to null. Each thread uses its own instance. */
class FReferenceFollower final : public FReferenceCollector
{
public:
	/** `work` distributes objects among the threads that follow references at the same time. Null if there is only one thread. */
	explicit FReferenceFollower(FReachedObjects& reached, FFollowersWork* work = nullptr) : Reached(reached), Work(work) {}

	void Reach(UObject* object)
	{
		if (FObjectPlaces::Reach(object))
		{
			Reached.Add(object->GetUniqueID());
			Waiting.Add(object);
			// One object can refer to thousands of others, so some objects are passed to idle threads immediately.
			if (Waiting.Num() % LargestPortion == 0 && Work && Work->IsWanted())
			{
				Work->Give(Waiting);
			}
		}
	}
	void KeepObject(UObject* object) override { Reach(object); }

	/** Follows references until no objects are left. Meanwhile, passes objects to threads that wait for work. */
	void Follow();

	/** Objects that were reached, but whose own references have not been followed yet. */
	TArray<UObject*> Waiting;

	// Functions that are called by WalkReferences
	void Visit(UObject*& object);
	bool VisitKey(UObject*& object);
	void Report(const FReferencePlace& place, void* value);

private:
	/** Prepares to follow the references of an object: starts to load its members into the processor cache. */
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

	// Queues of data that is being loaded into the processor cache

	/** Objects whose members are being loaded into the processor cache. */
	TOnTheirWay<UObject*, 16> Opened;
	/** Functions passed to AddReferencesBehind. They are called when the memory that they read is in the processor cache. */
	TOnTheirWay<FReporter, 8> Reporters;
	/** Arrays that are being loaded into the processor cache, together with their elements. */
	TOnTheirWay<TArray<UObject*>*, 16> Arrays;
	/**
	 * References to objects whose first bytes are being loaded into the processor cache. Settle is called for each reference after that.
	 */
	TOnTheirWay<UObject**, 16> Pending;
};
