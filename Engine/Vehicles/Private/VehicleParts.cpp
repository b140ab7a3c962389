#include "ChaosVehicleWheel.h"
#include "ChaosWheeledVehicleMovementComponent.h"
#include "SimpleVehicle.h"

// Default simulation of the engine and the gearbox, and functions that create the configurations of all parts

namespace Chaos
{
	void FSimpleEngineSim::Simulate(float deltaTime)
	{
		if (!EngineStarted)
		{
			return;
		}
		const float before = Omega;
		if (FreeRunning)
		{
			const float up = GetTorqueFromRPM(CurrentRPM) / Setup().EngineRevUpMOI * ThrottlePosition;
			const float down = RPMToOmega(Setup().EngineRevDownRate) * (1 - ThrottlePosition);
			Omega += (up - down) * deltaTime;
		}
		else
		{
			// The engine gradually reaches the speed that the wheels require, as if there was a clutch.
			constexpr float Follow = 4.f;
			Omega += (TargetSpeed - Omega) * FMath::Min(Follow * deltaTime, 1.f);
		}
		Omega = FMath::Clamp(Omega, RPMToOmega(Setup().EngineIdleRPM), RPMToOmega(Setup().MaxRPM));
		CurrentRPM = OmegaToRPM(Omega);
		RateOfChange = deltaTime > 0 ? (Omega - before) / deltaTime : 0.f;
	}

	float FSimpleEngineSim::GetTorqueFromRPM(float rpm, bool limitRPM) const
	{
		return limitRPM && rpm > Setup().MaxRPM ? 0.f : Setup().MaxTorque * Setup().TorqueCurve.Eval(rpm, 1.f);
	}

	void FSimpleEngineSim::SetEngineRPM(bool freeRunning, float rpm)
	{
		FreeRunning = freeRunning;
		TargetSpeed = RPMToOmega(rpm);
	}

	void FSimpleTransmissionSim::SetGear(int32 gear, bool immediate)
	{
		CorrectGearInputRange(gear);
		TargetGear = gear;
		if (TargetGear == CurrentGear)
		{
			return;
		}
		if (immediate || Setup().GearChangeTime <= 0)
		{
			CurrentGear = TargetGear;
			CurrentGearChangeTime = 0.f;
		}
		else
		{
			CurrentGear = 0;
			CurrentGearChangeTime = Setup().GearChangeTime;
		}
	}

	void FSimpleTransmissionSim::Simulate(float deltaTime)
	{
		if (Setup().TransmissionType == Automatic && !IsCurrentlyChangingGear() && AllowedToChangeGear)
		{
			if (EngineRPM >= Setup().ChangeUpRPM && CurrentGear > 0)
			{
				ChangeUp();
			}
			else if (EngineRPM <= Setup().ChangeDownRPM && CurrentGear > 1)
			{
				ChangeDown();
			}
		}
		if (IsCurrentlyChangingGear())
		{
			CurrentGearChangeTime -= deltaTime;
			if (CurrentGearChangeTime <= 0)
			{
				CurrentGearChangeTime = 0.f;
				CurrentGear = TargetGear;
			}
		}
	}

	void FSimpleTransmissionSim::CorrectGearInputRange(int32& gear) const
	{
		gear = FMath::Clamp(gear, -Setup().ReverseRatios.Num(), Setup().ForwardRatios.Num());
	}

	float FSimpleTransmissionSim::GetGearRatio(int32 gear) const
	{
		CorrectGearInputRange(gear);
		if (gear == 0)
		{
			return 0.f;
		}
		return (gear > 0 ? Setup().ForwardRatios[gear - 1] : -Setup().ReverseRatios[-gear - 1]) * Setup().FinalDriveRatio;
	}
}

Chaos::FSimpleEngineConfig& FVehicleEngineConfig::GetPhysicsEngineConfig()
{
	PEngineConfig.TorqueCurve = *TorqueCurve.GetRichCurveConst();
	PEngineConfig.MaxTorque = MaxTorque;
	PEngineConfig.MaxRPM = MaxRPM;
	PEngineConfig.EngineIdleRPM = EngineIdleRPM;
	PEngineConfig.EngineRevUpMOI = FMath::Max(EngineRevUpMOI, 0.01f);
	PEngineConfig.EngineRevDownRate = EngineRevDownRate;
	return PEngineConfig;
}

Chaos::FSimpleTransmissionConfig& FVehicleTransmissionConfig::GetPhysicsTransmissionConfig()
{
	PTransmissionConfig.TransmissionType = bUseAutomaticGears ? Chaos::Automatic : Chaos::Manual;
	PTransmissionConfig.ChangeUpRPM = ChangeUpRPM;
	PTransmissionConfig.ChangeDownRPM = ChangeDownRPM;
	PTransmissionConfig.GearChangeTime = GearChangeTime;
	PTransmissionConfig.ForwardRatios = ForwardGearRatios;
	PTransmissionConfig.ReverseRatios = ReverseGearRatios;
	PTransmissionConfig.FinalDriveRatio = FinalRatio;
	return PTransmissionConfig;
}

Chaos::FSimpleWheelConfig& UChaosVehicleWheel::GetPhysicsWheelConfig()
{
	WheelConfig.WheelRadius = FMath::Max(WheelRadius, 1.f);
	WheelConfig.WheelMass = FMath::Max(WheelMass, 0.1f);
	WheelConfig.MaxSteeringAngle = bAffectedBySteering ? MaxSteerAngle : 0.f;
	WheelConfig.MaxBrakeTorque = MaxBrakeTorque;
	WheelConfig.HandbrakeTorque = MaxHandBrakeTorque;
	WheelConfig.FrictionMultiplier = FrictionForceMultiplier;
	WheelConfig.SideSlipModifier = SideSlipModifier;
	WheelConfig.BrakeEnabled = bAffectedByBrake;
	WheelConfig.HandbrakeEnabled = bAffectedByHandbrake;
	WheelConfig.EngineEnabled = bAffectedByEngine;
	WheelConfig.TractionControlEnabled = bTractionControlEnabled;
	return WheelConfig;
}

Chaos::FSimpleSuspensionConfig& UChaosVehicleWheel::GetPhysicsSuspensionConfig()
{
	SuspensionConfig.MaxRaise = FMath::Max(SuspensionMaxRaise, 0.f);
	SuspensionConfig.MaxDrop = FMath::Max(SuspensionMaxDrop, 0.f);
	SuspensionConfig.SpringRate = SpringRate;
	SuspensionConfig.DampingRatio = SuspensionDampingRatio;
	return SuspensionConfig;
}
