#include "ChaosVehicleMovementComponent.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "GameFramework/Controller.h"
#include "GameFramework/Pawn.h"
#include "Net/Replication.h"
#include "PhysicsEngine/PhysScene.h"
#include "Simulation/RigidBody.h"

namespace
{
	/** Speed in cm/s. If the vehicle moves against the selected gear at a higher speed, the throttle acts as a brake. */
	constexpr float OppositePedalSpeed = 83.f;
	constexpr float TimeToSleep = 0.5f;
	constexpr float LongestFrame = 0.1f;
}

float FVehicleInputRateConfig::InterpInputValue(float deltaTime, float currentValue, float newValue) const
{
	const bool isRising = currentValue * newValue >= 0 && FMath::Abs(newValue) > FMath::Abs(currentValue);
	const float most = deltaTime * (isRising ? InputChangeRateRise : InputChangeRateFall);
	return currentValue + FMath::Clamp(newValue - currentValue, -most, most);
}

void FVehicleState::CaptureState(const FBodyInstance* body, float gravityZ, float)
{
	if (body)
	{
		const FBodyInstance& whole = body->GetWhole();
		const UPrimitiveComponent* const component = whole.GetOwnerComponent();
		VehicleWorldTransform = component ? component->GetComponentTransform() : body->GetBodyTransform();
		VehicleWorldVelocity = whole.LinearVelocity;
		VehicleWorldAngularVelocity = whole.AngularVelocity;
		VehicleUpAxis = VehicleWorldTransform.GetRotation().GetAxisZ();
		ForwardSpeed = float(VehicleWorldVelocity | VehicleWorldTransform.GetRotation().GetAxisX());
		bSleeping = whole.Rigid && !whole.Rigid->IsAwake();
	}
	VehicleGravity = gravityZ;
}

UChaosVehicleMovementComponent::UChaosVehicleMovementComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	PrimaryComponentTick.bCanEverTick = false;
	SetIsReplicatedByDefault(true);
	SteeringInputRate.InputChangeRateRise = 2.5f;
}

void UChaosVehicleMovementComponent::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UChaosVehicleMovementComponent, ReplicatedState, COND_SkipOwner);
}

AController* UChaosVehicleMovementComponent::GetController() const
{
	return PawnOwner ? PawnOwner->GetController() : nullptr;
}

USkeletalMeshComponent* UChaosVehicleMovementComponent::GetMesh() const
{
	return Cast<USkeletalMeshComponent>(UpdatedComponent);
}

FBodyInstance* UChaosVehicleMovementComponent::GetBodyInstance() const
{
	return UpdatedPrimitive ? UpdatedPrimitive->GetBodyInstance() : nullptr;
}

void UChaosVehicleMovementComponent::SetUpdatedComponent(USceneComponent* component)
{
	if (component != UpdatedComponent)
	{
		DestroyPhysicsState();
	}
	Super::SetUpdatedComponent(component);
	CreatePhysicsState();
}

bool UChaosVehicleMovementComponent::ShouldCreatePhysicsState() const
{
	return IsRegistered() && GetMesh() != nullptr;
}

void UChaosVehicleMovementComponent::OnCreatePhysicsState()
{
	Super::OnCreatePhysicsState();
	PreTickHandle =
		GetWorld()->GetPhysicsScene()->OnPhysScenePreTick.AddUObject(this, &UChaosVehicleMovementComponent::HandlePreTick);
}

void UChaosVehicleMovementComponent::OnDestroyPhysicsState()
{
	GetWorld()->GetPhysicsScene()->OnPhysScenePreTick.Remove(PreTickHandle);
	Super::OnDestroyPhysicsState();
}

