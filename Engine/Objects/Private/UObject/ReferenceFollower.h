#pragma once

#include "UObject/ObjectPlaces.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/StructLayout.h"

#include <condition_variable>
#include <mutex>

/** The objects that one thread has reached: one bit for each slot. */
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

/** Hands objects whose references nobody followed yet from threads that have many to threads that have none. */
class FFollowersWork
{
public:
	/** Splits the objects into portions. */
	explicit FFollowersWork(TArray<UObject*>& objects);

	/** For a thread that has nothing left to do: waits for more. False when all is done. */
	bool Take(TArray<UObject*>& objects);
	/** Somebody waits: those who have many should give some. */
	bool IsWanted() const { return __atomic_load_n(&bWanted, __ATOMIC_RELAXED); }
	/** Takes half of the objects. */
	void Give(TArray<UObject*>& objects);

	/** Each thread says once that it is there, before it takes anything. */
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

/** Things on their way into the cache: each comes out when as many others have gone in as there is room for. */
template <typename T, int32 Length>
class TOnTheirWay
{
public:
	/** What has arrived by now, or nothing. */
	T Add(T item) { return Exchange(Items[Next++ % Length], item); }
	/** What was added half of the way ago. */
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
 * Follows references from object to object, and clears those to dead objects. Used by one thread.
 *
 * Nearly all of its time would be waiting for memory. So it asks for whatever it needs, and goes on with something else meanwhile.
 */
class FReferenceFollower final : public FReferenceCollector
{
public:
	/** @param work   shared with others who follow references at the same time */
	explicit FReferenceFollower(FReachedObjects& reached, FFollowersWork* work = nullptr) : Reached(reached), Work(work) {}

	void Reach(UObject* object)
	{
		if (FObjectPlaces::Reach(object))
		{
			Reached.Add(object->GetUniqueID());
			Waiting.Add(object);
			// One object may refer to a hundred thousand, as a level does: others need not wait for its end.
			if (Waiting.Num() % LargestPortion == 0 && Work && Work->IsWanted())
			{
				Work->Give(Waiting);
			}
		}
	}
	void KeepObject(UObject* object) override { Reach(object); }

	/** Until there are no more. Gives to others on the way, if there are any. */
	void Follow();

	/** Reached, but their own references were not looked at yet. */
	TArray<UObject*> Waiting;

	// What WalkReferences asks for.
	void Visit(UObject*& object);
	bool VisitKey(UObject*& object);
	void Report(const FReferencePlace& place, void* value);

private:
	/** Scans it a little later, when its members are in the cache. */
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
	/** Their members are on their way. */
	TOnTheirWay<UObject*, 16> Opened;
	/** What lies behind the object. */
	TOnTheirWay<FReporter, 8> Reporters;
	/** First the array itself, then what it holds. */
	TOnTheirWay<TArray<UObject*>*, 16> Arrays;
	/** The object that a reference points at. */
	TOnTheirWay<UObject**, 16> Pending;
};
