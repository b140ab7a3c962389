#pragma once

#include "Curves/CurveFloat.h"
#include "Misc/Optional.h"
#include "Railways/QPRailroadVehicleMovementComponent.h"
#include "QPLocomotiveMovementComponent.generated.h"

/** Rates at which a control follows its input, per second. */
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

/** Replicated controls. */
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
 * Converts the controls of a locomotive to tractive and braking forces.
 *
 * "Raw" inputs are requests. The controls move toward them at a limited speed. The other locomotives of a train copy the master locomotive.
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

	// Raw input

	/** From -1 to 1. Negative values brake with the motors. */
	void SetThrottleInput(float throttle) { mRawThrottleInput = FMath::Clamp(throttle, -1.f, 1.f); }
	/** -1, 0 or 1. */
	void SetReverserInput(int32 reverser) { mRawReverserInput = FMath::Clamp(reverser, -1, 1); }
	void SetSteeringInput(int32 steering) { mRawSteeringInput = steering; }
	void SetAirBrakeInput(float brake) { mRawAirBrakeInput = FMath::Clamp(brake, 0.f, 1.f); }
	void SetHornInput(bool isPressed) { mRawHornInput = isPressed; }
	/** Releases the horn after the driver has left the locomotive. Server only. */
	void ReleaseHorn() { mHornInput = mReplicatedState.HornInput = false; }
	void SetEmergencyBrake()
	{
		mRawThrottleInput = -1;
		mRawAirBrakeInput = 1;
	}

	/** Resets the current position of the controls, but not the driver's requests (raw input). */
	void ClearInput();
	/** Prepares the controls for a new human driver. Applies the air brake, and sets the reverser to the direction of travel. */
	void TakeOver();

	// Current position of the controls

	int32 GetReverser() const { return mReverserInput; }
	float GetThrottle() const { return mThrottleInput; }
	float GetAirBrake() const { return mAirBrakeInput; }
	float GetDynamicBrake() const { return mDynamicBrakeInput; }
	bool GetHornInput() const { return mHornInput; }
	/** Returns the steering input. If `consume` is true, also resets it, so that one key press changes only one track switch. */
	int32 GetSteering(bool consume);

	// Electric power and the forces that depend on it

	/** Current tractive effort as a fraction of the maximum, from 0 to 1. */
	float GetTractiveEffortPct() const;
	float GetRegenerativePowerFactor() const;
	/** Sets the factor by which the tractive effort is multiplied. 0 while the locomotive has no power. */
	void SetTractivePowerFactor(float factor) { mTractivePowerFactor = factor; }
	float CalcTractiveEffort(float speed) const;
	float CalcDynamicBrakingEffort(float speed) const;
	float CalcRegenerativePowerFactor(float speed) const;

protected:
	/** Sent by the driver's computer whenever a control has changed. */
	UFUNCTION(Server, Reliable)
	void ServerUpdateState(int32 reverser, int32 steering, float throttle, float dynamicBrake, float airBrake, bool horn);
	/** Lets the player in a self-driving train use the horn. */
	UFUNCTION(Server, Reliable)
	void ServerUpdateAutomatedDrivingState(bool horn);

	/** Updates the controls from the raw input, the replicated state or the controls of the master locomotive. */
	void UpdateState(float dt, const UQPLocomotiveMovementComponent* master);
	void FollowRawInput(float dt);
	void UseReplicatedState();
	void UseMultipleUnitMasterState(const UQPLocomotiveMovementComponent* master);
	void TellServer();
	void TellClients();
	/** The air brake takes precedence over the throttle. */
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

	/** Tractive force in kN. The curve depends on the speed in km/h. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mTractiveEffortCurve;
	/** Force of the dynamic brakes in kN. The curve depends on the speed in km/h. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mDynamicBrakingEffortCurve;
	/** Power from the dynamic brakes at a speed in km/h, as a fraction of the maximum power consumption. */
	UPROPERTY(EditDefaultsOnly)
	FRuntimeFloatCurve mRegenerativePowerCurve;
	/** Tractive effort before mTractivePowerFactor is applied. */
	float mTractiveEffort = 0;
	float mTractivePowerFactor = 0;

private:
	/** Last state of the controls that the driver's computer has sent to the server. Unset before the first message. */
	TOptional<FReplicatedRailroadVehicleState> mToldState;
};
