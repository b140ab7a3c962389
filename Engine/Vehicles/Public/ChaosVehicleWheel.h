#pragma once

#include "CoreMinimal.h"
#include "SuspensionSystem.h"
#include "UObject/Object.h"
#include "WheelSystem.h"
#include "ChaosVehicleWheel.generated.h"

class UChaosWheeledVehicleMovementComponent;

/** Which collision of a body a wheel detects. */
UENUM()
enum class ESweepType : uint8
{
	SimpleSweep,
	ComplexSweep
};

/** Shape with which a wheel searches for the ground. */
UENUM()
enum class ESweepShape : uint8
{
	Raycast,
	Spherecast
};

/** Settings of a kind of wheel. Each wheel of a vehicle is an object of such a class. */
UCLASS(Blueprintable)
class ENGINE_API UChaosVehicleWheel : public UObject
{
	GENERATED_BODY()

public:
	/**
	 * Both functions create the configuration from the members. Changes to the result take effect in the next step, but do not change the
	 * members.
	 */
	Chaos::FSimpleWheelConfig& GetPhysicsWheelConfig();
	Chaos::FSimpleSuspensionConfig& GetPhysicsSuspensionConfig();

	UPROPERTY(EditAnywhere)
	float WheelRadius = 30.f;
	UPROPERTY(EditAnywhere)
	float WheelMass = 20.f;

	/** Friction: largest tire force divided by the load on the tire. */
	UPROPERTY(EditAnywhere)
	float FrictionForceMultiplier = 1.f;
	/** Sideways friction as a fraction of FrictionForceMultiplier. */
	UPROPERTY(EditAnywhere)
	float SideSlipModifier = 1.f;

	UPROPERTY(EditAnywhere)
	bool bAffectedByBrake = true;
	UPROPERTY(EditAnywhere)
	bool bAffectedByHandbrake = false;
	UPROPERTY(EditAnywhere)
	bool bAffectedByEngine = false;
	UPROPERTY(EditAnywhere)
	bool bAffectedBySteering = false;
	/** Limits the engine's torque to what the tire can transfer. */
	UPROPERTY(EditAnywhere)
	bool bTractionControlEnabled = false;

	/** In degrees. */
	UPROPERTY(EditAnywhere)
	float MaxSteerAngle = 40.f;
	/** In newton meters. */
	UPROPERTY(EditAnywhere)
	float MaxBrakeTorque = 1500.f;
	UPROPERTY(EditAnywhere)
	float MaxHandBrakeTorque = 3000.f;

	/** Distance that the wheel can move up and down from the position of its bone, in cm. */
	UPROPERTY(EditAnywhere)
	float SuspensionMaxRaise = 10.f;
	UPROPERTY(EditAnywhere)
	float SuspensionMaxDrop = 10.f;
	/** In newtons per cm. */
	UPROPERTY(EditAnywhere)
	float SpringRate = 250.f;
	/** With 1, the spring returns without oscillating. */
	UPROPERTY(EditAnywhere)
	float SuspensionDampingRatio = 0.5f;

	UPROPERTY(EditAnywhere)
	ESweepType SweepType = ESweepType::SimpleSweep;
	UPROPERTY(EditAnywhere)
	ESweepShape SweepShape = ESweepShape::Raycast;

	// Current state

	UPROPERTY(Transient)
	int32 WheelIndex = 0;
	/** Load on the tire. 1 is the wheel's share of the vehicle's weight at rest. */
	UPROPERTY(Transient)
	float DebugNormalizedTireLoad = 0.f;

private:
	Chaos::FSimpleWheelConfig WheelConfig;
	Chaos::FSimpleSuspensionConfig SuspensionConfig;
};
