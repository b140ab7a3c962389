#include "Railways/QPRailroadVehicleAnim.h"

#include "AkGameplayStatics.h"
#include "Components/SkeletalMeshComponent.h"
#include "Curves/CurveFloat.h"
#include "Kismet/GameplayStatics.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "Math/RotationMatrix.h"
#include "Particles/ParticleSystem.h"
#include "Particles/ParticleSystemComponent.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "Railways/QPTrain.h"
#include "Railways/TrainConstants.h"

// Values for the animation graph

void FAnimInstanceProxyRailroadVehicle::PreUpdate(UAnimInstance* instance, float deltaSeconds)
{
	constexpr float PerSecond = 5;
	FAnimInstanceProxy::PreUpdate(instance, deltaSeconds);
	const UQPRailroadVehicleAnim* const animation = CastChecked<UQPRailroadVehicleAnim>(instance);
	const AQPRailroadVehicle* const vehicle = animation->mVehicle;
	UQPRailroadVehicleMovementComponent* const movement =
		IsValid(vehicle) ? vehicle->GetRailroadVehicleMovementComponent() : nullptr;
	if (!movement)
	{
		return;
	}
	mFrontBogieDirection = movement->GetWheelsetRotation(0);
	mBackBogieDirection = movement->GetWheelsetRotation(1);
	mWheelRotation = FRotator(-movement->GetWheelRotation(), 0, 0);
	if (!vehicle->IsDerailed())
	{
		movement->UpdateCouplerRotationAndLength();
	}
	mFrontCouplerDirection = movement->GetCouplerRotationAndExtention(0, mFrontCouplerExtension);
	mBackCouplerDirection = movement->GetCouplerRotationAndExtention(1, mBackCouplerExtension);
	mTrackCurvature = FRotator(0, 0, -movement->GetWheelsetAngle() * 20);
	if (const AQPTrain* const train = vehicle->GetTrain())
	{
		float speed = 0;
		float traction = 0;
		float airBraking = 0;
		float dynamicBraking = 0;
		train->GetTelemetry(speed, traction, airBraking, dynamicBraking);
		const float alpha = FMath::Min(PerSecond * deltaSeconds, 1.f);
		mSmoothedSpeed = FMath::Lerp(mSmoothedSpeed, speed, alpha);
		mSmoothedTractionPct = FMath::Lerp(mSmoothedTractionPct, traction, alpha);
		mSmoothedAirBrakePct = FMath::Lerp(mSmoothedAirBrakePct, airBraking, alpha);
		mSmoothedDynamicBrakePct = FMath::Lerp(mSmoothedDynamicBrakePct, dynamicBraking, alpha);
		mIsMoving = mSmoothedSpeed > 1;
		mMaxSpeed = movement->GetMaxForwardSpeed();
	}
	mForwardSpeed = mSmoothedSpeed / 3000;
	mIsLocomotive = animation->mLocomotive != nullptr;
	if (animation->mLocomotive)
	{
		mHasPower = animation->mLocomotive->HasPower();
		const float braking =
			animation->mBrakeCurve ? animation->mBrakeCurve->GetFloatValue(mForwardSpeed * mSmoothedDynamicBrakePct) : 0.f;
		mBrakeForce = FMath::Clamp(braking * 3, 0.f, 1.f);
	}
	mIsUsingHandBrake = animation->mHandBrakeActive;
}

static FRotator LookAlong(const FVector& direction)
{
	return FRotationMatrix::MakeFromX(direction).Rotator();
}

void FAnimInstanceProxyRailroadVehicle::Update(float deltaSeconds)
{
	FAnimInstanceProxy::Update(deltaSeconds);
	mFrontBogieRotation = LookAlong(mFrontBogieDirection);
	mBackBogieRotation = LookAlong(-mBackBogieDirection);
	mFrontConnectorRotation = LookAlong(mFrontCouplerDirection);
	mFrontConnectorTranslation = mFrontCouplerDirection * mFrontCouplerExtension;
	mBackConnectorRotation = LookAlong(-mBackCouplerDirection);
	mBackConnectorTranslation = mBackCouplerDirection * mBackCouplerExtension;
	if (mIsLocomotive)
	{
		mTractiveForce = FMath::Clamp(mSmoothedTractionPct * 2.86f, 1.5f, 6.f) * mForwardSpeed;
	}
	mHandBrakeForce = mSmoothedAirBrakePct;
	mHandBrakeForceSpeed = mHandBrakeVfxSpawn = FMath::Clamp(2 * mSmoothedAirBrakePct * mForwardSpeed, 0.f, 2.f);
	const bool isGlowing = mIsUsingHandBrake && mSmoothedSpeed > 0.25f * mMaxSpeed;
	mHandBrakeGlow = FMath::Clamp(mHandBrakeGlow + (isGlowing ? 0.0005f : -0.005f), 0.f, 0.2f);
	mAGBrakePlayRate = mBrakeForce * mTractiveForce * 3;

	constexpr float Nothing = 1e-8f;
	const bool isBraking = FMath::Abs(mSmoothedAirBrakePct) > Nothing;
	mAGThrottleZero = FMath::Abs(mSmoothedTractionPct) <= Nothing;
	mAGThrottlePositive = mSmoothedTractionPct > 0.05f;
	mAGStartToRunningTransition = mSmoothedTractionPct > 0 && mIsMoving;
	mAGHandBrakeTransition01 = mForwardSpeed > 0.1f && mSmoothedAirBrakePct > 0.7f;
	mAGHandBrakeTransition02 = mForwardSpeed > 0 && mSmoothedAirBrakePct > 0.7f && mIsMoving;
	mAGBrakeForcePositive = mBrakeForce > 0.1f;
	mAGBrakeToRunningTransition = !isBraking && mBrakeForce < 0.1f;
	mAGHandBrakeReset01 = mSmoothedAirBrakePct > 0.1f && mIsMoving;
	mAGHandBrakeReset02 = mAGHandBrakeStop = !(isBraking && mIsMoving);
}

