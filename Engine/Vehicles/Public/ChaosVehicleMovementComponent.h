#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "ChaosVehicleMovementComponent.generated.h"

class AController;
class FPhysScene;
class USkeletalMeshComponent;
struct FBodyInstance;

/** What the driver does, as it travels from the driver's machine to the others. */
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

/** How fast an input follows the hand, in its whole range each second. */
USTRUCT()
struct ENGINE_API FVehicleInputRateConfig
{
	GENERATED_BODY()

	float InterpInputValue(float deltaTime, float currentValue, float newValue) const;

	/** Away from 0. */
	UPROPERTY(EditAnywhere)
	float InputChangeRateRise = 5.f;
	UPROPERTY(EditAnywhere)
	float InputChangeRateFall = 5.f;
};

/** The processed inputs, as physics gets them. */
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

/** How a vehicle moves. */
struct ENGINE_API FVehicleState
{
	/** Reads place and speed. Whoever knows the wheels fills in the rest. */
	void CaptureState(const FBodyInstance* body, float gravityZ, float deltaTime);

	FTransform VehicleWorldTransform;
	FVector VehicleWorldVelocity;
	FVector VehicleWorldAngularVelocity;
	FVector VehicleUpAxis = FVector::UpVector;
	/** Centimetres a second, negative backwards. */
	float ForwardSpeed = 0.f;
	float VehicleGravity = 0.f;
	int32 NumWheelsOnGround = 0;
	bool bAllWheelsOnGround = false;
	bool bVehicleInAir = true;
	bool bSleeping = false;
};

/**
 * Moves a pawn that physics moves, by what its driver does.
 *
 * Each frame, before the physics step, the game's side of it runs: PreTickGT, UpdateState, ProcessSleeping. It does so while there is
 * a mesh to move, whether the component is active or not.
 */
UCLASS(Abstract)
class ENGINE_API UChaosVehicleMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()

public:
	explicit UChaosVehicleMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// The driver's hands. Throttle, brake and handbrake go from 0 to 1, the others from -1 to 1.

	void SetThrottleInput(float throttle);
	void SetBrakeInput(float brake);
	void SetSteeringInput(float steering);
	void SetHandbrakeInput(bool handbrake) { bRawHandbrakeInput = handbrake; }
	void ClearInput();
	void ClearRawInput();

	/** Centimetres a second, negative backwards. */
	float GetForwardSpeed() const { return VehicleState.ForwardSpeed; }
	virtual int32 GetCurrentGear() const { return 0; }
	virtual int32 GetTargetGear() const { return 0; }
	virtual void SetTargetGear(int32 gear, bool immediate) {}
	AController* GetController() const;
	USkeletalMeshComponent* GetMesh() const;
	FBodyInstance* GetBodyInstance() const;

	/** Stands still, in neutral and without any input. */
	virtual void ResetVehicle();
	void StopMovementImmediately() override;
	void SetSleeping(bool sleeping);
	bool IsSleeping() const;

	void SetUpdatedComponent(USceneComponent* component) override;
	bool ShouldCreatePhysicsState() const override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& outProperties) const override;

	/** Brake reverses once the vehicle stands. */
	UPROPERTY(EditAnywhere)
	bool bReverseAsBrake = true;
	/** Without a controller on this machine, the inputs of the driver's count. */
	UPROPERTY(EditAnywhere)
	bool bRequiresControllerForInputs = true;
	/** Kilograms. */
	UPROPERTY(EditAnywhere)
	float Mass = 1500.f;
	UPROPERTY(EditAnywhere)
	bool bEnableCenterOfMassOverride = false;
	/** In the mesh's space. */
	UPROPERTY(EditAnywhere)
	FVector CenterOfMassOverride;
	/** What moves slower falls asleep, centimetres a second; 0 never by itself. */
	UPROPERTY(EditAnywhere)
	float SleepThreshold = 10.f;
	/** Others make the inputs' way through the network. */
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

	// The game's side of a frame, in this order

	virtual void PreTickGT(float deltaTime) {}
	/** How the vehicle moves, and what its driver wants. */
	virtual void UpdateState(float deltaTime);
	/** Whoever stands still and wants nothing sleeps. */
	virtual void ProcessSleeping(const FControlInputs& controlInputs);
	/** Hands everything to physics. */
	virtual void UpdateSimulation(float deltaTime, const FControlInputs& controlInputs) {}

	/** Places beside the body's own contacts on which the vehicle stands. */
	virtual void GetSupports(TArray<FVector>& outPlaces) const {}
	/** Mass and its centre, as set here. */
	void UpdateMassProperties();

	// What becomes of the driver's hands

	virtual void CalcThrottleBrakeInput(float& outThrottle, float& outBrake);
	virtual float CalcSteeringInput() { return RawSteeringInput; }
	virtual float CalcPitchInput() { return RawPitchInput; }
	virtual float CalcRollInput() { return RawRollInput; }
	virtual float CalcYawInput() { return RawYawInput; }
	virtual float CalcHandbrakeInput() { return bRawHandbrakeInput ? 1.f : 0.f; }

	/** Takes over what the driver of this machine does, and tells the others. */
	void UpdateInputs(float deltaTime);
	/** Takes over what a driver elsewhere does. */
	void CopyReplicatedState();

	/** Tells all machines without the controller what the driver does. */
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

	// Processed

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
