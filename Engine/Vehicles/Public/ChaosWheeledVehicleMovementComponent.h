#pragma once

#include "ChaosVehicleMovementComponent.h"
#include "ChaosVehicleWheel.h"
#include "CollisionQueryParams.h"
#include "Curves/CurveFloat.h"
#include "SimpleVehicle.h"
#include "Templates/SubclassOf.h"
#include "ChaosWheeledVehicleMovementComponent.generated.h"

class FRigidBody;
class UPhysicalMaterial;

/** Settings and position of a wheel. */
USTRUCT()
struct FChaosWheelSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSubclassOf<UChaosVehicleWheel> WheelClass;
	/** Bone of the wheel in the mesh. */
	UPROPERTY(EditAnywhere)
	FName BoneName;
	UPROPERTY(EditAnywhere)
	FVector AdditionalOffset;
};

USTRUCT()
struct ENGINE_API FVehicleEngineConfig
{
	GENERATED_BODY()

	/** Creates the configuration from the members. */
	Chaos::FSimpleEngineConfig& GetPhysicsEngineConfig();

	/** Fraction of the maximum torque at each RPM. Without keys, it is always 1. */
	UPROPERTY(EditAnywhere)
	FRuntimeFloatCurve TorqueCurve;
	/** In newton meters. */
	UPROPERTY(EditAnywhere)
	float MaxTorque = 300.f;
	UPROPERTY(EditAnywhere)
	float MaxRPM = 6000.f;
	UPROPERTY(EditAnywhere)
	float EngineIdleRPM = 1200.f;
	/** Moment of inertia when the engine revs up without a gear. */
	UPROPERTY(EditAnywhere)
	float EngineRevUpMOI = 5.f;
	/** RPM lost per second without throttle. */
	UPROPERTY(EditAnywhere)
	float EngineRevDownRate = 600.f;

private:
	Chaos::FSimpleEngineConfig PEngineConfig;
};

USTRUCT()
struct ENGINE_API FVehicleTransmissionConfig
{
	GENERATED_BODY()

	/** Creates the configuration from the members. */
	Chaos::FSimpleTransmissionConfig& GetPhysicsTransmissionConfig();

	UPROPERTY(EditAnywhere)
	bool bUseAutomaticGears = true;
	/** Applies to all gears. */
	UPROPERTY(EditAnywhere)
	float FinalRatio = 3.08f;
	UPROPERTY(EditAnywhere)
	TArray<float> ForwardGearRatios = {2.85f, 2.02f, 1.35f, 1.f};
	UPROPERTY(EditAnywhere)
	TArray<float> ReverseGearRatios = {2.86f};
	UPROPERTY(EditAnywhere)
	float ChangeUpRPM = 4500.f;
	UPROPERTY(EditAnywhere)
	float ChangeDownRPM = 2000.f;
	/** Seconds in neutral during a gear change. */
	UPROPERTY(EditAnywhere)
	float GearChangeTime = 0.4f;

private:
	Chaos::FSimpleTransmissionConfig PTransmissionConfig;
};

USTRUCT()
struct FWheelStatus
{
	GENERATED_BODY()

	UPROPERTY()
	bool bInContact = false;
	UPROPERTY()
	FVector ContactPoint;
	/** Null if the ground has no physical material. */
	UPROPERTY()
	TWeakObjectPtr<UPhysicalMaterial> PhysMaterial;
	/** 0 when fully extended, 1 when fully compressed. */
	UPROPERTY()
	float NormalizedSuspensionLength = 0.f;
	/** In newtons. */
	UPROPERTY()
	float SpringForce = 0.f;
	/** Speed in cm per second at which the tire slips along its direction (slip) and to the right (skid). */
	UPROPERTY()
	float SlipMagnitude = 0.f;
	UPROPERTY()
	float SkidMagnitude = 0.f;
	/** In degrees. */
	UPROPERTY()
	float SteeringAngle = 0.f;
	UPROPERTY()
	float AngularPosition = 0.f;
};

/** Results of the simulation in the last frame. */
struct FPhysicsVehicleOutput
{
	TArray<FWheelStatus> Wheels;
	int32 CurrentGear = 0;
	int32 TargetGear = 0;
	float EngineRPM = 0.f;
};

struct FWheelTraceParams
{
	ESweepType SweepType = ESweepType::SimpleSweep;
	ESweepShape SweepShape = ESweepShape::Raycast;
};

/** State of the wheels within a step. */
struct FWheelState
{
	TArray<FSuspensionTrace> Trace;
	/** Ground below each wheel. */
	TArray<FHitResult> TraceResult;
};

/**
 * Simulation of a wheeled vehicle. Called in each physics step, so that springs and tires do not depend on the frame rate.
 *
 * In each step, the wheels find the ground, then engine and gearbox drive them, and then springs, dampers and tires push the chassis.
 * Subclasses can replace the first two parts.
 */
