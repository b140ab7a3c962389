#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "ChaosVehicleMovementComponent.generated.h"

class AController;
class FPhysScene;
class USkeletalMeshComponent;
struct FBodyInstance;

/** Inputs of the driver. The driver's client sends them to the server, which replicates them to all other clients. */
USTRUCT()
struct FVehicleReplicatedState
{
	GENERATED_BODY()

	UPROPERTY()
	float SteeringInput = 0.f;
	UPROPERTY()
	float ThrottleInput = 0.f;
	UPROPERTY()
	float BrakeInput = 0.f;
	UPROPERTY()
	float PitchInput = 0.f;
	UPROPERTY()
	float RollInput = 0.f;
	UPROPERTY()
	float YawInput = 0.f;
	UPROPERTY()
	float HandbrakeInput = 0.f;
	UPROPERTY()
	int32 TargetGear = 0;
};

/** How fast a processed input follows the raw one, in units per second. */
USTRUCT()
struct ENGINE_API FVehicleInputRateConfig
{
	GENERATED_BODY()

	float InterpInputValue(float deltaTime, float currentValue, float newValue) const;

	/** Largest change per second away from 0. InputChangeRateFall is the same for changes towards 0 and to the other direction. */
	UPROPERTY(EditAnywhere)
	float InputChangeRateRise = 5.f;
	UPROPERTY(EditAnywhere)
	float InputChangeRateFall = 5.f;
};

/** Processed inputs for the physics simulation. */
struct FControlInputs
{
	float SteeringInput = 0.f;
	float ThrottleInput = 0.f;
	float BrakeInput = 0.f;
	float PitchInput = 0.f;
	float RollInput = 0.f;
	float YawInput = 0.f;
	float HandbrakeInput = 0.f;

	bool IsPressed() const
	{
		return ThrottleInput != 0.f || SteeringInput != 0.f || PitchInput != 0.f || RollInput != 0.f || YawInput != 0.f;
	}
};

/** Current movement of a vehicle. */
struct ENGINE_API FVehicleState
{
	/** Reads transform and velocity from the body. The wheel members have to be set by the caller. */
	void CaptureState(const FBodyInstance* body, float gravityZ, float deltaTime);

	FTransform VehicleWorldTransform;
	FVector VehicleWorldVelocity;
	FVector VehicleWorldAngularVelocity;
	FVector VehicleUpAxis = FVector::UpVector;
	/** In cm per second. Negative when moving backward. */
	float ForwardSpeed = 0.f;
	float VehicleGravity = 0.f;
	int32 NumWheelsOnGround = 0;
	bool bAllWheelsOnGround = false;
	bool bVehicleInAir = true;
	bool bSleeping = false;
};

/**
 * Moves a simulated pawn according to its driver's inputs.
 *
 * Each frame, before the physics step, the component calls PreTickGT, UpdateState and ProcessSleeping. It does so while there is a mesh,
 * even if the component is not active.
 */
UCLASS(Abstract)
class ENGINE_API UChaosVehicleMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()

