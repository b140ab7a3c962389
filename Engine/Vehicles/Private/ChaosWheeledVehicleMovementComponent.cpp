#include "ChaosWheeledVehicleMovementComponent.h"

#include "Components/SkeletalMeshComponent.h"
#include "Engine/World.h"
#include "EngineLogs.h"
#include "PhysicsEngine/PhysScene.h"
#include "Simulation/RigidBody.h"

UChaosWheeledVehicleMovementComponent::UChaosWheeledVehicleMovementComponent(const FObjectInitializer& initializer)
	: Super(initializer)
{
}

UChaosWheeledVehicleMovementComponent::~UChaosWheeledVehicleMovementComponent() = default;

void UChaosWheeledVehicleMovementComponent::OnCreatePhysicsState()
{
	Super::OnCreatePhysicsState();
	CreateWheels();
	TUniquePtr<Chaos::FSimpleWheeledVehicle> vehicle = CreatePhysicsVehicle();
	SetupVehicle(vehicle);

	TArray<FVector> places;
	TArray<FWheelTraceParams> traceParams;
	for (int32 i = 0; i < Wheels.Num(); ++i)
	{
		places.Add(GetWheelPlace(WheelSetups[i]));
		traceParams.Add({Wheels[i]->SweepType, Wheels[i]->SweepShape});
	}
	VehicleSimulationPT->Init(MoveTemp(vehicle), MoveTemp(places), MoveTemp(traceParams));
	VehicleSimulationPT->FillOutput(*PVehicleOutput);
	StepHandle =
		GetWorld()->GetPhysicsScene()->OnPhysSceneStep.AddUObject(this, &UChaosWheeledVehicleMovementComponent::HandleStep);
}

void UChaosWheeledVehicleMovementComponent::OnDestroyPhysicsState()
{
	GetWorld()->GetPhysicsScene()->OnPhysSceneStep.Remove(StepHandle);
	VehicleSimulationPT.Reset();
	PVehicleOutput.Reset();
	Wheels.Empty();
	Super::OnDestroyPhysicsState();
}

void UChaosWheeledVehicleMovementComponent::CreateWheels()
{
	Wheels.Empty();
	for (const FChaosWheelSetup& setup : WheelSetups)
	{
		UClass* const type = setup.WheelClass ? setup.WheelClass.Get() : UChaosVehicleWheel::StaticClass();
		UChaosVehicleWheel* const wheel = NewObject<UChaosVehicleWheel>(this, type);
		wheel->WheelIndex = Wheels.Add(wheel);
	}
}

TUniquePtr<Chaos::FSimpleWheeledVehicle> UChaosWheeledVehicleMovementComponent::CreatePhysicsVehicle()
{
	VehicleSimulationPT = MakeUnique<UChaosWheeledVehicleSimulation>();
	PVehicleOutput = MakeUnique<FPhysicsVehicleOutput>();
	return MakeUnique<Chaos::FSimpleWheeledVehicle>();
}

void UChaosWheeledVehicleMovementComponent::SetupVehicle(TUniquePtr<Chaos::FSimpleWheeledVehicle>& vehicle)
{
	vehicle->Engine.Add(MakeUnique<Chaos::FSimpleEngineSim>(&EngineSetup.GetPhysicsEngineConfig()));
	vehicle->Transmission.Add(MakeUnique<Chaos::FSimpleTransmissionSim>(&TransmissionSetup.GetPhysicsTransmissionConfig()));
	int32 driven = 0;
	for (UChaosVehicleWheel* const wheel : Wheels)
	{
		vehicle->Wheels.Add(Chaos::FSimpleWheelSim(&wheel->GetPhysicsWheelConfig()));
		vehicle->Suspension.Add(Chaos::FSimpleSuspensionSim(&wheel->GetPhysicsSuspensionConfig()));
		driven += wheel->bAffectedByEngine ? 1 : 0;
	}
	for (Chaos::FSimpleWheelSim& wheel : vehicle->Wheels)
	{
		wheel.TorqueRatio = wheel.Setup().EngineEnabled ? 1.f / float(driven) : 0.f;
	}
}

FVector UChaosWheeledVehicleMovementComponent::GetWheelPlace(const FChaosWheelSetup& setup) const
{
	const USkeletalMeshComponent* const mesh = GetMesh();
	if (!setup.BoneName.IsNone() && !mesh->DoesSocketExist(setup.BoneName))
	{
		UE_LOG(LogVehicle, Warning, TEXT("%s has a wheel at the bone %s, which its mesh does not have"), *GetFullName(),
			*setup.BoneName.ToString());
	}
	return mesh->GetSocketTransform(setup.BoneName, RTS_Component).GetLocation() + setup.AdditionalOffset;
}

