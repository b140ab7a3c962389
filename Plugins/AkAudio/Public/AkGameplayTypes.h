#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "UObject/ScriptDelegates.h"
#include "AkGameplayTypes.generated.h"

/** What a callback tells of; as a mask, what it shall tell of. */
UENUM()
enum class EAkCallbackType : uint8
{
	None = 0,
	EndOfEvent = 1
};

/** Which levels of a bus somebody wants to hear of. */
UENUM(BlueprintType)
enum class EAkMeteringFlags : uint8
{
	NoMetering = 0,
	Peak = 1 << 0,
	TruePeak = 1 << 1,
	RMS = 1 << 2,
	KPower = 1 << 4
};
ENUM_CLASS_FLAGS(EAkMeteringFlags)

/** What several positions of one emitter mean. */
enum class EAkMultiPositionType : uint8
{
	SingleSource = 0,
	MultiSources = 1,
	MultiDirections = 2
};

/** What a callback is about. */
UCLASS()
class AKAUDIO_API UAkCallbackInfo : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	uint32 PlayingID = 0;
};

DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnAkPostEventCallback, EAkCallbackType, CallbackType, UAkCallbackInfo*, CallbackInfo);

/** How loud a bus is. */
USTRUCT(BlueprintType)
struct FAkBusMeteringInfo
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadOnly)
	float Peak = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float TruePeak = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float RMS = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float KPower = 0.f;
};

UINTERFACE()
class AKAUDIO_API UAkBusMeteringReceiver : public UInterface
{
	GENERATED_BODY()
};

/** Hears how loud a bus is. */
class AKAUDIO_API IAkBusMeteringReceiver
{
	GENERATED_BODY()

public:
	virtual void OnBusMetering(const FString& bus, const FAkBusMeteringInfo& info) = 0;
};