public:
	explicit UChaosVehicleMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Inputs of the driver. Throttle, brake and handbrake range from 0 to 1, the others from -1 to 1.

	void SetThrottleInput(float throttle);
	void SetBrakeInput(float brake);
	void SetSteeringInput(float steering);
	void SetHandbrakeInput(bool handbrake) { bRawHandbrakeInput = handbrake; }
	void ClearInput();
	void ClearRawInput();

	/** In cm per second. Negative when moving backward. */
	float GetForwardSpeed() const { return VehicleState.ForwardSpeed; }
	virtual int32 GetCurrentGear() const { return 0; }
	virtual int32 GetTargetGear() const { return 0; }
	virtual void SetTargetGear(int32 gear, bool immediate) {}
	AController* GetController() const;
	USkeletalMeshComponent* GetMesh() const;
	FBodyInstance* GetBodyInstance() const;

	/** Stops the vehicle, shifts to neutral and clears the inputs. */
	virtual void ResetVehicle();
	void StopMovementImmediately() override;
	void SetSleeping(bool sleeping);
	bool IsSleeping() const;

	void SetUpdatedComponent(USceneComponent* component) override;
	bool ShouldCreatePhysicsState() const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	/** True if the brake input drives backward once the vehicle stands still. */
	UPROPERTY(EditAnywhere)
	bool bReverseAsBrake = true;
	/** True if a vehicle without a controller uses the replicated inputs instead of its own. */
	UPROPERTY(EditAnywhere)
	bool bRequiresControllerForInputs = true;
	/** In kg. */
	UPROPERTY(EditAnywhere)
	float Mass = 1500.f;
	UPROPERTY(EditAnywhere)
	bool bEnableCenterOfMassOverride = false;
	/** Relative to the mesh. */
	UPROPERTY(EditAnywhere)
	FVector CenterOfMassOverride;
	/** The vehicle may fall asleep below this speed, in cm per second. 0 means never. */
	UPROPERTY(EditAnywhere)
	float SleepThreshold = 10.f;
	/** True if other code replicates the inputs. */
	UPROPERTY(EditAnywhere)
	bool bUsingNetworkPhysicsPrediction = false;

	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig ThrottleInputRate;
	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig BrakeInputRate;
	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig SteeringInputRate;
	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig HandbrakeInputRate;
	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig PitchInputRate;
	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig RollInputRate;
	UPROPERTY(EditAnywhere)
	FVehicleInputRateConfig YawInputRate;

protected:
	void OnCreatePhysicsState() override;
	void OnDestroyPhysicsState() override;

	// Called in each frame, in this order

	virtual void PreTickGT(float deltaTime) {}
	/** Updates VehicleState and the processed inputs. */
	virtual void UpdateState(float deltaTime);
	/** Puts a vehicle without movement and input to sleep, and wakes it on input. */
	virtual void ProcessSleeping(const FControlInputs& controlInputs);
	/** Passes the inputs and settings to the simulation. */
	virtual void UpdateSimulation(float deltaTime, const FControlInputs& controlInputs) {}

	/** Adds the points that carry the vehicle and are not contacts of its body, such as those of the wheels. */
	virtual void GetSupports(TArray<FVector>& outPlaces) const {}
	/** Sets the body's mass and center of mass to those of this component. */
	void UpdateMassProperties();

	// Processing of the driver's inputs

	virtual void CalcThrottleBrakeInput(float& outThrottle, float& outBrake);
	virtual float CalcSteeringInput() { return RawSteeringInput; }
	virtual float CalcPitchInput() { return RawPitchInput; }
	virtual float CalcRollInput() { return RawRollInput; }
	virtual float CalcYawInput() { return RawYawInput; }
	virtual float CalcHandbrakeInput() { return bRawHandbrakeInput ? 1.f : 0.f; }

	/** Processes the inputs of a local driver and sends them to the server. */
	void UpdateInputs(float deltaTime);
	/** Uses the replicated inputs of a remote driver. */
	void CopyReplicatedState();

	/** Sends the inputs to the server, which replicates them to all clients except the driver's own. */
	UFUNCTION(Server, Unreliable)
	void ServerUpdateState(
		float steering, float throttle, float brake, float handbrake, int32 gear, float roll, float pitch, float yaw);
	virtual void ServerUpdateState_Implementation(
		float steering, float throttle, float brake, float handbrake, int32 gear, float roll, float pitch, float yaw);

	UPROPERTY(Transient, Replicated)
	FVehicleReplicatedState ReplicatedState;

	float RawThrottleInput = 0.f;
	float RawBrakeInput = 0.f;
	float RawSteeringInput = 0.f;
	float RawPitchInput = 0.f;
	float RawRollInput = 0.f;
	float RawYawInput = 0.f;
	bool bRawHandbrakeInput = false;

	// Processed inputs

	float ThrottleInput = 0.f;
	float BrakeInput = 0.f;
	float SteeringInput = 0.f;
	float PitchInput = 0.f;
	float RollInput = 0.f;
	float YawInput = 0.f;
	float HandbrakeInput = 0.f;

	FVehicleState VehicleState;

private:
	void HandlePreTick(FPhysScene* scene, float deltaTime);

	FDelegateHandle PreTickHandle;
	float StillTime = 0.f;
};
