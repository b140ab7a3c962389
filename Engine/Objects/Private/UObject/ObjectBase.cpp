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
		// The garbage collector has already called Unlist for this object. It frees the slots of many objects together.
		return;
	}
	const FScopeLock lock(&FObjectPlaces::GetLock());
	// An object still has inner objects here only if its constructor has failed. They are moved to the transient package, and freed by the
	// next garbage collection.
	for (int32 index; (index = FObjectPlaces::FirstInner(static_cast<UObject*>(this))) != INDEX_NONE;)
	{
		UObject* const part = FObjectTable::GetSlot(index).Object.Load(EMemoryOrder::Relaxed);
		FObjectPlaces::Move(part, GetTransientPackage(), part->GetFName());
		FObjectPlaces::Mark(part, EInternalObjectFlags::Garbage);
	}
	FObjectPlaces::Unlist(this);
	FObjectPlaces::FreeSlot(SlotIndex);
}
