#pragma once

#include "Components/ActorComponent.h"
#include "Saving/QPSaveInterface.h"
#include "QPDroneMovementComponent.generated.h"

class AQPDroneVehicle;

/** How fast it goes: see FQPDroneFuelType. */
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

/** When it turns to the direction that an order gives. */
UENUM(BlueprintType)
enum class EDroneDirectionFacingIstruction : uint8
{
	/** Never: it looks where it flies. */
	DFI_None = 0,
	DFI_AtDestination = 1,
	DFI_AtStart = 2
};

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneMovementFlyingModeEvent, EDroneFlyingMode, flyingMode);
DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FDroneMovementBrakingEvent, bool, isBraking);

/**
 * Moves a drone through the air, without physics.
 *
 * The drone subsystem moves all drones at once, on workers: a step changes this component alone, and the drone itself is moved on the game
 * thread afterwards. Clients do the same, and draw near what the server says.
 */
UCLASS()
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

	// Server. Any thread, for one drone at a time. Each order takes the place of the one before.

	/** It turns to that direction, unless that is zero. */
	UFUNCTION(BlueprintCallable)
	void MoveToLocation(const FVector& destination, EDroneFlyingMode flyingMode,
		const FVector& directionToFace = FVector::ZeroVector,
		EDroneDirectionFacingIstruction facingDirectionInstruction = EDroneDirectionFacingIstruction::DFI_AtStart);
	/** Unless it brakes for the last point, it glides on from there. */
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
	/** It has an order, or still glides. */
	bool IsTicking() const { return mIsTicking; }
	/** Server: nobody sees it, so it may take few, long steps. */
	bool IsUnseen() const { return mIsUnseen; }
	/** Seconds since this was asked last. */
	float TakeTimeForStep();

	/** One step; where it then is. Workers. */
	void TickDroneMovement(float deltaTime, FVector& out_location, FRotator& out_rotation);
	/** Moves the drone there, and tells of what has changed. Game thread. */
	void ApplyMovement(const FVector& location, const FRotator& rotation, float deltaTime);
	/** Client: what the server says. */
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
	/** True once it is there. */
	bool MoveTowardsLocation(const FVector& target, float deltaTime, FVector& location, bool brake);
	UFUNCTION()
	void OnRep_MovementInstruction();

	UPROPERTY(SaveGame, Replicated)
	EDroneFlyingMode mFlyingMode = EDroneFlyingMode::DFM_None;
	UPROPERTY(SaveGame, ReplicatedUsing = OnRep_MovementInstruction)
	EDroneMovementInstruction mCurrentMovementInstruction = EDroneMovementInstruction::DMI_None;
	UPROPERTY(SaveGame, Replicated)
	TArray<FVector> mCurrentPath;
	/** The point that it flies to. */
	UPROPERTY(SaveGame, Replicated)
	int32 mCurrentPathIndex = 0;
	UPROPERTY(SaveGame, Replicated)
	FVector mCurrentDestination = FVector::ZeroVector;
	UPROPERTY(SaveGame, Replicated)
	bool mBrakeWhenApproachingDestination = false;
	/** Zero: it looks where it flies. */
	UPROPERTY(SaveGame, Replicated)
	FVector mDirectionToFace = FVector::ZeroVector;
	UPROPERTY(SaveGame, Replicated)
	EDroneDirectionFacingIstruction mFacingDirectionInstruction = EDroneDirectionFacingIstruction::DFI_AtStart;
	UPROPERTY(Replicated)
	FVector mServerVelocity = FVector::ZeroVector;
	/** Centimetres a second. */
	UPROPERTY(SaveGame)
	FVector mVelocity = FVector::ZeroVector;
	/** Where it turns to. */
	FVector mHeading = FVector::ZeroVector;
	bool mIsBraking = false;
	bool mIsTicking = false;
	bool mIsUnseen = false;
	/** Of the world. */
	double mLastStepTime = 0;
	// As the game thread was last told.
	EDroneFlyingMode mReportedFlyingMode = EDroneFlyingMode::DFM_None;
	bool mReportedIsBraking = false;
	// Client.
	FVector mServerLocation = FVector::ZeroVector;
	FRotator mServerRotation = FRotator::ZeroRotator;
};
