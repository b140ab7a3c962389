#pragma once

#include "Dom/JsonObject.h"
#include "Templates/SharedPointer.h"

class FProperty;
class UScriptStruct;

/** Between reflected structs and JSON. Fields go by the names of members, ignoring case; references to objects take no part. */
class ENGINE_API FJsonObjectConverter
{
public:
	/** Members without a field keep their values. On a failure the struct stays as far as it was filled, and the log says why. */
	template <typename T>
	static bool JsonObjectStringToUStruct(const FString& text, T* out)
	{
		return ReadText(text, T::StaticStruct(), out);
	}
	/** Names begin with a small letter. */
	template <typename T>
	static bool UStructToJsonObjectString(const T& value, FString& out)
	{
		out = WriteText(T::StaticStruct(), &value);
		return true;
	}

	static bool JsonObjectToUStruct(const FJsonObject& object, const UScriptStruct* type, void* out);
	static TSharedRef<FJsonObject> UStructToJsonObject(const UScriptStruct* type, const void* value);

	/** "PlayerID" becomes "playerId". */
	static FString StandardizeCase(const FString& name);

private:
	static bool ReadText(const FString& text, const UScriptStruct* type, void* out);
	static FString WriteText(const UScriptStruct* type, const void* value);
};
