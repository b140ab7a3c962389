#include "UObject/ObjectFactory.h"
#include "Engine/BlueprintGeneratedClass.h"
#include "Misc/CoreGlobals.h"
#include "Misc/ScopeLock.h"
#include "UObject/GarbageCollection.h"
#include "UObject/ObjectConfig.h"
#include "UObject/ObjectCopier.h"
#include "UObject/ObjectMemory.h"
#include "UObject/ObjectNameIndex.h"
#include "UObject/ObjectPlaces.h"
#include "UObject/Package.h"

namespace
{
	thread_local __attribute__((tls_model("initial-exec"))) FObjectInitializer::FState* Current;

	/** Returns the object in `source` with the same relative path as `object` in `root`, or null. */
	const UObject* FindInSource(const UObject* object, const UObject* root, const UObject* source)
	{
		if (object == root)
		{
			return source;
		}
		const UObject* const outer = FindInSource(object->GetOuter(), root, source);
		return outer ? StaticFindObjectFast(nullptr, outer, object->GetFName()) : nullptr;
	}
}

FObjectInitializer::FState* FObjectFactory::GetCurrent()
{
	return Current;
}

FName FObjectFactory::MakeFreeName(const UObject* outer, const UClass* type, FName base)
{
	int32& next = const_cast<UClass*>(type)->NextObjectNumber;
	for (;;)
	{
		const FName name(base, NAME_EXTERNAL_TO_INTERNAL(next++));
		if (!FObjectNameIndex::Find(outer, name, [](const UObject*) { return true; }))
		{
			return name;
		}
	}
}

void FObjectFactory::BeginConstruction(FObjectInitializer::FState& state, int32 size, int32 alignment)
{
	{
		const FScopeLock lock(&FObjectPlaces::GetLock());
		state.Object = static_cast<UObject*>(FObjectMemory::Allocate(size, alignment));
	}
	state.Enclosing = Current;
	Current = &state;
}

void FObjectFactory::EndConstruction(FObjectInitializer::FState& state)
{
	Current = state.Enclosing;
}

void FObjectFactory::Construct(FObjectInitializer::FState& state)
{
	BeginConstruction(state, state.Class->GetStructureSize(), state.Class->GetMinAlignment());
	try
	{
		state.Class->ClassConstructor(state.Initializer);
	}
	catch (...)
	{
		// Frees only the memory, because the object is incomplete.
		EndConstruction(state);
		const FScopeLock lock(&FObjectPlaces::GetLock());
		FObjectMemory::Free(state.Object);
		throw;
	}
	EndConstruction(state);
}

UObject* FObjectFactory::Create(const FObjectCreation& creation, FObjectCopier* copier)
{
	const UClass* const type = creation.Class;
	const bool isDefault = (creation.Flags & RF_ClassDefaultObject) != 0;
	checkf(type, TEXT("An object needs a class."));
	checkf(!creation.Base || type->IsChildOf(creation.Base), TEXT("%s is no %s."), *type->GetName(), *creation.Base->GetName());
	checkf(isDefault || !type->HasAnyClassFlags(CLASS_Abstract), TEXT("%s is abstract: no object of it can be made."),
		*type->GetName());
	check(isDefault || IsInGameThread());
	checkf(!IsGarbageCollecting(), TEXT("%s: nothing can be made while objects are collected."), *type->GetName());

	UObject* const outer = creation.Outer ? creation.Outer : GetTransientPackage();
	FName name = creation.Name;
	if (name.IsNone())
	{
		checkf(!Current || Current->Object != outer,
			TEXT("%s: a constructor names what it makes inside its object, with CreateDefaultSubobject."), *type->GetName());
		name = MakeFreeName(outer, type, type->GetFName());
	}
	else if (IsValid(StaticFindObjectFast(nullptr, outer, name)))
	{
		name = MakeFreeName(outer, type, name);
	}

	EObjectFlags flags = creation.Flags;
	if (outer->HasAnyFlags(RF_ClassDefaultObject | RF_ArchetypeObject))
	{
		flags |= RF_ArchetypeObject;
	}
	checkf(!type->ClassWithin || (flags & RF_ArchetypeObject) != 0 || outer->IsA(type->ClassWithin),
		TEXT("%s lives only inside %s, not inside %s."), *type->GetName(), *type->ClassWithin->GetName(), *outer->GetFullName());

	FObjectInitializer::FState state{type, nullptr, outer, name, flags};
	state.Template = creation.Template;
	state.Copier = copier;
	Construct(state);
	Finish(state);
	return state.Object;
}

