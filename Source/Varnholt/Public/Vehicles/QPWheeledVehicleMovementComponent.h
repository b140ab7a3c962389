#pragma once

#include "ChaosWheeledVehicleMovementComponent.h"
#include "Math/Range.h"
#include "Vehicles/QPVehicleSurfaces.h"
#include "QPWheeledVehicleMovementComponent.generated.h"

class FQPSimpleEngineSim;
class UAkAudioEvent;
class UAkComponent;

DECLARE_DYNAMIC_MULTICAST_DELEGATE(FVehicleLandedDelegate);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FVehicleTransmissionEventDelegate, int32, NewGear);

/**
 * Drives every vehicle on wheels: chooses gears by the pedals, suits the tyres to ground and handbrake, and makes their sounds,
 * tracks and dust.
 *
 * Who may drive: a driver at this machine or a computer's controller. On all other machines the vehicle does what the driver's machine
 * tells of. Sounds and effects exist only while the vehicle is significant.
 */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleMovementComponent : public UChaosWheeledVehicleMovementComponent
{
	GENERATED_BODY()
public:
	// Driver

	/** Nobody drives from another machine than that of the driver, and a vehicle with one never sleeps. */
	UFUNCTION(BlueprintCallable)
	void SetHasDriver(bool hasDriver, bool isLocalDriver);
	/** Lets go of everything and holds the brakes. */
	void SetClientInputsOnDriverLeave();

	// State

	UFUNCTION(BlueprintPure)
	float GetModifiedThrottleInput() const { return ThrottleInput; }
	UFUNCTION(BlueprintPure)
	float GetModifiedBrakeInput() const { return BrakeInput; }
	UFUNCTION(BlueprintPure)
	float GetModifiedSteeringInput() const { return SteeringInput; }
	UFUNCTION(BlueprintPure)
	float GetVehicleMass() const { return Mass; }
	/** No wheel touches the ground. */
	UFUNCTION(BlueprintPure)
	bool IsInAir() const { return mNumWheelsOnGround == 0; }
	/** Of all wheels: how fast they slide sideways, how fast they spin or scrape, and how much they carry. */
	UFUNCTION(BlueprintPure)
	float GetLargestSkidMagnitude() const;
	UFUNCTION(BlueprintPure)
	float GetLargestSlipMagnitude() const;
	UFUNCTION(BlueprintPure)
	float GetLargestTireLoadValue() const;
	/** What most wheels stand on; null in the air, and on ground without a material. */
	UFUNCTION(BlueprintPure)
	UPhysicalMaterial* GetPrimarySurfaceMaterial() const { return mPrimarySurfaceMaterial; }
	/** Null when nothing is thrown up there. */
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetSurfaceParticleSystem(UPhysicalMaterial* PhysMat) const;
	UFUNCTION(BlueprintPure)
	UAkComponent* GetEngineAudioComponent() const { return mEngineAudioComponent; }

	/** The driver holds the handbrake. */
	bool IsHandbrakeHeld() const { return bRawHandbrakeInput; }

	/** For whoever is near. */
	void PlayStartupEngineAudio() const;
	/** It dies for lack of fuel, or somebody stops it. */
	void PlayShutDownEngineAudio(bool isOutOfFuel) const;
	void UpdateSignificance(bool significant);
	/** Notices when the vehicle lands. */
	void UpdateAirStatus();

	/** It touches the ground again after no wheel did. */
	UPROPERTY(BlueprintAssignable)
	FVehicleLandedDelegate mOnVehicleLanded;
	UPROPERTY(BlueprintAssignable)
	FVehicleTransmissionEventDelegate mOnGearChangedImmediate;
	UPROPERTY(BlueprintAssignable)
	FVehicleTransmissionEventDelegate mOnGearChangeBegin;
	UPROPERTY(BlueprintAssignable)
	FVehicleTransmissionEventDelegate mOnGearChangeEnd;

	// The gearbox calls these from the thread of physics

	UFUNCTION(BlueprintNativeEvent)
	void OnGearChangeEnd(int32 NewGear);
	virtual void OnGearChangeEnd_Implementation(int32 NewGear);
	UFUNCTION(BlueprintNativeEvent)
	void OnGearChangeBegin(int32 NewGear);
	virtual void OnGearChangeBegin_Implementation(int32 NewGear);
	UFUNCTION(BlueprintNativeEvent)
	void OnGearChangedImmediate(int32 NewGear);
	virtual void OnGearChangedImmediate_Implementation(int32 NewGear);

protected:
	void PreTickGT(float deltaTime) override;
	void UpdateState(float deltaTime) override;
	void ProcessSleeping(const FControlInputs& controlInputs) override;
	TUniquePtr<Chaos::FSimpleWheeledVehicle> CreatePhysicsVehicle() override;
	void SetupVehicle(TUniquePtr<Chaos::FSimpleWheeledVehicle>& vehicle) override;
	void CreateWheels() override;

	// Tyres

	/** Side slip of handbrake wheels while it is held. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mHandbrakeSideSlipMultiplier = 0.1f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FSurfaceForceMultiplierOverride> mSurfaceWheelForceMultiplierOverrides;
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UPhysicalMaterial> mPrimarySurfaceMaterial;

	// Tracks and dust

	UPROPERTY(EditDefaultsOnly)
	float mDistanceBetweenDecals = 15.f;
	UPROPERTY(EditDefaultsOnly)
	float mDecalsLifespan = 5.f;
	/** Where no other one is named for the material. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultTireTrackDecal;
	UPROPERTY(EditDefaultsOnly)
	TArray<FTireTrackDecalDetails> mTireTrackDecals;
	UPROPERTY(EditDefaultsOnly)
	FVector mDecalSize = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	TArray<FSurfaceParticlePair> mVehicleParticleMap;

	// Sounds of the tyres. Their parameters go from 0 to 100.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mSpeedRTPCName = TEXT("RTPC_Vehicle_Tires_Speed");
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mSkidRTPCName = TEXT("RTPC_Vehicle_Tire_Skid");
	/** Kilometres an hour. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTireSoundMaxAtSpeed = 100.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTireSkidSoundMaxAtSpeed = 50.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTires3PAttenuationScalingFactor = 1.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FWheelSoundSurfacePair> mVehicleSoundMap;
	/** One for all tyres, at 0. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TMap<int32, TObjectPtr<UAkComponent>> mVehicleWheelAudioComponents;
	/** One for each wheel. */
	UPROPERTY(Transient)
	TArray<FParticleTemplatePair> mActiveParticleAndTemplate;
	/** Where each wheel's last track is. */
	UPROPERTY(Transient)
	TArray<FVector> mLastDecalLocations;

	// Sounds of a crash, which scripts play

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mCrashSoundEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mCrashRTPCName;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mCrashMaxSpeed = 100.f;

	// Sounds of engine and gearbox

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mEngineAudioPlayEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mEngineAudioStopEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mEngineShutdownSoundEvent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mEngineAudioSocket = TEXT("exhaustSocket");
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mEngineRpmRTPC = TEXT("RTPC_Vehicles_Explorer_RPM");
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mEngineLoadRTPC = TEXT("RTPC_Vehicle_Load");
	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UAkComponent> mEngineAudioComponent;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mTransmissionAudioEventGearChangeBegin;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mTransmissionAudioEventGearChangeEnd;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mTransmissionAudioEventGearChangedImmediate;

	// How the engine trembles: RPM above idle and below the highest, and what is left of its rate of change then

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FInt32Range mIdleBounceRange = FInt32Range(0, 150);
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mIdleRevRateBounceFactor = 0.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FInt32Range mRevLimiterBounceRange = FInt32Range(100, 250);
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mRevLimiterRevRateBounceFactor = 0.f;

private:
	void CaptureWheels();
	bool MayDrive() const;
	void ChooseGear();
	void AdjustWheel(UChaosVehicleWheel& wheel);
	void SetSideSlip(UChaosVehicleWheel& wheel, float sideSlip);
	using FGearEvent = FVehicleTransmissionEventDelegate UQPWheeledVehicleMovementComponent::*;
	using FGearSound = TObjectPtr<UAkAudioEvent> UQPWheeledVehicleMovementComponent::*;
	/** Tells the game's side of a change, in a task of the game thread. */
	void AnnounceGear(int32 gear, FGearEvent event, FGearSound sound);

	// Effects (QPWheeledVehicleEffects.cpp)

	void UpdateEngineAudio();
	void UpdateTireEffects();
	void UpdateTireAudio();
	void UpdateAudioPositions(UAkComponent& component) const;
	void ReCreateSoundComponents();
	void DeleteSoundComponents();
	void UpdateWheelParticles(int32 wheel);
	void LeaveTrack(int32 wheel);
	void StopParticles();

	/** The wheels as they were made: what counts again when a change no longer applies. */
	TArray<Chaos::FSimpleWheelConfig> mCachedWheelConfigs;
	/** What the tyres' sound component plays, by its key. */
	TMap<int32, FWheelSoundSurfacePair> mActiveSoundPairs;
	int32 mNumWheelsOnGround = 0;
	bool mIsSignificant = false;
	bool mHasDriver = false;
	float mSavedSleepThreshold = 0.f;
};
