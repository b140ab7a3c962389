#include "Vehicles/QPWheeledVehicleMovementComponent.h"

#include "AIController.h"
#include "AkAudioEvent.h"
#include "AkComponent.h"
#include "Async/Async.h"
#include "Camera/PlayerCameraManager.h"
#include "Framework/QPUnits.h"
#include "GameFramework/Pawn.h"
#include "GameFramework/PlayerController.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "Player/QPServerCall.h"
#include "Vehicles/QPSimpleEngineSim.h"
#include "Vehicles/QPSimpleTransmissionSim.h"
#include "Vehicles/QPWheeledVehicleSimulation.h"

namespace
{
	/** A pedal has to exceed this value to change the gear. */
	constexpr float LeastPedal = 0.0001f;
	// If neither pedal exceeds this value, a nearly standing vehicle changes to neutral.
	constexpr float RestingPedal = 0.01f;
	// Two pedals count as equally pressed if their difference is at most this value.
	constexpr float PedalDifference = 0.1f;
	/** 3 km/h, converted to cm/s. */
	constexpr float WalkingSpeed = 83.333336f;
}

// The physics vehicle

QP_SERVER_CALL(UQPWheeledVehicleMovementComponent, ServerUpdateState).PerSecond(1000);

TUniquePtr<Chaos::FSimpleWheeledVehicle> UQPWheeledVehicleMovementComponent::CreatePhysicsVehicle()
{
	VehicleSimulationPT = MakeUnique<UQPWheeledVehicleSimulation>();
	PVehicleOutput = MakeUnique<FPhysicsVehicleOutput>();
	return MakeUnique<Chaos::FSimpleWheeledVehicle>();
}

void UQPWheeledVehicleMovementComponent::SetupVehicle(TUniquePtr<Chaos::FSimpleWheeledVehicle>& vehicle)
{
	bRequiresControllerForInputs = false;
	Super::SetupVehicle(vehicle);

	TUniquePtr<FQPSimpleEngineSim> engine = MakeUnique<FQPSimpleEngineSim>(&EngineSetup.GetPhysicsEngineConfig());
	engine->mIdleBounceRange = mIdleBounceRange;
	engine->mIdleRevRateBounceFactor = mIdleRevRateBounceFactor;
	engine->mRevLimiterBounceRange = mRevLimiterBounceRange;
	engine->mRevLimiterRevRateBounceFactor = mRevLimiterRevRateBounceFactor;
	vehicle->Engine.Empty();
	vehicle->Engine.Add(MoveTemp(engine));

	TUniquePtr<FQPSimpleTransmissionSim> transmission =
		MakeUnique<FQPSimpleTransmissionSim>(&TransmissionSetup.GetPhysicsTransmissionConfig());
	transmission->mOnGearChangeBegin.AddUObject(this, &UQPWheeledVehicleMovementComponent::OnGearChangeBegin);
	transmission->mOnGearChangeEnd.AddUObject(this, &UQPWheeledVehicleMovementComponent::OnGearChangeEnd);
	transmission->mOnGearChangedImmediate.AddUObject(this, &UQPWheeledVehicleMovementComponent::OnGearChangedImmediate);
	vehicle->Transmission.Empty();
	vehicle->Transmission.Add(MoveTemp(transmission));
}

void UQPWheeledVehicleMovementComponent::CreateWheels()
{
	Super::CreateWheels();
	StopParticles();
	mCachedWheelConfigs.Empty();
	mLastDecalLocations.Empty();
	for (UChaosVehicleWheel* const wheel : Wheels)
	{
		mCachedWheelConfigs.Add(wheel->GetPhysicsWheelConfig());
		mActiveParticleAndTemplate.AddDefaulted();
		mLastDecalLocations.Add(FVector::ZeroVector);
	}
}

// Tick before physics

void UQPWheeledVehicleMovementComponent::PreTickGT(float deltaTime)
{
	if (mHasDriver)
	{
		for (UChaosVehicleWheel* const wheel : Wheels)
		{
			AdjustWheel(*wheel);
		}
	}
	UpdateEngineAudio();
	UpdateAirStatus();
	if (mIsSignificant)
	{
		if (!mEngineAudioComponent || mVehicleWheelAudioComponents.IsEmpty())
		{
			ReCreateSoundComponents();
		}
		UpdateTireEffects();
		UpdateTireAudio();
	}
	Super::PreTickGT(deltaTime);
}

