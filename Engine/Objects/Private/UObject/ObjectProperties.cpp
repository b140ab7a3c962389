#include "Content/ContentCatalog.h"
#include "Misc/OutputDevice.h"
#include "Serialization/Archive.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Property.h"
#include "UObject/PropertyText.h"
#include "UObject/ScriptInterface.h"
#include "UObject/SoftObjectPtr.h"

// Properties that refer to objects: strong and weak references, soft references (paths), and references through an interface.

namespace
{
	constexpr EPropertyFlags PointerFlags = CPF_ZeroConstructor | CPF_NoDestructor | CPF_HasGetValueTypeHash;

	/** Finds or loads a class by its name alone. The "_C" is optional. */
	UClass* FindClassByName(const UClass* base, const FString& name)
	{
		TArray<UClass*> classes{const_cast<UClass*>(base)};
		GetDerivedClasses(base, classes);
		UClass** const known = classes.FindByPredicate(
			[wanted = FName(*name, FNAME_Find)](const UClass* candidate) { return candidate->GetFName() == wanted; });
		if (known)
		{
			return *known;
		}
		FString asset = name;
		asset.RemoveFromEnd(TEXT("_C"));
		TArray<const FContentDeclaration*> declarations;
		FContentCatalog::Get().FindByAssetName(FName(*asset, FNAME_Find), declarations);
		for (const FContentDeclaration* const declaration : declarations)
		{
			const FString path =
				FString::Printf(TEXT("%s.%s_C"), *declaration->PackageName.ToString(), *declaration->AssetName.ToString());
			UClass* const found = declaration->IsClass() ? LoadClass<UObject>(nullptr, *path) : nullptr;
			if (found && found->IsChildOf(base))
			{
				return found;
			}
		}
		return nullptr;
	}

	/** Finds or loads an object by its path. Classes and loaded objects can also be found by name. */
	UObject* FindByText(const FString& text, const UClass* type, const UClass* metaClass)
	{
		// In a text such as "Class'/Game/A.A'", the path is in the quotes.
		int32 quote;
		FString path = text;
		if (text.EndsWith(TEXT("'")) && text.FindChar('\'', quote) && quote < text.Len() - 1)
		{
			path = text.Mid(quote + 1, text.Len() - quote - 2);
		}
		int32 slash;
		if (path.FindChar('/', slash))
		{
			return StaticLoadObject(type, nullptr, *path);
		}

		return metaClass ? FindClassByName(metaClass, path) : StaticFindFirstObject(type, *path);
	}

	/** Parses a reference. Returns the position after it, or null if the text is invalid. Unknown objects are reported and set to null. */
	const TCHAR* ImportObject(const TCHAR* text, const UClass* type, const UClass* metaClass, uint32 portFlags,
		FOutputDevice* errors, UObject*& outObject)
	{
		FString word;
		const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
		if (!end)
		{
			return nullptr;
		}
		const bool isNull = word.IsEmpty() || word == TEXT("None") || word == TEXT("nullptr");
		outObject = isNull ? nullptr : FindByText(word, type, metaClass);
		if (!isNull && !outObject && errors)
		{
			errors->Logf(ELogVerbosity::Warning, TEXT("There is no %s '%s'."), *(metaClass ? metaClass : type)->GetName(), *word);
		}
		return end;
	}
}

// Functions that all kinds of object properties share

bool FObjectPropertyBase::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && static_cast<const FObjectPropertyBase*>(other)->PropertyClass == PropertyClass;
}

bool FObjectPropertyBase::IsAllowed(const UObject* object) const
{
	return !object || object->IsA(PropertyClass);
}

void FObjectPropertyBase::SetObjectPropertyValue(void* value, UObject* object) const
{
	StoreObject(value, IsAllowed(object) ? object : nullptr);
}

void FObjectPropertyBase::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	FPropertyText::WriteWord(out, GetPathNameSafe(GetObjectPropertyValue(value)), portFlags);
}

const TCHAR* FObjectPropertyBase::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	const FClassProperty* const classProperty = CastField<FClassProperty>(this);
	UObject* object = nullptr;
	const TCHAR* const end =
		ImportObject(text, PropertyClass, classProperty ? classProperty->MetaClass : nullptr, portFlags, errors, object);
	if (end)
	{
		SetObjectPropertyValue(value, object);
	}
	return end;
}

// Strong references

FObjectProperty::FObjectProperty(EPropertyKinds kinds, UClass* type) : FObjectPropertyBase(kinds, type)
{
	ElementSize = sizeof(UObject*);
	Alignment = alignof(UObject*);
	PropertyFlags = PointerFlags;
}

