#pragma once

#include "CoreMinimal.h"
#include "SuspensionSystem.h"
#include "UObject/Object.h"
#include "WheelSystem.h"
#include "ChaosVehicleWheel.generated.h"

class UChaosWheeledVehicleMovementComponent;

/** Determines whether a wheel collides with the simple or the exact shape of objects on the ground. */
UENUM()
enum class ESweepType : uint8
{
	SimpleSweep,
	ComplexSweep
};

/** Shape that is moved along the suspension to find the ground below a wheel. */
UENUM()
enum class ESweepShape : uint8
{
	Raycast,
	Spherecast
};

/** Settings of one wheel. Each type of wheel is a subclass with its own default values. */
UCLASS(Blueprintable)
class ENGINE_API UChaosVehicleWheel : public UObject
{
	GENERATED_BODY()

public:
	/** Return the settings for the physics simulation. Each call updates them from the members of this class. */
	Chaos::FSimpleWheelConfig& GetPhysicsWheelConfig();
	Chaos::FSimpleSuspensionConfig& GetPhysicsSuspensionConfig();

	UPROPERTY(EditAnywhere)
	float WheelRadius = 30.f;
	UPROPERTY(EditAnywhere)
	float WheelMass = 20.f;

	/** Friction coefficient of the tire: its maximum force divided by the load on it. */
	UPROPERTY(EditAnywhere)
	float FrictionForceMultiplier = 1.f;
	/** Friction of the tire to the side, relative to its friction in the forward direction. */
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
	/** True if the force of the engine is limited so that the wheel does not spin. */
	UPROPERTY(EditAnywhere)
	bool bTractionControlEnabled = false;

	/** Maximum steering angle, in degrees. */
	UPROPERTY(EditAnywhere)
	float MaxSteerAngle = 40.f;
	/** Maximum torque of the brake, in Nm. */
	UPROPERTY(EditAnywhere)
	float MaxBrakeTorque = 1500.f;
	UPROPERTY(EditAnywhere)
	float MaxHandBrakeTorque = 3000.f;

	/** Distances that the wheel can move up and down from the position of its bone, in cm. */
	UPROPERTY(EditAnywhere)
	float SuspensionMaxRaise = 10.f;
	UPROPERTY(EditAnywhere)
	float SuspensionMaxDrop = 10.f;
	/** Stiffness of the spring, in N/cm. */
	UPROPERTY(EditAnywhere)
	float SpringRate = 250.f;
	/** Damping of the spring. At 1 or higher, the spring does not oscillate. */
	UPROPERTY(EditAnywhere)
	float SuspensionDampingRatio = 0.5f;

	UPROPERTY(EditAnywhere)
	ESweepType SweepType = ESweepType::SimpleSweep;
	UPROPERTY(EditAnywhere)
	ESweepShape SweepShape = ESweepShape::Raycast;

	// Values that the vehicle sets

	UPROPERTY(Transient)
	int32 WheelIndex = 0;
	/** Load on the tire, relative to its load when the vehicle is at rest. */
	UPROPERTY(Transient)
	float DebugNormalizedTireLoad = 0.f;

private:
	Chaos::FSimpleWheelConfig WheelConfig;
	Chaos::FSimpleSuspensionConfig SuspensionConfig;
};
