#include "Containers/ScriptArray.h"
#include "HAL/Memory.h"
#include "Math/MathUtility.h"
#include "Misc/OutputDevice.h"
#include "Serialization/Archive.h"
#include "Serialization/TaggedRows.h"
#include "UObject/Property.h"
#include "UObject/PropertyText.h"
#include "UObject/PropertyValue.h"
#include "UObject/StructOps.h"

// Arrays, maps and sets of any element type

namespace
{
	/** Returns the minimum size of an element in an archive, in bytes. Used to detect an invalid number of elements. */
	int64 GetMinArchiveBytes(const FProperty* element)
	{
		return element->IsA<FNumericProperty>() || element->IsA<FEnumProperty>() ? element->ElementSize
			   : element->IsA<FStructProperty>()                                 ? 0
																				 : 1;
	}

	/** Returns true if the key is a null reference, for example to a deleted object. Each such key keeps its own entry. */
	bool IsLostReference(const FProperty* property, const void* key)
	{
		const FObjectPropertyBase* const reference = CastField<FObjectPropertyBase>(property);
		return reference && !reference->IsA<FSoftObjectProperty>() && !reference->GetObjectPropertyValue(key);
	}
}

// Arrays

FScriptArrayHelper::FScriptArrayHelper(const FArrayProperty* property, const void* array)
	: Inner(property->Inner), Array(static_cast<FScriptArray*>(const_cast<void*>(array)))
{
}

int32 FScriptArrayHelper::Num() const
{
	return Array->Num();
}

uint8* FScriptArrayHelper::GetRawPtr(int32 index) const
{
	return static_cast<uint8*>(Array->GetData()) + SIZE_T(index) * Inner->ElementSize;
}

void FScriptArrayHelper::InsertValues(int32 index, int32 count)
{
	check(index >= 0 && index <= Num() && count >= 0);
	Array->Insert(index, count, Inner->ElementSize, Inner->GetMinAlignment());
	FMemory::Memzero(GetRawPtr(index), SIZE_T(count) * Inner->ElementSize);
	for (int32 added = 0; !Inner->HasAnyPropertyFlags(CPF_ZeroConstructor) && added < count; ++added)
	{
		Inner->InitializeValue(GetRawPtr(index + added));
	}
}

void FScriptArrayHelper::RemoveValues(int32 index, int32 count)
{
	check(index >= 0 && count >= 0 && index + count <= Num());
	for (int32 removed = 0; !Inner->HasAnyPropertyFlags(CPF_NoDestructor) && removed < count; ++removed)
	{
		Inner->DestroyValue(GetRawPtr(index + removed));
	}
	Array->Remove(index, count, Inner->ElementSize, Inner->GetMinAlignment());
}

void FScriptArrayHelper::Resize(int32 count)
{
	if (count > Num())
	{
		InsertValues(Num(), count - Num());
	}
	else
	{
		RemoveValues(count, Num() - count);
	}
}

int32 FScriptArrayHelper::AddValue()
{
	InsertValues(Num());
	return Num() - 1;
}

void FScriptArrayHelper::EmptyValues(int32 slack)
{
	RemoveValues(0, Num());
	Array->Empty(slack, Inner->ElementSize, Inner->GetMinAlignment());
}

FArrayProperty::FArrayProperty(FProperty* inner) : FProperty(StaticKinds), Inner(inner)
{
	ElementSize = sizeof(FScriptArray);
	Alignment = alignof(FScriptArray);
	PropertyFlags = CPF_ZeroConstructor;
}

FArrayProperty::~FArrayProperty()
{
	delete Inner;
}

bool FArrayProperty::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && Inner->SameType(static_cast<const FArrayProperty*>(other)->Inner);
}

void FArrayProperty::InitializeValue(void* value) const
{
	::new (value) FScriptArray();
}

void FArrayProperty::DestroyValue(void* value) const
{
	FScriptArrayHelper(this, value).EmptyValues();
}

void FArrayProperty::CopySingleValue(void* target, const void* source) const
{
	if (target == source)
	{
		return;
	}
	FScriptArrayHelper to(this, target);
	const FScriptArrayHelper from(this, source);
	to.Resize(from.Num());
	for (int32 index = 0, count = from.Num(); index < count; ++index)
	{
		Inner->CopySingleValue(to.GetRawPtr(index), from.GetRawPtr(index));
	}
}

bool FArrayProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	const FScriptArrayHelper left(this, a);
	const FScriptArrayHelper right(this, b);
	bool same = left.Num() == right.Num();
	for (int32 index = 0; same && index < left.Num(); ++index)
	{
		same = Inner->Identical(left.GetRawPtr(index), right.GetRawPtr(index), portFlags);
	}
	return same;
}

void FArrayProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	FScriptArrayHelper array(this, value);
	const FStructProperty* const structs = CastField<FStructProperty>(Inner);
	const bool isInRows = structs && (ar.IsLoading() || ar.IsSaving()) && SerializeIsInRows(ar, structs->Struct);
	const int64 minBytes = isInRows ? 1 : GetMinArchiveBytes(Inner);
	const int64 count = ar.SerializeCount(array.Num(), false, minBytes, Inner->ElementSize);
	if (ar.IsLoading())
	{
		array.RemoveValues(0, array.Num());
	}
	if (isInRows)
	{
		if (ar.IsLoading())
		{
			array.Resize(int32(count));
		}
		SerializeRows(ar, structs->Struct, {array.GetRawPtr(), int32(count), Inner->ElementSize});
		if (ar.IsLoading() && ar.IsError())
		{
			array.EmptyValues();
		}
		return;
	}
	const bool isNumber = Inner->IsA<FNumericProperty>();
	for (int64 done = 0; done < count && !ar.IsError();)
	{
		// Allocates memory in steps. With an invalid count, loading then fails before much memory is allocated.
		int64 end = count;
		if (ar.IsLoading())
		{
			end = done + FMath::Max(FMath::Min(count - done, done), ar.GetLoadStep(count - done, Inner->ElementSize));
			array.Resize(int32(end));
		}
		if (isNumber)
		{
			ar.SerializeNumbers(array.GetRawPtr(int32(done)), end - done, Inner->ElementSize);
		}
		for (int64 index = done; !isNumber && index < end; ++index)
		{
			Inner->SerializeItem(ar, array.GetRawPtr(int32(index)));
		}
		done = end;
	}
	if (ar.IsLoading() && ar.IsError())
	{
		array.EmptyValues();
	}
}

bool FArrayProperty::NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const
{
	FScriptArrayHelper array(this, value);
	const int64 count = ar.SerializeCount(array.Num(), false, 0, Inner->ElementSize);
	if (ar.IsLoading())
	{
		array.RemoveValues(0, array.Num());
	}
	bool success = true;
	for (int32 index = 0; index < count && !ar.IsError(); ++index)
	{
		if (ar.IsLoading())
		{
			array.AddValue();
		}
		success &= Inner->NetSerializeItem(ar, map, array.GetRawPtr(index));
	}
	return success;
}

FString FArrayProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TArray<%s>"), *Inner->GetCPPType());
}

void FArrayProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	const FScriptArrayHelper array(this, value);
	out.AppendChar('(');
	for (int32 index = 0; index < array.Num(); ++index)
	{
		out += index ? TEXT(",") : TEXT("");
		Inner->ExportTextItem(out, array.GetRawPtr(index), nullptr, owner, portFlags | PPF_Delimited);
	}
	out.AppendChar(')');
}

const TCHAR* FArrayProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	FScriptArrayHelper array(this, value);
	array.RemoveValues(0, array.Num());
	FPropertyText list(text);
	if (!list.Enter())
	{
		return nullptr;
	}
	while (!list.Leave())
	{
		const int32 index = array.AddValue();
		if (!list.ReadValue(*Inner, array.GetRawPtr(index), owner, portFlags, errors))
		{
			return nullptr;
		}
	}
	return list.GetPosition();
}

// Maps

int32 FScriptMapHelper::Num() const
{
	return Property->Ops.Num(Map);
}

int32 FScriptMapHelper::GetMaxIndex() const
{
	return Property->Ops.GetMaxIndex(Map);
}

uint8* FScriptMapHelper::GetKeyPtr(int32 index) const
{
	return static_cast<uint8*>(Property->Ops.GetEntry(Map, index));
}

uint8* FScriptMapHelper::GetValuePtr(int32 index) const
{
	uint8* const pair = GetKeyPtr(index);
	return pair ? pair + Property->Ops.ValueOffset : nullptr;
}

uint8* FScriptMapHelper::FindValue(const void* key) const
{
	uint8* const pair = static_cast<uint8*>(Property->Ops.Find(Map, key));
	return pair ? pair + Property->Ops.ValueOffset : nullptr;
}

uint8* FScriptMapHelper::FindOrAdd(const void* key) const
{
	return static_cast<uint8*>(Property->Ops.FindOrAdd(Map, key)) + Property->Ops.ValueOffset;
}

void FScriptMapHelper::AddPair(const void* key, const void* value) const
{
	Property->ValueProp->CopySingleValue(FindOrAdd(key), value);
}

bool FScriptMapHelper::Remove(const void* key) const
{
	return Property->Ops.Remove(Map, key);
}

