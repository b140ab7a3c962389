#pragma once

#include "Curves/CurveFloat.h"
#include "Misc/Optional.h"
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

	bool operator==(const FReplicatedRailroadVehicleState& other) const = default;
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
	UQPLocomotiveMovementComponent();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void ComputeConstants() override;
	void TickMasterInput(float dt) { UpdateState(dt, this); }
	void TickSlaveInput(float dt, const UQPLocomotiveMovementComponent* master) override;
	void TickTractionAndFriction(float dt) override;

	// What is asked for.

	/** -1 to 1: below 0 it brakes with its motors. */
	void SetThrottleInput(float throttle) { mRawThrottleInput = FMath::Clamp(throttle, -1.f, 1.f); }
	/** -1, 0 or 1. */
	void SetReverserInput(int32 reverser) { mRawReverserInput = FMath::Clamp(reverser, -1, 1); }
	void SetSteeringInput(int32 steering) { mRawSteeringInput = steering; }
	void SetAirBrakeInput(float brake) { mRawAirBrakeInput = FMath::Clamp(brake, 0.f, 1.f); }
	void SetHornInput(bool isPressed) { mRawHornInput = isPressed; }
	/** Server: for drivers who have left, and cannot tell any more that they let go of it. */
	void ReleaseHorn() { mHornInput = mReplicatedState.HornInput = false; }
	void SetEmergencyBrake()
	{
		mRawThrottleInput = -1;
		mRawAirBrakeInput = 1;
	}

	/** The levers stand at nothing. */
	void ClearInput();
	/** Somebody takes the levers in their hands: a train that rolls goes on in its direction, and the brake holds. */
	void TakeOver();

	// The levers.

	int32 GetReverser() const { return mReverserInput; }
	float GetThrottle() const { return mThrottleInput; }
	float GetAirBrake() const { return mAirBrakeInput; }
	float GetDynamicBrake() const { return mDynamicBrakeInput; }
	bool GetHornInput() const { return mHornInput; }
	/** Whoever acts on it consumes it. */
	int32 GetSteering(bool consume);

	// Power.

	/** The share of its greatest pull, from 0 to 1. */
	float GetTractiveEffortPct() const;
	float GetRegenerativePowerFactor() const;
	/** 0 without power. */
	void SetTractivePowerFactor(float factor) { mTractivePowerFactor = factor; }
	float CalcTractiveEffort(float speed) const;
	float CalcDynamicBrakingEffort(float speed) const;
	float CalcRegenerativePowerFactor(float speed) const;

protected:
	/** From the driver's machine, whenever a lever has moved. */
	UFUNCTION(Server, Reliable)
	void ServerUpdateState(int32 reverser, int32 steering, float throttle, float dynamicBrake, float airBrake, bool horn);
	/** Whoever rides on a train that drives itself can still sound the horn. */
	UFUNCTION(Server, Reliable)
	void ServerUpdateAutomatedDrivingState(bool horn);

	/** Finds out whose levers count here, and follows them. */
	void UpdateState(float dt, const UQPLocomotiveMovementComponent* master);
	void FollowRawInput(float dt);
	void UseReplicatedState();
	void UseMultipleUnitMasterState(const UQPLocomotiveMovementComponent* master);
	void TellServer();
	void TellClients();
	/** Braking comes before pulling. */
	float CalcThrottleInput() const { return mRawAirBrakeInput > 0 ? 0 : FMath::Max(mRawThrottleInput, 0.f); }
	float CalcDynamicBrakeInput() const { return FMath::Max(-mRawThrottleInput, 0.f); }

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

private:
	/** What the server was told last, since the driver took over. */
	TOptional<FReplicatedRailroadVehicleState> mToldState;
};
