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

/** Type and position of a wheel. */
USTRUCT()
struct FChaosWheelSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSubclassOf<UChaosVehicleWheel> WheelClass;
	/** Name of the bone at the center of the wheel. */
	UPROPERTY(EditAnywhere)
	FName BoneName;
	UPROPERTY(EditAnywhere)
	FVector AdditionalOffset;
};

USTRUCT()
struct ENGINE_API FVehicleEngineConfig
{
	GENERATED_BODY()

	/** Copies these settings to a configuration for the physics simulation, and returns this configuration. */
	Chaos::FSimpleEngineConfig& GetPhysicsEngineConfig();

	/** Engine torque at each RPM, as a fraction of MaxTorque. If empty, the torque is always MaxTorque. */
	UPROPERTY(EditAnywhere)
	FRuntimeFloatCurve TorqueCurve;
	/** Maximum torque of the engine, in Nm. */
	UPROPERTY(EditAnywhere)
	float MaxTorque = 300.f;
	UPROPERTY(EditAnywhere)
	float MaxRPM = 6000.f;
	UPROPERTY(EditAnywhere)
	float EngineIdleRPM = 1200.f;
	/** Moment of inertia of the engine, in kg m². Higher values slow down its acceleration while no gear is engaged. */
	UPROPERTY(EditAnywhere)
	float EngineRevUpMOI = 5.f;
	/** Decrease of the engine speed while no gear is engaged and the throttle is 0, in RPM per second. */
	UPROPERTY(EditAnywhere)
	float EngineRevDownRate = 600.f;

private:
	Chaos::FSimpleEngineConfig PEngineConfig;
};

USTRUCT()
struct ENGINE_API FVehicleTransmissionConfig
{
	GENERATED_BODY()

	/** Copies these settings to a configuration for the physics simulation, and returns this configuration. */
	Chaos::FSimpleTransmissionConfig& GetPhysicsTransmissionConfig();

	UPROPERTY(EditAnywhere)
	bool bUseAutomaticGears = true;
	/** Gear ratio of the axle. The ratio of each gear is multiplied by this value. */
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
	/** Duration of a gear change, in seconds. The engine does not drive the wheels during this time. */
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
	/** Physical material of the ground below the wheel. May be null. */
	UPROPERTY()
	TWeakObjectPtr<UPhysicalMaterial> PhysMaterial;
	/** Compression of the spring, from 0 (fully extended) to 1 (fully compressed). */
	UPROPERTY()
	float NormalizedSuspensionLength = 0.f;
	/** Force of the spring, in N. */
	UPROPERTY()
	float SpringForce = 0.f;
	/** Speed in cm/s at which the tire slides over the ground in the rolling direction. */
	UPROPERTY()
	float SlipMagnitude = 0.f;
	/** Speed in cm/s at which the tire slides sideways. Positive to the right. */
	UPROPERTY()
	float SkidMagnitude = 0.f;
	/** Current steering angle, in degrees. */
	UPROPERTY()
	float SteeringAngle = 0.f;
	UPROPERTY()
	float AngularPosition = 0.f;
};

/** Results of the last physics step. */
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

/** Data for finding the ground below the wheels. */
struct FWheelState
{
	TArray<FSuspensionTrace> Trace;
	/** Ground that was found below each wheel. */
	TArray<FHitResult> TraceResult;
};

/**
 * Physics simulation of a vehicle with wheels. TickVehicle is called in each physics step, independent of the frame rate.
 *
 * Each step has three parts:
 * 1. Find the ground below each wheel.
 * 2. Calculate the torque of engine and gearbox on the wheels.
 * 3. Push the chassis with springs, dampers and tires.
 *
 * Subclasses can override the first two parts.
 */
class ENGINE_API UChaosWheeledVehicleSimulation
{
public:
	virtual ~UChaosWheeledVehicleSimulation() = default;

	void Init(
		TUniquePtr<Chaos::FSimpleWheeledVehicle> vehicle, TArray<FVector> wheelPlaces, TArray<FWheelTraceParams> traceParams);
	/** Simulates one physics step. `chassisInBody` is the transform of the chassis relative to the physics body. */
	void TickVehicle(UWorld& world, FRigidBody& body, const FTransform& chassisInBody, float deltaTime);
	/** Resets all wheels and springs. The wheels do not rotate and do not touch the ground until the next step. */
	void Reset();
	void FillOutput(FPhysicsVehicleOutput& outOutput) const;

	/** Returns true if a wheel spins, because the force of the engine is too high for its tire. */
	bool IsWheelSpinning() const;

	TUniquePtr<Chaos::FSimpleWheeledVehicle> PVehicle;
	FControlInputs ControlInputs;
	FVehicleState VehicleState;
	FWheelState WheelState;
	FCollisionQueryParams TraceQueryParams;
	FCollisionResponseContainer TraceResponses;

protected:
	/** Searches for the ground below each wheel, and stores the results in WheelState.TraceResult. */
	virtual void PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace, FCollisionQueryParams& traceParams,
		FCollisionResponseContainer& collisionResponse, TArray<FWheelTraceParams>& wheelTraceParams);
	/** Simulates the engine and the gearbox. Sets the torque with which the engine drives each wheel. */
	virtual void ProcessMechanicalSimulation(float deltaTime);

	UWorld* World = nullptr;

private:
	void FindGround(const FTransform& chassis);
	void ApplyInput();
	void PushChassis(FRigidBody& body, const FTransform& chassis, float deltaTime);

	/** Rest position of each wheel's center, relative to the chassis. The suspension moves the wheel up and down from there. */
	TArray<FVector> WheelPlaces;
	TArray<FWheelTraceParams> WheelTraceParams;
};

/** Moves a pawn with wheels. Subclasses can replace the engine, the gearbox and the whole simulation. */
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

	// Functions that are called in this order when the physics state is created

	/** Creates a UChaosVehicleWheel for each element of WheelSetups. */
	virtual void CreateWheels();
	/** Creates a vehicle without parts, which SetupVehicle adds. Also creates VehicleSimulationPT and PVehicleOutput. */
	virtual TUniquePtr<Chaos::FSimpleWheeledVehicle> CreatePhysicsVehicle();
	/** Adds engine, gearbox, wheels and springs to the vehicle. */
	virtual void SetupVehicle(TUniquePtr<Chaos::FSimpleWheeledVehicle>& vehicle);

	void UpdateState(float deltaTime) override;
	void UpdateSimulation(float deltaTime, const FControlInputs& controlInputs) override;
	void GetSupports(TArray<FVector>& outPlaces) const override;

	/** Physics simulation of this vehicle. VehicleSimulationPT and PVehicleOutput are null while the component has no physics state. */
	TUniquePtr<UChaosWheeledVehicleSimulation> VehicleSimulationPT;
	TUniquePtr<FPhysicsVehicleOutput> PVehicleOutput;

private:
	void HandleStep(FPhysScene* scene, float deltaTime);
	/** Disables collision for the wheel bodies. Otherwise, they would carry the vehicle instead of the springs. */
	void LiftWheelBodies();
	FVector GetWheelPlace(const FChaosWheelSetup& setup) const;

	FDelegateHandle StepHandle;
	/** Transform of UpdatedPrimitive relative to its body in the physics simulation. */
	FTransform ChassisInBody;
};
