#pragma once

#include "UObject/ObjectMacros.h"

class UObjectBase;

/** Flags of objects that are kept even if nothing refers to them: the standalone objects of loaded packages. */
inline constexpr EObjectFlags GARBAGE_COLLECTION_KEEPFLAGS = RF_Standalone;

/**
 * Frees all unreachable objects, and sets every reflected reference to a dead object to null.
 *
 * Game thread only. Must not be called during loading, saving or a ParallelFor. Waits for threads that hold an FGCScopeGuard.
 */
ENGINE_API void CollectGarbage(EObjectFlags keepFlags = GARBAGE_COLLECTION_KEEPFLAGS, bool performFullPurge = true);

/** Like CollectGarbage, but returns false immediately if a thread holds an FGCScopeGuard. */
ENGINE_API bool TryCollectGarbage(EObjectFlags keepFlags = GARBAGE_COLLECTION_KEEPFLAGS, bool performFullPurge = true);

/** Frees unreachable objects for at most `timeLimit` seconds. Returns true if all were freed. Game thread only. */
ENGINE_API bool IncrementalPurgeGarbage(double timeLimit);

ENGINE_API bool IsGarbageCollecting();
/** Returns true if any thread holds an FGCScopeGuard. */
ENGINE_API bool IsGarbageCollectionLocked();
/** Returns true if a garbage collection is waiting until all threads have released their FGCScopeGuard. */
ENGINE_API bool IsGarbageCollectionPending();

/**
 * Prevents garbage collections while a thread reads objects. May be nested.
 *
 * Hold the guard only briefly, and release it before waiting for the game thread.
 */
class ENGINE_API FGCScopeGuard
{
public:
	FGCScopeGuard();
	~FGCScopeGuard();
	FGCScopeGuard(const FGCScopeGuard&) = delete;
	FGCScopeGuard& operator=(const FGCScopeGuard&) = delete;
};

/** Called for each object that is freed, including classes. Only the address of the object can still be used. */
class ENGINE_API FObjectDeleteListener
{
public:
	virtual ~FObjectDeleteListener() = default;
	virtual void NotifyObjectDeleted(const UObjectBase* object, int32 uniqueId) = 0;
};
/** Any thread may call these functions, even during a notification. */
ENGINE_API void AddObjectDeleteListener(FObjectDeleteListener* listener);
ENGINE_API void RemoveObjectDeleteListener(FObjectDeleteListener* listener);
