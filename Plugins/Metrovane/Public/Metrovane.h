#pragma once

#include "CoreMinimal.h"
#include "Dom/JsonObject.h"
#include "UObject/Object.h"
#include "Metrovane.generated.h"

class UDJSONObject;

/**
 * Telemetry of one game. Nothing is sent. The newest events are kept in memory.
 *
 * The functions return false if the call was not accepted.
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
		/** State at the time of the event. */
		FJsonObject State;
	};

	/** Returns null if the telemetry library is absent (see Mood). */
	static UMetrovane* CreateTelemetry(UObject* outer);

	bool SetOnlinePlatformIdentifier(const FString& platform);
	bool SetOnlinePlatformUserID(const FString& user);
	bool Start(const FString& product, const FString& version);

	/** Sets a state value, which is added to every later event until it is set again. */
	bool SetStateString(const FString& name, const FString& value);
	bool SetStateInteger(const FString& name, int32 value);
	bool SetStateBoolean(const FString& name, bool value);
	/** Copies the fields, so the object is not needed afterwards. */
	bool SubmitJSONObject(const FString& eventName, const UDJSONObject* object);

	const TArray<FEvent>& GetEvents() const { return Events; }

	/** For tests: how the telemetry library behaves from now on. */
	enum class EMood : uint8
	{
		Willing,
		/** Every call returns false. */
		Refusing,
		/** No objects can be created. */
		Absent
	};
	static EMood Mood;

private:
	FJsonObject State;
	TArray<FEvent> Events;
};
