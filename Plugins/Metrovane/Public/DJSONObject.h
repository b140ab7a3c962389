#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "DJSONObject.generated.h"

/** The fields of one telemetry event, in the order added. */
UCLASS()
class METROVANE_API UDJSONObject : public UObject
{
	GENERATED_BODY()

public:
	static UDJSONObject* CreateJSONObject(UObject* outer);

	bool AddStringField(const FString& name, const FString& value);
	bool AddIntegerField(const FString& name, int32 value);
	bool AddFloatField(const FString& name, float value);

	/** Values as JSON writes them. */
	const TArray<TPair<FString, FString>>& GetFields() const { return Fields; }

private:
	TArray<TPair<FString, FString>> Fields;
};
