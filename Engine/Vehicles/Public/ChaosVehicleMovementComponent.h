#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "ChaosVehicleMovementComponent.generated.h"

class AController;
class FPhysScene;
class USkeletalMeshComponent;
struct FBodyInstance;

/**
 * Driver's inputs for a vehicle. The client of the driver sends them to the server, and the server replicates them to all other clients.
 */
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

/** Limits how fast an input from -1 to 1 changes, for example the steering. Rates are changes per second. */
USTRUCT()
struct ENGINE_API FVehicleInputRateConfig
{
	GENERATED_BODY()

	float InterpInputValue(float deltaTime, float currentValue, float newValue) const;

	/** Maximum speed away from 0. InputChangeRateFall is the maximum speed towards 0, or when the sign changes. */
	UPROPERTY(EditAnywhere)
	float InputChangeRateRise = 5.f;
	UPROPERTY(EditAnywhere)
	float InputChangeRateFall = 5.f;
};

/** Inputs for the physics simulation, after their speed of change was limited. */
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

struct ENGINE_API FVehicleState
{
	/** Copies transform and velocity from the physics body. Does not set the members that describe the wheels. */
	void CaptureState(const FBodyInstance* body, float gravityZ, float deltaTime);

	FTransform VehicleWorldTransform;
	FVector VehicleWorldVelocity;
	FVector VehicleWorldAngularVelocity;
	FVector VehicleUpAxis = FVector::UpVector;
	/** Speed in the forward direction of the vehicle, in cm/s. Negative if the vehicle moves backward. */
	float ForwardSpeed = 0.f;
	float VehicleGravity = 0.f;
	int32 NumWheelsOnGround = 0;
	bool bAllWheelsOnGround = false;
	bool bVehicleInAir = true;
	bool bSleeping = false;
};

/**
 * Base class for components that move a simulated pawn according to its driver's inputs.
 *
 * Before each physics step, calls PreTickGT, UpdateState, ProcessSleeping and UpdateSimulation.
 */
UCLASS(Abstract)
class ENGINE_API UChaosVehicleMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()

public:
	explicit UChaosVehicleMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Inputs of the driver. Throttle and brake are between 0 and 1, steering is between -1 (left) and 1 (right).

	void SetThrottleInput(float throttle);
	void SetBrakeInput(float brake);
	void SetSteeringInput(float steering);
	void SetHandbrakeInput(bool handbrake) { bRawHandbrakeInput = handbrake; }
	void ClearInput();
	void ClearRawInput();

	/** Returns the speed in the forward direction of the vehicle, in cm/s. Negative if the vehicle moves backward. */
	float GetForwardSpeed() const { return VehicleState.ForwardSpeed; }
	virtual int32 GetCurrentGear() const { return 0; }
	virtual int32 GetTargetGear() const { return 0; }
	virtual void SetTargetGear(int32 gear, bool immediate) {}
	AController* GetController() const;
	USkeletalMeshComponent* GetMesh() const;
	FBodyInstance* GetBodyInstance() const;

	/** Stops the vehicle, changes to neutral, and sets all inputs to 0. */
	virtual void ResetVehicle();
	void StopMovementImmediately() override;
	void SetSleeping(bool sleeping);
	bool IsSleeping() const;

	void SetUpdatedComponent(USceneComponent* component) override;
	bool ShouldCreatePhysicsState() const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	/** True if the brake input also makes the vehicle drive backward after it has stopped. */
	UPROPERTY(EditAnywhere)
	bool bReverseAsBrake = true;
	/** True if inputs that are set on this component have no effect while the vehicle has no controller. */
	UPROPERTY(EditAnywhere)
	bool bRequiresControllerForInputs = true;
	/** Mass of the vehicle, in kg. */
	UPROPERTY(EditAnywhere)
	float Mass = 1500.f;
	UPROPERTY(EditAnywhere)
	bool bEnableCenterOfMassOverride = false;
	/** Center of mass, relative to the mesh. Only used if bEnableCenterOfMassOverride is true. */
	UPROPERTY(EditAnywhere)
	FVector CenterOfMassOverride;
	/** Speed in cm/s below which the physics simulation can pause (sleep). 0: never. */
	UPROPERTY(EditAnywhere)
	float SleepThreshold = 10.f;
	/** True if network physics prediction sends the driver's inputs. Always false in this engine. */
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

	// Functions that are called in each frame, in this order

	virtual void PreTickGT(float deltaTime) {}
	/** Updates VehicleState and the inputs for the simulation. */
	virtual void UpdateState(float deltaTime);
	/** Lets the vehicle sleep if it is not moving and has no input. Wakes it when there is an input. */
	virtual void ProcessSleeping(const FControlInputs& controlInputs);
	/** Passes the inputs and the current settings to the physics simulation. */
	virtual void UpdateSimulation(float deltaTime, const FControlInputs& controlInputs) {}

	/** Adds the points on which the vehicle stands, such as the points below its wheels. */
	virtual void GetSupports(TArray<FVector>& outPlaces) const {}
	/** Sets mass and center of mass of the physics body to the values of this component. */
	void UpdateMassProperties();

	// Conversion of the driver's inputs to values for the simulation

	virtual void CalcThrottleBrakeInput(float& outThrottle, float& outBrake);
	virtual float CalcSteeringInput() { return RawSteeringInput; }
	virtual float CalcPitchInput() { return RawPitchInput; }
	virtual float CalcRollInput() { return RawRollInput; }
	virtual float CalcYawInput() { return RawYawInput; }
	virtual float CalcHandbrakeInput() { return bRawHandbrakeInput ? 1.f : 0.f; }

	/** Computes the inputs for the simulation from those of the local driver, and sends them to the server. */
	void UpdateInputs(float deltaTime);
	/** Uses the inputs that were received over the network, because the driver is on another computer. */
	void CopyReplicatedState();

	/** Sends the driver's inputs to the server. The server replicates them to all clients except that of the driver. */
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

	// Inputs for the simulation. They follow the raw inputs gradually.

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