class ENGINE_API UChaosWheeledVehicleSimulation
{
public:
	virtual ~UChaosWheeledVehicleSimulation() = default;

	void Init(
		TUniquePtr<Chaos::FSimpleWheeledVehicle> vehicle, TArray<FVector> wheelPlaces, TArray<FWheelTraceParams> traceParams);
	/** Simulates a step. chassisInBody is the transform of the chassis relative to the body. */
	void TickVehicle(UWorld& world, FRigidBody& body, const FTransform& chassisInBody, float deltaTime);
	/** Resets wheels and springs to their state in the air. */
	void Reset();
	void FillOutput(FPhysicsVehicleOutput& outOutput) const;

	/** Returns true if the engine turns a wheel faster than its tire can hold. */
	bool IsWheelSpinning() const;

	TUniquePtr<Chaos::FSimpleWheeledVehicle> PVehicle;
	FControlInputs ControlInputs;
	FVehicleState VehicleState;
	FWheelState WheelState;
	FCollisionQueryParams TraceQueryParams;
	FCollisionResponseContainer TraceResponses;

protected:
	/** Finds the ground and writes one hit for each wheel to WheelState. */
	virtual void PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace, FCollisionQueryParams& traceParams,
		FCollisionResponseContainer& collisionResponse, TArray<FWheelTraceParams>& wheelTraceParams);
	/** Simulates engine and gearbox, and sets the drive torque of each wheel. */
	virtual void ProcessMechanicalSimulation(float deltaTime);

	UWorld* World = nullptr;

private:
	void FindGround(const FTransform& chassis);
	void ApplyInput();
	void PushChassis(FRigidBody& body, const FTransform& chassis, float deltaTime);

	/** Positions of the wheels' bones, relative to the chassis. */
	TArray<FVector> WheelPlaces;
	TArray<FWheelTraceParams> WheelTraceParams;
};

/** Moves a pawn whose mesh has wheels. Subclasses can replace engine, gearbox and simulation. */
UCLASS(Blueprintable)
class ENGINE_API UChaosWheeledVehicleMovementComponent : public UChaosVehicleMovementComponent
{
	GENERATED_BODY()

public:
	UChaosWheeledVehicleMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UChaosWheeledVehicleMovementComponent();

	int32 GetNumWheels() const { return Wheels.Num(); }
	const FWheelStatus& GetWheelState(int32 wheel) const;
	int32 GetCurrentGear() const override { return PVehicleOutput ? PVehicleOutput->CurrentGear : 0; }
	int32 GetTargetGear() const override { return PVehicleOutput ? PVehicleOutput->TargetGear : 0; }
	void SetTargetGear(int32 gear, bool immediate) override;
	float GetEngineRotationSpeed() const { return PVehicleOutput ? PVehicleOutput->EngineRPM : 0.f; }
	void ResetVehicle() override;

	UPROPERTY(EditAnywhere)
	TArray<FChaosWheelSetup> WheelSetups;
	UPROPERTY(EditAnywhere)
	FVehicleEngineConfig EngineSetup;
	UPROPERTY(EditAnywhere)
	FVehicleTransmissionConfig TransmissionSetup;
	UPROPERTY(Transient)
	TArray<TObjectPtr<UChaosVehicleWheel>> Wheels;

protected:
	void OnCreatePhysicsState() override;
	void OnDestroyPhysicsState() override;

	// Called in this order when the physics state is created

	/** Creates a wheel object for each wheel setup. */
	virtual void CreateWheels();
	/** Creates the vehicle, the simulation and its output. */
	virtual TUniquePtr<Chaos::FSimpleWheeledVehicle> CreatePhysicsVehicle();
	/** Adds the parts to the vehicle. */
	virtual void SetupVehicle(TUniquePtr<Chaos::FSimpleWheeledVehicle>& vehicle);

	void UpdateState(float deltaTime) override;
	void UpdateSimulation(float deltaTime, const FControlInputs& controlInputs) override;
	void GetSupports(TArray<FVector>& outPlaces) const override;

	/** Null while there is no physics state, like PVehicleOutput. */
	TUniquePtr<UChaosWheeledVehicleSimulation> VehicleSimulationPT;
	TUniquePtr<FPhysicsVehicleOutput> PVehicleOutput;

private:
	void HandleStep(FPhysScene* scene, float deltaTime);
	/** Disables collision for the bodies of wheels, because they would carry the chassis instead of the springs. */
	void LiftWheelBodies();
	FVector GetWheelPlace(const FChaosWheelSetup& setup) const;

	FDelegateHandle StepHandle;
	/** Transform of the chassis relative to the simulated body. */
	FTransform ChassisInBody;
};
