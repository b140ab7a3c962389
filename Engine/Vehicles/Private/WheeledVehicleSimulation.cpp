#include "ChaosWheeledVehicleMovementComponent.h"
#include "Engine/HitResult.h"
#include "Engine/World.h"
#include "PhysicalMaterials/PhysicalMaterial.h"
#include "Simulation/RigidBody.h"
#include "WheelContact.h"

// Wheels have no physics bodies. Instead, each wheel searches for the ground along its suspension. FWheelContact then computes the forces
// on the chassis.

void UChaosWheeledVehicleSimulation::Init(
	TUniquePtr<Chaos::FSimpleWheeledVehicle> vehicle, TArray<FVector> wheelPlaces, TArray<FWheelTraceParams> traceParams)
{
	PVehicle = MoveTemp(vehicle);
	WheelPlaces = MoveTemp(wheelPlaces);
	WheelTraceParams = MoveTemp(traceParams);
	check(PVehicle->Wheels.Num() == WheelPlaces.Num() && PVehicle->Suspension.Num() == WheelPlaces.Num());
	WheelState.Trace.SetNum(WheelPlaces.Num());
	WheelState.TraceResult.SetNum(WheelPlaces.Num());
}

void UChaosWheeledVehicleSimulation::TickVehicle(
	UWorld& world, FRigidBody& body, const FTransform& chassisInBody, float deltaTime)
{
	World = &world;
	const FTransform chassis = chassisInBody * body.GetTransform();
	FindGround(chassis);
	ApplyInput();
	ProcessMechanicalSimulation(deltaTime);
	PushChassis(body, chassis, deltaTime);
}

void UChaosWheeledVehicleSimulation::Reset()
{
	for (Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		const float torqueRatio = wheel.TorqueRatio;
		wheel = Chaos::FSimpleWheelSim(wheel.SetupPtr);
		wheel.TorqueRatio = torqueRatio;
	}
	for (Chaos::FSimpleSuspensionSim& suspension : PVehicle->Suspension)
	{
		suspension = Chaos::FSimpleSuspensionSim(suspension.SetupPtr);
	}
}

void UChaosWheeledVehicleSimulation::FindGround(const FTransform& chassis)
{
	const FVector up = chassis.GetRotation().GetAxisZ();
	for (int32 i = 0; i < WheelPlaces.Num(); ++i)
	{
		const Chaos::FSimpleSuspensionConfig& setup = PVehicle->Suspension[i].Setup();
		const FVector rest = chassis.TransformPosition(WheelPlaces[i]);
		WheelState.Trace[i] = {
			rest + up * setup.MaxRaise, rest - up * (setup.MaxDrop + PVehicle->Wheels[i].GetEffectiveRadius())};
	}
	PerformSuspensionTraces(WheelState.Trace, TraceQueryParams, TraceResponses, WheelTraceParams);

	VehicleState.NumWheelsOnGround = 0;
	for (int32 i = 0; i < WheelPlaces.Num(); ++i)
	{
		Chaos::FSimpleWheelSim& wheel = PVehicle->Wheels[i];
		Chaos::FSimpleSuspensionSim& suspension = PVehicle->Suspension[i];
		const FHitResult& hit = WheelState.TraceResult[i];
		// Also correct for sphere traces, whose start and hit are both one radius higher than those of line traces.
		const double compression = suspension.GetTravel() + wheel.GetEffectiveRadius() - hit.Distance;
		constexpr double SteepestGround = 0.2;
		wheel.bInContact = hit.bBlockingHit && compression > 0 && (hit.ImpactNormal | up) > SteepestGround;
		suspension.Compression = wheel.bInContact ? float(compression) : 0.f;
		VehicleState.NumWheelsOnGround += wheel.bInContact ? 1 : 0;
	}
	VehicleState.bVehicleInAir = VehicleState.NumWheelsOnGround == 0;
	VehicleState.bAllWheelsOnGround = VehicleState.NumWheelsOnGround == WheelPlaces.Num();
}

