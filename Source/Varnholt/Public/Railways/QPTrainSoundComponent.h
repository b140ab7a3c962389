#pragma once

#include "Components/SceneComponent.h"
#include "QPTrainSoundComponent.generated.h"

class AQPTrain;
class UAkComponent;

/**
 * The sounds of a train: places for them along all its vehicles, and their parameters. Content plays them.
 *
 * Its train registers it while somebody is near.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPTrainSoundComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	UQPTrainSoundComponent();

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	// For content.

	UFUNCTION(BlueprintImplementableEvent)
	void OnStartedMoving();
	UFUNCTION(BlueprintImplementableEvent)
	void OnStoppedMoving();
	UFUNCTION(BlueprintImplementableEvent)
	void OnAirBrakesApplied();
	UFUNCTION(BlueprintImplementableEvent)
	void OnAirBrakesReleased();
	UFUNCTION(BlueprintImplementableEvent)
	void OnDynamicBrakesApplied();
	UFUNCTION(BlueprintImplementableEvent)
	void OnDynamicBrakesReleased();
	UFUNCTION(BlueprintImplementableEvent)
	void OnThrottleApplied();
	UFUNCTION(BlueprintImplementableEvent)
	void OnThrottleReleased();
	UFUNCTION(BlueprintImplementableEvent)
	void StartIdleSounds();
	UFUNCTION(BlueprintImplementableEvent)
	void StopAllSounds();
	/** Somebody has come near. */
	UFUNCTION(BlueprintNativeEvent)
	void RestartSounds();
	virtual void RestartSounds_Implementation();

protected:
	void OnRegister() override;
	void OnUnregister() override;

	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UAkComponent> mWheelsetsAkComponent;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UAkComponent> mEnginesAkComponent;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UAkComponent> mAllVehicleCentersAkComponent;
	/** cm/s, smoothed like the shares from 0 to 1 below. */
	UPROPERTY(BlueprintReadOnly)
	float mSpeed = 0;
	UPROPERTY(BlueprintReadOnly)
	float mTractionPct = 0;
	UPROPERTY(BlueprintReadOnly)
	float mAirBrakingPct = 0;
	UPROPERTY(BlueprintReadOnly)
	float mDynamicBrakePct = 0;

private:
	void UpdateAudioPositions();
	void UpdateSmoothedStatistics(float dt);
	void UpdateParameters();
	void UpdateTriggers();

	UPROPERTY(Transient)
	TObjectPtr<AQPTrain> mTrainOwner;
	/** As content was told last. */
	bool mLastMoving = false;
	bool mLastAirBraking = false;
	bool mLastDynamicBraking = false;
	bool mLastThrottle = false;
};