/** Adapts the side slip, traction control and friction of a wheel to the handbrake, gear and ground. */
void UQPWheeledVehicleMovementComponent::AdjustWheel(UChaosVehicleWheel& wheel)
{
	const Chaos::FSimpleWheelConfig& made = mCachedWheelConfigs[wheel.WheelIndex];
	Chaos::FSimpleWheelConfig& now = VehicleSimulationPT->PVehicle->Wheels[wheel.WheelIndex].AccessSetup();
	if (wheel.bAffectedByHandbrake)
	{
		constexpr float LeastChange = 0.01f;
		const float sideSlip = bRawHandbrakeInput ? mHandbrakeSideSlipMultiplier : made.SideSlipModifier;
		if (FMath::Abs(sideSlip - wheel.SideSlipModifier) > LeastChange)
		{
			SetSideSlip(wheel, sideSlip);
		}
	}
	if (wheel.bAffectedByEngine)
	{
		const bool isStarting = FMath::Abs(PVehicleOutput->CurrentGear) <= 1;
		wheel.bTractionControlEnabled = now.TractionControlEnabled = isStarting || made.TractionControlEnabled;
	}
	const FWheelStatus& status = GetWheelState(wheel.WheelIndex);
	if (const UPhysicalMaterial* const material = status.bInContact ? status.PhysMaterial.Get() : nullptr)
	{
		const FSurfaceForceMultiplierOverride* const found = mSurfaceWheelForceMultiplierOverrides.FindByPredicate(
			[material](const FSurfaceForceMultiplierOverride& each) { return each.Surfaces.Contains(material->SurfaceType); });
		wheel.FrictionForceMultiplier = found ? found->OverrideForceMultiplier : made.FrictionMultiplier;
	}
	now.FrictionMultiplier = wheel.FrictionForceMultiplier;
}

void UQPWheeledVehicleMovementComponent::UpdateAirStatus()
{
	const bool wasInAir = IsInAir();
	mNumWheelsOnGround = VehicleState.NumWheelsOnGround;
	if (wasInAir && !IsInAir())
	{
		mOnVehicleLanded.Broadcast();
	}
}

void UQPWheeledVehicleMovementComponent::UpdateState(float deltaTime)
{
	VehicleState.CaptureState(GetBodyInstance(), GetGravityZ(), deltaTime);
	CaptureWheels();
	if (!MayDrive())
	{
		CopyReplicatedState();
		return;
	}
	ChooseGear();
	UpdateInputs(deltaTime);

	const APlayerController* const player = Cast<APlayerController>(GetController());
	if (player && player->PlayerCameraManager && PawnOwner->IsNetMode(NM_Client))
	{
		player->PlayerCameraManager->bShouldSendClientSideCameraUpdate = true;
	}
}

void UQPWheeledVehicleMovementComponent::CaptureWheels()
{
	VehicleState.NumWheelsOnGround = 0;
	VehicleState.bVehicleInAir = false;
	for (const FWheelStatus& wheel : PVehicleOutput->Wheels)
	{
		VehicleState.NumWheelsOnGround += wheel.bInContact ? 1 : 0;
		VehicleState.bVehicleInAir |= !wheel.bInContact;
	}
	VehicleState.bAllWheelsOnGround = VehicleState.NumWheelsOnGround == PVehicleOutput->Wheels.Num();
}

bool UQPWheeledVehicleMovementComponent::MayDrive() const
{
	const AController* const controller = GetController();
	return controller && (!bRequiresControllerForInputs || controller->IsLocalController());
}

void UQPWheeledVehicleMovementComponent::ChooseGear()
{
	const float throttle = RawThrottleInput;
	const float brake = RawBrakeInput;
	const float speed = FMath::Abs(GetForwardSpeed());
	const bool isComputer = GetController()->IsA<AAIController>();
	const bool areAlike = FMath::Abs(brake - throttle) <= PedalDifference;

	// If the driver presses both pedals, the gearbox changes to neutral and only the engine speeds up.
	const bool isRevving = !isComputer && areAlike && throttle > LeastPedal;
	constexpr float NearlyStanding = 5.f;
	const bool isResting = FUnits::CmSToKmH(speed) < NearlyStanding && throttle <= RestingPedal && brake <= RestingPedal;
	if (isRevving || isResting)
	{
		SetTargetGear(0, false);
		return;
	}
	if (areAlike)
	{
		return;
	}

	const int32 gear = GetCurrentGear();
	const int32 targetGear = GetTargetGear();
	if (bReverseAsBrake)
	{
		if (brake > LeastPedal && (gear == 0 || gear == 1) && targetGear >= 0 && (!isComputer || speed <= WalkingSpeed))
		{
			SetTargetGear(-1, false);
		}
		else if (throttle > LeastPedal && (gear == -1 || gear == 0) && targetGear <= 0)
		{
			SetTargetGear(1, false);
		}
	}
	else if (gear == targetGear && brake > LeastPedal && speed <= WalkingSpeed)
	{
		SetTargetGear(0, false);
	}
	else if (TransmissionSetup.bUseAutomaticGears && throttle > LeastPedal && gear == 0 && targetGear == 0)
	{
		SetTargetGear(1, true);
	}
}

