#pragma once

#include "Dom/JsonObject.h"
#include "Templates/SharedPointer.h"

class FProperty;
class UScriptStruct;

/**
 * Converts reflected structs to JSON and back. A JSON field belongs to the struct member with the same name, ignoring case. Members that
 * refer to objects are ignored.
 */
class ENGINE_API FJsonObjectConverter
{
public:
	/**
	 * Reads a struct from a JSON text. Missing fields change nothing. If the text is invalid, logs the reason and returns false. Some
	 * members may have changed then.
	 */
	template <typename T>
	static bool JsonObjectStringToUStruct(const FString& text, T* out)
	{
		return ReadText(text, T::StaticStruct(), out);
	}
	/** Writes a struct as JSON text. The first letter of each field name is converted to lowercase. */
	template <typename T>
	static bool UStructToJsonObjectString(const T& value, FString& out)
	{
		out = WriteText(T::StaticStruct(), &value);
		return true;
	}

	static bool JsonObjectToUStruct(const FJsonObject& object, const UScriptStruct* type, void* out);
	static TSharedRef<FJsonObject> UStructToJsonObject(const UScriptStruct* type, const void* value);

	/** Converts a member name to a JSON field name: the first letter becomes lower case, and "ID" becomes "Id". */
	static FString StandardizeCase(const FString& name);

private:
	static bool ReadText(const FString& text, const UScriptStruct* type, void* out);
	static FString WriteText(const UScriptStruct* type, const void* value);
};
