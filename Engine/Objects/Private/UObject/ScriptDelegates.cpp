#include "UObject/ScriptDelegates.h"

#include "Misc/CString.h"
#include "Serialization/Archive.h"
#include "UObject/ObjectGlobals.h"
#include "UObject/Property.h"
#include "UObject/PropertyText.h"

FName GetBoundFunctionName(const TCHAR* memberPointer)
{
	const TCHAR* const colon = FCString::Strrchr(memberPointer, ':');
	const TCHAR* const name = colon ? colon + 1 : memberPointer;
	return FName(name + (*name == '&'));
}

// Single bindings

void FScriptDelegate::BindUFunction(UObject* object, FName functionName)
{
	Object = object;
	FunctionName = functionName;
}

void FScriptDelegate::Unbind()
{
	*this = FScriptDelegate();
}

bool FScriptDelegate::IsBound() const
{
	const UObject* const object = Object.Get();
	return object && object->FindFunction(FunctionName);
}

void FScriptDelegate::ProcessDelegate(void* parameters) const
{
	UObject* const object = Object.Get();
	checkf(object, TEXT("A script delegate that names %s was called without an object."), *FunctionName.ToString());
	object->ProcessEvent(object->FindFunctionChecked(FunctionName), parameters);
}

// Delegates with several bindings

void FMulticastScriptDelegate::Compact()
{
	Listeners.RemoveAll([](const FScriptDelegate& listener) { return listener.IsCompactable(); });
}

void FMulticastScriptDelegate::Add(const FScriptDelegate& listener)
{
	const FScriptDelegate added = listener;
	Compact();
	Listeners.Add(added);
}

void FMulticastScriptDelegate::AddUnique(const FScriptDelegate& listener)
{
	if (!Contains(listener))
	{
		Add(listener);
	}
}

void FMulticastScriptDelegate::Remove(const FScriptDelegate& listener)
{
	Remove(listener.GetUObjectEvenIfUnreachable(), listener.GetFunctionName());
}

void FMulticastScriptDelegate::Remove(const UObject* object, FName functionName)
{
	const int32 index = Listeners.IndexOfByPredicate([=](const FScriptDelegate& listener)
		{ return listener.GetFunctionName() == functionName && listener.IsBoundToObject(object); });
	if (index != INDEX_NONE)
	{
		Listeners.RemoveAtSwap(index);
	}
	Compact();
}

void FMulticastScriptDelegate::RemoveAll(const UObject* object)
{
	Listeners.RemoveAll(
		[object](const FScriptDelegate& listener) { return listener.IsCompactable() || listener.IsBoundToObject(object); });
}

bool FMulticastScriptDelegate::Contains(const FScriptDelegate& listener) const
{
	return Listeners.Contains(listener);
}

bool FMulticastScriptDelegate::Contains(const UObject* object, FName functionName) const
{
	return Listeners.ContainsByPredicate([=](const FScriptDelegate& listener)
		{ return listener.GetFunctionName() == functionName && listener.IsBoundToObject(object); });
}

bool FMulticastScriptDelegate::IsBound() const
{
	return Listeners.ContainsByPredicate([](const FScriptDelegate& listener) { return listener.GetUObject() != nullptr; });
}

void FMulticastScriptDelegate::ProcessMulticastDelegate(void* parameters) const
{
	const TArray<FScriptDelegate, TInlineAllocator<8>> listeners(Listeners);
	for (const FScriptDelegate& listener : listeners)
	{
		if (listener.IsBound())
		{
			listener.ProcessDelegate(parameters);
		}
	}
}

FArchive& operator<<(FArchive& ar, FScriptDelegate& delegate)
{
	return ar << delegate.Object << delegate.FunctionName;
}

FArchive& operator<<(FArchive& ar, FMulticastScriptDelegate& delegate)
{
	return ar << delegate.Listeners;
}

// Properties for delegates

