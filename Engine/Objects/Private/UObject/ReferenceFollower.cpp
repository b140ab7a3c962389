#include "UObject/ReferenceFollower.h"
#include "UObject/ReferenceWalk.h"
#include "UObject/StructOps.h"

namespace
{
	/** Fewer objects than this are not worth handing over. */
	constexpr int32 SmallestPortion = 64;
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
	// Whoever is not waiting may still give something. Threads that have not come yet would only find the same.
	Changed.wait(lock, [this] { return !Portions.IsEmpty() || NumWaiting == NumPresent; });
	if (Portions.IsEmpty())
	{
		// It stays counted as waiting, so the others see that nobody is left to give.
		Changed.notify_all();
		return false;
	}
	--NumWaiting;
	objects = Portions.Pop();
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
	// Whatever it points at is rarely in the cache: ask for it now, look at it a little later.
	__builtin_prefetch(object);
	UObject**& place = Pending[NextPending++ % NumPending];
	UObject** const due = place;
	place = &object;
	if (due)
	{
		Settle(*due);
	}
}

bool FReferenceFollower::VisitKey(UObject*& object)
{
	Settle(object);
	return object == nullptr;
}

void FReferenceFollower::Report(const FReferencePlace& place, void* value)
{
	static_cast<const FStructProperty*>(place.Property)->Struct->GetOps().AddStructReferencedObjects(value, *this);
}

void FReferenceFollower::Scan(UObject* object)
{
	// Neither outer nor class can be cleared: a dead one stays as long as something lives in it.
	if (UObject* const outer = object->GetOuter())
	{
		Reach(outer);
	}
	UClass* const type = object->GetClass();
	if (!type->IsNative())
	{
		Reach(type);
	}
	WalkReferences(FStructLayout::Get(type).Strong, reinterpret_cast<uint8*>(object), *this);
	if (type->ClassAddReferencedObjects != &UObject::AddReferencedObjects)
	{
		type->ClassAddReferencedObjects(object, *this);
	}
}

void FReferenceFollower::Follow(FFollowersWork* work)
{
	do
	{
		while (!Waiting.IsEmpty())
		{
			Scan(Waiting.Pop(false));
			if (work && work->IsWanted() && Waiting.Num() > SmallestPortion)
			{
				work->Give(Waiting);
			}
		}
		for (UObject**& place : Pending)
		{
			if (UObject** const due = place)
			{
				place = nullptr;
				Settle(*due);
			}
		}
	} while (!Waiting.IsEmpty());
}
