#pragma once

#include "Containers/Map.h"
#include "Dom/JsonValue.h"

/**
 * Fields of a JSON object, in the order in which they were added. Setting an existing field replaces its value and keeps its position.
 *
 * The `TryGet...` functions return false and do not change the output if the field is missing or of another type.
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
