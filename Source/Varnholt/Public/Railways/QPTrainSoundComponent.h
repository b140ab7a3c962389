#pragma once

#include "Components/SceneComponent.h"
#include "QPTrainSoundComponent.generated.h"

class AQPTrain;
class UAkComponent;

/**
 * Positions sounds along all vehicles of a train, and sets their parameters. A Blueprint plays the sounds.
 *
 * The train registers this component only while it is significant.
 */
UCLASS(Blueprintable)
class VARNHOLT_API UQPTrainSoundComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	UQPTrainSoundComponent();

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;

	// Events for Blueprints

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
	/** Called when a player comes near the train. */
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
	/** Smoothed values: speed in cm/s, the others from 0 to 1. */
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
	/** Last states that the Blueprint was notified of */
	bool mLastMoving = false;
	bool mLastAirBraking = false;
	bool mLastDynamicBraking = false;
	bool mLastThrottle = false;
};
