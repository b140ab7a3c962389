#include "UObject/ReferenceFollower.h"
#include "UObject/ReferenceWalk.h"
#include "UObject/StructOps.h"

namespace
{
	/**
	 * Minimum number of objects that are passed to another thread. For fewer objects this is not worthwhile, because waking a thread takes
	 * as long as processing hundreds of objects.
	 */
	constexpr int32 SmallestPortion = 2048;
}

FFollowersWork::FFollowersWork(TArray<UObject*>& objects)
{
	while (!objects.IsEmpty())
	{
		Give(objects);
	}
}

void FFollowersWork::UpdateWanted()
{
	__atomic_store_n(&bWanted, NumWaiting > 0 && Portions.IsEmpty(), __ATOMIC_RELAXED);
}

void FFollowersWork::Give(TArray<UObject*>& objects)
{
	const int32 count = objects.Num() <= SmallestPortion ? objects.Num() : objects.Num() / 2;
	TArray<UObject*> portion(objects.GetData() + objects.Num() - count, count);
	objects.SetNum(objects.Num() - count, false);
	const std::lock_guard lock(Lock);
	Portions.Add(MoveTemp(portion));
	UpdateWanted();
	Changed.notify_one();
}

bool FFollowersWork::Take(TArray<UObject*>& objects)
{
	std::unique_lock lock(Lock);
	++NumWaiting;
	UpdateWanted();
	// Waits for objects from another thread. All work is done when every thread that called Join is waiting.
	Changed.wait(lock, [this] { return !Portions.IsEmpty() || NumWaiting == NumPresent; });
	if (Portions.IsEmpty())
	{
		// NumWaiting keeps its value, because the other waiting threads also have to notice that all work is done.
		Changed.notify_all();
		return false;
	}
	--NumWaiting;
	// Appends the objects instead of assigning the array, so that `objects` keeps its memory.
	objects.Append(Portions.Pop());
	UpdateWanted();
	return true;
}

void FFollowersWork::Join()
{
	const std::lock_guard lock(Lock);
	++NumPresent;
}

void FReferenceFollower::Settle(UObject*& object)
{
	if (IsValid(object))
	{
		Reach(object);
	}
	else
	{
		object = nullptr;
	}
}

void FReferenceFollower::Visit(UObject*& object)
{
	__builtin_prefetch(object);
	if (UObject** const due = Pending.Add(&object))
	{
		Settle(*due);
	}
}

bool FReferenceFollower::VisitKey(UObject*& object)
{
	Settle(object);
	return object == nullptr;
}

void FReferenceFollower::VisitArray(TArray<UObject*>& objects)
{
	for (UObject*& object : objects)
	{
		if (object)
		{
			Visit(object);
		}
	}
}

void FReferenceFollower::HandleReferenceArray(TArray<UObject*>& objects)
{
	__builtin_prefetch(&objects);
	if (const TArray<UObject*>* const here = Arrays.GetHalfway())
	{
		__builtin_prefetch(here->GetData());
	}
	if (TArray<UObject*>* const due = Arrays.Add(&objects))
	{
		VisitArray(*due);
	}
}

void FReferenceFollower::AddReferencesBehind(const void* memory, void* holder, FReport report)
{
	__builtin_prefetch(memory);
	__builtin_prefetch(static_cast<const uint8*>(memory) + PLATFORM_CACHE_LINE_SIZE - 1);
	if (const FReporter due = Reporters.Add({holder, report}))
	{
		due.Report(due.Holder, *this);
	}
}

void FReferenceFollower::Report(const FReferencePlace& place, void* value)
{
	static_cast<const FStructProperty*>(place.Property)->Struct->GetOps().AddStructReferencedObjects(value, *this);
}

void FReferenceFollower::Scan(UObject* object)
{
	// An object cannot exist without its outer and its class, so both are kept even if they are marked as garbage.
	if (UObject* const outer = object->GetOuter())
	{
		Reach(outer);
	}
	UClass* const type = object->GetClass();
	if (!type->IsNative())
	{
		Reach(type);
	}
	const FStructLayout& layout = FStructLayout::Get(type);
	uint8* const members = reinterpret_cast<uint8*>(object);
	for (const FReferencePlace& place : layout.StrongOthers.Places)
	{
		if (place.Kind != EReferenceKind::Reporter)
		{
			// Loads the elements of a container into the processor cache. Each container begins with their address.
			__builtin_prefetch(*reinterpret_cast<void**>(members + place.Offset));
		}
	}
	for (const uint32 offset : layout.StrongPointers)
	{
		if (UObject*& reference = *reinterpret_cast<UObject**>(members + offset))
		{
			Visit(reference);
		}
	}
	for (const uint32 offset : layout.StrongArrays)
	{
		TArray<UObject*>& references = *reinterpret_cast<TArray<UObject*>*>(members + offset);
		if (!references.IsEmpty())
		{
			HandleReferenceArray(references);
		}
	}
	if (type->ClassAddReferencedObjects != &UObject::AddReferencedObjects)
	{
		type->ClassAddReferencedObjects(object, *this);
	}
	WalkReferences(layout.StrongOthers, members, *this);
}

void FReferenceFollower::Open(UObject* object)
{
	for (const uint32 line : FStructLayout::Get(object->GetClass()).StrongLines)
	{
		__builtin_prefetch(reinterpret_cast<const uint8*>(object) + line);
	}
	if (UObject* const due = Opened.Add(object))
	{
		Scan(due);
	}
}

void FReferenceFollower::Follow()
{
	constexpr int32 ahead = 16;
	do
	{
		while (!Waiting.IsEmpty())
		{
			if (Waiting.Num() > ahead)
			{
				__builtin_prefetch(Waiting[Waiting.Num() - 1 - ahead]);
			}
			Open(Waiting.Pop(false));
			if (Work && Work->IsWanted() && Waiting.Num() > SmallestPortion)
			{
				Work->Give(Waiting);
			}
		}
		// The order is important: each queue can only add items to later queues and to Waiting.
		Opened.TakeAll([this](UObject* object) { Scan(object); });
		Reporters.TakeAll([this](const FReporter& reporter) { reporter.Report(reporter.Holder, *this); });
		Arrays.TakeAll([this](TArray<UObject*>* objects) { VisitArray(*objects); });
		Pending.TakeAll([this](UObject** object) { Settle(*object); });
	} while (!Waiting.IsEmpty());
}
