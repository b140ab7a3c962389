#pragma once

#include "GameFramework/PawnMovementComponent.h"
#include "Templates/SharedPointer.h"
#include "CharacterMovementComponent.generated.h"

class ACharacter;
class APlayerController;
class FNetworkPredictionData_Client_Character;
class FNetworkPredictionData_Server_Character;
class FSavedMove_Character;

using FSavedMovePtr = TSharedPtr<FSavedMove_Character>;

/** What lies under the feet. */
USTRUCT()
struct ENGINE_API FFindFloorResult
{
	GENERATED_BODY()

	bool IsWalkableFloor() const { return bBlockingHit && bWalkableFloor; }
	void Clear() { *this = FFindFloorResult(); }
	float GetDistanceToFloor() const { return bLineTrace ? LineDist : FloorDist; }
	void SetFromSweep(const FHitResult& hit, float sweepFloorDist, bool isWalkableFloor);
	void SetFromLineTrace(const FHitResult& hit, float sweepFloorDist, float lineDist, bool isWalkableFloor);

	UPROPERTY()
	uint8 bBlockingHit : 1 = false;
	UPROPERTY()
	uint8 bWalkableFloor : 1 = false;
	UPROPERTY()
	uint8 bLineTrace : 1 = false;
	UPROPERTY()
	float FloorDist = 0.f;
	UPROPERTY()
	float LineDist = 0.f;
	UPROPERTY()
	FHitResult HitResult;
};

/**
 * Walking, falling, swimming and flying for a character.
 *
 * Owning client and server simulate the same moves; other machines follow what they receive, apart from custom modes, which run
 * everywhere. Subclasses replace single steps: speeds, modes, or the physics of a whole mode.
 */
UCLASS()
class ENGINE_API UCharacterMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()

