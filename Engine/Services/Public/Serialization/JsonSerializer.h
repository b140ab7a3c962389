#pragma once

#include "Dom/JsonObject.h"
#include "Serialization/JsonReader.h"
#include "Serialization/JsonWriter.h"

/** Between JSON texts and values. */
struct ENGINE_API FJsonSerializer
{
	/** False, and no object, for a text that is no JSON object. What is nested too deep counts as damaged. */
	static bool Deserialize(const TSharedRef<TJsonReader<>>& reader, TSharedPtr<FJsonObject>& outObject);
	/** The same for any value. */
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