void UChaosWheeledVehicleSimulation::PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace,
	FCollisionQueryParams& traceParams, FCollisionResponseContainer& collisionResponse,
	TArray<FWheelTraceParams>& wheelTraceParams)
{
	const FCollisionResponseParams response(collisionResponse);
	for (int32 i = 0; i < suspensionTrace.Num(); ++i)
	{
		const FSuspensionTrace& trace = suspensionTrace[i];
		FHitResult& hit = WheelState.TraceResult[i];
		traceParams.bTraceComplex = wheelTraceParams[i].SweepType == ESweepType::ComplexSweep;
		if (wheelTraceParams[i].SweepShape == ESweepShape::Spherecast)
		{
			const float radius = PVehicle->Wheels[i].GetEffectiveRadius();
			World->SweepSingleByChannel(hit, trace.Start + trace.TraceDir() * radius, trace.End, FQuat::Identity,
				ECC_WorldDynamic, FCollisionShape::MakeSphere(radius), traceParams, response);
		}
		else
		{
			World->LineTraceSingleByChannel(hit, trace.Start, trace.End, ECC_WorldDynamic, traceParams, response);
		}
	}
}

void UChaosWheeledVehicleSimulation::ApplyInput()
{
	if (PVehicle->HasEngine())
	{
		PVehicle->GetEngine().SetThrottle(ControlInputs.ThrottleInput);
	}
	for (Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		const Chaos::FSimpleWheelConfig& setup = wheel.Setup();
		wheel.SteeringAngle = setup.MaxSteeringAngle * ControlInputs.SteeringInput;
		wheel.BrakeTorque = float(FWheelContact::NewtonMetre) *
							((setup.BrakeEnabled ? setup.MaxBrakeTorque * ControlInputs.BrakeInput : 0.f) +
								(setup.HandbrakeEnabled ? setup.HandbrakeTorque * ControlInputs.HandbrakeInput : 0.f));
	}
}

void UChaosWheeledVehicleSimulation::ProcessMechanicalSimulation(float deltaTime)
{
	if (!PVehicle->HasEngine() || !PVehicle->HasTransmission())
	{
		return;
	}
	Chaos::FSimpleEngineSim& engine = PVehicle->GetEngine();
	Chaos::FSimpleTransmissionSim& transmission = PVehicle->GetTransmission();
	float wheelRPM = 0.f;
	int32 count = 0;
	for (const Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		if (wheel.Setup().EngineEnabled && wheel.InContact())
		{
			wheelRPM += FMath::Abs(wheel.GetWheelRPM());
			++count;
		}
	}
	wheelRPM /= float(FMath::Max(count, 1));

	const bool isChanging = transmission.IsCurrentlyChangingGear();
	const bool isFree = VehicleState.bVehicleInAir || (transmission.GetCurrentGear() == 0 && !isChanging);
	const float engineRPM = FMath::Abs(transmission.GetGearRatio(transmission.GetCurrentGear()) * wheelRPM);
	// During a gear change, uses the middle between ChangeDownRPM and ChangeUpRPM. Otherwise, the next change would begin immediately.
	engine.SetEngineRPM(
		isFree, isChanging ? (transmission.Setup().ChangeUpRPM + transmission.Setup().ChangeDownRPM) / 2 : engineRPM);
	engine.Simulate(deltaTime);
	transmission.SetEngineRPM(engine.GetEngineRPM());
	transmission.SetAllowedToChangeGear(!isFree && !IsWheelSpinning());
	transmission.Simulate(deltaTime);

	const float engineTorque =
		engine.EngineStarted ? engine.GetTorqueFromRPM(engine.GetEngineRPM()) * engine.ThrottlePosition : 0.f;
	const float torque = engineRPM > engine.Setup().MaxRPM ? 0.f : transmission.GetTransmissionTorque(engineTorque);
	for (Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		const bool isDriven = wheel.Setup().EngineEnabled && wheel.InContact();
		wheel.SetDriveTorque(isDriven ? torque * float(FWheelContact::NewtonMetre) * wheel.GetTorqueRatio() : 0.f);
	}
}