public:
	explicit UCharacterMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	/** The shortest step worth simulating, seconds. */
	static const float MIN_TICK_TIME;
	/** How far the capsule floats above its floor. */
	static const float MIN_FLOOR_DIST;
	static const float MAX_FLOOR_DIST;

	// ---- Mode ----

	/** Tells OnMovementModeChanged at once, when either changes. */
	virtual void SetMovementMode(EMovementMode newMode, uint8 newCustomMode = 0);
	virtual void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode);
	virtual void SetDefaultMovementMode();
	virtual void ApplyNetworkMovementMode(uint8 receivedMode);
	uint8 PackNetworkMovementMode() const;
	void DisableMovement() { SetMovementMode(MOVE_None); }
	bool IsFalling() const override { return MovementMode == MOVE_Falling && UpdatedComponent; }
	bool IsMovingOnGround() const override;
	bool IsSwimming() const override { return MovementMode == MOVE_Swimming && UpdatedComponent; }
	bool IsFlying() const override { return MovementMode == MOVE_Flying && UpdatedComponent; }
	bool IsWalking() const { return IsMovingOnGround(); }
	bool IsCrouching() const override;

	UPROPERTY()
	TEnumAsByte<EMovementMode> MovementMode = MOVE_None;
	UPROPERTY()
	uint8 CustomMovementMode = 0;
	UPROPERTY()
	TEnumAsByte<EMovementMode> DefaultLandMovementMode = MOVE_Walking;
	UPROPERTY()
	TEnumAsByte<EMovementMode> DefaultWaterMovementMode = MOVE_Swimming;

	// ---- The frame ----

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	virtual void PerformMovement(float deltaTime);
	virtual void ControlledCharacterMove(const FVector& inputVector, float deltaSeconds);
	/** One step, or the rest of one, in the present mode. */
	virtual void StartNewPhysics(float deltaTime, int32 iterations);
	virtual void OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity);
	virtual void SimulateMovement(float deltaTime);
	float GetSimulationTimeStep(float remainingTime, int32 iterations) const;

	virtual void CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration);
	virtual void ApplyVelocityBraking(float deltaTime, float friction, float brakingDeceleration);
	virtual FVector NewFallVelocity(const FVector& initialVelocity, const FVector& gravity, float deltaTime) const;
	virtual FVector ConstrainInputAcceleration(const FVector& inputAcceleration) const;
	virtual FVector ScaleInputAcceleration(const FVector& inputAcceleration) const;
	virtual float GetMaxBrakingDeceleration() const;
	float GetMaxSpeed() const override;
	virtual float GetMaxAcceleration() const { return MaxAcceleration; }
	float GetGravityZ() const override;
	FVector GetCurrentAcceleration() const { return Acceleration; }

	virtual void PhysicsRotation(float deltaTime);
	virtual FRotator ComputeOrientToMovementRotation(
		const FRotator& currentRotation, float deltaTime, FRotator& deltaRotation) const;

	// ---- Jump, crouch, air and water ----

	virtual bool DoJump(bool replayingMoves);
	virtual bool CanAttemptJump() const;
	virtual float GetMaxJumpHeight() const;
	virtual float GetMaxJumpZVelocity() const { return JumpZVelocity; }
	virtual FVector GetFallingLateralAcceleration(float deltaTime);
	virtual float GetAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration);
	virtual float BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration);
	virtual float ImmersionDepth() const;
	virtual void Crouch(bool clientSimulation = false);
	virtual void UnCrouch(bool clientSimulation = false);
	virtual bool CanCrouchInCurrentState() const;
	float GetCrouchedHalfHeight() const { return CrouchedHalfHeight; }
	void SetCrouchedHalfHeight(float halfHeight) { CrouchedHalfHeight = halfHeight; }
	virtual void Launch(const FVector& launchVelocity);
	virtual bool HandlePendingLaunch();

	// ---- Forces ----

	virtual void AddImpulse(FVector impulse, bool velocityChange = false);
	/** For one step. */
	virtual void AddForce(FVector force);
	virtual void ApplyAccumulatedForces(float deltaSeconds);
	virtual void ClearAccumulatedForces();

	// ---- Floor ----

	virtual void FindFloor(const FVector& capsuleLocation, FFindFloorResult& outFloor, bool canUseCachedLocation,
		const FHitResult* downwardSweep = nullptr) const;
	virtual bool IsWalkable(const FHitResult& hit) const;
	virtual bool IsValidLandingSpot(const FVector& capsuleLocation, const FHitResult& hit) const;
	virtual void ProcessLanded(const FHitResult& hit, float remainingTime, int32 iterations);
	virtual void SetPostLandedPhysics(const FHitResult& hit);
	virtual void AdjustFloorHeight();
	virtual bool StepUp(const FVector& gravityDirection, const FVector& delta, const FHitResult& hit,
		struct FStepDownResult* outStepDownResult = nullptr);
	virtual bool CanStepUp(const FHitResult& hit) const;
	UPrimitiveComponent* GetMovementBase() const;
	void SetBase(UPrimitiveComponent* newBase, FName bone = NAME_None, bool notifyActor = true);
	virtual void MaybeUpdateBasedMovement(float deltaSeconds);
	virtual void UpdateBasedMovement(float deltaSeconds);
	float GetWalkableFloorAngle() const { return WalkableFloorAngle; }
	float GetWalkableFloorZ() const { return WalkableFloorZ; }
	void SetWalkableFloorAngle(float degrees);

	UPROPERTY()
	FFindFloorResult CurrentFloor;
	/** The last projection of navigation walking. */
	FHitResult CachedProjectedNavMeshHitResult;

	// ---- Prediction (CharacterPrediction.cpp in net) ----

	virtual FNetworkPredictionData_Client_Character* GetPredictionData_Client() const;
	virtual FNetworkPredictionData_Server_Character* GetPredictionData_Server() const;
	bool HasPredictionData_Client() const { return ClientPredictionData != nullptr; }
	bool HasPredictionData_Server() const { return ServerPredictionData != nullptr; }
	virtual void ResetPredictionData_Client();
	virtual void ResetPredictionData_Server();
	/** What a move's flag byte says: jump 0x01, crouch 0x02, six bits for subclasses. */
	virtual void UpdateFromCompressedFlags(uint8 flags);
	virtual void SmoothCorrection(
		const FVector& oldLocation, const FQuat& oldRotation, const FVector& newLocation, const FQuat& newRotation);
	/** Each frame on proxies: moves the mesh against the capsule. */
	virtual void SmoothClientPosition(float deltaSeconds);
	virtual void ReplicateMoveToServer(float deltaTime, const FVector& newAcceleration);
	virtual bool ClientUpdatePositionAfterServerUpdate();
	virtual void MoveAutonomous(float clientTimeStamp, float deltaTime, uint8 compressedFlags, const FVector& newAcceleration);

	UPROPERTY()
	uint8 bIgnoreClientMovementErrorChecksAndCorrection : 1 = false;
	uint8 bNetworkUpdateReceived : 1 = false;
	uint8 bNetworkMovementModeChanged : 1 = false;

	// ---- Parts and life ----

	ACharacter* GetCharacterOwner() const { return CharacterOwner; }
	void SetUpdatedComponent(USceneComponent* component) override;
	void PostLoad() override;
	void StopMovementImmediately() override;
	void HandleImpact(const FHitResult& hit, float timeSlice = 0.f, const FVector& moveDelta = FVector::ZeroVector) override;
	float SlideAlongSurface(
		const FVector& delta, float time, const FVector& normal, FHitResult& hit, bool handleImpact = false) override;
	void TwoWallAdjust(FVector& delta, const FHitResult& hit, const FVector& oldHitNormal) const override;
	virtual bool HasRootMotionSources() const { return false; }
	bool HasAnimRootMotion() const { return false; }
	void RestorePreAdditiveRootMotionVelocity() {}
	void ApplyRootMotionToVelocity(float deltaTime) {}

	// ---- Settings ----

	UPROPERTY()
	float GravityScale = 1.f;
	UPROPERTY()
	float MaxStepHeight = 45.f;
	UPROPERTY()
	float JumpZVelocity = 420.f;
	UPROPERTY()
	float JumpOffJumpZFactor = 0.5f;
	UPROPERTY()
	float GroundFriction = 8.f;
	UPROPERTY()
	float MaxWalkSpeed = 600.f;
	UPROPERTY()
	float MaxWalkSpeedCrouched = 300.f;
	UPROPERTY()
	float MaxSwimSpeed = 300.f;
	UPROPERTY()
	float MaxFlySpeed = 600.f;
	UPROPERTY()
	float MaxCustomMovementSpeed = 600.f;
	UPROPERTY()
	float MaxAcceleration = 2048.f;
	UPROPERTY()
	float MinAnalogWalkSpeed = 0.f;
	UPROPERTY()
	float BrakingFrictionFactor = 2.f;
	UPROPERTY()
	float BrakingFriction = 0.f;
	UPROPERTY()
	float BrakingDecelerationWalking = 2048.f;
	UPROPERTY()
	float BrakingDecelerationFalling = 0.f;
	UPROPERTY()
	float BrakingDecelerationSwimming = 0.f;
	UPROPERTY()
	float BrakingDecelerationFlying = 0.f;
	UPROPERTY()
	float AirControl = 0.05f;
	UPROPERTY()
	float AirControlBoostMultiplier = 2.f;
	UPROPERTY()
	float AirControlBoostVelocityThreshold = 25.f;
	UPROPERTY()
	float FallingLateralFriction = 0.f;
	UPROPERTY()
	float CrouchedHalfHeight = 40.f;
	UPROPERTY()
	float Buoyancy = 1.f;
	UPROPERTY()
	float PerchRadiusThreshold = 0.f;
	UPROPERTY()
	FRotator RotationRate = FRotator(0, 360, 0);
	UPROPERTY()
	float Mass = 100.f;
	UPROPERTY()
	float MaxSimulationTimeStep = 0.05f;
	UPROPERTY()
	int32 MaxSimulationIterations = 8;
	UPROPERTY()
	uint8 bUseSeparateBrakingFriction : 1 = false;
	UPROPERTY()
	uint8 bUseControllerDesiredRotation : 1 = false;
	UPROPERTY()
	uint8 bOrientRotationToMovement : 1 = false;
	UPROPERTY()
	uint8 bCanWalkOffLedges : 1 = true;
	UPROPERTY()
	uint8 bCanWalkOffLedgesWhenCrouching : 1 = false;
	UPROPERTY()
	uint8 bMaintainHorizontalGroundVelocity : 1 = true;
	UPROPERTY()
	uint8 bImpartBaseVelocityX : 1 = true;
	UPROPERTY()
	uint8 bImpartBaseVelocityY : 1 = true;
	UPROPERTY()
	uint8 bImpartBaseVelocityZ : 1 = true;
	UPROPERTY()
	uint8 bRunPhysicsWithNoController : 1 = false;

	// ---- State ----

	/** Set by corrections and teleports, cleared by the physics steps. */
	uint8 bJustTeleported : 1 = false;
	uint8 bForceNextFloorCheck : 1 = true;
	uint8 bMovementInProgress : 1 = false;
	UPROPERTY()
	uint8 bWantsToCrouch : 1 = false;
	uint8 bCheatFlying : 1 = false;
	/** Flies, and nothing is in its way. */
	uint8 bCheatGhost : 1 = false;
	FVector PendingLaunchVelocity = FVector::ZeroVector;
	FVector PendingImpulseToApply = FVector::ZeroVector;
	FVector PendingForceToApply = FVector::ZeroVector;

