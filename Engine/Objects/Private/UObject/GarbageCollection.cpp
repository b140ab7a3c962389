#include "UObject/GarbageCollection.h"
#include "Containers/Array.h"
#include "Containers/String.h"
#include "HAL/PlatformTime.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Misc/ScopeLock.h"
#include "UObject/Class.h"
#include "UObject/Collector.h"
#include "UObject/DeleteListeners.h"
#include "UObject/GCObject.h"
#include "UObject/ObjectGlobals.h"

#include <chrono>
#include <condition_variable>
#include <mutex>

namespace
{
	/**
	 * Synchronizes the garbage collector with threads that hold an FGCScopeGuard. A plain lock is fast enough, because guards are rarely
	 * created.
	 */
	struct FTurns
	{
		std::mutex Lock;
		std::condition_variable Changed;
		int32 NumReaders = 0;
		TAtomic<bool> bPending{false};
		TAtomic<bool> bCollecting{false};
	};
	FTurns& GetTurns()
	{
		static FTurns* const turns = new FTurns;
		return *turns;
	}

	/** Maximum time for which a new FGCScopeGuard waits for a pending collection. Then the guard goes first. */
	constexpr std::chrono::milliseconds MaxGuardWait(100);

	thread_local int32 GuardDepth;

	template <typename T>
	struct TRegistry
	{
		FCriticalSection Lock;
		TArray<T*> Entries;
		TAtomic<int32> Num{0};

		void Add(T* entry)
		{
			const FScopeLock scope(&Lock);
			Entries.Add(entry);
			Num.Store(Entries.Num(), EMemoryOrder::Relaxed);
		}
		void Remove(T* entry)
		{
			const FScopeLock scope(&Lock);
			Entries.RemoveSingleSwap(entry);
			Num.Store(Entries.Num(), EMemoryOrder::Relaxed);
		}
	};
	TRegistry<FGCObject>& GetOwners()
	{
		static TRegistry<FGCObject>* const owners = new TRegistry<FGCObject>;
		return *owners;
	}
	TRegistry<FObjectDeleteListener>& GetDeleteListeners()
	{
		static TRegistry<FObjectDeleteListener>* const listeners = new TRegistry<FObjectDeleteListener>;
		return *listeners;
	}

	void Collect(EObjectFlags keepFlags, bool performFullPurge)
	{
		// Creates all UClass objects and similar descriptions now, because the collection would free objects that are created while it
		// runs.
		[[maybe_unused]] static const bool areTypesBuilt = (ProcessNewlyLoadedUObjects(), true);
		FObjectCollector::Purge(TNumericLimits<double>::Max());
		FObjectCollector(keepFlags).Run();
		if (performFullPurge)
		{
			FObjectCollector::Purge(TNumericLimits<double>::Max());
		}
	}

	/** Prevents all threads from creating an FGCScopeGuard while this object exists. */
	struct FCollectorsTurn
	{
		FTurns& Turns = GetTurns();
		FCollectorsTurn() { Turns.bCollecting.Store(true, EMemoryOrder::Relaxed); }
		~FCollectorsTurn()
		{
			const std::lock_guard lock(Turns.Lock);
			Turns.bCollecting.Store(false, EMemoryOrder::Relaxed);
			Turns.bPending.Store(false, EMemoryOrder::Relaxed);
			Turns.Changed.notify_all();
		}
	};
}

bool IsGarbageCollecting()
{
	return GetTurns().bCollecting.Load(EMemoryOrder::Relaxed);
}

bool IsGarbageCollectionPending()
{
	return GetTurns().bPending.Load(EMemoryOrder::Relaxed);
}

FGCScopeGuard::FGCScopeGuard()
{
	if (GuardDepth++ == 0)
	{
		FTurns& turns = GetTurns();
		std::unique_lock lock(turns.Lock);
		turns.Changed.wait_for(lock, MaxGuardWait, [&turns] { return !turns.bPending; });
		turns.Changed.wait(lock, [&turns] { return !turns.bCollecting; });
		++turns.NumReaders;
	}
}

FGCScopeGuard::~FGCScopeGuard()
{
	if (--GuardDepth == 0)
	{
		FTurns& turns = GetTurns();
		const std::lock_guard lock(turns.Lock);
		--turns.NumReaders;
		turns.Changed.notify_all();
	}
}

bool IsGarbageCollectionLocked()
{
	FTurns& turns = GetTurns();
	const std::lock_guard lock(turns.Lock);
	return turns.NumReaders > 0;
}

void CollectGarbage(EObjectFlags keepFlags, bool performFullPurge)
{
	check(IsInGameThread());
	checkf(GuardDepth == 0, TEXT("This thread keeps collections off itself."));
	checkf(!IsInObjectConstructor(), TEXT("An object is being made."));
	FTurns& turns = GetTurns();
	std::unique_lock lock(turns.Lock);
	turns.bPending = true;
	turns.Changed.wait(lock, [&turns] { return turns.NumReaders == 0; });
	FCollectorsTurn turn;
	lock.unlock();
	Collect(keepFlags, performFullPurge);
}

bool TryCollectGarbage(EObjectFlags keepFlags, bool performFullPurge)
{
	check(IsInGameThread());
	FTurns& turns = GetTurns();
	std::unique_lock lock(turns.Lock);
	if (turns.NumReaders > 0)
	{
		turns.bPending = true;
		return false;
	}
	FCollectorsTurn turn;
	lock.unlock();
	Collect(keepFlags, performFullPurge);
	return true;
}

bool IncrementalPurgeGarbage(double timeLimit)
{
	return FObjectCollector::Purge(FPlatformTime::Seconds() + timeLimit);
}

FGCObject::FGCObject()
{
	GetOwners().Add(this);
}

FGCObject::~FGCObject()
{
	GetOwners().Remove(this);
}

void FGCObject::AddAllReferencedObjects(FReferenceCollector& collector)
{
	TRegistry<FGCObject>& owners = GetOwners();
	const FScopeLock lock(&owners.Lock);
	for (int32 index = 0; index < owners.Entries.Num(); ++index)
	{
		owners.Entries[index]->AddReferencedObjects(collector);
	}
}

void AddObjectDeleteListener(FObjectDeleteListener* listener)
{
	GetDeleteListeners().Add(listener);
}

void RemoveObjectDeleteListener(FObjectDeleteListener* listener)
{
	GetDeleteListeners().Remove(listener);
}

void NotifyObjectDeleted(const UObjectBase* object, int32 uniqueId)
{
	TRegistry<FObjectDeleteListener>& listeners = GetDeleteListeners();
	if (listeners.Num.Load(EMemoryOrder::Relaxed) > 0)
	{
		const FScopeLock lock(&listeners.Lock);
		// Iterates backwards, because a listener may remove itself.
		for (int32 index = listeners.Entries.Num() - 1; index >= 0; --index)
		{
			listeners.Entries[index]->NotifyObjectDeleted(object, uniqueId);
		}
	}
}