void FObjectProperty::InitializeValue(void* value) const
{
	*static_cast<UObject**>(value) = nullptr;
}

void FObjectProperty::DestroyValue(void* value) const {}

void FObjectProperty::CopySingleValue(void* target, const void* source) const
{
	*static_cast<UObject**>(target) = *static_cast<UObject* const*>(source);
}

bool FObjectProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return *static_cast<UObject* const*>(a) == *static_cast<UObject* const*>(b);
}

void FObjectProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	UObject*& object = *static_cast<UObject**>(value);
	if (!ar.IsLoading())
	{
		ar << object;
		return;
	}
	UObject* read = object;
	ar << read;
	// Otherwise, damaged data could remove a part of an object.
	if (IsAllowed(read))
	{
		StoreObject(value, read);
	}
}

UObject* FObjectProperty::GetObjectPropertyValue(const void* value) const
{
	return *static_cast<UObject* const*>(value);
}

void FObjectProperty::StoreObject(void* value, UObject* object) const
{
	*static_cast<UObject**>(value) = object;
}

uint32 FObjectProperty::GetValueTypeHash(const void* value) const
{
	return PointerHash(*static_cast<UObject* const*>(value));
}

FString FObjectProperty::GetCPPType() const
{
	return FString::Printf(TEXT("%s*"), *PropertyClass->GetName());
}

FClassProperty::FClassProperty(UClass* metaClass) : FObjectProperty(StaticKinds, UClass::StaticClass()), MetaClass(metaClass) {}

FString FClassProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TSubclassOf<%s>"), *MetaClass->GetName());
}

bool FClassProperty::SameType(const FProperty* other) const
{
	return FObjectProperty::SameType(other) && static_cast<const FClassProperty*>(other)->MetaClass == MetaClass;
}

bool FClassProperty::IsAllowed(const UObject* object) const
{
	return !object || (object->IsA(PropertyClass) && static_cast<const UClass*>(object)->IsChildOf(MetaClass));
}

// Weak references

FWeakObjectProperty::FWeakObjectProperty(UClass* type) : FObjectPropertyBase(StaticKinds, type)
{
	ElementSize = sizeof(FWeakObjectPtr);
	Alignment = alignof(FWeakObjectPtr);
	PropertyFlags = PointerFlags;
}

void FWeakObjectProperty::InitializeValue(void* value) const
{
	::new (value) FWeakObjectPtr();
}

void FWeakObjectProperty::DestroyValue(void* value) const {}

void FWeakObjectProperty::CopySingleValue(void* target, const void* source) const
{
	*static_cast<FWeakObjectPtr*>(target) = *static_cast<const FWeakObjectPtr*>(source);
}

bool FWeakObjectProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return *static_cast<const FWeakObjectPtr*>(a) == *static_cast<const FWeakObjectPtr*>(b);
}

void FWeakObjectProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	FWeakObjectPtr& pointer = *static_cast<FWeakObjectPtr*>(value);
	ar << pointer;
	if (ar.IsLoading() && !IsAllowed(pointer.Get()))
	{
		pointer.Reset();
	}
}

UObject* FWeakObjectProperty::GetObjectPropertyValue(const void* value) const
{
	return static_cast<const FWeakObjectPtr*>(value)->Get();
}

void FWeakObjectProperty::StoreObject(void* value, UObject* object) const
{
	*static_cast<FWeakObjectPtr*>(value) = object;
}

uint32 FWeakObjectProperty::GetValueTypeHash(const void* value) const
{
	return GetTypeHash(*static_cast<const FWeakObjectPtr*>(value));
}

FString FWeakObjectProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TWeakObjectPtr<%s>"), *PropertyClass->GetName());
}

// Soft references

FSoftObjectProperty::FSoftObjectProperty(EPropertyKinds kinds, UClass* type) : FObjectPropertyBase(kinds, type)
{
	ElementSize = sizeof(FSoftObjectPtr);
	Alignment = alignof(FSoftObjectPtr);
	PropertyFlags = CPF_HasGetValueTypeHash;
}

void FSoftObjectProperty::InitializeValue(void* value) const
{
	::new (value) FSoftObjectPtr();
}

void FSoftObjectProperty::DestroyValue(void* value) const
{
	static_cast<FSoftObjectPtr*>(value)->~FSoftObjectPtr();
}

void FSoftObjectProperty::CopySingleValue(void* target, const void* source) const
{
	*static_cast<FSoftObjectPtr*>(target) = *static_cast<const FSoftObjectPtr*>(source);
}