UObject* FObjectFactory::CreateSubobject(
	FObjectInitializer::FState& owner, FName name, const UClass* returnType, const UClass* type, bool isTransient)
{
	if (const FObjectInitializer::FState::FOverride* const replaced = owner.FindOverride(name))
	{
		if (!replaced->Class)
		{
			return nullptr;
		}
		checkf(replaced->Class->IsChildOf(returnType), TEXT("%s of %s cannot be a %s."), *name.ToString(),
			*owner.Class->GetName(), *replaced->Class->GetName());
		type = replaced->Class;
	}
	checkf(!name.IsNone(), TEXT("A default subobject of %s needs a name."), *owner.Class->GetName());
	checkf(!type->HasAnyClassFlags(CLASS_Abstract), TEXT("%s of %s: %s is abstract."), *name.ToString(), *owner.Class->GetName(),
		*type->GetName());
	checkf(!StaticFindObjectFast(nullptr, owner.Object, name), TEXT("%s has two default subobjects named %s."),
		*owner.Class->GetName(), *name.ToString());

	EObjectFlags flags = RF_DefaultSubObject | (owner.Flags & (RF_WasLoaded | RF_Transient));
	if (isTransient)
	{
		flags |= RF_Transient;
	}
	if ((owner.Flags & (RF_ClassDefaultObject | RF_ArchetypeObject)) != 0)
	{
		flags |= RF_ArchetypeObject;
	}
	FObjectInitializer::FState state{type, nullptr, owner.Object, name, flags};
	Construct(state);
	owner.Subobjects.Append(state.Subobjects);
	owner.Subobjects.Add(state.Object);
	return state.Object;
}

void FObjectFactory::SetClassDefaults(UObject* object, UObject* root)
{
	// Searches outers too, because a content file can set defaults for inner objects.
	for (UObject* owner = object;; owner = owner->GetOuter())
	{
		if (!owner->GetClass()->IsNative())
		{
			const UObject* const defaults = owner->GetClass()->GetDefaultObject();
			if (const UObject* const counterpart = FindInSource(object, owner, defaults))
			{
				FObjectCopier(defaults, owner, CPF_None).CopyValues(counterpart, object);
				return;
			}
		}
		if (owner == root)
		{
			break;
		}
	}

	const UClass* const type = object->GetClass();
	if (type->HasAnyClassFlags(CLASS_Config))
	{
		for (const FProperty* const property : FStructLayout::Get(type).Configured)
		{
			property->CopyCompleteValue_InContainer(object, type->GetDefaultObject());
		}
	}
}

void FObjectFactory::SetDefaults(FObjectInitializer::FState& state)
{
	UObject* const object = state.Object;
	const UClass* const type = state.Class;
	const UObject* source = state.Template;
	EPropertyFlags skip = FStructLayout::NotFromTemplate;
	if (!source && !type->IsNative())
	{
		const bool isDefault = (state.Flags & RF_ClassDefaultObject) != 0;
		source = (isDefault ? type->GetSuperClass() : type)->GetDefaultObject();
		// Default objects do not copy the parent's transient values, because these may have changed at run time.
		skip = isDefault ? CPF_Transient : CPF_None;
	}

	if (!source)
	{
		if ((state.Flags & RF_ClassDefaultObject) != 0)
		{
			LoadConfigValues(object);
		}
		else
		{
			SetClassDefaults(object, object);
		}
		for (UObject* const subobject : state.Subobjects)
		{
			SetClassDefaults(subobject, object);
		}
		return;
	}

	FObjectCopier own(source, object, skip);
	FObjectCopier& copier = state.Copier ? *state.Copier : own;
	for (UObject* const subobject : state.Subobjects)
	{
		if (const UObject* const counterpart = FindInSource(subobject, object, source))
		{
			copier.CopyValues(counterpart, subobject);
		}
		else
		{
			SetClassDefaults(subobject, object);
		}
	}
	copier.CopyValues(source, object);
	if (!type->IsNative() && (state.Flags & RF_ClassDefaultObject) != 0)
	{
		static_cast<UBlueprintGeneratedClass*>(const_cast<UClass*>(type))->ApplyOwnDefaults(object);
	}
}

