#include "UObject/Collector.h"
#include "Async/ParallelFor.h"
#include "Async/TaskGraphInterfaces.h"
#include "HAL/PlatformTime.h"
#include "Math/MathUtility.h"
#include "Misc/ScopeLock.h"
#include "UObject/DeleteListeners.h"
#include "UObject/GCObject.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/ObjectMemory.h"
#include "UObject/ObjectNameIndex.h"
#include "UObject/ObjectPlaces.h"
#include "UObject/Package.h"

namespace
{
	/** Unreachable objects that will be freed. Their BeginDestroy and FinishDestroy were already called. */
	struct FDying
	{
		TArray<UObject*> Objects;
		int32 NumFreed = 0;
	};
	FDying Dying;
	/** Unreachable classes and packages. They are freed after all other objects, which need their class and package until then. */
	FDying DyingTypes;

	/** Number of objects that are freed with a single lock. Locking for each object would be too slow. */
	constexpr int32 BatchSize = 64;

	void Free(UObject* const* objects, int32 count)
	{
		constexpr int32 ahead = 4;
		int32 slots[BatchSize];
		for (int32 index = 0; index < count; ++index)
		{
			__builtin_prefetch(objects[FMath::Min(index + ahead, count - 1)]);
			slots[index] = FObjectTable::GetIndex(objects[index]);
			objects[index]->~UObject();
		}
		{
			const FScopeLock lock(&FObjectPlaces::GetLock());
			for (int32 index = 0; index < count; ++index)
			{
				FObjectPlaces::FreeSlot(slots[index]);
				FObjectMemory::Free(objects[index]);
			}
		}
		for (int32 index = 0; index < count; ++index)
		{
			NotifyObjectDeleted(objects[index], slots[index]);
		}
	}
}

FObjectCollector::FObjectCollector(EObjectFlags keepFlags)
	: TransientPackage(GetTransientPackage()), Reached(FObjectTable::Num()), Follower(Reached), KeepFlags(keepFlags)
{
}

void FObjectCollector::Run()
{
	FObjectPlaces::ForgetReached();
	ReachStandalone();
	FGCObject::AddAllReferencedObjects(Follower);
	Follow();
	Bury();
}

void FObjectCollector::ReachRoots(FReferenceFollower& follower, int32 part, int32 numParts)
{
	constexpr EInternalObjectFlags roots = EInternalObjectFlags::RootSet | EInternalObjectFlags::Native;
	const int64 num = FObjectTable::Num();
	for (int32 index = int32(num * part / numParts), end = int32(num * (part + 1) / numParts); index < end; ++index)
	{
		const FObjectSlot& slot = FObjectTable::GetSlot(index);
		if (slot.HasAnyMarks(roots))
		{
			follower.Reach(slot.Object.Load(EMemoryOrder::Relaxed));
		}
	}
}

void FObjectCollector::ReachStandalone()
{
	// Only objects directly inside a package can have the flag RF_Standalone.
	for (int32 package = FObjectPlaces::FirstInner(nullptr); package != INDEX_NONE; package = FObjectPlaces::NextInner(package))
	{
		const UObject* const outer = FObjectTable::GetSlot(package).Object.Load(EMemoryOrder::Relaxed);
		if (outer == TransientPackage)
		{
			continue;
		}
		for (int32 index = FObjectPlaces::FirstInner(outer); index != INDEX_NONE; index = FObjectPlaces::NextInner(index))
		{
			UObject* const object = FObjectTable::GetSlot(index).Object.Load(EMemoryOrder::Relaxed);
			if (IsValid(object) && object->HasAnyFlags(KeepFlags))
			{
				Follower.Reach(object);
			}
		}
	}
}

void FObjectCollector::Follow()
{
	// Minimum number of objects for using several threads. With fewer objects, one thread is faster.
	constexpr int32 worthSharing = 50000;
	const int32 numThreads = FTaskGraphInterface::Get().GetNumWorkerThreads();
	if (FObjectTable::NumObjects() < worthSharing || numThreads < 2)
	{
		ReachRoots(Follower, 0, 1);
		Follower.Follow();
		return;
	}
	FFollowersWork work(Follower.Waiting);
	FCriticalSection lock;
	ParallelFor(
		TEXT("Follow references"), numThreads, 1,
		[&](int32 part)
		{
			FReachedObjects reached(FObjectTable::Num());
			FReferenceFollower follower(reached, &work);
			work.Join();
			ReachRoots(follower, part, numThreads);
			do
			{
				follower.Follow();
			} while (work.Take(follower.Waiting));
			const FScopeLock scope(&lock);
			Reached.Add(reached);
		},
		EParallelForFlags::Unbalanced);
}

void FObjectCollector::Bury()
{
	TArray<UObject*>& dead = Dying.Objects;
	const int32 first = dead.Num();
	Reached.ForEachMissing(FObjectTable::Num(),
		[](int32 index)
		{
			const FObjectSlot& slot = FObjectTable::GetSlot(index);
			UObject* const object = slot.Object.Load(EMemoryOrder::Relaxed);
			if (object && !slot.HasAnyMarks(EInternalObjectFlags::Unreachable))
			{
				FObjectPlaces::Mark(object, EInternalObjectFlags::Unreachable);
				dead.Add(object);
			}
		});

	// Calls BeginDestroy for all objects before the first FinishDestroy, so that all objects still exist during BeginDestroy.
	for (int32 index = first; index < dead.Num(); ++index)
	{
		dead[index]->ConditionalBeginDestroy();
	}
	for (int32 index = first; index < dead.Num(); ++index)
	{
		dead[index]->ConditionalFinishDestroy();
	}

	const FScopeLock lock(&FObjectPlaces::GetLock());
	constexpr int32 ahead = 8;
	int32 numKept = first;
	for (int32 index = first; index < dead.Num(); ++index)
	{
		if (index + ahead < dead.Num())
		{
			FObjectNameIndex::Prefetch(dead[index + ahead]->GetOuter(), dead[index + ahead]->GetFName());
		}
		UObject* const object = dead[index];
		FObjectPlaces::Unlist(object);
		if (object->IsA<UField>() || object->IsA<UPackage>())
		{
			DyingTypes.Objects.Add(object);
		}
		else
		{
			dead[numKept++] = object;
		}
	}
	dead.SetNum(numKept, false);
	FObjectNameIndex::FreeRetiredTables();
}

bool FObjectCollector::Purge(double endTime)
{
	for (FDying* const dying : {&Dying, &DyingTypes})
	{
		while (dying->NumFreed < dying->Objects.Num())
		{
			UObject* const* const next = dying->Objects.GetData() + dying->NumFreed;
			const int32 count = FMath::Min(dying->Objects.Num() - dying->NumFreed, BatchSize);
			dying->NumFreed += count;
			Free(next, count);
			if (FPlatformTime::Seconds() >= endTime)
			{
				return false;
			}
		}
		*dying = FDying();
	}
	return true;
}
