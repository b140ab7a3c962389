#pragma once

#include "AkGameplayTypes.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "QPAudioMeteringSubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FBusMeteringCallback, FAkBusMeteringInfo, MeteringInfo);

/** Reports how loud an audio bus is. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPAudioBusMonitor : public UObject, public IAkBusMeteringReceiver
{
	GENERATED_BODY()
public:
	/** Selects the values to report. Nothing is reported before the first call. */
	UFUNCTION(BlueprintCallable)
	void SetMeteringFlags(EAkMeteringFlags flags);
	void OnBusMetering(const FString& bus, const FAkBusMeteringInfo& info) override;

	UPROPERTY(BlueprintAssignable)
	FBusMeteringCallback OnBusMeteringInfoUpdate;
	TMulticastDelegate<void(const FAkBusMeteringInfo&)> OnBusMeteringInfoUpdateNative;
	UPROPERTY(BlueprintReadOnly)
	FString BusName;
	UPROPERTY(BlueprintReadOnly)
	EAkMeteringFlags MeteringFlags = EAkMeteringFlags::NoMetering;
};

/** Provides a loudness monitor for each audio bus. A monitor is created on first use, and then kept. */
UCLASS()
class VARNHOLT_API UQPAudioMeteringSubsystem : public UGameInstanceSubsystem
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	UQPAudioBusMonitor* GetAudioBusMonitor(const FString& busName);

private:
	UPROPERTY()
	TMap<FString, TObjectPtr<UQPAudioBusMonitor>> mRegisteredMonitors;
};
