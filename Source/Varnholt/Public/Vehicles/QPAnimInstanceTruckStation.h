#pragma once

#include "Animation/AnimInstance.h"
#include "Animation/AnimInstanceProxy.h"
#include "QPAnimInstanceTruckStation.generated.h"

/** State of a truck station that its animation graph reads. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FAnimInstanceProxyTruckStation : public FAnimInstanceProxy
{
	GENERATED_BODY()

	void Initialize(UAnimInstance* instance) override;
	void PreUpdate(UAnimInstance* instance, float deltaSeconds) override;
	void Update(float deltaSeconds) override;

	UPROPERTY(Transient, BlueprintReadOnly)
	FName StateMachineName;
	/** Speed factor of the animations, from 0 to 1. Rises while the station unloads a truck, and falls at all other times. */
	UPROPERTY(Transient, BlueprintReadOnly)
	float AnimPlayRate = 1;
	UPROPERTY(Transient, BlueprintReadOnly)
	float RampUpTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	float RampDownTime = 0;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool HasPower = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool IsLoading = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool IsUnloading = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool IsProducing = false;
	// Conditions for the state transitions of the animation graph
	UPROPERTY(Transient, BlueprintReadOnly)
	bool OfflineToLoadTransition = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool OfflineToUnloadTransition = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool LoadToOfflineTransition = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool UnloadToOfflineTransition = false;
};

/** Animates a truck station while it loads and unloads. */
UCLASS()
class VARNHOLT_API UQPAnimInstanceTruckStation : public UAnimInstance
{
	GENERATED_BODY()
protected:
	FAnimInstanceProxy* CreateAnimInstanceProxy() override { return &mProxy; }
	void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy) override {}

	UPROPERTY(EditDefaultsOnly)
	float mRampUpTime = 0;
	UPROPERTY(EditDefaultsOnly)
	float mRampDownTime = 0;
	UPROPERTY(EditDefaultsOnly)
	FName mStateMachineName;
	UPROPERTY(Transient, BlueprintReadOnly)
	FAnimInstanceProxyTruckStation mProxy;

	friend struct FAnimInstanceProxyTruckStation;
};
