#include "Misc/ScopeLock.h"
#include "UObject/ObjectFactory.h"
#include "UObject/ObjectPlaces.h"
#include "UObject/Package.h"

UObjectBase::UObjectBase()
{
	const FObjectInitializer::FState* const state = FObjectFactory::GetCurrent();
	checkf(state && state->Object == this, TEXT("Objects are made by NewObject."));
	ClassPrivate = const_cast<UClass*>(state->Class);
	ObjectFlags.Store(state->Flags, EMemoryOrder::Relaxed);
	NamePrivate = state->Name;
	OuterPrivate = state->Outer;
	const FScopeLock lock(&FObjectPlaces::GetLock());
	FObjectPlaces::Add(this);
}

UObjectBase::~UObjectBase()
{
	if (FObjectTable::GetSlot(this).HasAnyMarks(EInternalObjectFlags::Unreachable))
	{
		// The garbage collector destroys this object. It has already called Unlist, and will also free the slot.
		return;
	}
	const FScopeLock lock(&FObjectPlaces::GetLock());
	// Inner objects exist only if this object's constructor has thrown an exception. Moves them to the transient package.
	for (int32 index; (index = FObjectPlaces::FirstInner(static_cast<UObject*>(this))) != INDEX_NONE;)
	{
		UObject* const part = FObjectTable::GetSlot(index).Object.Load(EMemoryOrder::Relaxed);
		FObjectPlaces::Move(part, GetTransientPackage(), part->GetFName());
		FObjectPlaces::Mark(part, EInternalObjectFlags::Garbage);
	}
	FObjectPlaces::Unlist(this);
	FObjectPlaces::FreeSlot(SlotIndex);
}