void FScriptMapHelper::EmptyValues(int32 slack) const
{
	Property->Ops.Empty(Map, slack);
}

void FScriptMapHelper::Rehash() const
{
	Property->Ops.Rehash(Map);
}

FMapProperty::FMapProperty(FProperty* key, FProperty* value, const FContainerOps& ops)
	: FProperty(StaticKinds), KeyProp(key), ValueProp(value), Ops(ops)
{
	ElementSize = ops.Size;
	Alignment = ops.Alignment;
}

FMapProperty::~FMapProperty()
{
	delete KeyProp;
	delete ValueProp;
}

bool FMapProperty::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && KeyProp->SameType(static_cast<const FMapProperty*>(other)->KeyProp) &&
		   ValueProp->SameType(static_cast<const FMapProperty*>(other)->ValueProp);
}

void FMapProperty::InitializeValue(void* value) const
{
	Ops.Construct(value);
}

void FMapProperty::DestroyValue(void* value) const
{
	Ops.Destruct(value);
}

void FMapProperty::CopySingleValue(void* target, const void* source) const
{
	Ops.Copy(target, source);
}

bool FMapProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	const FScriptMapHelper left(this, a);
	const FScriptMapHelper right(this, b);
	bool same = left.Num() == right.Num();
	for (int32 index = 0, count = left.GetMaxIndex(); same && index < count; ++index)
	{
		if (const uint8* const key = left.GetKeyPtr(index))
		{
			const uint8* const other = right.FindValue(key);
			same = other && ValueProp->Identical(left.GetValuePtr(index), other, portFlags);
		}
	}
	return same;
}

void FMapProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	const FScriptMapHelper map(this, value);
	const int64 minBytes = GetMinArchiveBytes(KeyProp) + GetMinArchiveBytes(ValueProp);
	const int32 pairSize = KeyProp->ElementSize + ValueProp->ElementSize;
	int64 left = ar.SerializeCount(map.Num(), false, minBytes, pairSize);
	if (!ar.IsLoading())
	{
		for (int32 index = 0; left > 0; ++index)
		{
			if (uint8* const key = map.GetKeyPtr(index))
			{
				KeyProp->SerializeItem(ar, key);
				ValueProp->SerializeItem(ar, map.GetValuePtr(index));
				--left;
			}
		}
		return;
	}

	map.EmptyValues(int32(ar.GetLoadStep(left, pairSize)));
	for (; left > 0 && !ar.IsError(); --left)
	{
		const FPropertyValue key(KeyProp);
		KeyProp->SerializeItem(ar, key.Get());
		void* const pair =
			IsLostReference(KeyProp, key.Get()) ? Ops.AddDuplicate(value, key.Get()) : Ops.FindOrAdd(value, key.Get());
		ValueProp->SerializeItem(ar, static_cast<uint8*>(pair) + Ops.ValueOffset);
	}
	if (ar.IsError())
	{
		map.EmptyValues();
	}
}

FString FMapProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TMap<%s,%s>"), *KeyProp->GetCPPType(), *ValueProp->GetCPPType());
}

void FMapProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	// Writes each pair as "(Key, Value)". This format must not change, because other programs search configuration files for such pairs.
	const FScriptMapHelper map(this, value);
	out.AppendChar('(');
	bool first = true;
	for (int32 index = 0; index < map.GetMaxIndex(); ++index)
	{
		if (const uint8* const key = map.GetKeyPtr(index))
		{
			out += first ? TEXT("(") : TEXT(",(");
			first = false;
			KeyProp->ExportTextItem(out, key, nullptr, owner, portFlags | PPF_Delimited);
			out += TEXT(", ");
			ValueProp->ExportTextItem(out, map.GetValuePtr(index), nullptr, owner, portFlags | PPF_Delimited);
			out.AppendChar(')');
		}
	}
	out.AppendChar(')');
}

const TCHAR* FMapProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	const FScriptMapHelper map(this, value);
	map.EmptyValues();
	FPropertyText list(text);
	if (!list.Enter())
	{
		return nullptr;
	}
	while (!list.Leave())
	{
		const FPropertyText start = list;
		const FPropertyValue key(KeyProp);
		const FPropertyValue pairValue(ValueProp);
		if (list.Take('(') && list.ReadValue(*KeyProp, key.Get(), owner, portFlags, errors) && list.Take(',') &&
			list.ReadValue(*ValueProp, pairValue.Get(), owner, portFlags, errors) && list.Take(')'))
		{
			map.AddPair(key.Get(), pairValue.Get());
			continue;
		}
		// In a configuration file, skips only the invalid pair. A user's mistake must not remove all other pairs.
		list = start;
		if (!(portFlags & PPF_Config) || !list.SkipValue() || !*list.GetPosition())
		{
			return nullptr;
		}
		if (errors)
		{
			const FString pair(FStringView(start.GetPosition(), int32(list.GetPosition() - start.GetPosition())));
			errors->Logf(ELogVerbosity::Warning, TEXT("Cannot read %s: the other values count"), *pair);
		}
	}
	return list.GetPosition();
}

