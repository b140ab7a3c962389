#include "Dom/JsonObject.h"

bool FJsonObject::TryGetStringField(const FString& name, FString& out) const
{
	const TSharedPtr<FJsonValue> value = TryGetField(name);
	return value && value->TryGetString(out);
}
