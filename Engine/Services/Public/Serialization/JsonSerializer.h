#pragma once

#include "Dom/JsonObject.h"
#include "Serialization/JsonReader.h"
#include "Serialization/JsonWriter.h"

struct ENGINE_API FJsonSerializer
{
	/**
	 * Reads a JSON object. Returns false if the text is invalid, is not an object, or has too many nested levels. `outObject` is null in
	 * this case.
	 */
	static bool Deserialize(const TSharedRef<TJsonReader<>>& reader, TSharedPtr<FJsonObject>& outObject);
	/** Reads a JSON value of any type. Returns false if the text is invalid or has too many nested levels. */
	static bool Deserialize(const TSharedRef<TJsonReader<>>& reader, TSharedPtr<FJsonValue>& outValue);

	template <typename CharType, typename PrintPolicy>
	static bool Serialize(const TSharedRef<FJsonObject>& object, const TSharedRef<TJsonWriter<CharType, PrintPolicy>>& writer)
	{
		Write(FJsonValueObject(object), *writer->Out, PrintPolicy::bIsPretty);
		return true;
	}

private:
	static void Write(const FJsonValue& value, FString& out, bool pretty);
};
