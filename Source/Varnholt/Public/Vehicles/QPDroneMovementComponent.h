#pragma once

#include "Common/QPSaveInterface.h"
#include "Components/ActorComponent.h"
#include "QPDroneMovementComponent.generated.h"

class AQPDroneVehicle;

/** Selects the speed from FQPDroneFuelType: FlightSpeed or TravelSpeed. */
UENUM(BlueprintType)
enum class EDroneFlyingMode : uint8
{
	DFM_None = 0,
	DFM_Flying = 1,
	DFM_Travel = 2
};

UENUM(BlueprintType)
enum class EDroneMovementInstruction : uint8
{
	DMI_None = 0,
	DMI_MoveToLocation = 1,
	DMI_FollowPath = 2
};

/** Defines when the drone turns to mDirectionToFace. */
UENUM(BlueprintType)
enum class EDroneDirectionFacingIstruction : uint8
{
	/** Never. The drone faces its flight direction. */
	DFI_None = 0,
	DFI_AtDestination = 1,
	DFI_AtStart = 2
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneMovementFlyingModeEvent, EDroneFlyingMode, flyingMode);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneMovementBrakingEvent, bool, isBraking);

/**
 * Moves a drone through the air without physics.
 *
 * Worker threads calculate the steps of all drones in parallel. A step changes only this component. The drone itself is moved on the game
 * thread afterwards. Clients run the same steps and approach the server's values.
 */
UCLASS(Within = QPDroneVehicle)
class VARNHOLT_API UQPDroneMovementComponent : public UActorComponent, public IQPSaveInterface
{
	GENERATED_BODY()
public:
	UQPDroneMovementComponent();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool ShouldSave_Implementation() const override { return true; }
	void PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion) override;

	// Movement orders. Server only, on any thread, but never on two threads for the same drone. A new order replaces the previous one.

	/** The drone turns to directionToFace, unless this is zero. */
	UFUNCTION(BlueprintCallable)
	void MoveToLocation(const FVector& destination, EDroneFlyingMode flyingMode,
		const FVector& directionToFace = FVector::ZeroVector,
		EDroneDirectionFacingIstruction facingDirectionInstruction = EDroneDirectionFacingIstruction::DFI_AtStart);
	/** If brakeWhenApproachingDestination is false, the drone glides on after the last point. */
	UFUNCTION(BlueprintCallable)
	void FollowPath(const TArray<FVector>& path, EDroneFlyingMode flyingMode, bool brakeWhenApproachingDestination = false);

	UFUNCTION(BlueprintPure)
	EDroneFlyingMode GetFlyingMode() const { return mFlyingMode; }
	UFUNCTION(BlueprintPure)
	EDroneMovementInstruction GetCurrentMovementInstruction() const { return mCurrentMovementInstruction; }
	UFUNCTION(BlueprintPure)
	float GetMaxSpeed() const;
	UFUNCTION(BlueprintPure)
	FVector GetVelocity() const { return mVelocity; }
	UFUNCTION(BlueprintPure)
	bool IsBraking() const { return mIsBraking; }
	/** True until the drone has carried out its movement instruction and has come to rest. */
	bool IsTicking() const { return mIsTicking; }
	/** True while no player sees the drone. The server then moves it in fewer, longer steps. */
	bool IsUnseen() const { return mIsUnseen; }
	/** Returns the seconds since the last call, which is the time that the next step has to cover. */
	float TakeTimeForStep();

	/** Calculates one step, which changes location and rotation of the drone. Called on worker threads. */
	void TickDroneMovement(float deltaTime, FVector& inout_location, FRotator& inout_rotation);
	/** Moves the drone. Broadcasts changes of its flying mode, and when it starts or stops braking. Game thread only. */
	void ApplyMovement(const FVector& location, const FRotator& rotation, float deltaTime);
	/** Receives the server's location and rotation on a client. */
	void PostDroneReceiveLocationAndRotation(const FVector& location, const FRotator& rotation);

	UPROPERTY(BlueprintAssignable)
	FDroneMovementFlyingModeEvent OnFlyingModeChanged;
	UPROPERTY(BlueprintAssignable)
	FDroneMovementBrakingEvent OnBrakingStateChanged;

private:
	AQPDroneVehicle* GetDrone() const;
	bool HasAuthority() const;
	void SetInstruction(EDroneMovementInstruction instruction, EDroneFlyingMode flyingMode);
	void StartTicking();
	/** Returns true when the target is reached. */
	bool MoveTowardsLocation(const FVector& target, float deltaTime, FVector& location, bool brake);
	UFUNCTION()
	void OnRep_MovementInstruction();

	UPROPERTY(SaveGame, Replicated)
	EDroneFlyingMode mFlyingMode = EDroneFlyingMode::DFM_None;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_MovementInstruction)
	EDroneMovementInstruction mCurrentMovementInstruction = EDroneMovementInstruction::DMI_None;
	UPROPERTY(SaveGame, Replicated)
	TArray<FVector> mCurrentPath;
	/** Index in mCurrentPath of the point that the drone flies to. */
	UPROPERTY(SaveGame, Replicated)
	int32 mCurrentPathIndex = 0;
	UPROPERTY(SaveGame, Replicated)
	FVector mCurrentDestination = FVector::ZeroVector;
	UPROPERTY(SaveGame, Replicated)
	bool mBrakeWhenApproachingDestination = false;
	/** Zero if the drone faces its flight direction. */
	UPROPERTY(SaveGame, Replicated)
	FVector mDirectionToFace = FVector::ZeroVector;
	UPROPERTY(SaveGame, Replicated)
	EDroneDirectionFacingIstruction mFacingDirectionInstruction = EDroneDirectionFacingIstruction::DFI_AtStart;
	UPROPERTY(Replicated)
	FVector mServerVelocity = FVector::ZeroVector;
	/** In cm/s. */
	UPROPERTY(SaveGame)
	FVector mVelocity = FVector::ZeroVector;
	/** Horizontal flight direction, which the drone turns to. */
	FVector mHeading = FVector::ZeroVector;
	bool mIsBraking = false;
	bool mIsTicking = false;
	bool mIsUnseen = false;
	/** World time of the last step, in seconds. */
	double mLastStepTime = 0;
	// Values that were broadcast last
	EDroneFlyingMode mReportedFlyingMode = EDroneFlyingMode::DFM_None;
	bool mReportedIsBraking = false;
	// Latest values from the server (clients only)
	FVector mServerLocation = FVector::ZeroVector;
	FRotator mServerRotation = FRotator::ZeroRotator;
};