void FObjectFactory::Finish(FObjectInitializer::FState& state)
{
	SetDefaults(state);
	for (UObject* const subobject : state.Subobjects)
	{
		subobject->PostInitProperties();
	}
	state.Object->PostInitProperties();
}

UObject* UClass::CreateDefaultObject()
{
	// Other threads wait here until the default object is complete.
	static FCriticalSection lock;
	static TArray<FObjectInitializer::FState*> making;
	const FScopeLock scope(&lock);
	if (ClassDefaultObject)
	{
		return ClassDefaultObject;
	}
	for (const FObjectInitializer::FState* const state : making)
	{
		if (state->Class == this)
		{
			return state->Object;
		}
	}

	if (UClass* const parent = GetSuperClass())
	{
		parent->GetDefaultObject();
	}
	const FName name(*(TEXT("Default__") + GetName()));
	const EObjectFlags flags = RF_ClassDefaultObject | RF_ArchetypeObject | (GetFlags() & RF_WasLoaded);
	FObjectInitializer::FState state{this, nullptr, GetOuter(), name, flags};
	struct FMaking
	{
		explicit FMaking(FObjectInitializer::FState* state) { making.Add(state); }
		~FMaking() { making.Pop(); }
	} const mark(&state);
	FObjectFactory::Construct(state);
	if (IsNative())
	{
		FObjectPlaces::Mark(state.Object, EInternalObjectFlags::Native);
	}
	FObjectFactory::Finish(state);
	__atomic_store_n(&ClassDefaultObject, state.Object, __ATOMIC_RELEASE);
	return state.Object;
}

UObject* FObjectInitializer::GetObj() const
{
	return State.Object;
}

UClass* FObjectInitializer::GetClass() const
{
	return const_cast<UClass*>(State.Class);
}

const FObjectInitializer& FObjectInitializer::Get()
{
	checkf(Current, TEXT("No constructor of an object is running."));
	return Current->Initializer;
}

const FObjectInitializer::FState::FOverride* FObjectInitializer::FState::FindOverride(FName name) const
{
	return Overrides.FindByPredicate([name](const FOverride& replaced) { return replaced.Name == name; });
}

const FObjectInitializer& FObjectInitializer::SetDefaultSubobjectClass(FName name, const UClass* type) const
{
	// The first call decides, because the most derived class calls this function first.
	if (!State.FindOverride(name))
	{
		State.Overrides.Add({name, type});
	}
	return *this;
}

const FObjectInitializer& FObjectInitializer::DoNotCreateDefaultSubobject(FName name) const
{
	return SetDefaultSubobjectClass(name, nullptr);
}

UObject* FObjectInitializer::CreateDefaultSubobject(
	UObject* outer, FName name, const UClass* returnType, const UClass* type, bool isTransient) const
{
	return outer->CreateDefaultSubobject(name, const_cast<UClass*>(returnType), const_cast<UClass*>(type), isTransient);
}

UObject* UObject::CreateDefaultSubobject(FName name, UClass* returnType, UClass* classToCreate, bool isTransient)
{
	checkf(Current && Current->Object == this, TEXT("%s: default subobjects are made in constructors only."), *name.ToString());
	return FObjectFactory::CreateSubobject(*Current, name, returnType, classToCreate, isTransient);
}

bool IsInObjectConstructor()
{
	return Current != nullptr;
}

UObject* CreateObject(const FObjectCreation& creation)
{
	return FObjectFactory::Create(creation);
}

FName MakeUniqueObjectName(const UObject* outer, const UClass* type, FName baseName)
{
	return FObjectFactory::MakeFreeName(outer, type, baseName.IsNone() ? type->GetFName() : baseName);
}

UObject* StaticDuplicateObject(const UObject* source, UObject* outer, FName name)
{
	UObject* const copy = CreateObject({source->GetClass(), outer, name, RF_NoFlags, source});
	// CreateObject has already copied the inner objects to which properties refer. FindCounterpart only copies those that are still
	// missing.
	FObjectCopier copier(source, copy, FStructLayout::NotFromTemplate);
	ForEachObjectWithOuter(source, [&](UObject* inner) { copier.FindCounterpart(inner); });
	return copy;
}