bool FSoftObjectProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return *static_cast<const FSoftObjectPtr*>(a) == *static_cast<const FSoftObjectPtr*>(b);
}

void FSoftObjectProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	ar << *static_cast<FSoftObjectPtr*>(value);
}

UObject* FSoftObjectProperty::GetObjectPropertyValue(const void* value) const
{
	UObject* const object = static_cast<const FSoftObjectPtr*>(value)->Get();
	return IsAllowed(object) ? object : nullptr;
}

void FSoftObjectProperty::StoreObject(void* value, UObject* object) const
{
	*static_cast<FSoftObjectPtr*>(value) = FSoftObjectPtr(object);
}

uint32 FSoftObjectProperty::GetValueTypeHash(const void* value) const
{
	return GetTypeHash(*static_cast<const FSoftObjectPtr*>(value));
}

FString FSoftObjectProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TSoftObjectPtr<%s>"), *PropertyClass->GetName());
}

void FSoftObjectProperty::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	const FSoftObjectPtr& pointer = *static_cast<const FSoftObjectPtr*>(value);
	FPropertyText::WriteWord(out, pointer.IsNull() ? FString(TEXT("None")) : pointer.ToString(), portFlags);
}

const TCHAR* FSoftObjectProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	if (end)
	{
		*static_cast<FSoftObjectPtr*>(value) = FSoftObjectPath(word);
	}
	return end;
}

FSoftClassProperty::FSoftClassProperty(UClass* metaClass)
	: FSoftObjectProperty(StaticKinds, UClass::StaticClass()), MetaClass(metaClass)
{
}

FString FSoftClassProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TSoftClassPtr<%s>"), *MetaClass->GetName());
}

bool FSoftClassProperty::SameType(const FProperty* other) const
{
	return FSoftObjectProperty::SameType(other) && static_cast<const FSoftClassProperty*>(other)->MetaClass == MetaClass;
}

bool FSoftClassProperty::IsAllowed(const UObject* object) const
{
	return !object || (object->IsA(PropertyClass) && static_cast<const UClass*>(object)->IsChildOf(MetaClass));
}

// Interfaces

FInterfaceProperty::FInterfaceProperty(UClass* interfaceClass) : FProperty(StaticKinds), InterfaceClass(interfaceClass)
{
	ElementSize = sizeof(FScriptInterface);
	Alignment = alignof(FScriptInterface);
	PropertyFlags = PointerFlags;
}

void FInterfaceProperty::SetObjectPropertyValue(void* value, UObject* object) const
{
	const FImplementedInterface* const implemented = object ? object->GetClass()->FindInterface(InterfaceClass) : nullptr;
	const bool isNative = implemented && implemented->PointerOffset != INDEX_NONE;
	*static_cast<FScriptInterface*>(value) = FScriptInterface(
		implemented ? object : nullptr, isNative ? reinterpret_cast<uint8*>(object) + implemented->PointerOffset : nullptr);
}

bool FInterfaceProperty::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && static_cast<const FInterfaceProperty*>(other)->InterfaceClass == InterfaceClass;
}

void FInterfaceProperty::InitializeValue(void* value) const
{
	::new (value) FScriptInterface();
}

void FInterfaceProperty::DestroyValue(void* value) const {}

void FInterfaceProperty::CopySingleValue(void* target, const void* source) const
{
	*static_cast<FScriptInterface*>(target) = *static_cast<const FScriptInterface*>(source);
}

bool FInterfaceProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return *static_cast<const FScriptInterface*>(a) == *static_cast<const FScriptInterface*>(b);
}

uint32 FInterfaceProperty::GetValueTypeHash(const void* value) const
{
	return GetTypeHash(*static_cast<const FScriptInterface*>(value));
}

void FInterfaceProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	UObject* object = static_cast<FScriptInterface*>(value)->GetObject();
	ar << object;
	if (ar.IsLoading())
	{
		SetObjectPropertyValue(value, object);
	}
}

FString FInterfaceProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TScriptInterface<%s>"), *InterfaceClass->GetName());
}

void FInterfaceProperty::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	FPropertyText::WriteWord(out, GetPathNameSafe(static_cast<const FScriptInterface*>(value)->GetObject()), portFlags);
}

const TCHAR* FInterfaceProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	UObject* object = nullptr;
	const TCHAR* const end = ImportObject(text, UObject::StaticClass(), nullptr, portFlags, errors, object);
	if (end)
	{
		SetObjectPropertyValue(value, object);
	}
	return end;
}
