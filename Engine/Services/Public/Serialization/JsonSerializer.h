#pragma once

#include "Dom/JsonObject.h"
#include "Serialization/JsonReader.h"
#include "Serialization/JsonWriter.h"

/** Converts between JSON texts and values. */
struct ENGINE_API FJsonSerializer
{
	/** Returns false and no object if the text is not a JSON object, or is nested too deeply. */
	static bool Deserialize(const TSharedRef<TJsonReader<>>& reader, TSharedPtr<FJsonObject>& outObject);
	/** Same as above, for any value. */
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
