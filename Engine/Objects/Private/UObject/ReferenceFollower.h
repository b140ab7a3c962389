#pragma once

#include "UObject/ReferenceCollector.h"
#include "UObject/StructLayout.h"

#include <condition_variable>
#include <mutex>

/** The objects that a collection has reached so far: one bit for each slot. Several threads add to it. */
class FReachedObjects
{
public:
	explicit FReachedObjects(int32 numSlots) { Words.SetNumZeroed(numSlots / 64 + 1); }

	/** False when it was there already. */
	bool Add(uint32 index)
	{
		const uint64 bit = uint64(1) << index % 64;
		uint64* const word = &Words[index / 64];
		return !(__atomic_load_n(word, __ATOMIC_RELAXED) & bit) && !(__atomic_fetch_or(word, bit, __ATOMIC_RELAXED) & bit);
	}
	bool Contains(uint32 index) const { return (Words[index / 64] & uint64(1) << index % 64) != 0; }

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

/** Follows references from object to object, and clears those to dead objects. Used by one thread. */
class FReferenceFollower final : public FReferenceCollector
{
public:
	explicit FReferenceFollower(FReachedObjects& reached) : Reached(reached) {}

	void Reach(UObject* object)
	{
		if (Reached.Add(object->GetUniqueID()))
		{
			Waiting.Add(object);
		}
	}
	void KeepObject(UObject* object) override { Reach(object); }

	/** Until there are no more. Gives to others on the way, if there are any. */
	void Follow(FFollowersWork* work = nullptr);

	/** Reached, but their own references were not looked at yet. */
	TArray<UObject*> Waiting;

	// What WalkReferences asks for.
	void Visit(UObject*& object);
	bool VisitKey(UObject*& object);
	void Report(const FReferencePlace& place, void* value);

private:
	void HandleObjectReference(UObject*& object) override { VisitKey(object); }
	void Scan(UObject* object);
	void Settle(UObject*& object);

	FReachedObjects& Reached;

	/** References whose objects are on their way into the cache. */
	static constexpr int32 NumPending = 16;
	UObject** Pending[NumPending] = {};
	uint32 NextPending = 0;
};
