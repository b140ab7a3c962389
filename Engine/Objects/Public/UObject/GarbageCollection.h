#pragma once

#include "UObject/ObjectMacros.h"

class UObjectBase;

/** What is kept without being referred to: standalone objects of loaded packages. */
inline constexpr EObjectFlags GARBAGE_COLLECTION_KEEPFLAGS = RF_Standalone;

/**
 * Frees what nobody can reach, and nulls every reflected reference to what is dead.
 *
 * Game thread, outside loading, saving and parallel passes. Waits for readers that hold an FGCScopeGuard.
 */
ENGINE_API void CollectGarbage(EObjectFlags keepFlags = GARBAGE_COLLECTION_KEEPFLAGS, bool performFullPurge = true);

/** The same unless a reader holds an FGCScopeGuard: then nothing happens, the answer is false, and readers begin no new pass. */
ENGINE_API bool TryCollectGarbage(EObjectFlags keepFlags = GARBAGE_COLLECTION_KEEPFLAGS, bool performFullPurge = true);

/** Frees what the last collection left over, for at most so many seconds. True when nothing is left. Game thread. */
ENGINE_API bool IncrementalPurgeGarbage(double timeLimit);

ENGINE_API bool IsGarbageCollecting();
/** Whether any thread holds an FGCScopeGuard. */
ENGINE_API bool IsGarbageCollectionLocked();
/** A collection was put off and waits for its readers: those that can wait begin no new pass. */
ENGINE_API bool IsGarbageCollectionPending();

/**
 * Keeps collections off while a thread reads objects across frames.
 *
 * Hold it for one pass at a time. Give it up before waiting for anything that the game thread has to do. While a collection is
 * pending, making one waits a little, so that collections get their turn; it never waits forever. May be nested.
 */
class ENGINE_API FGCScopeGuard
{
public:
	FGCScopeGuard();
	~FGCScopeGuard();
	FGCScopeGuard(const FGCScopeGuard&) = delete;
	FGCScopeGuard& operator=(const FGCScopeGuard&) = delete;
};

/** Is told of each object that is freed, classes included, from inside the collector: the object is no more than its address. */
class ENGINE_API FObjectDeleteListener
{
public:
	virtual ~FObjectDeleteListener() = default;
	virtual void NotifyObjectDeleted(const UObjectBase* object, int32 uniqueId) = 0;
};
/** Any thread; also from inside a notification. */
ENGINE_API void AddObjectDeleteListener(FObjectDeleteListener* listener);
ENGINE_API void RemoveObjectDeleteListener(FObjectDeleteListener* listener);
