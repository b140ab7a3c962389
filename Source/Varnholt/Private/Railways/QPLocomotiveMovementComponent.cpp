#include "Railways/QPLocomotiveMovementComponent.h"

#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "Railways/QPLocomotive.h"
#include "Railways/QPTrain.h"

static float GetLargestValue(const FRuntimeFloatCurve& curve)
{
	float largest = 0;
	for (const FRichCurveKey& key : curve.GetRichCurveConst()->GetConstRefOfKeys())
	{
		largest = FMath::Max(largest, key.Value);
	}
	return largest;
}

/** Converts kN to kg cm/s², the unit of all forces. */
constexpr float Kilonewton = 100000.f;
/** Converts cm/s to km/h. */
constexpr float KilometresPerHour = 0.036f;

UQPLocomotiveMovementComponent::UQPLocomotiveMovementComponent()
{
	SetIsReplicatedByDefault(true);
	mTractiveEffortCurve.EditorCurveData.SetKeys({{0, 500}, {70, 500}, {140, 150}, {180, 70}, {240, 0}});
	mDynamicBrakingEffortCurve.EditorCurveData.SetKeys({{0, 300}, {90, 300}, {160, 100}, {220, 50}, {350, 0}});
}

void UQPLocomotiveMovementComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPLocomotiveMovementComponent, mReplicatedState);
}

void UQPLocomotiveMovementComponent::ComputeConstants()
{
	Super::ComputeConstants();
	mMaxTractiveEffort = FMath::Max(mMaxTractiveEffort, GetLargestValue(mTractiveEffortCurve) * Kilonewton);
	mMaxDynamicBrakingEffort = FMath::Max(mMaxDynamicBrakingEffort, GetLargestValue(mDynamicBrakingEffortCurve) * Kilonewton);
}

float FRailroadVehicleInputRate::InterpInputValue(float dt, float current, float target) const
{
	const float rate = (target - current > 0) == (current > 0) ? RiseRate : FallRate;
	return current + FMath::Clamp(target - current, -rate * dt, rate * dt);
}

int32 UQPLocomotiveMovementComponent::GetSteering(bool consume)
{
	const int32 steering = int32(mSteeringInput);
	if (consume)
	{
		mSteeringInput = 0;
	}
	return steering;
}

void UQPLocomotiveMovementComponent::ClearInput()
{
	mReverserInput = 0;
	mSteeringInput = 0;
	mThrottleInput = 0;
	mAirBrakeInput = 0;
	mDynamicBrakeInput = 0;
}

void UQPLocomotiveMovementComponent::TakeOver()
{
	mToldState.Reset();
	if (IsMoving())
	{
		mRawReverserInput = GetRelativeForwardSpeed() > 0 ? 1 : -1;
	}
	mRawSteeringInput = 0;
	mRawThrottleInput = 0;
	mRawAirBrakeInput = 1;
	mRawHornInput = false;
}

// Updating the controls from the driver, the self-driving system or the master locomotive

void UQPLocomotiveMovementComponent::UpdateState(float dt, const UQPLocomotiveMovementComponent* master)
{
	const AQPLocomotive* const locomotive = Cast<AQPLocomotive>(GetOwner());
	const AQPTrain* const train = locomotive ? locomotive->GetTrain() : nullptr;
	const AQPLocomotive* const masterLocomotive = train ? train->GetMultipleUnitMaster() : nullptr;
	const bool isServer = GetOwner()->HasAuthority();
	const bool isDriverHere = locomotive && locomotive->IsLocallyControlled();
	if (masterLocomotive && masterLocomotive == locomotive)
	{
		if (train->IsSelfDrivingEnabled() && isServer)
		{
			FollowRawInput(dt);
			mSteeringInput = 0;
			if (isDriverHere)
			{
				mHornInput = mRawHornInput;
			}
			TellClients();
		}
		else if (train->IsSelfDrivingEnabled())
		{
			UseReplicatedState();
			if (isDriverHere && mRawHornInput != (mToldState && mToldState->HornInput))
			{
				mToldState = FReplicatedRailroadVehicleState{.HornInput = mRawHornInput};
				ServerUpdateAutomatedDrivingState(mRawHornInput);
			}
			mHornInput = isDriverHere ? mRawHornInput : mHornInput;
		}
		else if (isDriverHere)
		{
			FollowRawInput(dt);
			mHornInput = mRawHornInput;
			// Keeps a key press until the train uses it to change a track switch. mRawSteeringInput is reset below.
			mSteeringInput = mRawSteeringInput != 0 ? float(mRawSteeringInput) : mSteeringInput;
			isServer ? TellClients() : TellServer();
			mRawSteeringInput = 0;
		}
		else
		{
			UseReplicatedState();
		}
	}
	else if (isServer)
	{
		UseMultipleUnitMasterState(master);
	}
	else
	{
		UseReplicatedState();
	}
}

void UQPLocomotiveMovementComponent::FollowRawInput(float dt)
{
	mReverserInput = mRawReverserInput;
	mThrottleInput = mThrottleInputRate.InterpInputValue(dt, mThrottleInput, CalcThrottleInput());
	mDynamicBrakeInput = mDynamicBrakeInputRate.InterpInputValue(dt, mDynamicBrakeInput, CalcDynamicBrakeInput());
	mAirBrakeInput = mAirBrakeInputRate.InterpInputValue(dt, mAirBrakeInput, mRawAirBrakeInput);
}