protected:
	virtual void PhysWalking(float deltaTime, int32 iterations);
	virtual void PhysNavWalking(float deltaTime, int32 iterations);
	virtual void PhysFalling(float deltaTime, int32 iterations);
	virtual void PhysSwimming(float deltaTime, int32 iterations);
	virtual void PhysFlying(float deltaTime, int32 iterations);
	/** Does nothing: subclasses bring their own. */
	virtual void PhysCustom(float deltaTime, int32 iterations) {}
	virtual void StartFalling(
		int32 iterations, float remainingTime, float timeTick, const FVector& delta, const FVector& subLocation);

	UPROPERTY(Transient)
	TObjectPtr<ACharacter> CharacterOwner;
	UPROPERTY()
	FVector Acceleration = FVector::ZeroVector;
	FVector LastUpdateLocation = FVector::ZeroVector;
	FQuat LastUpdateRotation = FQuat::Identity;
	FVector LastUpdateVelocity = FVector::ZeroVector;
	float AnalogInputModifier = 0.f;
	mutable FNetworkPredictionData_Client_Character* ClientPredictionData = nullptr;
	mutable FNetworkPredictionData_Server_Character* ServerPredictionData = nullptr;

private:
	UPROPERTY()
	float WalkableFloorAngle = 44.765083f;
	UPROPERTY()
	float WalkableFloorZ = 0.71f;
};