void UQPWheeledVehicleMovementComponent::SetHasDriver(bool hasDriver, bool)
{
	bRequiresControllerForInputs = hasDriver;
	if (hasDriver == mHasDriver)
	{
		return;
	}
	mHasDriver = hasDriver;
	if (hasDriver)
	{
		mSavedSleepThreshold = SleepThreshold;
		SleepThreshold = 0.f;
		return;
	}
	SleepThreshold = mSavedSleepThreshold;
	// The handbrake changes the side slip of the wheels. Restores it, because the driver may have left with the handbrake held.
	for (UChaosVehicleWheel* const wheel : Wheels)
	{
		SetSideSlip(*wheel, mCachedWheelConfigs[wheel->WheelIndex].SideSlipModifier);
	}
}

void UQPWheeledVehicleMovementComponent::SetSideSlip(UChaosVehicleWheel& wheel, float sideSlip)
{
	wheel.SideSlipModifier = sideSlip;
	VehicleSimulationPT->PVehicle->Wheels[wheel.WheelIndex].AccessSetup().SideSlipModifier = sideSlip;
}

void UQPWheeledVehicleMovementComponent::ProcessSleeping(const FControlInputs& controlInputs)
{
	Super::ProcessSleeping(controlInputs);
	if (mHasDriver)
	{
		SetSleeping(false);
	}
}

void UQPWheeledVehicleMovementComponent::SetClientInputsOnDriverLeave()
{
	ClearRawInput();
	SteeringInput = ThrottleInput = PitchInput = RollInput = YawInput = 0.f;
	BrakeInput = HandbrakeInput = 1.f;
	// Uses GetOwner, because PawnOwner is null while the vehicle moves without physics (see AQPVehicle::IsSimulated).
	const AActor* const vehicle = GetOwner();
	if (!IsValid(vehicle))
	{
		return;
	}
	if (vehicle->HasAuthority())
	{
		const int32 gear = ReplicatedState.TargetGear;
		ReplicatedState = FVehicleReplicatedState();
		ReplicatedState.BrakeInput = ReplicatedState.HandbrakeInput = 1.f;
		ReplicatedState.TargetGear = gear;
	}
	else if (GetController() && GetController()->IsLocalController() && PVehicleOutput && !bUsingNetworkPhysicsPrediction)
	{
		ServerUpdateState(0.f, 0.f, 1.f, 1.f, PVehicleOutput->CurrentGear, 0.f, 0.f, 0.f);
	}
}

void UQPWheeledVehicleMovementComponent::OnGearChangeBegin_Implementation(int32 NewGear)
{
	AnnounceGear(NewGear, &UQPWheeledVehicleMovementComponent::mOnGearChangeBegin,
		&UQPWheeledVehicleMovementComponent::mTransmissionAudioEventGearChangeBegin);
}

void UQPWheeledVehicleMovementComponent::OnGearChangeEnd_Implementation(int32 NewGear)
{
	AnnounceGear(NewGear, &UQPWheeledVehicleMovementComponent::mOnGearChangeEnd,
		&UQPWheeledVehicleMovementComponent::mTransmissionAudioEventGearChangeEnd);
}

void UQPWheeledVehicleMovementComponent::OnGearChangedImmediate_Implementation(int32 NewGear)
{
	AnnounceGear(NewGear, &UQPWheeledVehicleMovementComponent::mOnGearChangedImmediate,
		&UQPWheeledVehicleMovementComponent::mTransmissionAudioEventGearChangedImmediate);
}

void UQPWheeledVehicleMovementComponent::AnnounceGear(int32 gear, FGearEvent event, FGearSound sound)
{
	AsyncTask(ENamedThreads::GameThread,
		[self = TWeakObjectPtr<UQPWheeledVehicleMovementComponent>(this), gear, event, sound]
		{
			if (UQPWheeledVehicleMovementComponent* const movement = self.Get())
			{
				(movement->*event).Broadcast(gear);
				if (movement->mEngineAudioComponent && movement->*sound)
				{
					movement->mEngineAudioComponent->PostAkEvent(movement->*sound);
				}
			}
		});
}

// Wheel state

float UQPWheeledVehicleMovementComponent::GetLargestSkidMagnitude() const
{
	float largest = 0.f;
	for (int32 i = 0; i < GetNumWheels(); ++i)
	{
		largest = FMath::Max(largest, FMath::Abs(GetWheelState(i).SkidMagnitude));
	}
	return largest;
}

float UQPWheeledVehicleMovementComponent::GetLargestSlipMagnitude() const
{
	float largest = 0.f;
	for (int32 i = 0; i < GetNumWheels(); ++i)
	{
		largest = FMath::Max(largest, GetWheelState(i).SlipMagnitude);
	}
	return largest;
}

float UQPWheeledVehicleMovementComponent::GetLargestTireLoadValue() const
{
	float largest = 0.f;
	for (const UChaosVehicleWheel* const wheel : Wheels)
	{
		largest = FMath::Max(largest, wheel->DebugNormalizedTireLoad);
	}
	return largest;
}
