#pragma once

#include "GameFramework/CharacterMove.h"
#include "GameFramework/PawnMovementComponent.h"
#include "Templates/SharedPointer.h"
#include "CharacterMovementComponent.generated.h"

class ACharacter;
class FNetworkPredictionData_Client_Character;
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
	~UCharacterMovementComponent() override;

	/** The shortest step worth simulating, seconds. */
	static constexpr float MIN_TICK_TIME = 1e-6f;
	/** How far the capsule floats above its floor. */
	static constexpr float MIN_FLOOR_DIST = 1.9f;
	static constexpr float MAX_FLOOR_DIST = 2.4f;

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
	/** Where its last step ended. A character that is elsewhere was moved by something else. */
	FVector GetLastUpdateLocation() const { return LastUpdateLocation; }

	virtual void PhysicsRotation(float deltaTime);
	virtual FRotator ComputeOrientToMovementRotation(
		const FRotator& currentRotation, float deltaTime, FRotator& deltaRotation) const;

	// ---- Jump, crouch, air and water ----

	virtual bool DoJump(bool replayingMoves);
	virtual bool CanAttemptJump() const;
	virtual float GetMaxJumpZVelocity() const { return JumpZVelocity; }
	virtual FVector GetFallingLateralAcceleration(float deltaTime);
	virtual FVector GetAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration);
	virtual float BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration);
	virtual float ImmersionDepth() const;
	virtual void Crouch(bool clientSimulation = false);
	virtual void UnCrouch(bool clientSimulation = false);
	virtual bool CanCrouchInCurrentState() const;
	float GetCrouchedHalfHeight() const { return CrouchedHalfHeight; }
	virtual void Launch(const FVector& launchVelocity);
	virtual bool HandlePendingLaunch();

	// ---- Forces ----

	virtual void AddImpulse(FVector impulse, bool velocityChange = false);
	/** For one step. */
	virtual void AddForce(FVector force);
	virtual void ApplyAccumulatedForces(float deltaSeconds);
	virtual void ClearAccumulatedForces();

	// ---- Floor ----

	/** A sweep down that was made already spares another one. Floors may be taken away at any time, so none is remembered. */
	virtual void FindFloor(const FVector& capsuleLocation, FFindFloorResult& outFloor, bool canUseCachedLocation = false,
		const FHitResult* downwardSweep = nullptr) const;
	virtual bool IsWalkable(const FHitResult& hit) const;
	virtual bool IsValidLandingSpot(const FVector& capsuleLocation, const FHitResult& hit) const;
	virtual void ProcessLanded(const FHitResult& hit, float remainingTime, int32 iterations);
	virtual void SetPostLandedPhysics(const FHitResult& hit);
	virtual void AdjustFloorHeight();
	/** Over what is in the way and onto it, if it is low enough. False leaves the character where it was. */
	virtual bool StepUp(const FVector& gravityDirection, const FVector& delta, const FHitResult& hit);
	virtual bool CanStepUp(const FHitResult& hit) const;
	UPrimitiveComponent* GetMovementBase() const;
	void SetBase(UPrimitiveComponent* newBase, FName bone = NAME_None);
	/** Goes along with the base, as far as that has moved since the last step. */
	virtual void UpdateBasedMovement(float deltaSeconds);
	/** What somebody takes along who leaves the base. */
	virtual FVector GetImpartedMovementBaseVelocity() const;
	float GetWalkableFloorZ() const { return WalkableFloorZ; }
	void SetWalkableFloorAngle(float degrees);

	UPROPERTY()
	FFindFloorResult CurrentFloor;
	/** The last projection of navigation walking. */
	FHitResult CachedProjectedNavMeshHitResult;

	// ---- Prediction (CharacterPrediction.cpp in net): the owning client moves at once, and the server has the last word ----

	/** Made on first request. */
	virtual FNetworkPredictionData_Client_Character* GetPredictionData_Client() const;
	/** Forget moves that no answer can come to any more. */
	virtual void ResetPredictionData_Client();
	virtual void ResetPredictionData_Server();
	/** Client: makes a move, keeps it, and sends it. */
	virtual void ReplicateMoveToServer(float deltaTime, const FVector& newAcceleration);
	/** Server: makes the moves that are new, and answers the last one. */
	virtual void ServerMove(const TArray<FCharacterMove>& moves);
	/** Client: the server agrees with everything up to that time. */
	virtual void ClientAckMove(double timeStamp);
	/** Client: the server had it somewhere else at that time. What came after is done again in the next frame. */
	virtual void ClientAdjustPosition(const FCharacterMoveCorrection& correction);
	/** Makes the moves again that the last correction left open. True when there were any. */
	virtual bool ClientUpdatePositionAfterServerUpdate();
	/** A move as the client described it. */
	virtual void MoveAutonomous(float deltaTime, uint8 compressedFlags, const FVector& newAcceleration);
	/** What a move's flag byte says: jump 0x01, crouch 0x02, six bits for subclasses. */
	virtual void UpdateFromCompressedFlags(uint8 flags);
	/** A proxy's place arrived: the capsule goes there, the mesh follows by and by. */
	virtual void SmoothCorrection(
		const FVector& oldLocation, const FQuat& oldRotation, const FVector& newLocation, const FQuat& newRotation);
	/** Each frame on proxies: moves the mesh against the capsule. */
	virtual void SmoothClientPosition(float deltaSeconds);
	/** A proxy crouches or stands up, and so its middle moves by that. The mesh does not: it stands on its feet. */
	void SmoothHeightChange(double rise);
	FCharacterPlace GetPlace() const;

	/** The server lets the client's place be whatever it is. */
	UPROPERTY()
	uint8 bIgnoreClientMovementErrorChecksAndCorrection : 1 = false;

	// ---- Parts and life ----

	/** There is a character, and something to move. */
	virtual bool HasValidData() const;
	void SetUpdatedComponent(USceneComponent* component) override;
	void PostLoad() override;
	void StopMovementImmediately() override;
	float SlideAlongSurface(
		const FVector& delta, float time, const FVector& normal, FHitResult& hit, bool handleImpact = false) override;
	void TwoWallAdjust(FVector& delta, const FHitResult& hit, const FVector& oldHitNormal) const override;
	void RestorePreAdditiveRootMotionVelocity() {}
	void ApplyRootMotionToVelocity(float deltaTime) {}
	/** A base that was left has nothing to do with the velocity any more. */
	void DecayFormerBaseVelocity(float deltaTime) {}

	// ---- Settings ----

	UPROPERTY()
	float GravityScale = 1.f;
	UPROPERTY()
	float MaxStepHeight = 45.f;
	UPROPERTY()
	float JumpZVelocity = 420.f;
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
	float BrakingFrictionFactor = 2.f;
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
	FRotator RotationRate = FRotator(0, 360, 0);
	UPROPERTY()
	float Mass = 100.f;
	UPROPERTY()
	float MaxSimulationTimeStep = 0.05f;
	UPROPERTY()
	int32 MaxSimulationIterations = 8;
	UPROPERTY()
	uint8 bOrientRotationToMovement : 1 = false;
	UPROPERTY()
	uint8 bRunPhysicsWithNoController : 1 = false;

	// ---- State ----

	/** Set by corrections and teleports, cleared by the physics steps. */
	uint8 bJustTeleported : 1 = false;
	UPROPERTY()
	uint8 bWantsToCrouch : 1 = false;
	uint8 bCheatFlying : 1 = false;
	/** Flies, and nothing is in its way. */
	uint8 bCheatGhost : 1 = false;
	FVector PendingLaunchVelocity = FVector::ZeroVector;
	FVector PendingImpulseToApply = FVector::ZeroVector;
	FVector PendingForceToApply = FVector::ZeroVector;

