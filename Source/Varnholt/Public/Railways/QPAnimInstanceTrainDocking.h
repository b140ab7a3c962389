#pragma once

#include "Animation/AnimInstance.h"
#include "Animation/AnimInstanceProxy.h"
#include "Railways/QPBuildableTrainPlatform.h"
#include "QPAnimInstanceTrainDocking.generated.h"

/** State of a freight platform that its animation graph reads. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FAnimInstanceProxyTrainDocking : public FAnimInstanceProxy
{
	GENERATED_BODY()

	void PreUpdate(UAnimInstance* instance, float deltaSeconds) override;

	/** Offset that moves the crane exactly above the wagon, because trains do not stop exactly. */
	UPROPERTY(Transient, BlueprintReadOnly)
	FVector TranslationOffset = FVector::ZeroVector;
	UPROPERTY(Transient, BlueprintReadOnly)
	ETrainPlatformDockingStatus DockingStatus = ETrainPlatformDockingStatus::ETPDS_None;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool HasPower = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool IsFullLoad = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool IsFullUnload = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool ShouldEnterTransferState = false;
	UPROPERTY(Transient, BlueprintReadOnly)
	bool ShouldEnterOfflineState = false;
};

/** Moves the crane of a freight platform. */
UCLASS()
class VARNHOLT_API UQPAnimInstanceTrainDocking : public UAnimInstance
{
	GENERATED_BODY()
protected:
	FAnimInstanceProxy* CreateAnimInstanceProxy() override { return &mProxy; }
	void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy) override {}

	UPROPERTY(Transient, BlueprintReadOnly)
	FAnimInstanceProxyTrainDocking mProxy;
};
