#pragma once

#include "Curves/CurveFloat.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "QPLocomotiveMovementComponent.generated.h"

/** How fast a lever follows the hand, per second. */
USTRUCT()
struct VARNHOLT_API FRailroadVehicleInputRate
{
	GENERATED_BODY()

	float InterpInputValue(float dt, float current, float target) const;

	UPROPERTY(EditAnywhere)
	float RiseRate = 5;
	UPROPERTY(EditAnywhere)
	float FallRate = 5;
};

/** The levers, for clients. */
USTRUCT()
struct VARNHOLT_API FReplicatedRailroadVehicleState
{
	GENERATED_BODY()

	UPROPERTY()
	int32 ReverserInput = 0;
	UPROPERTY()
	float ThrottleInput = 0;
	UPROPERTY()
	float DynamicBrakeInput = 0;
	UPROPERTY()
	float AirBrakeInput = 0;
	UPROPERTY()
	bool HornInput = false;
};

/**
 * Turns a locomotive's levers into pull and brakes.
 *
 * "Raw" is what a driver or the train itself asks for; the levers follow. The other locomotives of a train copy those of its master.
 */
UCLASS()
class VARNHOLT_API UQPLocomotiveMovementComponent : public UQPRailroadVehicleMovementComponent
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	// What is asked for.

	/** -1 to 1: below 0 it brakes with its motors. */
	void SetThrottleInput(float throttle) { mRawThrottleInput = FMath::Clamp(throttle, -1.f, 1.f); }
	/** -1, 0 or 1. */
	void SetReverserInput(int32 reverser) { mRawReverserInput = FMath::Clamp(reverser, -1, 1); }
	void SetSteeringInput(int32 steering) { mRawSteeringInput = steering; }
	void SetAirBrakeInput(float brake) { mRawAirBrakeInput = FMath::Clamp(brake, 0.f, 1.f); }
	void SetHornInput(bool isPressed) { mRawHornInput = isPressed; }
	void SetEmergencyBrake()
	{
		mRawThrottleInput = -1;
		mRawAirBrakeInput = 1;
	}

	// The levers.

	int32 GetReverser() const { return mReverserInput; }
	float GetThrottle() const { return mThrottleInput; }
	float GetAirBrake() const { return mAirBrakeInput; }
	float GetDynamicBrake() const { return mDynamicBrakeInput; }
	bool GetHornInput() const { return mHornInput; }
	/** Whoever acts on it consumes it. */
	int32 GetSteering(bool consume);

protected:
	UPROPERTY(Transient, Replicated)
	FReplicatedRailroadVehicleState mReplicatedState;
	UPROPERTY(Transient)
	int32 mRawReverserInput = 0;
	UPROPERTY(Transient)
	int32 mRawSteeringInput = 0;
	UPROPERTY(Transient)
	float mRawThrottleInput = 0;
	UPROPERTY(Transient)
	float mRawAirBrakeInput = 0;
	UPROPERTY(Transient)
	bool mRawHornInput = false;
	UPROPERTY(EditDefaultsOnly)
	FRailroadVehicleInputRate mThrottleInputRate;
	UPROPERTY(EditDefaultsOnly)
	FRailroadVehicleInputRate mDynamicBrakeInputRate;
	UPROPERTY(EditDefaultsOnly)
	FRailroadVehicleInputRate mAirBrakeInputRate;
	UPROPERTY(Transient)
	int32 mReverserInput = 0;
	UPROPERTY(Transient)
	float mSteeringInput = 0;
	UPROPERTY(Transient)
	float mThrottleInput = 0;
	UPROPERTY(Transient)
	float mAirBrakeInput = 0;
	UPROPERTY(Transient)
	float mDynamicBrakeInput = 0;
	UPROPERTY(Transient)
	bool mHornInput = false;

	/** kN, and a share of power, by km/h. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mTractiveEffortCurve;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mDynamicBrakingEffortCurve;
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mRegenerativePowerCurve;
	/** Before the lack of power counts. */
	float mTractiveEffort = 0;
	float mTractivePowerFactor = 0;
};