protected:
	/** Goes along the floor, over steps and up ramps. True after a step up, whose way says nothing about the speed. */
	virtual bool MoveAlongFloor(const FVector& velocity, float deltaTime);
	bool ResolvePenetrationImpl(const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation) override;
	virtual void PhysWalking(float deltaTime, int32 iterations);
	virtual void PhysNavWalking(float deltaTime, int32 iterations);
	virtual void PhysFalling(float deltaTime, int32 iterations);
	virtual void PhysSwimming(float deltaTime, int32 iterations);
	virtual void PhysFlying(float deltaTime, int32 iterations);
	/** Does nothing: subclasses bring their own. */
	virtual void PhysCustom(float deltaTime, int32 iterations) {}
	/** Swims in water, and leaves that mode with it. */
	void PhysicsVolumeChanged(APhysicsVolume* newVolume) override;

	UPROPERTY(Transient)
	TObjectPtr<ACharacter> CharacterOwner;
	UPROPERTY()
	FVector Acceleration = FVector::ZeroVector;
	UPROPERTY()
	FVector LastUpdateLocation = FVector::ZeroVector;
	float AnalogInputModifier = 0.f;
	/** Owned. Subclasses put data of their own kind here when they are first asked for it. */
	mutable FNetworkPredictionData_Client_Character* ClientPredictionData = nullptr;

