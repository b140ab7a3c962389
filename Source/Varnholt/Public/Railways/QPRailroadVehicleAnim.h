#pragma once

#include "Animation/AnimInstance.h"
#include "Animation/AnimInstanceProxy.h"
#include "QPRailroadVehicleAnim.generated.h"

class AQPLocomotive;
class AQPRailroadVehicle;
class UAkAudioEvent;
class UCurveFloat;
class UMaterialInstanceDynamic;
class UParticleSystem;
class UParticleSystemComponent;

/**
 * Pose of a railway vehicle on its bogies, and conditions for its animation graph. Do not rename members, because the animation Blueprint
 * reads them.
 */
USTRUCT(BlueprintType)
struct VARNHOLT_API FAnimInstanceProxyRailroadVehicle : public FAnimInstanceProxy
{
	GENERATED_BODY()

	void PreUpdate(UAnimInstance* instance, float deltaSeconds) override;
	void Update(float deltaSeconds) override;

	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FRotator mFrontBogieRotation = FRotator::ZeroRotator;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FRotator mBackBogieRotation = FRotator::ZeroRotator;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FRotator mWheelRotation = FRotator::ZeroRotator;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FRotator mFrontConnectorRotation = FRotator::ZeroRotator;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FVector mFrontConnectorTranslation = FVector::ZeroVector;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FRotator mBackConnectorRotation = FRotator::ZeroRotator;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FVector mBackConnectorTranslation = FVector::ZeroVector;
	/** Rotation by which the vehicle leans to the side in curves. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	FRotator mTrackCurvature = FRotator::ZeroRotator;
	/** Speed as a multiple of 30 m/s. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mForwardSpeed = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mTractiveForce = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mHandBrakeForce = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mBrakeForce = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mHandBrakeForceSpeed = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mHandBrakeGlow = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mHandBrakeVfxSpawn = 0;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	float mAGBrakePlayRate = 0;

	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mIsMoving : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mIsUsingHandBrake : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mIsLocomotive : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mHasPower : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGThrottleZero : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGThrottlePositive : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGStartToRunningTransition : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGHandBrakeTransition01 : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGHandBrakeTransition02 : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGBrakeForcePositive : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGBrakeToRunningTransition : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGHandBrakeReset01 : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGHandBrakeReset02 : 1 = false;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, Transient)
	uint8 mAGHandBrakeStop : 1 = false;

private:
	// Data for the animation graph, copied on the game thread. Speeds in cm/s, fractions from 0 to 1.

	float mSmoothedSpeed = 0;
	float mMaxSpeed = 0;
	float mSmoothedTractionPct = 0;
	float mSmoothedAirBrakePct = 0;
	float mSmoothedDynamicBrakePct = 0;
	FVector mFrontBogieDirection = FVector::ForwardVector;
	FVector mBackBogieDirection = FVector::ForwardVector;
	FVector mFrontCouplerDirection = FVector::ForwardVector;
	FVector mBackCouplerDirection = FVector::ForwardVector;
	float mFrontCouplerExtension = 0;
	float mBackCouplerExtension = 0;
};

/** Animates the mesh of a railway vehicle. The animation Blueprint reads mProxy. Sparks and steam exist only near players. */
UCLASS()
class VARNHOLT_API UQPRailroadVehicleAnim : public UAnimInstance
{
	GENERATED_BODY()
public:
	void NativeInitializeAnimation() override;
	void NativeUpdateAnimation(float deltaSeconds) override;

	bool IsUsingHandBrake() const { return mHandBrakeActive; }
	UFUNCTION(BlueprintCallable)
	void SetUsingHandBrake(bool isUsing) { mHandBrakeActive = isUsing; }
	/** Starts the sparks. */
	UFUNCTION(BlueprintCallable)
	void SetupHandBrakeEffects();
	/** Stops the sparks, and lets steam out of the brakes. */
	UFUNCTION(BlueprintCallable)
	void RemoveBrakeEffects();
	UFUNCTION(BlueprintCallable)
	void TriggerHandBrakeVfx();
	UFUNCTION(BlueprintCallable)
	void RemoveHandBrakeEffects();

protected:
	friend struct FAnimInstanceProxyRailroadVehicle;

	FAnimInstanceProxy* CreateAnimInstanceProxy() override { return &mProxy; }
	void DestroyAnimInstanceProxy(FAnimInstanceProxy* proxy) override {}
	bool IsVehicleSignificant() const;

	/** Brake force of locomotives. The input of the curve is the product of mForwardSpeed and the strength of the dynamic brakes. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mBrakeCurve;
	UPROPERTY()
	TObjectPtr<AQPRailroadVehicle> mVehicle;
	UPROPERTY()
	TObjectPtr<AQPLocomotive> mLocomotive;
	UPROPERTY(Transient, BlueprintReadOnly)
	FAnimInstanceProxyRailroadVehicle mProxy;
	UPROPERTY()
	bool mHandBrakeActive = false;
	UPROPERTY()
	TObjectPtr<UMaterialInstanceDynamic> mTrainMaterial;
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mBrakeSocketNames;
	UPROPERTY()
	TArray<TObjectPtr<UParticleSystemComponent>> mBrakeEffects;
	UPROPERTY(EditDefaultsOnly)
	TArray<FName> mSteamSocketNames;
	UPROPERTY()
	TArray<TObjectPtr<UParticleSystemComponent>> mSteamEffects;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mBrakeSparkTemplate;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mSteamTemplate;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> mBrakeSound;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UParticleSystem> mHandBrakeVfxTemplate;
	UPROPERTY()
	TObjectPtr<UParticleSystemComponent> mHandBrakeVfxComponent;
};
