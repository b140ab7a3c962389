#include "Misc/ScopeLock.h"
#include "UObject/ObjectFactory.h"
#include "UObject/ObjectPlaces.h"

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
	const FScopeLock lock(&FObjectPlaces::GetLock());
	FObjectPlaces::Unlist(this);
	FObjectPlaces::Remove(this);
}
