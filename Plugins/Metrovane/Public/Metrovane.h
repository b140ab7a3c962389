#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "Metrovane.generated.h"

class UDJSONObject;

/** Telemetry of one game. Records stay in memory, the newest of them: nothing is sent. */
UCLASS()
class METROVANE_API UMetrovane : public UObject
{
	GENERATED_BODY()

public:
	/** One event, with the state at its time. Values as JSON writes them. */
	struct FEvent
	{
		FString Name;
		TArray<TPair<FString, FString>> Fields;
		TMap<FString, FString> State;
	};

	static UMetrovane* CreateTelemetry(UObject* outer);

	bool SetOnlinePlatformIdentifier(const FString& platform);
	bool SetOnlinePlatformUserID(const FString& user);
	bool Start(const FString& product, const FString& version);

	/** State goes with every later event, until it is set again. */
	bool SetStateString(const FString& name, const FString& value);
	bool SetStateInteger(const FString& name, int32 value);
	bool SetStateBoolean(const FString& name, bool value);
	/** The fields are copied: the object may go at once. */
	bool SubmitJSONObject(const FString& eventName, UDJSONObject* object);

	const TArray<FEvent>& GetEvents() const { return Events; }

private:
	TMap<FString, FString> State;
	TArray<FEvent> Events;
};
