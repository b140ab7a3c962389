#include "UObject/TypeBuilder.h"

#include "Misc/ScopeLock.h"
#include "UObject/ObjectFactory.h"
#include "UObject/Package.h"
#include "UObject/Property.h"

extern DLLEXPORT FReflectedClass Reflected_UClass;
extern DLLEXPORT FReflectedClass Reflected_UEnum;
extern DLLEXPORT FReflectedClass Reflected_UFunction;
extern DLLEXPORT FReflectedClass Reflected_UPackage;
extern DLLEXPORT FReflectedClass Reflected_UScriptStruct;

struct FTypeBuilder::FWork
{
	TArray<FReflectedClass*> Classes;
	TArray<FReflectedStruct*> Structs;
	TArray<FReflectedEnum*> Enums;
	/** Objects that were created before their class existed. */
	TArray<TPair<UObject*, FReflectedClass*>> Classless;
	TArray<UPackage*> Packages;
	bool bFinishing = false;
};

FCriticalSection& FTypeBuilder::GetLock()
{
	static FCriticalSection* const lock = new FCriticalSection;
	return *lock;
}

FTypeBuilder::FWork& FTypeBuilder::GetWork()
{
	static FWork* const work = new FWork;
	return *work;
}

UPackage* FTypeBuilder::GetPackage(const char* name)
{
	const FName packageName(name);
	TArray<UPackage*>& packages = GetWork().Packages;
	UPackage** const known =
		packages.FindByPredicate([packageName](const UPackage* package) { return package->GetFName() == packageName; });
	if (known)
	{
		return *known;
	}
	UPackage* const package = FObjectFactory::CreateDescription<UPackage>(nullptr, packageName);
	GetWork().Classless.Emplace(package, &Reflected_UPackage);
	packages.Add(package);
	return package;
}

template <typename Description, typename Table>
Description* FTypeBuilder::Make(TReflected<Description, Table>& type)
{
	return type.Begun =
			   FObjectFactory::CreateDescription<Description>(GetPackage(type.Source->Package), FName(type.Source->Name));
}

UClass* FTypeBuilder::Begin(FReflectedClass& type)
{
	if (type.Begun)
	{
		return type.Begun;
	}
	const FClassTable& table = *type.Source;
	UClass* const parent = table.Super ? Begin(*table.Super) : nullptr;
	UClass* const made = Make(type);
	GetWork().Classless.Emplace(made, &Reflected_UClass);
	// Begins the interfaces first, so that Finish completes them before this class, which needs their functions.
	for (int32 index = 0; index < table.NumInterfaces; ++index)
	{
		Begin(*table.Interfaces[index].Interface);
	}
	GetWork().Classes.Add(&type);

	// Sets the members that other code may read before the description of this class is complete.
	made->SetSuperStruct(parent);
	made->PropertiesSize = table.Size;
	made->MinAlignment = table.Alignment;
	made->ClassFlags = table.Flags | (parent ? parent->ClassFlags & CLASS_Inherit : CLASS_None);
	return made;
}

UScriptStruct* FTypeBuilder::Begin(FReflectedStruct& type)
{
	if (type.Begun)
	{
		return type.Begun;
	}
	const FStructTable& table = *type.Source;
	UScriptStruct* const parent = table.Super ? Begin(*table.Super) : nullptr;
	UScriptStruct* const made = Make(type);
	GetWork().Classless.Emplace(made, &Reflected_UScriptStruct);
	GetWork().Structs.Add(&type);

	const FStructOps& ops = *table.Ops;
	made->SetSuperStruct(parent);
	made->Ops = &ops;
	made->PropertiesSize = ops.Size;
	made->MinAlignment = ops.Alignment;
	made->StructFlags = (ops.Serialize ? STRUCT_SerializeNative : STRUCT_NoFlags) |
						(ops.Identical ? STRUCT_IdenticalNative : STRUCT_NoFlags) |
						(ops.NetSerialize ? STRUCT_NetSerializeNative : STRUCT_NoFlags) |
						(ops.NetDeltaSerialize ? STRUCT_NetDeltaSerializeNative : STRUCT_NoFlags);
	return made;
}

UEnum* FTypeBuilder::Begin(FReflectedEnum& type)
{
	if (type.Begun)
	{
		return type.Begun;
	}
	UEnum* const made = Make(type);
	GetWork().Classless.Emplace(made, &Reflected_UEnum);
	GetWork().Enums.Add(&type);
	made->ValueSize = type.Source->Size;
	made->bSigned = type.Source->IsSigned;
	return made;
}

void FTypeBuilder::Finish()
{
	FWork& work = GetWork();
	if (work.bFinishing)
	{
		return;
	}
	work.bFinishing = true;
	int32 classes = 0, structs = 0, enums = 0;
	for (bool more = true; more;)
	{
		// Sets the class of new objects before other code uses them. Repeated, because Fill can create more objects.
		for (int32 index = 0; index < work.Classless.Num(); ++index)
		{
			const auto [object, type] = work.Classless[index];
			FObjectFactory::SetClass(object, Begin(*type));
		}
		work.Classless.Reset();
		if (enums < work.Enums.Num())
		{
			Fill(*work.Enums[enums++]);
		}
		else if (structs < work.Structs.Num())
		{
			Fill(*work.Structs[structs++]);
		}
		else if (classes < work.Classes.Num())
		{
			Fill(*work.Classes[classes++]);
		}
		else
		{
			more = false;
		}
	}

	const auto show = [](auto& types)
	{
		for (auto* const type : types)
		{
			__atomic_store_n(&type->Built, type->Begun, __ATOMIC_RELEASE);
		}
		types.Reset();
	};
	show(work.Enums);
	show(work.Structs);
	show(work.Classes);
	work.bFinishing = false;
}

