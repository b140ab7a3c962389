#pragma once

#include "CoreMinimal.h"
#include "UObject/Interface.h"
#include "UObject/ScriptDelegates.h"
#include "AkGameplayTypes.generated.h"

/** Kind of callback. Also used as a mask of the requested callbacks. */
UENUM()
enum class EAkCallbackType : uint8
{
	None = 0,
	EndOfEvent = 1
};

/** Sound levels that a receiver requests. Can be combined as flags. */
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

/** How several positions of one sound source are used. */
enum class EAkMultiPositionType : uint8
{
	SingleSource = 0,
	MultiSources = 1,
	MultiDirections = 2
};

UCLASS()
class AKAUDIO_API UAkCallbackInfo : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	uint32 PlayingID = 0;
};

DECLARE_DYNAMIC_DELEGATE_TwoParams(FOnAkPostEventCallback, EAkCallbackType, CallbackType, UAkCallbackInfo*, CallbackInfo);

/** Sound levels of an audio bus. */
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

class AKAUDIO_API IAkBusMeteringReceiver
{
	GENERATED_BODY()

public:
	virtual void OnBusMetering(const FString& bus, const FAkBusMeteringInfo& info) = 0;
};
