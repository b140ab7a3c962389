#include "UObject/Class.h"

#include "Misc/ScopeLock.h"
#include "UObject/ObjectFactory.h"
#include "UObject/Property.h"
#include "UObject/ReferenceCollector.h"
#include "UObject/TypeBuilder.h"

namespace
{
	/** Lock for the lists of subclasses. Needed because content adds classes while other threads may read the lists. */
	FCriticalSection& GetSubclassLock()
	{
		static FCriticalSection* const lock = new FCriticalSection;
		return *lock;
	}
}

FTopLevelAssetPath UClass::GetClassPathName() const
{
	return FTopLevelAssetPath(this);
}

// Linking and destruction of classes

void UClass::Link()
{
	UClass* const parent = GetSuperClass();
	if (!IsNative())
	{
		checkf(parent, TEXT("The content class %s needs a parent."), *GetName());
		PropertiesSize = parent->PropertiesSize;
		MinAlignment = parent->MinAlignment;
		ClassFlags |= CLASS_CompiledFromBlueprint | (parent->ClassFlags & CLASS_Inherit);
		ClassConstructor = parent->ClassConstructor;
		ClassAddReferencedObjects = parent->ClassAddReferencedObjects;
		ClassWithin = ClassWithin ? ClassWithin : parent->ClassWithin;
		ClassConfigName = parent->ClassConfigName;
	}
	Super::Link();
	InheritInterfaces();
	MapFunctions();

	NumReplicated = parent ? parent->NumReplicated : 0;
	for (TFieldIterator<FProperty> property(this, EIncludeSuperFlag::ExcludeSuper); property; ++property)
	{
		if (property->HasAnyPropertyFlags(CPF_Net))
		{
			property->RepIndex = uint16(NumReplicated);
			NumReplicated += property->ArrayDim;
		}
	}

	if (parent)
	{
		const FScopeLock lock(&GetSubclassLock());
		parent->Subclasses.Add(this);
	}
}

void UClass::InheritInterfaces()
{
	if (const UClass* const parent = GetSuperClass())
	{
		Interfaces.Append(parent->Interfaces);
	}
	// Sorts interfaces that are implemented in C++ to the front, so that FindInterface prefers them.
	Interfaces.StableSort([](const FImplementedInterface& a, const FImplementedInterface& b)
		{ return a.PointerOffset != INDEX_NONE && b.PointerOffset == INDEX_NONE; });
}

void UClass::MapFunctions()
{
	const UClass* const parent = GetSuperClass();
	FunctionMap = parent ? parent->FunctionMap : nullptr;
	ScriptFunctionBits = parent ? parent->ScriptFunctionBits : 0;
	if (!Children && Interfaces.Num() == (parent ? parent->Interfaces.Num() : 0))
	{
		return;
	}

	TMap<FName, UFunction*>* const own = FunctionMap ? new TMap<FName, UFunction*>(*FunctionMap) : new TMap<FName, UFunction*>;
	for (const FImplementedInterface& implemented : Interfaces)
	{
		for (TFieldIterator<UFunction> function(implemented.Class); function; ++function)
		{
			own->FindOrAdd(function->GetFName(), *function);
		}
	}
	for (TFieldIterator<UFunction> function(this, EIncludeSuperFlag::ExcludeSuper); function; ++function)
	{
		own->Add(function->GetFName(), *function);
		ScriptFunctionBits |= function->ScriptBody ? function->NameBit : 0;
	}
	FunctionMap = own;
	bOwnsFunctionMap = true;
}

UClass::~UClass()
{
	if (bOwnsFunctionMap)
	{
		delete FunctionMap;
	}
}

void UClass::BeginDestroy()
{
	if (UClass* const parent = GetSuperClass())
	{
		const FScopeLock lock(&GetSubclassLock());
		parent->Subclasses.RemoveSingle(this);
	}
	Super::BeginDestroy();
}

void UClass::AddReferencedObjects(UObject* self, FReferenceCollector& collector)
{
	Super::AddReferencedObjects(self, collector);
	UClass* const type = static_cast<UClass*>(self);
	if (type->ClassDefaultObject)
	{
		collector.KeepObject(type->ClassDefaultObject);
	}
	for (const FImplementedInterface& implemented : type->Interfaces)
	{
		collector.KeepObject(implemented.Class);
	}
}

