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
 * Movement of all wheeled vehicles. Controls gears and tires, and creates sounds, tracks and dust.
 *
 * Only the driver's computer or an AI controller controls the vehicle. Other computers apply the replicated state. Sounds and effects exist
 * only near players.
 */
UCLASS()
class VARNHOLT_API UQPWheeledVehicleMovementComponent : public UChaosWheeledVehicleMovementComponent
{
	GENERATED_BODY()
public:
	/** While the vehicle has a driver, only the driver's computer controls the vehicle, and the vehicle's physics body never sleeps. */
	UFUNCTION(BlueprintCallable)
	void SetHasDriver(bool hasDriver, bool isLocalDriver);
	/** Releases all controls and applies the brakes. */
	void SetClientInputsOnDriverLeave();

	// Current state of the vehicle

	UFUNCTION(BlueprintPure)
	float GetModifiedThrottleInput() const { return ThrottleInput; }
	UFUNCTION(BlueprintPure)
	float GetModifiedBrakeInput() const { return BrakeInput; }
	UFUNCTION(BlueprintPure)
	float GetModifiedSteeringInput() const { return SteeringInput; }
	UFUNCTION(BlueprintPure)
	float GetVehicleMass() const { return Mass; }
	UFUNCTION(BlueprintPure)
	bool IsInAir() const { return mNumWheelsOnGround == 0; }
	/** Largest values of all wheels. Skid is the sideways movement of a wheel. Slip is caused by spinning or braking. */
	UFUNCTION(BlueprintPure)
	float GetLargestSkidMagnitude() const;
	UFUNCTION(BlueprintPure)
	float GetLargestSlipMagnitude() const;
	UFUNCTION(BlueprintPure)
	float GetLargestTireLoadValue() const;
	/** Material of the ground under most of the wheels. Null in the air, and on ground without a material. */
	UFUNCTION(BlueprintPure)
	UPhysicalMaterial* GetPrimarySurfaceMaterial() const { return mPrimarySurfaceMaterial; }
	/** Null if the tires raise no particles on this material. */
	UFUNCTION(BlueprintPure)
	UParticleSystem* GetSurfaceParticleSystem(UPhysicalMaterial* PhysMat) const;
	UFUNCTION(BlueprintPure)
	UAkComponent* GetEngineAudioComponent() const { return mEngineAudioComponent; }

	bool IsHandbrakeHeld() const { return bRawHandbrakeInput; }

	/** Plays only while the vehicle is significant (near a player). */
	void PlayStartupEngineAudio() const;
	/** Plays a different sound if the engine has run out of fuel. */
	void PlayShutDownEngineAudio(bool isOutOfFuel) const;
	void UpdateSignificance(bool significant);
	/** Detects when the vehicle lands. */
	void UpdateAirStatus();

	UPROPERTY(BlueprintAssignable)
	FVehicleLandedDelegate mOnVehicleLanded;
	UPROPERTY(BlueprintAssignable)
	FVehicleTransmissionEventDelegate mOnGearChangedImmediate;
	UPROPERTY(BlueprintAssignable)
	FVehicleTransmissionEventDelegate mOnGearChangeBegin;
	UPROPERTY(BlueprintAssignable)
	FVehicleTransmissionEventDelegate mOnGearChangeEnd;

	// Called by the gearbox on the physics thread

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

	/** Factor for the sideways grip of wheels with a handbrake. Replaces their SideSlipModifier while the driver holds the handbrake. */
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
	/** Used for materials without an entry in mTireTrackDecals. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UMaterialInterface> mDefaultTireTrackDecal;
	UPROPERTY(EditDefaultsOnly)
	TArray<FTireTrackDecalDetails> mTireTrackDecals;
	UPROPERTY(EditDefaultsOnly)
	FVector mDecalSize = FVector::ZeroVector;
	UPROPERTY(EditDefaultsOnly)
	TArray<FSurfaceParticlePair> mVehicleParticleMap;

	// Tire sounds. Their parameters range from 0 to 100.

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mSpeedRTPCName = TEXT("RTPC_Vehicle_Tires_Speed");
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	FName mSkidRTPCName = TEXT("RTPC_Vehicle_Tire_Skid");
	/** Speeds in km/h at which the two audio parameters above reach their maximum. */
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTireSoundMaxAtSpeed = 100.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTireSkidSoundMaxAtSpeed = 50.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mTires3PAttenuationScalingFactor = 1.f;
	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	TArray<FWheelSoundSurfacePair> mVehicleSoundMap;
	/** Contains only one component, with key 0, which plays the sounds of all tires. */
	UPROPERTY(Transient, BlueprintReadOnly)
	TMap<int32, TObjectPtr<UAkComponent>> mVehicleWheelAudioComponents;
	/** One entry for each wheel. */
	UPROPERTY(Transient)
	TArray<FParticleTemplatePair> mActiveParticleAndTemplate;
	/** Location of the last track decal of each wheel. */
	UPROPERTY(Transient)
	TArray<FVector> mLastDecalLocations;

	// Crash sounds, played by Blueprints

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

	// Random changes of the engine speed, in RPM, while idling or at maximum speed. The factors scale RateOfChange meanwhile.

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
	/** Broadcasts a gear change and plays its sound on the game thread. */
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

	/** Original wheel settings. Restored, for example, when the driver releases the handbrake. */
	TArray<Chaos::FSimpleWheelConfig> mCachedWheelConfigs;
	/** Sound that the tires currently play. The map has only the key 0, because all tires share this sound. */
	TMap<int32, FWheelSoundSurfacePair> mActiveSoundPairs;
	int32 mNumWheelsOnGround = 0;
	bool mIsSignificant = false;
	bool mHasDriver = false;
	float mSavedSleepThreshold = 0.f;
};