void UQPLocomotiveMovementComponent::UseReplicatedState()
{
	mReverserInput = mReplicatedState.ReverserInput;
	mThrottleInput = mReplicatedState.ThrottleInput;
	mDynamicBrakeInput = mReplicatedState.DynamicBrakeInput;
	mAirBrakeInput = mReplicatedState.AirBrakeInput;
	mHornInput = mReplicatedState.HornInput;
}

void UQPLocomotiveMovementComponent::UseMultipleUnitMasterState(const UQPLocomotiveMovementComponent* master)
{
	mReverserInput = int32(float(master->mReverserInput) * master->GetOrientation() * GetOrientation());
	mSteeringInput = 0;
	mThrottleInput = master->mThrottleInput;
	mDynamicBrakeInput = master->mDynamicBrakeInput;
	mAirBrakeInput = master->mAirBrakeInput;
	mHornInput = false;
	TellClients();
}

void UQPLocomotiveMovementComponent::TellClients()
{
	mReplicatedState = {mReverserInput, mThrottleInput, mDynamicBrakeInput, mAirBrakeInput, mHornInput};
}

// Sending the driver's input to the server

void UQPLocomotiveMovementComponent::TellServer()
{
	const FReplicatedRailroadVehicleState state = {
		mReverserInput, mThrottleInput, mDynamicBrakeInput, mAirBrakeInput, mHornInput};
	if (mRawSteeringInput != 0 || !mToldState || !(state == *mToldState))
	{
		mToldState = state;
		ServerUpdateState(mReverserInput, mRawSteeringInput, mThrottleInput, mDynamicBrakeInput, mAirBrakeInput, mHornInput);
	}
}

// Allows many calls, because controls change each frame, and some computers render hundreds of frames per second.
QP_SERVER_CALL(UQPLocomotiveMovementComponent, ServerUpdateState).PerSecond(1000);
void UQPLocomotiveMovementComponent::ServerUpdateState_Implementation(
	int32 reverser, int32 steering, float throttle, float dynamicBrake, float airBrake, bool horn)
{
	mHornInput = mReplicatedState.HornInput = horn;
	const AQPLocomotive* const locomotive = Cast<AQPLocomotive>(GetOwner());
	const AQPTrain* const train = locomotive ? locomotive->GetTrain() : nullptr;
	if (!train || train->GetMultipleUnitMaster() != locomotive || train->IsSelfDrivingEnabled())
	{
		return;
	}
	mReverserInput = FMath::Clamp(reverser, -1, 1);
	mThrottleInput = FMath::Clamp(throttle, 0.f, 1.f);
	mDynamicBrakeInput = FMath::Clamp(dynamicBrake, 0.f, 1.f);
	mAirBrakeInput = FMath::Clamp(airBrake, 0.f, 1.f);
	mSteeringInput = steering != 0 ? float(FMath::Clamp(steering, -1, 1)) : mSteeringInput;
	TellClients();
}

void UQPLocomotiveMovementComponent::ServerUpdateAutomatedDrivingState_Implementation(bool horn)
{
	mHornInput = mReplicatedState.HornInput = horn;
}

// Forces

void UQPLocomotiveMovementComponent::TickSlaveInput(float dt, const UQPLocomotiveMovementComponent* master)
{
	Super::TickSlaveInput(dt, master);
	if (master)
	{
		UpdateState(dt, master);
	}
	else
	{
		ClearInput();
		mAirBrakeInput = 1;
		if (GetOwner()->HasAuthority())
		{
			// The server uses this state for the next driver, until the driver's computer sends its own.
			TellClients();
		}
	}
}

void UQPLocomotiveMovementComponent::TickTractionAndFriction(float dt)
{
	Super::TickTractionAndFriction(dt);
	mAirBrakingForce = GetMaxAirBrakingEffort() * mAirBrakeInput;
	mDynamicBrakingForce = CalcDynamicBrakingEffort(mForwardSpeed) * mDynamicBrakeInput;
	mTractiveEffort = float(mReverserInput) * mThrottleInput * CalcTractiveEffort(mForwardSpeed);
	mTractiveForce = mTractiveEffort * mTractivePowerFactor;
}

float UQPLocomotiveMovementComponent::CalcTractiveEffort(float speed) const
{
	return mTractiveEffortCurve.GetRichCurveConst()->Eval(FMath::Abs(speed) * KilometresPerHour) * Kilonewton;
}

float UQPLocomotiveMovementComponent::CalcDynamicBrakingEffort(float speed) const
{
	return mDynamicBrakingEffortCurve.GetRichCurveConst()->Eval(FMath::Abs(speed) * KilometresPerHour) * Kilonewton;
}

float UQPLocomotiveMovementComponent::CalcRegenerativePowerFactor(float speed) const
{
	return mRegenerativePowerCurve.GetRichCurveConst()->Eval(FMath::Abs(speed) * KilometresPerHour);
}

float UQPLocomotiveMovementComponent::GetTractiveEffortPct() const
{
	return mMaxTractiveEffort > 0 ? FMath::Abs(mTractiveEffort) / mMaxTractiveEffort : 0.f;
}

float UQPLocomotiveMovementComponent::GetRegenerativePowerFactor() const
{
	return CalcRegenerativePowerFactor(mForwardSpeed) * mDynamicBrakeInput;
}