// Functions

void UClass::AddFunction(UFunction* function)
{
	UField** end = &Children;
	while (*end)
	{
		end = &(*end)->Next;
	}
	*end = function;
}

UFunction* UClass::AddScriptFunction(FName name, FScriptBody body, const UStruct* parameters)
{
	UFunction* overridden = GetSuperClass()->FindFunctionByName(name);
	for (int32 index = 0; !overridden && index < Interfaces.Num(); ++index)
	{
		overridden = Interfaces[index].Class->FindFunctionByName(name);
	}

	UFunction* const function = FObjectFactory::CreateDescription<UFunction>(this, name, EInternalObjectFlags::None);
	FObjectFactory::SetClass(function, UFunction::StaticClass());
	function->Overridden = overridden;
	function->ScriptBody = MoveTemp(body);
	function->FunctionFlags = overridden
								  ? EFunctionFlags(overridden->FunctionFlags & ~(FUNC_Native | FUNC_BlueprintAuthorityOnly))
								  : FUNC_Public | FUNC_BlueprintCallable | FUNC_BlueprintEvent;
	if (const UStruct* const layout = overridden ? overridden : parameters)
	{
		// An override has the parameters of the overridden function. For a new function, `parameters` describes them.
		function->ChildProperties = layout->ChildProperties;
		function->PropertiesSize = layout->PropertiesSize;
		function->MinAlignment = layout->MinAlignment;
	}
	function->Link();
	AddFunction(function);
	return function;
}

UFunction* UClass::FindFunctionByName(FName name, EIncludeSuperFlag::Type includeSuper) const
{
	UFunction* const* const found = FunctionMap ? FunctionMap->Find(name) : nullptr;
	const bool wanted = found && (includeSuper == EIncludeSuperFlag::IncludeSuper || (*found)->GetOuter() == this);
	return wanted ? *found : nullptr;
}

UFunction* UClass::FindScriptFunction(FName name) const
{
	UFunction* const function = FindFunctionByName(name);
	return function && function->ScriptBody ? function : nullptr;
}

// Interfaces

void UClass::AddInterface(UClass* interfaceClass)
{
	check(interfaceClass && interfaceClass->HasAnyClassFlags(CLASS_Interface));
	Interfaces.Add({interfaceClass, INDEX_NONE});
}

const FImplementedInterface* UClass::FindInterface(const UClass* interfaceClass) const
{
	if (interfaceClass)
	{
		for (const FImplementedInterface& implemented : Interfaces)
		{
			// A native interface has to match exactly, because its base interfaces have separate entries with their own PointerOffset.
			const bool isNative = implemented.PointerOffset != INDEX_NONE;
			if (implemented.Class == interfaceClass || (!isNative && implemented.Class->IsChildOf(interfaceClass)))
			{
				return &implemented;
			}
		}
	}
	return nullptr;
}

// Replication

void UClass::SetUpRuntimeReplicationData()
{
	if (ClassReps.Num() == NumReplicated)
	{
		return;
	}
	ClassReps.SetNum(NumReplicated);
	for (TFieldIterator<FProperty> property(this); property; ++property)
	{
		for (int32 index = 0; property->HasAnyPropertyFlags(CPF_Net) && index < property->ArrayDim; ++index)
		{
			ClassReps[property->RepIndex + index] = {*property, index};
		}
	}
}

// Related classes

UClass* GetParentNativeClass(UClass* type)
{
	while (type && !type->IsNative())
	{
		type = type->GetSuperClass();
	}
	return type;
}

void GetDerivedClasses(const UClass* base, TArray<UClass*>& out, bool recursive)
{
	const FScopeLock lock(&GetSubclassLock());
	const auto addBelow = [&out](const UClass* type)
	{
		for (UClass* const subclass : type->Subclasses)
		{
			if (IsValid(subclass))
			{
				out.Add(subclass);
			}
		}
	};
	int32 next = out.Num();
	addBelow(base);
	for (; recursive && next < out.Num(); ++next)
	{
		addBelow(out[next]);
	}
}