void FTypeBuilder::Fill(FReflectedEnum& type)
{
	const FEnumTable& table = *type.Source;
	UEnum* const made = type.Begun;
	const FString prefix = table.HasPrefix ? FString(table.Name) + TEXT("::") : FString();
	const auto add = [&](const char* name, const char* displayName, int64 value) {
		made->Entries.Add({FName(*(prefix + FString(name))), value, name, displayName});
	};

	int64 largest = -1;
	for (int32 index = 0; index < table.NumEnumerators; ++index)
	{
		const FEnumeratorTable& enumerator = table.Enumerators[index];
		add(enumerator.Name, enumerator.DisplayName, enumerator.Value);
		largest = enumerator.Value > largest ? enumerator.Value : largest;
	}
	// Adds a last entry such as EOre_MAX, unless there is one. Loops over the enumerators stop at this entry.
	const FString last = table.NumEnumerators ? FString(table.Enumerators[table.NumEnumerators - 1].Name) : FString();
	if (!last.EndsWith(TEXT("_MAX")) && !(last == TEXT("MAX")))
	{
		add(table.CountName, table.CountName, largest + 1);
	}
}

void FTypeBuilder::AddProperties(
	UStruct* owner, const FPropertyTable* properties, int32 count, void (*setBit)(void* memory, int32 bit))
{
	const FPropertyBuilder builder{owner, setBit};
	const FPropertyTable* const end = properties + count;
	while (properties != end)
	{
		owner->AddProperty(builder.Build(properties));
	}
}

void FTypeBuilder::Fill(FReflectedStruct& type)
{
	const FStructTable& table = *type.Source;
	UScriptStruct* const made = type.Begun;
	if (made->bFilled)
	{
		return;
	}
	made->bFilled = true;
	if (table.Super)
	{
		Fill(*table.Super);
	}
	AddProperties(made, table.Properties, table.NumProperties, table.SetBit);
	made->Link();

	bool isPlain = table.Ops->IsPlainOldData;
	for (TFieldIterator<FProperty> property(made); property; ++property)
	{
		isPlain &= property->HasAnyPropertyFlags(CPF_IsPlainOldData);
	}
	made->StructFlags |= isPlain ? STRUCT_IsPlainOldData : STRUCT_NoFlags;
}

UScriptStruct* FTypeBuilder::BeginValue(FReflectedStruct& type)
{
	UScriptStruct* const made = Begin(type);
	Fill(type);
	return made;
}

UFunction* FTypeBuilder::MakeFunction(UClass* owner, const FFunctionTable& table, const FPropertyTable*& parameters)
{
	UFunction* const made = FObjectFactory::CreateDescription<UFunction>(owner, FName(table.Name));
	FObjectFactory::SetClass(made, Begin(Reflected_UFunction));
	made->FunctionFlags = table.Flags;
	made->NativeBody = table.Body;
	made->PropertiesSize = table.BlockSize;
	made->MinAlignment = table.BlockAlignment;
	const FPropertyBuilder builder{made, nullptr};
	for (int32 index = 0; index < table.NumParameters; ++index)
	{
		made->AddProperty(builder.Build(parameters));
	}
	made->Link();
	return made;
}

void FTypeBuilder::Fill(FReflectedClass& type)
{
	const FClassTable& table = *type.Source;
	UClass* const made = type.Begun;
	const UClass* const parent = made->GetSuperClass();
	made->ClassConstructor = table.Constructor;
	made->ClassAddReferencedObjects = table.AddReferencedObjects;
	made->ClassWithin = table.Within ? Begin(*table.Within) : parent ? parent->ClassWithin : nullptr;
	made->ClassConfigName = table.ConfigName ? FName(table.ConfigName) : parent ? parent->ClassConfigName : FName();
	AddProperties(made, table.Properties, table.NumProperties, table.SetBit);

	const FPropertyTable* parameters = table.Parameters;
	for (int32 index = 0; index < table.NumFunctions; ++index)
	{
		UFunction* const function = MakeFunction(made, table.Functions[index], parameters);
		table.BuiltFunctions[index] = function;
		made->AddFunction(function);
	}
	for (int32 index = 0; index < table.NumInterfaces; ++index)
	{
		// Computes the offset of the interface in objects of this class. The address is arbitrary and is never accessed.
		const FInterfaceTable& implemented = table.Interfaces[index];
		uint8* const object = reinterpret_cast<uint8*>(uintptr_t(1) << 20);
		const int32 offset = int32(static_cast<uint8*>(implemented.GetNative(object)) - object);
		made->Interfaces.Add({Begin(*implemented.Interface), offset});
	}
	made->Link();
}

template <typename Description, typename Table>
Description* TReflected<Description, Table>::Build()
{
	const FScopeLock lock(&FTypeBuilder::GetLock());
	Description* const description = FTypeBuilder::Begin(*this);
	FTypeBuilder::Finish();
	return description;
}

template struct TReflected<UClass, FClassTable>;
template struct TReflected<UScriptStruct, FStructTable>;
template struct TReflected<UEnum, FEnumTable>;
