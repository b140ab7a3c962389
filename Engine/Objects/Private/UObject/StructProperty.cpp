#include "Serialization/Archive.h"
#include "UObject/Property.h"
#include "UObject/StructOps.h"

FStructProperty::FStructProperty(UScriptStruct* type) : FProperty(StaticKinds), Struct(type)
{
	const FStructOps& ops = type->GetOps();
	ElementSize = ops.Size;
	Alignment = ops.Alignment;
	PropertyFlags = ((type->StructFlags & STRUCT_IsPlainOldData) ? CPF_IsPlainOldData : CPF_None) |
					(ops.HasZeroConstructor ? CPF_ZeroConstructor : CPF_None) |
					(ops.IsPlainOldData ? CPF_NoDestructor : CPF_None) | (ops.GetTypeHash ? CPF_HasGetValueTypeHash : CPF_None);
}

bool FStructProperty::SameType(const FProperty* other) const
{
	return FProperty::SameType(other) && static_cast<const FStructProperty*>(other)->Struct == Struct;
}

void FStructProperty::InitializeValue(void* value) const
{
	Struct->InitializeStruct(value);
}

void FStructProperty::DestroyValue(void* value) const
{
	Struct->DestroyStruct(value);
}

void FStructProperty::CopySingleValue(void* target, const void* source) const
{
	Struct->CopyScriptStruct(target, source);
}

bool FStructProperty::Identical(const void* a, const void* b, uint32 portFlags) const
{
	return Struct->CompareScriptStruct(a, b, portFlags);
}

uint32 FStructProperty::GetValueTypeHash(const void* value) const
{
	return Struct->GetStructTypeHash(value);
}

void FStructProperty::SerializeItem(FArchive& ar, void* value, const void* defaults) const
{
	Struct->SerializeItem(ar, value, defaults);
}

bool FStructProperty::NetSerializeItem(FArchive& ar, UPackageMap* map, void* value) const
{
	return Struct->NetSerializeItem(ar, map, value);
}

FString FStructProperty::GetCPPType() const
{
	return Struct->GetStructCPPName();
}

void FStructProperty::ExportTextItem(
	FString& out, const void* value, const void* defaults, UObject* owner, uint32 portFlags) const
{
	Struct->ExportText(out, value, defaults, owner, portFlags);
}

const TCHAR* FStructProperty::ImportTextItem(
	const TCHAR* text, void* value, UObject* owner, uint32 portFlags, FOutputDevice* errors) const
{
	return Struct->ImportText(text, value, owner, portFlags, errors);
}
