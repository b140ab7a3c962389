#pragma once

#include "AkGameplayTypes.h"
#include "Subsystems/GameInstanceSubsystem.h"
#include "QPAudioMeteringSubsystem.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FBusMeteringCallback, FAkBusMeteringInfo, MeteringInfo);

/** Tells how loud one bus of sounds is. */
UCLASS(BlueprintType)
class VARNHOLT_API UQPAudioBusMonitor : public UObject, public IAkBusMeteringReceiver
{
	GENERATED_BODY()
public:
	/** Which levels shall be told; none to begin with. */
	UFUNCTION(BlueprintCallable)
	void SetMeteringFlags(EAkMeteringFlags flags);
	void OnBusMetering(const FString& bus, const FAkBusMeteringInfo& info) override;

	UPROPERTY(BlueprintAssignable)
	FBusMeteringCallback OnBusMeteringInfoUpdate;
	/** The same for native code. */
	TMulticastDelegate<void(const FAkBusMeteringInfo&)> OnBusMeteringInfoUpdateNative;
	UPROPERTY(BlueprintReadOnly)
	FString BusName;
	UPROPERTY(BlueprintReadOnly)
	EAkMeteringFlags MeteringFlags = EAkMeteringFlags::NoMetering;
};

/** Hands out one monitor for each bus, which stays. */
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
