#include "Dom/JsonObject.h"

bool FJsonObject::TryGetStringField(const FString& name, FString& out) const
{
	const TSharedPtr<FJsonValue> value = TryGetField(name);
	return value && value->TryGetString(out);
}

bool FJsonObject::TryGetNumberField(const FString& name, double& out) const
{
	const TSharedPtr<FJsonValue> value = TryGetField(name);
	return value && value->TryGetNumber(out);
}

bool FJsonObject::TryGetBoolField(const FString& name, bool& out) const
{
	const TSharedPtr<FJsonValue> value = TryGetField(name);
	return value && value->TryGetBool(out);
}

bool FJsonObject::TryGetArrayField(const FString& name, const FJsonValue::FArray*& out) const
{
	const TSharedPtr<FJsonValue> value = TryGetField(name);
	const FJsonValue::FArray* const array = value ? value->GetArray() : nullptr;
	out = array ? array : out;
	return array != nullptr;
}

bool FJsonObject::TryGetObjectField(const FString& name, TSharedPtr<FJsonObject>& out) const
{
	const TSharedPtr<FJsonValue> value = TryGetField(name);
	const TSharedPtr<FJsonObject> object = value ? value->GetObject() : nullptr;
	out = object ? object : out;
	return object.IsValid();
}