void UChaosWheeledVehicleMovementComponent::LiftWheelBodies()
{
	for (const FChaosWheelSetup& setup : WheelSetups)
	{
		FBodyInstance* const body = setup.BoneName.IsNone() ? nullptr : GetMesh()->GetBodyInstance(setup.BoneName);
		if (body)
		{
			body->SetResponseToAllChannels(ECR_Ignore);
		}
	}
}

void UChaosWheeledVehicleMovementComponent::UpdateState(float deltaTime)
{
	VehicleState.NumWheelsOnGround = 0;
	for (const FWheelStatus& wheel : PVehicleOutput->Wheels)
	{
		VehicleState.NumWheelsOnGround += wheel.bInContact ? 1 : 0;
	}
	VehicleState.bAllWheelsOnGround = VehicleState.NumWheelsOnGround == PVehicleOutput->Wheels.Num();
	VehicleState.bVehicleInAir = !VehicleState.bAllWheelsOnGround;

	// Throttle and brake also change between the forward and reverse gears, if the vehicle is slow enough.
	constexpr float DirectionChangeSpeed = 83.f;
	if (RawBrakeInput > RawThrottleInput && bReverseAsBrake && GetTargetGear() >= 0 &&
		VehicleState.ForwardSpeed < DirectionChangeSpeed)
	{
		SetTargetGear(-1, true);
	}
	else if (RawThrottleInput > RawBrakeInput && GetTargetGear() <= 0 && VehicleState.ForwardSpeed > -DirectionChangeSpeed)
	{
		SetTargetGear(1, true);
	}
	Super::UpdateState(deltaTime);
}

void UChaosWheeledVehicleMovementComponent::SetTargetGear(int32 gear, bool immediate)
{
	if (VehicleSimulationPT && VehicleSimulationPT->PVehicle->HasTransmission())
	{
		VehicleSimulationPT->PVehicle->GetTransmission().SetGear(gear, immediate);
		VehicleSimulationPT->FillOutput(*PVehicleOutput);
	}
}

void UChaosWheeledVehicleMovementComponent::UpdateSimulation(float, const FControlInputs& controlInputs)
{
	LiftWheelBodies();
	UChaosWheeledVehicleSimulation& simulation = *VehicleSimulationPT;
	simulation.ControlInputs = controlInputs;
	simulation.TraceQueryParams = FCollisionQueryParams(TEXT("Suspension"), false, GetOwner());
	simulation.TraceQueryParams.bReturnPhysicalMaterial = true;
	// Ignores bodies that overlap the start of a trace. Otherwise, a wheel could detect a wall as ground.
	simulation.TraceQueryParams.bFindInitialOverlaps = false;
	simulation.TraceResponses = UpdatedPrimitive->BodyInstance.GetResponseToChannels();
	// Ignores characters. Otherwise, a character under a wheel would count as ground and lift the vehicle.
	simulation.TraceResponses.SetResponse(ECC_Pawn, ECR_Ignore);
	if (const FRigidBody* const rigid = UpdatedPrimitive->BodyInstance.Rigid)
	{
		ChassisInBody = UpdatedPrimitive->GetComponentTransform().GetRelativeTransform(rigid->GetTransform());
	}
}

void UChaosWheeledVehicleMovementComponent::HandleStep(FPhysScene*, float deltaTime)
{
	FRigidBody* const rigid = UpdatedPrimitive ? UpdatedPrimitive->BodyInstance.Rigid : nullptr;
	if (rigid && rigid->IsAwake())
	{
		VehicleSimulationPT->TickVehicle(*GetWorld(), *rigid, ChassisInBody, deltaTime);
		VehicleSimulationPT->FillOutput(*PVehicleOutput);
		const float share = Mass * FMath::Abs(GetGravityZ()) / 100 / float(Wheels.Num());
		for (UChaosVehicleWheel* const wheel : Wheels)
		{
			wheel->DebugNormalizedTireLoad = PVehicleOutput->Wheels[wheel->WheelIndex].SpringForce / share;
		}
	}
}

void UChaosWheeledVehicleMovementComponent::GetSupports(TArray<FVector>& outPlaces) const
{
	for (const FWheelStatus& wheel : PVehicleOutput->Wheels)
	{
		if (wheel.bInContact)
		{
			outPlaces.Add(wheel.ContactPoint);
		}
	}
}

const FWheelStatus& UChaosWheeledVehicleMovementComponent::GetWheelState(int32 wheel) const
{
	static const FWheelStatus None;
	return PVehicleOutput && PVehicleOutput->Wheels.IsValidIndex(wheel) ? PVehicleOutput->Wheels[wheel] : None;
}

void UChaosWheeledVehicleMovementComponent::ResetVehicle()
{
	Super::ResetVehicle();
	if (VehicleSimulationPT)
	{
		VehicleSimulationPT->Reset();
	}
}