// Animation instance with brake and steam effects

void UQPRailroadVehicleAnim::NativeInitializeAnimation()
{
	Super::NativeInitializeAnimation();
	mVehicle = Cast<AQPRailroadVehicle>(GetOwningActor());
	mLocomotive = Cast<AQPLocomotive>(GetOwningActor());
	mTrainMaterial = GetOwningComponent()->CreateDynamicMaterialInstance(0, nullptr, TEXT("M_TrainEngine"));
	mBrakeEffects.Init(nullptr, mBrakeSocketNames.Num());
	mSteamEffects.Init(nullptr, mSteamSocketNames.Num());
}

void UQPRailroadVehicleAnim::NativeUpdateAnimation(float deltaSeconds)
{
	Super::NativeUpdateAnimation(deltaSeconds);
	if (!IsVehicleSignificant())
	{
		return;
	}
	const auto setSpawn = [this](UParticleSystemComponent* effect)
	{
		if (IsValid(effect))
		{
			effect->SetFloatParameter(TEXT("Spawn"), mProxy.mHandBrakeVfxSpawn);
		}
	};
	for (UParticleSystemComponent* const effect : mBrakeEffects)
	{
		setSpawn(effect);
	}
	setSpawn(mHandBrakeVfxComponent);
	if (IsValid(mTrainMaterial.Get()))
	{
		mTrainMaterial->SetScalarParameterValue(TEXT("BrakeBoost"), mProxy.mHandBrakeGlow);
	}
}

bool UQPRailroadVehicleAnim::IsVehicleSignificant() const
{
	return IsValid(mVehicle.Get()) && mVehicle->GetIsSignificant();
}

void UQPRailroadVehicleAnim::SetupHandBrakeEffects()
{
	for (int32 index = 0; index < mBrakeEffects.Num() && IsVehicleSignificant(); ++index)
	{
		mBrakeEffects[index] =
			UGameplayStatics::SpawnEmitterAttached(mBrakeSparkTemplate, GetOwningComponent(), mBrakeSocketNames[index]);
	}
	mHandBrakeActive = true;
}

void UQPRailroadVehicleAnim::RemoveBrakeEffects()
{
	mHandBrakeActive = false;
	if (IsValid(mTrainMaterial.Get()))
	{
		mTrainMaterial->SetScalarParameterValue(TEXT("BrakeBoost"), 0);
	}
	for (int32 index = 0; index < mSteamEffects.Num() && IsVehicleSignificant(); ++index)
	{
		const FName socket = mSteamSocketNames[index];
		mSteamEffects[index] = UGameplayStatics::SpawnEmitterAttached(mSteamTemplate, GetOwningComponent(), socket);
		UAkGameplayStatics::PostEventAttached(mBrakeSound, GetOwningComponent(), socket, true);
	}
	for (UParticleSystemComponent* const effect : mBrakeEffects)
	{
		if (IsValid(effect))
		{
			effect->Deactivate();
		}
	}
}

void UQPRailroadVehicleAnim::TriggerHandBrakeVfx()
{
	if (IsVehicleSignificant() && !IsValid(mHandBrakeVfxComponent.Get()))
	{
		mHandBrakeVfxComponent =
			UGameplayStatics::SpawnEmitterAttached(mHandBrakeVfxTemplate, GetOwningComponent(), TEXT("emergencyBrakeSocket"));
	}
}

void UQPRailroadVehicleAnim::RemoveHandBrakeEffects()
{
	if (IsValid(mHandBrakeVfxComponent.Get()))
	{
		mHandBrakeVfxComponent->Deactivate();
	}
}