namespace
{
	/** Writes the path of the object, a dot and the name of the function. Writes "None" if there is no object. */
	void ExportBinding(FString& out, const FScriptDelegate& binding, uint32 portFlags)
	{
		const UObject* const object = binding.GetUObject();
		const FString text =
			object ? object->GetPathName() + TEXT(".") + binding.GetFunctionName().ToString() : FString(TEXT("None"));
		FPropertyText::WriteWord(out, text, portFlags);
	}

	FScriptDelegate ReadBinding(const FString& text)
	{
		FScriptDelegate binding;
		FString path, function;
		if (text.Split(TEXT("."), &path, &function, ESearchCase::CaseSensitive, ESearchDir::FromEnd))
		{
			binding.BindUFunction(StaticFindObject(nullptr, nullptr, *path), FName(*function));
		}
		return binding;
	}
}

FDelegateProperty::FDelegateProperty() : FProperty(StaticKinds)
{
	ElementSize = sizeof(FScriptDelegate);
	Alignment = alignof(FScriptDelegate);
	PropertyFlags = CPF_ZeroConstructor | CPF_NoDestructor;
}

void FDelegateProperty::InitializeValue(void* value) const
{
	::new (value) FScriptDelegate();
}

void FDelegateProperty::DestroyValue(void* value) const {}

void FDelegateProperty::CopySingleValue(void* target, const void* source) const
{
	*static_cast<FScriptDelegate*>(target) = *static_cast<const FScriptDelegate*>(source);
}

bool FDelegateProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return *static_cast<const FScriptDelegate*>(a) == *static_cast<const FScriptDelegate*>(b);
}

void FDelegateProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	ar << *static_cast<FScriptDelegate*>(value);
}

FString FDelegateProperty::GetCPPType() const
{
	return TEXT("FScriptDelegate");
}

void FDelegateProperty::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	ExportBinding(out, *static_cast<const FScriptDelegate*>(value), portFlags);
}

const TCHAR* FDelegateProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	FString word;
	const TCHAR* const end = FPropertyText::ReadWord(text, word, portFlags);
	*static_cast<FScriptDelegate*>(value) = ReadBinding(word);
	return end;
}

FMulticastDelegateProperty::FMulticastDelegateProperty() : FProperty(StaticKinds)
{
	ElementSize = sizeof(FMulticastScriptDelegate);
	Alignment = alignof(FMulticastScriptDelegate);
	PropertyFlags = CPF_ZeroConstructor;
}

void FMulticastDelegateProperty::InitializeValue(void* value) const
{
	::new (value) FMulticastScriptDelegate();
}

void FMulticastDelegateProperty::DestroyValue(void* value) const
{
	static_cast<FMulticastScriptDelegate*>(value)->~FMulticastScriptDelegate();
}

void FMulticastDelegateProperty::CopySingleValue(void* target, const void* source) const
{
	*static_cast<FMulticastScriptDelegate*>(target) = *static_cast<const FMulticastScriptDelegate*>(source);
}

bool FMulticastDelegateProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return *static_cast<const FMulticastScriptDelegate*>(a) == *static_cast<const FMulticastScriptDelegate*>(b);
}

void FMulticastDelegateProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	ar << *static_cast<FMulticastScriptDelegate*>(value);
}

FString FMulticastDelegateProperty::GetCPPType() const
{
	return TEXT("FMulticastScriptDelegate");
}

void FMulticastDelegateProperty::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	out.AppendChar('(');
	const auto& listeners = static_cast<const FMulticastScriptDelegate*>(value)->Listeners;
	for (const FScriptDelegate& listener : listeners)
	{
		out += &listener == &listeners[0] ? TEXT("") : TEXT(",");
		ExportBinding(out, listener, portFlags | PPF_Delimited);
	}
	out.AppendChar(')');
}

const TCHAR* FMulticastDelegateProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	auto& listeners = static_cast<FMulticastScriptDelegate*>(value)->Listeners;
	listeners.Reset();
	FPropertyText list(text);
	if (!list.Enter())
	{
		return nullptr;
	}
	while (!list.Leave())
	{
		FString word;
		if (!list.ReadQuoted(word))
		{
			return nullptr;
		}
		listeners.Add(ReadBinding(word));
	}
	return list.GetPosition();
}