void UChaosVehicleMovementComponent::HandlePreTick(FPhysScene*, float deltaTime)
{
	if (!GetBodyInstance())
	{
		return;
	}
	UpdateMassProperties();
	PreTickGT(deltaTime);
	UpdateState(deltaTime);
	FControlInputs inputs;
	inputs.SteeringInput = SteeringInput;
	inputs.ThrottleInput = ThrottleInput;
	inputs.BrakeInput = BrakeInput;
	inputs.PitchInput = PitchInput;
	inputs.RollInput = RollInput;
	inputs.YawInput = YawInput;
	inputs.HandbrakeInput = HandbrakeInput;
	// Counts at most LongestFrame for each frame. Otherwise, one long frame could make a vehicle sleep again immediately after it was
	// woken.
	const bool isStill = !IsSleeping() && VehicleState.VehicleWorldVelocity.Size() < SleepThreshold;
	StillTime = isStill ? StillTime + FMath::Min(deltaTime, LongestFrame) : 0.f;
	ProcessSleeping(inputs);
	UpdateSimulation(deltaTime, inputs);
}

void UChaosVehicleMovementComponent::UpdateMassProperties()
{
	FBodyInstance& body = UpdatedPrimitive->BodyInstance;
	if (!body.bOverrideMass || body.MassInKgOverride != Mass)
	{
		UpdatedPrimitive->SetMassOverrideInKg(NAME_None, Mass);
	}
	if (bEnableCenterOfMassOverride && body.Rigid)
	{
		const FTransform now = body.Rigid->GetTransform();
		const FVector wanted = UpdatedPrimitive->GetComponentTransform().TransformPosition(CenterOfMassOverride);
		const FVector missing = now.InverseTransformPosition(wanted);
		constexpr double Close = 0.1;
		if (missing.SizeSquared() > Close * Close)
		{
			UpdatedPrimitive->SetCenterOfMass(body.COMNudge + missing);
		}
	}
}

void UChaosVehicleMovementComponent::SetThrottleInput(float throttle)
{
	RawThrottleInput = FMath::Clamp(throttle, 0.f, 1.f);
}

void UChaosVehicleMovementComponent::SetBrakeInput(float brake)
{
	RawBrakeInput = FMath::Clamp(brake, 0.f, 1.f);
}

void UChaosVehicleMovementComponent::SetSteeringInput(float steering)
{
	RawSteeringInput = FMath::Clamp(steering, -1.f, 1.f);
}

void UChaosVehicleMovementComponent::ClearRawInput()
{
	RawThrottleInput = RawBrakeInput = RawSteeringInput = RawPitchInput = RawRollInput = RawYawInput = 0.f;
	bRawHandbrakeInput = false;
}

void UChaosVehicleMovementComponent::ClearInput()
{
	ClearRawInput();
	ThrottleInput = BrakeInput = SteeringInput = PitchInput = RollInput = YawInput = HandbrakeInput = 0.f;
}

void UChaosVehicleMovementComponent::CalcThrottleBrakeInput(float& outThrottle, float& outBrake)
{
	outThrottle = RawThrottleInput;
	outBrake = RawBrakeInput;
	if (bReverseAsBrake)
	{
		const int32 gear = GetTargetGear();
		if (gear < 0)
		{
			Swap(outThrottle, outBrake);
		}
		const float speed = gear < 0 ? -VehicleState.ForwardSpeed : VehicleState.ForwardSpeed;
		if (gear != 0 && speed < -OppositePedalSpeed)
		{
			outBrake = FMath::Max(outBrake, outThrottle);
			outThrottle = 0.f;
		}
	}
}

void UChaosVehicleMovementComponent::UpdateState(float deltaTime)
{
	VehicleState.CaptureState(GetBodyInstance(), GetGravityZ(), deltaTime);
	const AController* const controller = GetController();
	if (controller ? !controller->IsLocalController() : bRequiresControllerForInputs)
	{
		CopyReplicatedState();
		return;
	}
	UpdateInputs(deltaTime);
}