private:
	friend class FSavedMove_Character;

	/** In the air beside what it jumped from. */
	bool IsNearBase() const;
	/** Goes on by itself, as fast as the base went. */
	void LeaveBase();
	/** Jump first, then move. */
	void MakeMove(float deltaTime);
	void CallServerMove();

	/** Server: more time for the client's moves, as it goes by. */
	void UpdateClientTimeBudget();
	/** Server: up to when it has made the client's moves, how long none have come, and how much time the client may use up. */
	double LastClientTimeStamp = 0;
	double ClientSilence = 0;
	/** Of somebody who waits on the ground until its client goes on. */
	TOptional<FVector> VelocityBeforeSilence;
	double ClientTimeBudget = 0;
	double LastBudgetTime = 0;

	void UpdateAnalogInput();
	void UpdateCrouch();
	/** Where the capsule would stop on its way, without moving it. */
	bool SweepCapsule(FHitResult& outHit, const FVector& start, const FVector& end, bool findInitialOverlaps = true) const;
	/** What the capsule's rim alone rests on is no hold. */
	bool IsUnderCapsule(const FVector& capsuleLocation, const FVector& place) const;
	/** Between two steep places it can neither stand nor fall, and must be able to jump out. */
	bool IsWedged(const FHitResult& steep) const;
	/** A way over the ground, tilted to follow the floor. */
	FVector FollowFloor(const FVector& delta, const FHitResult& floor) const;

	UPROPERTY()
	float WalkableFloorAngle = 44.765083f;
	UPROPERTY()
	float WalkableFloorZ = 0.71f;
};

/** One step that the owning client simulated, kept until the server has confirmed it. Subclasses add what their moves depend on. */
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
	/** Before the move is made for the first time. */
	virtual void SetMoveFor(ACharacter* character, float deltaTime, const FVector& newAcceleration,
		FNetworkPredictionData_Client_Character& clientData);
	/** Before the move is made again. */
	virtual void PrepMoveFor(ACharacter* character);
	/** After each time. */
	virtual void PostUpdate(ACharacter* character);
	virtual uint8 GetCompressedFlags() const;
	/** Whether the next move can stand for both. By the base's rule only standing still lasts that long. */
	virtual bool CanCombineWith(const FSavedMovePtr& newMove, ACharacter* character, float maxDelta) const;
	/** So different from the last move that the server knows that it is sent again until it is confirmed. */
	virtual bool IsImportantMove(const FSavedMovePtr& lastAckedMove) const;

	/** Client time at the end of the move. */
	double TimeStamp = 0;
	float DeltaTime = 0.f;
	uint8 bPressedJump : 1 = false;
	uint8 bWantsToCrouch : 1 = false;
	uint8 bWasJumping : 1 = false;
	float JumpKeyHoldTime = 0.f;
	float JumpForceTimeRemaining = 0.f;
	int32 JumpCurrentCount = 0;
	FVector Acceleration = FVector::ZeroVector;
	FRotator SavedControlRotation = FRotator::ZeroRotator;
	FVector StartLocation = FVector::ZeroVector;
	/** How it ended. */
	uint8 EndPackedMovementMode = 0;
	FVector SavedLocation = FVector::ZeroVector;
	FVector SavedVelocity = FVector::ZeroVector;
	/** For the server to compare. */
	FCharacterPlace SavedPlace;
};

/** What a client keeps for one character that it predicts or smooths. */
class ENGINE_API FNetworkPredictionData_Client_Character
{
public:
	explicit FNetworkPredictionData_Client_Character(const UCharacterMovementComponent& clientMovement) {}
	virtual ~FNetworkPredictionData_Client_Character() = default;

	/** Of a subclass's kind. */
	virtual FSavedMovePtr AllocateNewMove();

	/** Without an answer yet, oldest first. */
	TArray<FSavedMovePtr> SavedMoves;
	TArray<FSavedMovePtr> FreeMoves;
	FSavedMovePtr LastAckedMove;
	/** Sum of all steps. Never starts over, so that the server can tell old from new. */
	double CurrentTimeStamp = 0;
	/** What is later has not been sent yet. */
	double SentTimeStamp = 0;
	uint8 bUpdatePosition : 1 = false;

	/** A proxy's mesh stays behind its capsule by the first distance at most, and not at all beyond the second. */
	float MaxSmoothNetUpdateDist = 256.f;
	float NoSmoothNetUpdateDist = 384.f;
	FVector MeshTranslationOffset = FVector::ZeroVector;
	FQuat MeshRotationOffset = FQuat::Identity;
	/** It has not come all the way yet. */
	uint8 bIsMeshBehind : 1 = false;
};
