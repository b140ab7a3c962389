#pragma once

#include "CoreMinimal.h"
#include "Dom/JsonObject.h"
#include "UObject/Object.h"
#include "Metrovane.generated.h"

class UDJSONObject;

/**
 * Telemetry of one game. Nothing is sent: the newest events stay in memory.
 *
 * Each call says whether it was taken.
 */
UCLASS()
class METROVANE_API UMetrovane : public UObject
{
	GENERATED_BODY()

public:
	struct FEvent
	{
		FString Name;
		FJsonObject Fields;
		/** What held when it happened. */
		FJsonObject State;
	};

	/** May be null. */
	static UMetrovane* CreateTelemetry(UObject* outer);

	bool SetOnlinePlatformIdentifier(const FString& platform);
	bool SetOnlinePlatformUserID(const FString& user);
	bool Start(const FString& product, const FString& version);

	/** State goes with every later event, until it is set again. */
	bool SetStateString(const FString& name, const FString& value);
	bool SetStateInteger(const FString& name, int32 value);
	bool SetStateBoolean(const FString& name, bool value);
	/** The fields are copied: the object may go at once. */
	bool SubmitJSONObject(const FString& eventName, const UDJSONObject* object);

	const TArray<FEvent>& GetEvents() const { return Events; }

	/** For tests: how the library behaves from now on. */
	enum class EMood : uint8
	{
		Willing,
		/** Every call answers false. */
		Refusing,
		/** Nothing can be created. */
		Absent
	};
	static EMood Mood;

private:
	FJsonObject State;
	TArray<FEvent> Events;
};
