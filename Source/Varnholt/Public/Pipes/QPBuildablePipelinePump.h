#pragma once

#include "Pipes/QPBuildablePipelineAttachment.h"
#include "QPBuildablePipelinePump.generated.h"

class UAkAudioEvent;
class UAkComponent;

/** Flow and head lift of a pump, as fractions in one byte each. */
USTRUCT()
struct VARNHOLT_API FQuantizedPumpIndicatorData
{
	GENERATED_BODY()

	void SetFlowPct(float flow) { PackedFlow = int8(FMath::RoundToInt(FMath::Clamp(flow, 0.f, 1.f) * 127)); }
	float GetFlowPct() const { return float(PackedFlow) / 127; }
	void SetPressurePct(float pressure) { PackedPressure = uint8(FMath::RoundToInt(FMath::Clamp(pressure, 0.f, 1.f) * 255)); }
	float GetPressurePct() const { return float(PackedPressure) / 255; }
	bool operator==(const FQuantizedPumpIndicatorData&) const = default;

	UPROPERTY()
	int8 PackedFlow = 0;
	UPROPERTY()
	uint8 PackedPressure = 0;
};

/** Lifts fluid while it has power. Also used for valves, which only limit the flow in one direction. */
UCLASS(Abstract)
class VARNHOLT_API AQPBuildablePipelinePump : public AQPBuildablePipelineAttachment
{
	GENERATED_BODY()
public:
	AQPBuildablePipelinePump(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void BeginPlay() override;
	void Tick(float dt) override;
	void Factory_Tick(float dt) override;
	bool CanProduce_Implementation() const override { return Super::CanProduce_Implementation() && mFluidBox.Content > 0; }
	EProductionStatus GetProductionIndicatorStatus() const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void OnFluidDescriptorSet() override;

	/** Height to which the pump can raise the fluid, in meters. The displayed design head lift is lower. */
	UFUNCTION(BlueprintPure)
	float GetMaxHeadLift() const { return mMaxPressure; }
	UFUNCTION(BlueprintPure)
	float GetDesignHeadLift() const { return mDesignPressure; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetMaxHeadLift(float designHeadLift, float maxHeadLift);
	/** Flow limit of the connected pipes, in cubic meters per second. */
	UFUNCTION(BlueprintPure)
	float GetDefaultFlowLimit() const { return mDefaultFlowLimit; }
	/** Flow limit that a player has set. Negative if there is none. */
	UFUNCTION(BlueprintPure)
	float GetUserFlowLimit() const { return mUserFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetFlowLimit() const { return mUserFlowLimit >= 0 ? FMath::Min(mUserFlowLimit, mDefaultFlowLimit) : mDefaultFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetFlowLimitPct() const { return GetFlowLimit() / mDefaultFlowLimit; }
	/** Server only. */
	UFUNCTION(BlueprintCallable)
	void SetUserFlowLimit(float rate);

	// Smoothed values, shown on server and clients

	UFUNCTION(BlueprintPure)
	float GetIndicatorFlowPct() const { return mIndicatorFlowPct; }
	UFUNCTION(BlueprintPure)
	float GetIndicatorFlow() const { return mIndicatorFlowPct * mDefaultFlowLimit; }
	UFUNCTION(BlueprintPure)
	float GetIndicatorHeadLiftPct() const { return mIndicatorHeadLiftPct; }
	UFUNCTION(BlueprintPure)
	float GetIndicatorHeadLift() const { return mIndicatorHeadLiftPct * mMaxPressure; }

	// Sounds, which exist only between these two calls (QPBuildablePipelinePumpSounds.cpp)

	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;

protected:
	void Factory_TickProducing(float dt) override;
	void OnBuildEffectFinished() override;

	/** Events with which Blueprint subclasses animate the pump. In spite of its name, the argument is the smoothed flow, from 0 to 1. */
	UFUNCTION(BlueprintImplementableEvent)
	void OnPumpEngineStarted(float headLiftPct);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPumpEngineUpdated(float headLiftPct);
	UFUNCTION(BlueprintImplementableEvent)
	void OnPumpEngineStopped();
	UFUNCTION(BlueprintImplementableEvent)
	void FluidDescriptorSetNotify(TSubclassOf<UQPItemDescriptor> fluidDesc);
	UFUNCTION(BlueprintImplementableEvent)
	void BuildEffectFinishedEvent();

	UPROPERTY(EditDefaultsOnly)
	float mMaxPressure = 22;
	UPROPERTY(EditDefaultsOnly)
	float mDesignPressure = 20;
	/** Fraction of the default flow limit below which the pump is in standby. */
	UPROPERTY(EditDefaultsOnly)
	float mMinimumFlowPercentForStandby = 0.05f;

private:
	void UpdateDefaultFlowLimit();
	void UpdateSounds(float dt);
	void SetEngineRunning(bool isRunning);
	void UpdateHeadLiftSound();

	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	float mDefaultFlowLimit = FFluidBox::DEFAULT_FLOW_LIMIT;
	UPROPERTY(EditDefaultsOnly, SaveGame, Replicated)
	float mUserFlowLimit = -1;
	UPROPERTY(Replicated)
	FQuantizedPumpIndicatorData mIndicatorData;
	/** Fluid that was last passed to FluidDescriptorSetNotify */
	TSubclassOf<UQPItemDescriptor> mCachedFluidDescriptor;
	float mIndicatorFlowPct = 0;
	float mIndicatorHeadLiftPct = 0;
	bool mHasPumped = false;

	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mPipelineEngineSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mStopPipelineEngineSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mPipelinePistonSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mStopPipelinePistonSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mHeadLiftSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mStopHeadLiftSound;
	UPROPERTY(EditDefaultsOnly)
	float mUpdateAudioFlowTime = 0.1f;
	// Components that play the sounds. They exist only while a player is near the pump
	UPROPERTY(Transient)
	TObjectPtr<UAkComponent> mPlayPumpEngineComponent;
	UPROPERTY(Transient)
	TObjectPtr<UAkComponent> mPlayPipePistonsComponent;
	UPROPERTY(Transient)
	TObjectPtr<UAkComponent> mPlayHeadLiftComponent;
	float mAudioUpdateTimer = 0;
	float mAudioFlowPct = 0;
	float mLastHeadliftAudioValue = 0;
	bool mIsPumpEngineRunning = false;
	bool mIsHeadLiftSoundPlaying = false;
};
