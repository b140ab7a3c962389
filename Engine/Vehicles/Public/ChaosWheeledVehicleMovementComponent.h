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

/** A wheel of a vehicle: how it is made, and where it sits. */
USTRUCT()
struct FChaosWheelSetup
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere)
	TSubclassOf<UChaosVehicleWheel> WheelClass;
	/** The wheel's bone in the mesh. */
	UPROPERTY(EditAnywhere)
	FName BoneName;
	UPROPERTY(EditAnywhere)
	FVector AdditionalOffset;
};

USTRUCT()
struct ENGINE_API FVehicleEngineConfig
{
	GENERATED_BODY()

	/** Made from the members as they stand now. */
	Chaos::FSimpleEngineConfig& GetPhysicsEngineConfig();

	/** The share of the greatest torque at each RPM. Without keys it is the same at all. */
	UPROPERTY(EditAnywhere)
	FRuntimeFloatCurve TorqueCurve;
	/** Newton metres. */
	UPROPERTY(EditAnywhere)
	float MaxTorque = 300.f;
	UPROPERTY(EditAnywhere)
	float MaxRPM = 6000.f;
	UPROPERTY(EditAnywhere)
	float EngineIdleRPM = 1200.f;
	/** How hard it is to rev up out of gear. */
	UPROPERTY(EditAnywhere)
	float EngineRevUpMOI = 5.f;
	/** RPM lost in a second without throttle. */
	UPROPERTY(EditAnywhere)
	float EngineRevDownRate = 600.f;

private:
	Chaos::FSimpleEngineConfig PEngineConfig;
};

USTRUCT()
struct ENGINE_API FVehicleTransmissionConfig
{
	GENERATED_BODY()

	/** Made from the members as they stand now. */
	Chaos::FSimpleTransmissionConfig& GetPhysicsTransmissionConfig();

	UPROPERTY(EditAnywhere)
	bool bUseAutomaticGears = true;
	/** Counts in all gears. */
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
	/** Seconds in neutral. */
	UPROPERTY(EditAnywhere)
	float GearChangeTime = 0.4f;

private:
	Chaos::FSimpleTransmissionConfig PTransmissionConfig;
};

/** What a wheel does just now. */
USTRUCT()
struct FWheelStatus
{
	GENERATED_BODY()

	UPROPERTY()
	bool bInContact = false;
	UPROPERTY()
	FVector ContactPoint;
	/** Null for ground without one. */
	UPROPERTY()
	TWeakObjectPtr<UPhysicalMaterial> PhysMaterial;
	/** From 0, all the way down, to 1. */
	UPROPERTY()
	float NormalizedSuspensionLength = 0.f;
	/** Newton. */
	UPROPERTY()
	float SpringForce = 0.f;
	/** Centimetres a second: along the tyre, and across it, to the right. */
	UPROPERTY()
	float SlipMagnitude = 0.f;
	UPROPERTY()
	float SkidMagnitude = 0.f;
	/** Degrees. */
	UPROPERTY()
	float SteeringAngle = 0.f;
	UPROPERTY()
	float AngularPosition = 0.f;
};

/** What physics made of a vehicle in the last frame. */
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

/** What is known of the wheels within a step. */
struct FWheelState
{
	TArray<FSuspensionTrace> Trace;
	/** What each wheel stands on. */
	TArray<FHitResult> TraceResult;
};

/**
 * A wheeled vehicle's side of physics: called in each small step, so that springs and tyres act alike at every frame rate.
 *
 * In each step the wheels look for ground, engine and gearbox turn them, and then springs, dampers and tyres push the chassis.
 * Subclasses may replace the first two.
 */
class ENGINE_API UChaosWheeledVehicleSimulation
{
public:
	virtual ~UChaosWheeledVehicleSimulation() = default;

	void Init(
		TUniquePtr<Chaos::FSimpleWheeledVehicle> vehicle, TArray<FVector> wheelPlaces, TArray<FWheelTraceParams> traceParams);
	/** The chassis stands in the body as told. */
	void TickVehicle(UWorld& world, FRigidBody& body, const FTransform& chassisInBody, float deltaTime);
	/** Lets springs and wheels hang as they would in the air. */
	void Reset();
	void FillOutput(FPhysicsVehicleOutput& outOutput) const;

	/** Whether the engine turns a wheel faster than its tyre can hold. */
	bool IsWheelSpinning() const;

	TUniquePtr<Chaos::FSimpleWheeledVehicle> PVehicle;
	FControlInputs ControlInputs;
	FVehicleState VehicleState;
	FWheelState WheelState;
	FCollisionQueryParams TraceQueryParams;
	FCollisionResponseContainer TraceResponses;

protected:
	/** One hit for each wheel, into the wheel state. */
	virtual void PerformSuspensionTraces(const TArray<FSuspensionTrace>& suspensionTrace, FCollisionQueryParams& traceParams,
		FCollisionResponseContainer& collisionResponse, TArray<FWheelTraceParams>& wheelTraceParams);
	/** Engine and gearbox: gives each wheel its drive torque. */
	virtual void ProcessMechanicalSimulation(float deltaTime);

	UWorld* World = nullptr;

private:
	void FindGround(const FTransform& chassis);
	void ApplyInput();
	void PushChassis(FRigidBody& body, const FTransform& chassis, float deltaTime);

	/** In the chassis, where the wheels' bones are. */
	TArray<FVector> WheelPlaces;
	TArray<FWheelTraceParams> WheelTraceParams;
};

/** Drives a pawn whose mesh has wheels. Subclasses may bring engine, gearbox and simulation of their own. */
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

	// How the physics state is built, in this order

	/** An object for each wheel set-up. */
	virtual void CreateWheels();
	/** Makes the simulation and its output, too. */
	virtual TUniquePtr<Chaos::FSimpleWheeledVehicle> CreatePhysicsVehicle();
	/** Gives the vehicle its parts. */
	virtual void SetupVehicle(TUniquePtr<Chaos::FSimpleWheeledVehicle>& vehicle);

	void UpdateState(float deltaTime) override;
	void UpdateSimulation(float deltaTime, const FControlInputs& controlInputs) override;
	void GetSupports(TArray<FVector>& outPlaces) const override;

	/** Absent, like the output, while there is no physics state. */
	TUniquePtr<UChaosWheeledVehicleSimulation> VehicleSimulationPT;
	TUniquePtr<FPhysicsVehicleOutput> PVehicleOutput;

private:
	void HandleStep(FPhysScene* scene, float deltaTime);
	/** Wheels that have bodies would carry the chassis in the springs' place. */
	void LiftWheelBodies();
	FVector GetWheelPlace(const FChaosWheelSetup& setup) const;

	FDelegateHandle StepHandle;
	/** Where the chassis stands in the body that physics moves. */
	FTransform ChassisInBody;
};
