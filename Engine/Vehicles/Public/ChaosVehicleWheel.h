#pragma once

#include "CoreMinimal.h"
#include "SuspensionSystem.h"
#include "UObject/Object.h"
#include "WheelSystem.h"
#include "ChaosVehicleWheel.generated.h"

class UChaosWheeledVehicleMovementComponent;

/** Which of a body's collision a wheel looks for. */
UENUM()
enum class ESweepType : uint8
{
	SimpleSweep,
	ComplexSweep
};

/** What a wheel looks for ground with. */
UENUM()
enum class ESweepShape : uint8
{
	Raycast,
	Spherecast
};

/** How a vehicle's wheels of one kind are made; each of its wheels is an object of such a class. */
UCLASS(Blueprintable)
class ENGINE_API UChaosVehicleWheel : public UObject
{
	GENERATED_BODY()

public:
	/** Made from the members as they stand now. Changes of it act in the next step, but not on the members. */
	Chaos::FSimpleWheelConfig& GetPhysicsWheelConfig();
	Chaos::FSimpleSuspensionConfig& GetPhysicsSuspensionConfig();

	UPROPERTY(EditAnywhere)
	float WheelRadius = 30.f;
	UPROPERTY(EditAnywhere)
	float WheelMass = 20.f;

	/** How much of its load the tyre can hold. */
	UPROPERTY(EditAnywhere)
	float FrictionForceMultiplier = 1.f;
	/** How much of that it can hold across. */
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
	/** The engine gives no more than the tyre can hold. */
	UPROPERTY(EditAnywhere)
	bool bTractionControlEnabled = false;

	/** Degrees. */
	UPROPERTY(EditAnywhere)
	float MaxSteerAngle = 40.f;
	/** Newton metres. */
	UPROPERTY(EditAnywhere)
	float MaxBrakeTorque = 1500.f;
	UPROPERTY(EditAnywhere)
	float MaxHandBrakeTorque = 3000.f;

	/** How far the wheel goes up and down from where its bone is. */
	UPROPERTY(EditAnywhere)
	float SuspensionMaxRaise = 10.f;
	UPROPERTY(EditAnywhere)
	float SuspensionMaxDrop = 10.f;
	/** Newton for each centimetre. */
	UPROPERTY(EditAnywhere)
	float SpringRate = 250.f;
	/** 1 comes back without swinging over. */
	UPROPERTY(EditAnywhere)
	float SuspensionDampingRatio = 0.5f;

	UPROPERTY(EditAnywhere)
	ESweepType SweepType = ESweepType::SimpleSweep;
	UPROPERTY(EditAnywhere)
	ESweepShape SweepShape = ESweepShape::Raycast;

	// How it is just now

	UPROPERTY(Transient)
	int32 WheelIndex = 0;
	/** What the tyre carries; 1 is its share of the vehicle at rest. */
	UPROPERTY(Transient)
	float DebugNormalizedTireLoad = 0.f;

private:
	Chaos::FSimpleWheelConfig WheelConfig;
	Chaos::FSimpleSuspensionConfig SuspensionConfig;
};