/** One step that the owning client simulated, kept until the server has confirmed it. */
class ENGINE_API FSavedMove_Character
{
public:
	enum CompressedFlags
	{
		FLAG_JumpPressed = 0x01,
		FLAG_WantsToCrouch = 0x02,
		FLAG_Reserved_1 = 0x04,
		FLAG_Reserved_2 = 0x08,
		FLAG_Custom_0 = 0x10,
		FLAG_Custom_1 = 0x20,
		FLAG_Custom_2 = 0x40,
		FLAG_Custom_3 = 0x80
	};

	virtual ~FSavedMove_Character() = default;

	/** Moves are used again. */
	virtual void Clear();
	virtual void SetMoveFor(ACharacter* character, float deltaTime, const FVector& newAcceleration,
		FNetworkPredictionData_Client_Character& clientData);
	/** Before the move is simulated again. */
	virtual void PrepMoveFor(ACharacter* character);
	virtual uint8 GetCompressedFlags() const;
	virtual bool CanCombineWith(const FSavedMovePtr& newMove, ACharacter* character, float maxDelta) const;
	virtual void CombineWith(
		const FSavedMove_Character* oldMove, ACharacter* character, APlayerController* controller, const FVector& oldStart);
	virtual void PostUpdate(ACharacter* character, int mode);
	virtual bool IsImportantMove(const FSavedMovePtr& lastAckedMove) const;

	TWeakObjectPtr<ACharacter> CharacterOwner;
	uint8 bPressedJump : 1 = false;
	uint8 bWantsToCrouch : 1 = false;
	uint8 bForceMaxAccel : 1 = false;
	uint8 bForceNoCombine : 1 = false;
	uint8 bWasJumping : 1 = false;
	float TimeStamp = 0.f;
	float DeltaTime = 0.f;
	float JumpKeyHoldTime = 0.f;
	float JumpForceTimeRemaining = 0.f;
	int32 JumpCurrentCount = 0;
	int32 JumpMaxCount = 1;
	uint8 StartPackedMovementMode = 0;
	uint8 EndPackedMovementMode = 0;
	FVector StartLocation = FVector::ZeroVector;
	FVector StartVelocity = FVector::ZeroVector;
	FVector SavedLocation = FVector::ZeroVector;
	FVector SavedVelocity = FVector::ZeroVector;
	FVector Acceleration = FVector::ZeroVector;
	FRotator StartRotation = FRotator::ZeroRotator;
	FRotator SavedRotation = FRotator::ZeroRotator;
	FRotator SavedControlRotation = FRotator::ZeroRotator;
};

/** What a client keeps for one character that it predicts or smooths. */
class ENGINE_API FNetworkPredictionData_Client_Character
{
public:
	explicit FNetworkPredictionData_Client_Character(const UCharacterMovementComponent& clientMovement);
	virtual ~FNetworkPredictionData_Client_Character();

	/** Of a subclass's kind. */
	virtual FSavedMovePtr AllocateNewMove();

	TArray<FSavedMovePtr> SavedMoves;
	TArray<FSavedMovePtr> FreeMoves;
	FSavedMovePtr PendingMove;
	FSavedMovePtr LastAckedMove;
	float ClientUpdateTime = 0.f;
	float CurrentTimeStamp = 0.f;
	uint8 bUpdatePosition : 1 = false;
	/** Farther corrections are smoothed over no longer way than this, and none beyond the second. */
	float MaxSmoothNetUpdateDist = 92.f;
	float NoSmoothNetUpdateDist = 140.f;
	FVector MeshTranslationOffset = FVector::ZeroVector;
	FQuat MeshRotationOffset = FQuat::Identity;
};