bool UChaosWheeledVehicleSimulation::IsWheelSpinning() const
{
	constexpr float Spinning = 100.f;
	return PVehicle->Wheels.ContainsByPredicate([](const Chaos::FSimpleWheelSim& wheel)
		{ return wheel.Setup().EngineEnabled && wheel.InContact() && FMath::Abs(wheel.SlipSpeed) > Spinning; });
}

void UChaosWheeledVehicleSimulation::PushChassis(FRigidBody& body, const FTransform& chassis, float deltaTime)
{
	constexpr int32 Rounds = 8;
	const double share = body.GetMass() / double(WheelPlaces.Num());
	TArray<FWheelContact, TInlineAllocator<8>> contacts;
	for (int32 i = 0; i < WheelPlaces.Num(); ++i)
	{
		Chaos::FSimpleWheelSim& wheel = PVehicle->Wheels[i];
		if (wheel.InContact())
		{
			contacts.Emplace(wheel, PVehicle->Suspension[i], WheelState.TraceResult[i], body, chassis, share, deltaTime);
			continue;
		}
		const double radius = wheel.GetEffectiveRadius();
		const double slower = wheel.BrakeTorque * deltaTime / (FWheelContact::GetRimMass(wheel) * radius * radius);
		wheel.Omega = float(FMath::Sign(wheel.Omega) * FMath::Max(FMath::Abs(wheel.Omega) - slower, 0.));
		wheel.SlipSpeed = wheel.SkidSpeed = 0.f;
		PVehicle->Suspension[i].Force = 0.f;
	}
	for (int32 round = 0; round < Rounds; ++round)
	{
		for (FWheelContact& contact : contacts)
		{
			contact.Solve();
		}
	}
	for (FWheelContact& contact : contacts)
	{
		contact.Finish();
	}
	for (Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		wheel.AngularPosition = FMath::Fmod(wheel.AngularPosition + wheel.Omega * deltaTime, UE_TWO_PI);
	}
}

void UChaosWheeledVehicleSimulation::FillOutput(FPhysicsVehicleOutput& outOutput) const
{
	outOutput.Wheels.SetNum(PVehicle->Wheels.Num());
	for (int32 i = 0; i < PVehicle->Wheels.Num(); ++i)
	{
		const Chaos::FSimpleWheelSim& wheel = PVehicle->Wheels[i];
		const FHitResult& hit = WheelState.TraceResult[i];
		FWheelStatus& status = outOutput.Wheels[i];
		status.bInContact = wheel.InContact();
		status.ContactPoint = wheel.InContact() ? hit.ImpactPoint : FVector::ZeroVector;
		status.PhysMaterial = wheel.InContact() ? hit.PhysMaterial : nullptr;
		status.NormalizedSuspensionLength = PVehicle->Suspension[i].GetNormalizedLength();
		status.SpringForce = PVehicle->Suspension[i].Force;
		status.SlipMagnitude = FMath::Abs(wheel.SlipSpeed);
		status.SkidMagnitude = wheel.SkidSpeed;
		status.SteeringAngle = wheel.SteeringAngle;
		status.AngularPosition = wheel.AngularPosition;
	}
	if (PVehicle->HasTransmission())
	{
		outOutput.CurrentGear = PVehicle->Transmission[0]->GetCurrentGear();
		outOutput.TargetGear = PVehicle->Transmission[0]->GetTargetGear();
	}
	outOutput.EngineRPM = PVehicle->HasEngine() ? PVehicle->Engine[0]->GetEngineRPM() : 0.f;
}
