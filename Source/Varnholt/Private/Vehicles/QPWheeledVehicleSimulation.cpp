#include "Vehicles/QPWheeledVehicleSimulation.h"

#include "Engine/World.h"

void UQPWheeledVehicleSimulation::PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace,
	FCollisionQueryParams& traceParams, FCollisionResponseContainer& collisionResponse,
	TArray<FWheelTraceParams>& wheelTraceParams)
{
	const FCollisionResponseParams response(collisionResponse);
	for (int32 i = 0; i < suspensionTrace.Num(); ++i)
	{
		const FVector& start = suspensionTrace[i].Start;
		const FVector& end = suspensionTrace[i].End;
		FHitResult& hit = WheelState.TraceResult[i];
		traceParams.bTraceComplex = wheelTraceParams[i].SweepType == ESweepType::ComplexSweep;
		if (wheelTraceParams[i].SweepShape == ESweepShape::Spherecast)
		{
			// Starts one radius higher, so that the lowest point of the sphere is at `start`.
			const float radius = PVehicle->Wheels[i].GetEffectiveRadius();
			World->SweepSingleByChannel(hit, start + (start - end).GetSafeNormal() * radius, end, FQuat::Identity,
				ECC_WorldDynamic, FCollisionShape::MakeSphere(radius), traceParams, response);
		}
		else
		{
			World->LineTraceSingleByChannel(hit, start, end, ECC_WorldDynamic, traceParams, response);
		}
	}
}

void UQPWheeledVehicleSimulation::ProcessMechanicalSimulation(float deltaTime)
{
	if (!PVehicle->HasEngine())
	{
		return;
	}
	Chaos::FSimpleEngineSim& engine = PVehicle->GetEngine();
	Chaos::FSimpleTransmissionSim& transmission = PVehicle->GetTransmission();

	float wheelRPM = 0.f;
	int32 driven = 0;
	for (const Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		if (wheel.Setup().EngineEnabled && wheel.InContact())
		{
			wheelRPM += FMath::Abs(wheel.GetWheelRPM());
			++driven;
		}
	}
	wheelRPM /= float(FMath::Max(driven, 1));

	const int32 gear = transmission.GetCurrentGear();
	const bool isShifting = gear != transmission.GetTargetGear();
	const float upRPM = transmission.Setup().ChangeUpRPM;
	const float downRPM = transmission.Setup().ChangeDownRPM;
	// While shifting, uses an RPM between the two shift points, which triggers no further gear change.
	const float rpmFromWheels =
		isShifting ? downRPM + (upRPM - downRPM) * 0.5f : FMath::Abs(transmission.GetGearRatio(gear) * wheelRPM);

	const bool isInAir = VehicleState.bVehicleInAir;
	const bool isOutOfGear = isInAir || (gear == 0 && !isShifting);
	const float idleRPM = engine.Setup().EngineIdleRPM;
	const float freeRPM = FMath::TruncToFloat(idleRPM + (engine.Setup().MaxRPM - idleRPM) * engine.ThrottlePosition);
	engine.SetEngineRPM(isOutOfGear, isInAir ? freeRPM : rpmFromWheels);
	engine.Simulate(deltaTime);

	transmission.SetEngineRPM(engine.GetEngineRPM());
	transmission.SetAllowedToChangeGear(!isOutOfGear && !IsWheelSpinning());
	transmission.Simulate(deltaTime);

	const float engineTorque =
		engine.EngineStarted ? engine.GetTorqueFromRPM(engine.GetEngineRPM(), true) * engine.ThrottlePosition : 0.f;
	const float torque = rpmFromWheels > engine.Setup().MaxRPM ? 0.f : transmission.GetTransmissionTorque(engineTorque);
	constexpr float NewtonMetre = 10000.f;
	for (Chaos::FSimpleWheelSim& wheel : PVehicle->Wheels)
	{
		const bool isDriven = wheel.Setup().EngineEnabled && wheel.InContact();
		wheel.SetDriveTorque(isDriven ? torque * NewtonMetre * wheel.GetTorqueRatio() : 0.f);
	}
}
