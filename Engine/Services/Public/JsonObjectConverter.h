#pragma once

#include "Dom/JsonObject.h"
#include "Templates/SharedPointer.h"

class FProperty;
class UScriptStruct;

/** Converts between reflected structs and JSON. Fields are matched to members in any letter case. Object references are left out. */
class ENGINE_API FJsonObjectConverter
{
public:
	/** Members without a field keep their values. If it fails, the struct may be partly filled, and the log contains the reason. */
	template <typename T>
	static bool JsonObjectStringToUStruct(const FString& text, T* out)
	{
		return ReadText(text, T::StaticStruct(), out);
	}
	/** Field names begin with a lowercase letter. */
	template <typename T>
	static bool UStructToJsonObjectString(const T& value, FString& out)
	{
		out = WriteText(T::StaticStruct(), &value);
		return true;
	}

	static bool JsonObjectToUStruct(const FJsonObject& object, const UScriptStruct* type, void* out);
	static TSharedRef<FJsonObject> UStructToJsonObject(const UScriptStruct* type, const void* value);

	/** Converts "PlayerID" to "playerId". */
	static FString StandardizeCase(const FString& name);

private:
	static bool ReadText(const FString& text, const UScriptStruct* type, void* out);
	static FString WriteText(const UScriptStruct* type, const void* value);
};