// Set containers

int32 FScriptSetHelper::Num() const
{
	return Property->Ops.Num(Set);
}

int32 FScriptSetHelper::GetMaxIndex() const
{
	return Property->Ops.GetMaxIndex(Set);
}

uint8* FScriptSetHelper::GetElementPtr(int32 index) const
{
	return static_cast<uint8*>(Property->Ops.GetEntry(Set, index));
}

bool FScriptSetHelper::Contains(const void* element) const
{
	return Property->Ops.Find(Set, element) != nullptr;
}

void FScriptSetHelper::AddElement(const void* element) const
{
	Property->Ops.FindOrAdd(Set, element);
}

bool FScriptSetHelper::Remove(const void* element) const
{
	return Property->Ops.Remove(Set, element);
}

void FScriptSetHelper::EmptyElements(int32 slack) const
{
	Property->Ops.Empty(Set, slack);
}

void FScriptSetHelper::Rehash() const
{
	Property->Ops.Rehash(Set);
}

FSetProperty::FSetProperty(FProperty* element, const FContainerOps& ops) : FProperty(StaticKinds), ElementProp(element), Ops(ops)
{
	ElementSize = ops.Size;
	Alignment = ops.Alignment;
}

FSetProperty::~FSetProperty()
{
	delete ElementProp;
}

bool FSetProperty::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && ElementProp->SameType(static_cast<const FSetProperty*>(other)->ElementProp);
}

void FSetProperty::InitializeValue(void* value) const
{
	Ops.Construct(value);
}

void FSetProperty::DestroyValue(void* value) const
{
	Ops.Destruct(value);
}

void FSetProperty::CopySingleValue(void* target, const void* source) const
{
	Ops.Copy(target, source);
}

bool FSetProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	const FScriptSetHelper left(this, a);
	const FScriptSetHelper right(this, b);
	bool same = left.Num() == right.Num();
	for (int32 index = 0, count = left.GetMaxIndex(); same && index < count; ++index)
	{
		const uint8* const element = left.GetElementPtr(index);
		same = !element || right.Contains(element);
	}
	return same;
}

void FSetProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	const FScriptSetHelper set(this, value);
	int64 left = ar.SerializeCount(set.Num(), false, GetMinArchiveBytes(ElementProp), ElementProp->ElementSize);
	if (!ar.IsLoading())
	{
		for (int32 index = 0; left > 0; ++index)
		{
			if (uint8* const element = set.GetElementPtr(index))
			{
				ElementProp->SerializeItem(ar, element);
				--left;
			}
		}
		return;
	}

	set.EmptyElements(int32(ar.GetLoadStep(left, ElementProp->ElementSize)));
	for (; left > 0 && !ar.IsError(); --left)
	{
		const FPropertyValue element(ElementProp);
		ElementProp->SerializeItem(ar, element.Get());
		if (IsLostReference(ElementProp, element.Get()))
		{
			Ops.AddDuplicate(value, element.Get());
		}
		else
		{
			set.AddElement(element.Get());
		}
	}
	if (ar.IsError())
	{
		set.EmptyElements();
	}
}

FString FSetProperty::GetCPPType() const
{
	return FString::Printf(TEXT("TSet<%s>"), *ElementProp->GetCPPType());
}

void FSetProperty::ExportTextItem(FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	const FScriptSetHelper set(this, value);
	out.AppendChar('(');
	bool first = true;
	for (int32 index = 0; index < set.GetMaxIndex(); ++index)
	{
		if (const uint8* const element = set.GetElementPtr(index))
		{
			out += first ? TEXT("") : TEXT(",");
			first = false;
			ElementProp->ExportTextItem(out, element, nullptr, owner, portFlags | PPF_Delimited);
		}
	}
	out.AppendChar(')');
}

const TCHAR* FSetProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	const FScriptSetHelper set(this, value);
	set.EmptyElements();
	FPropertyText list(text);
	if (!list.Enter())
	{
		return nullptr;
	}
	while (!list.Leave())
	{
		const FPropertyValue element(ElementProp);
		if (!list.ReadValue(*ElementProp, element.Get(), owner, portFlags, errors))
		{
			return nullptr;
		}
		set.AddElement(element.Get());
	}
	return list.GetPosition();
}
