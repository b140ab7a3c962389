#pragma once

#include "Containers/Map.h"
#include "Dom/JsonValue.h"

/**
 * JSON object. Its fields keep the order in which they were added. If an existing field is set again, its value is replaced and its
 * position stays the same.
 *
 * If a field is missing or has another type, the `TryGet...` functions return false and do not change the output parameter.
 */
class ENGINE_API FJsonObject
{
public:
	TMap<FString, TSharedPtr<FJsonValue>> Values;

	void SetField(const FString& name, TSharedPtr<FJsonValue> value) { Values.Add(name, MoveTemp(value)); }
	void SetStringField(const FString& name, const FString& value) { SetField(name, MakeShared<FJsonValueString>(value)); }
	void SetNumberField(const FString& name, double value) { SetField(name, MakeShared<FJsonValueNumber>(value)); }
	void SetBoolField(const FString& name, bool value) { SetField(name, MakeShared<FJsonValueBoolean>(value)); }
	void SetArrayField(const FString& name, const FJsonValue::FArray& value)
	{
		SetField(name, MakeShared<FJsonValueArray>(value));
	}
	void SetObjectField(const FString& name, const TSharedPtr<FJsonObject>& value)
	{
		SetField(name, MakeShared<FJsonValueObject>(value));
	}

	bool HasField(const FString& name) const { return Values.Contains(name); }
	TSharedPtr<FJsonValue> TryGetField(const FString& name) const { return Values.FindRef(name); }
	bool TryGetStringField(const FString& name, FString& out) const;
};
