#pragma once

#include "Dom/JsonObject.h"
#include "UObject/Object.h"
#include "DJSONObject.generated.h"

/** The fields of one telemetry event, in the order in which they were added. */
UCLASS()
class METROVANE_API UDJSONObject : public UObject
{
	GENERATED_BODY()

public:
	/** Returns null if the telemetry library is absent (see UMetrovane::Mood). */
	static UDJSONObject* CreateJSONObject(UObject* outer);

	bool AddStringField(const FString& name, const FString& value);
	bool AddIntegerField(const FString& name, int32 value);
	bool AddFloatField(const FString& name, float value);

	const FJsonObject& GetFields() const { return Fields; }

private:
	FJsonObject Fields;
};
