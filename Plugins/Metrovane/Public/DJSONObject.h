#pragma once

#include "Dom/JsonObject.h"
#include "UObject/Object.h"
#include "DJSONObject.generated.h"

/** The fields of one telemetry event, in the order added. */
UCLASS()
class METROVANE_API UDJSONObject : public UObject
{
	GENERATED_BODY()

public:
	/** Can return null, see UMetrovane::Mood. */
	static UDJSONObject* CreateJSONObject(UObject* outer);

	bool AddStringField(const FString& name, const FString& value);
	bool AddIntegerField(const FString& name, int32 value);
	bool AddFloatField(const FString& name, float value);

	const FJsonObject& GetFields() const { return Fields; }

private:
	FJsonObject Fields;
};