void UChaosVehicleMovementComponent::UpdateInputs(float deltaTime)
{
	float throttle = 0.f;
	float brake = 0.f;
	CalcThrottleBrakeInput(throttle, brake);
	SteeringInput = SteeringInputRate.InterpInputValue(deltaTime, SteeringInput, CalcSteeringInput());
	ThrottleInput = ThrottleInputRate.InterpInputValue(deltaTime, ThrottleInput, throttle);
	BrakeInput = BrakeInputRate.InterpInputValue(deltaTime, BrakeInput, brake);
	PitchInput = PitchInputRate.InterpInputValue(deltaTime, PitchInput, CalcPitchInput());
	RollInput = RollInputRate.InterpInputValue(deltaTime, RollInput, CalcRollInput());
	YawInput = YawInputRate.InterpInputValue(deltaTime, YawInput, CalcYawInput());
	HandbrakeInput = HandbrakeInputRate.InterpInputValue(deltaTime, HandbrakeInput, CalcHandbrakeInput());
	ServerUpdateState(
		SteeringInput, ThrottleInput, BrakeInput, HandbrakeInput, GetCurrentGear(), RollInput, PitchInput, YawInput);
}

void UChaosVehicleMovementComponent::CopyReplicatedState()
{
	SteeringInput = ReplicatedState.SteeringInput;
	ThrottleInput = ReplicatedState.ThrottleInput;
	BrakeInput = ReplicatedState.BrakeInput;
	PitchInput = ReplicatedState.PitchInput;
	RollInput = ReplicatedState.RollInput;
	YawInput = ReplicatedState.YawInput;
	HandbrakeInput = ReplicatedState.HandbrakeInput;
	SetTargetGear(ReplicatedState.TargetGear, true);
}

void UChaosVehicleMovementComponent::ServerUpdateState_Implementation(
	float steering, float throttle, float brake, float handbrake, int32 gear, float roll, float pitch, float yaw)
{
	// Limits a value to the range from `least` to 1. A value that is not a number (NaN) becomes `least`.
	const auto limit = [](float value, float least) { return value >= least ? FMath::Min(value, 1.f) : least; };
	ReplicatedState.SteeringInput = limit(steering, -1.f);
	ReplicatedState.ThrottleInput = limit(throttle, 0.f);
	ReplicatedState.BrakeInput = limit(brake, 0.f);
	ReplicatedState.HandbrakeInput = limit(handbrake, 0.f);
	ReplicatedState.TargetGear = gear;
	ReplicatedState.RollInput = limit(roll, -1.f);
	ReplicatedState.PitchInput = limit(pitch, -1.f);
	ReplicatedState.YawInput = limit(yaw, -1.f);
}

void UChaosVehicleMovementComponent::ResetVehicle()
{
	ClearInput();
	SetTargetGear(0, true);
	StopMovementImmediately();
}

void UChaosVehicleMovementComponent::StopMovementImmediately()
{
	if (UpdatedPrimitive)
	{
		UpdatedPrimitive->SetAllPhysicsLinearVelocity(FVector::ZeroVector);
		UpdatedPrimitive->SetPhysicsAngularVelocityInRadians(FVector::ZeroVector);
	}
	Super::StopMovementImmediately();
}

void UChaosVehicleMovementComponent::ProcessSleeping(const FControlInputs& controlInputs)
{
	if (controlInputs.IsPressed())
	{
		StillTime = 0.f;
		if (IsSleeping())
		{
			SetSleeping(false);
		}
	}
	else if (StillTime > TimeToSleep && VehicleState.NumWheelsOnGround > 0 && !IsSleeping())
	{
		SetSleeping(true);
	}
}

bool UChaosVehicleMovementComponent::IsSleeping() const
{
	const FRigidBody* const rigid = UpdatedPrimitive ? UpdatedPrimitive->BodyInstance.Rigid : nullptr;
	return rigid && !rigid->IsAwake();
}

void UChaosVehicleMovementComponent::SetSleeping(bool sleeping)
{
	FRigidBody* const rigid = UpdatedPrimitive ? UpdatedPrimitive->BodyInstance.Rigid : nullptr;
	if (rigid && sleeping)
	{
		TArray<FVector> places;
		GetSupports(places);
		rigid->Sleep(places);
	}
	else if (rigid)
	{
		rigid->Wake();
	}
}
