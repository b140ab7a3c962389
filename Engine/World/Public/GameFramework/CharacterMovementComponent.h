#pragma once

#include "GameFramework/CharacterMove.h"
#include "GameFramework/PawnMovementComponent.h"
#include "Templates/SharedPointer.h"
#include "CharacterMovementComponent.generated.h"

class ACharacter;
class FNetworkPredictionData_Client_Character;
class FSavedMove_Character;

using FSavedMovePtr = TSharedPtr<FSavedMove_Character>;

/** The ground below a character. */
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
 * Moves a character that walks, falls, swims or flies.
 *
 * The owning client and the server simulate the same moves. Other clients apply the server's state, and simulate only custom modes.
 * Subclasses can replace single parts, such as speeds or modes.
 */
UCLASS()
class ENGINE_API UCharacterMovementComponent : public UPawnMovementComponent
{
	GENERATED_BODY()

public:
	explicit UCharacterMovementComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());
	~UCharacterMovementComponent() override;

	/** Shortest simulated step, in seconds. */
	static constexpr float MIN_TICK_TIME = 1e-6f;
	/** Minimum and maximum distance between a walking character's capsule and the floor, in cm. */
	static constexpr float MIN_FLOOR_DIST = 1.9f;
	static constexpr float MAX_FLOOR_DIST = 2.4f;

	// ---- Movement mode ----

	/** Calls OnMovementModeChanged immediately if the mode or the custom mode changes. */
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

	// ---- Movement per frame ----

	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	virtual void PerformMovement(float deltaTime);
	virtual void ControlledCharacterMove(const FVector& inputVector, float deltaSeconds);
	/** Simulates `deltaTime` seconds in the current mode. Called again if the mode changes during a step. */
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
	/** Returns the location after the last step. Other code may have moved the character since then. */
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
	/** Applies the force for one step. */
	virtual void AddForce(FVector force);
	virtual void ApplyAccumulatedForces(float deltaSeconds);
	virtual void ClearAccumulatedForces();

	// ---- Floor ----

	/** Finds the floor below the capsule. A known `downwardSweep` avoids another sweep. `canUseCachedLocation` has no effect. */
	virtual void FindFloor(const FVector& capsuleLocation, FFindFloorResult& outFloor, bool canUseCachedLocation = false,
		const FHitResult* downwardSweep = nullptr) const;
	virtual bool IsWalkable(const FHitResult& hit) const;
	virtual bool IsValidLandingSpot(const FVector& capsuleLocation, const FHitResult& hit) const;
	virtual void ProcessLanded(const FHitResult& hit, float remainingTime, int32 iterations);
	virtual void SetPostLandedPhysics(const FHitResult& hit);
	virtual void AdjustFloorHeight();
	/** Moves the character onto an obstacle that is low enough. Otherwise returns false and does not move it. */
	virtual bool StepUp(const FVector& gravityDirection, const FVector& delta, const FHitResult& hit);
	virtual bool CanStepUp(const FHitResult& hit) const;
	UPrimitiveComponent* GetMovementBase() const;
	void SetBase(UPrimitiveComponent* newBase, FName bone = NAME_None);
	/** Moves the character by the distance that its base has moved since the last step. */
	virtual void UpdateBasedMovement(float deltaSeconds);
	/** Returns the velocity that a character keeps when it leaves its base, which is the component on which it stands. */
	virtual FVector GetImpartedMovementBaseVelocity() const;
	float GetWalkableFloorZ() const { return WalkableFloorZ; }
	void SetWalkableFloorAngle(float degrees);

	UPROPERTY()
	FFindFloorResult CurrentFloor;
	/** Last floor that was found in the movement mode MOVE_NavWalking. */
	FHitResult CachedProjectedNavMeshHitResult;

	// ---- Prediction (CharacterPrediction.cpp in Engine/Net): the owning client moves immediately, and the server corrects it ----

	/** Returns the client's saved moves and its data for smooth movement. Created by the first call. */
	virtual FNetworkPredictionData_Client_Character* GetPredictionData_Client() const;
	/**
	 * ResetPredictionData_Client discards the unconfirmed moves. ResetPredictionData_Server discards the server's data about the client's
	 * moves.
	 */
	virtual void ResetPredictionData_Client();
	virtual void ResetPredictionData_Server();
	/** Client: simulates a move, saves it and sends it to the server. */
	virtual void ReplicateMoveToServer(float deltaTime, const FVector& newAcceleration);
	/** Server: simulates the moves that it has not simulated yet, and confirms or corrects the last one. */
	virtual void ServerMove(const TArray<FCharacterMove>& moves);
	/** Client: called when the server has confirmed all moves up to `timeStamp`. */
	virtual void ClientAckMove(double timeStamp);
	/** Client: called when the server has corrected a move. Later moves are simulated again. */
	virtual void ClientAdjustPosition(const FCharacterMoveCorrection& correction);
	/** Repeats the moves that came after the one that the server has corrected. Returns true if there were any. */
	virtual bool ClientUpdatePositionAfterServerUpdate();
	/** Simulates a recorded move of the player: on the server, and on the client when it repeats moves after a correction. */
	virtual void MoveAutonomous(float deltaTime, uint8 compressedFlags, const FVector& newAcceleration);
	/** Reads the flags of a move: 0x01 is jump, 0x02 is crouch. Subclasses can use the other six bits. */
	virtual void UpdateFromCompressedFlags(uint8 flags);
	/** Moves the capsule of a simulated proxy to the received location. The mesh follows smoothly. */
	virtual void SmoothCorrection(
		const FVector& oldLocation, const FQuat& oldRotation, const FVector& newLocation, const FQuat& newRotation);
	/** Called each frame on simulated proxies. Moves the mesh closer to the capsule. */
	virtual void SmoothClientPosition(float deltaSeconds);
	/** Keeps the mesh in place when a simulated proxy crouches. `rise` is the capsule center's movement. */
	void SmoothHeightChange(double rise);
	FCharacterPlace GetPlace() const;

	/** True if the server accepts every location that the client reports. */
	UPROPERTY()
	uint8 bIgnoreClientMovementErrorChecksAndCorrection : 1 = false;

	// ---- Updated component and velocity ----

	/** Returns true if there is a character and a component to move. */
	virtual bool HasValidData() const;
	void SetUpdatedComponent(USceneComponent* component) override;
	void PostLoad() override;
	void StopMovementImmediately() override;
	float SlideAlongSurface(
		const FVector& delta, float time, const FVector& normal, FHitResult& hit, bool handleImpact = false) override;
	void TwoWallAdjust(FVector& delta, const FHitResult& hit, const FVector& oldHitNormal) const override;
	void RestorePreAdditiveRootMotionVelocity() {}
	void ApplyRootMotionToVelocity(float deltaTime) {}
	/** Does nothing, because a character keeps the velocity of a base that it has left. */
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

	/** True if a correction or teleport moved the character in this step. The velocity is then not calculated from the distance. */
	uint8 bJustTeleported : 1 = false;
	UPROPERTY()
	uint8 bWantsToCrouch : 1 = false;
	uint8 bCheatFlying : 1 = false;
	/** True while the character flies without collision. */
	uint8 bCheatGhost : 1 = false;
	FVector PendingLaunchVelocity = FVector::ZeroVector;
	FVector PendingImpulseToApply = FVector::ZeroVector;
	FVector PendingForceToApply = FVector::ZeroVector;

protected:
	/** Moves along the floor. Returns true after a step up. The caller must not change the velocity then. */
	virtual bool MoveAlongFloor(const FVector& velocity, float deltaTime);
	bool ResolvePenetrationImpl(const FVector& adjustment, const FHitResult& hit, const FQuat& newRotation) override;
	virtual void PhysWalking(float deltaTime, int32 iterations);
	virtual void PhysNavWalking(float deltaTime, int32 iterations);
	virtual void PhysFalling(float deltaTime, int32 iterations);
	virtual void PhysSwimming(float deltaTime, int32 iterations);
	virtual void PhysFlying(float deltaTime, int32 iterations);
	/** Empty. Subclasses implement their custom modes here. */
	virtual void PhysCustom(float deltaTime, int32 iterations) {}
	/** Starts to swim when the character enters water, and stops when it leaves the water. */
	void PhysicsVolumeChanged(APhysicsVolume* newVolume) override;

	UPROPERTY(Transient)
	TObjectPtr<ACharacter> CharacterOwner;
	UPROPERTY()
	FVector Acceleration = FVector::ZeroVector;
	UPROPERTY()
	FVector LastUpdateLocation = FVector::ZeroVector;
	float AnalogInputModifier = 0.f;
	/**
	 * Owned by this component, and created by GetPredictionData_Client. Subclasses override that function to use their own type of data.
	 */
	mutable FNetworkPredictionData_Client_Character* ClientPredictionData = nullptr;

private:
	friend class FSavedMove_Character;

	/** Returns true if an airborne character is still near the moving base from which it jumped. */
	bool IsNearBase() const;
	/** Detaches the character from its base. The velocity of the base is added to that of the character. */
	void LeaveBase();
	/** Handles jump input, then moves. */
	void MakeMove(float deltaTime);
	void CallServerMove();

	/** Server: increases ClientTimeBudget and ClientMoveBudget by the time that has passed since the last call of this function. */
	void UpdateClientTimeBudget();
	/** Server: time stamp of the last simulated client move. */
	double LastClientTimeStamp = 0;
	/** Server: seconds since the last message with moves. */
	double ClientSilence = 0;
	/** Server: velocity of a walking character before the server stopped it, because its client sent no moves. */
	TOptional<FVector> VelocityBeforeSilence;
	/** Server: seconds that the client may still simulate. Prevents moves faster than real time. */
	double ClientTimeBudget = 0;
	/** Server: number of moves that the client may still send. Prevents many moves without duration. */
	double ClientMoveBudget = 0;
	double LastBudgetTime = 0;

	void UpdateAnalogInput();
	void UpdateCrouch();
	/** Finds the location at which the capsule would be stopped on its way from `start` to `end`, without moving it. */
	bool SweepCapsule(FHitResult& outHit, const FVector& start, const FVector& end, bool findInitialOverlaps = true) const;
	/** Returns false for points near the capsule's edge, because they do not support a character. */
	bool IsUnderCapsule(const FVector& capsuleLocation, const FVector& place) const;
	/** Returns true if the character is stuck between two steep surfaces and must be able to jump. */
	bool IsWedged(const FHitResult& steep) const;
	/** Returns the horizontal movement `delta`, tilted so that it is parallel to the floor. */
	FVector FollowFloor(const FVector& delta, const FHitResult& floor) const;

	UPROPERTY()
	float WalkableFloorAngle = 44.765083f;
	UPROPERTY()
	float WalkableFloorZ = 0.71f;
};

/** A step that the client has simulated, kept until the server confirms it. Subclasses add all data on which their moves depend. */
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

	/** Resets the values, because the object is used again for another move. */
	virtual void Clear();
	/** Called before the move is simulated for the first time. */
	virtual void SetMoveFor(ACharacter* character, float deltaTime, const FVector& newAcceleration,
		FNetworkPredictionData_Client_Character& clientData);
	/** Called before the client repeats the move after a correction by the server. */
	virtual void PrepMoveFor(ACharacter* character);
	/** Called after each simulation of the move. */
	virtual void PostUpdate(ACharacter* character);
	virtual uint8 GetCompressedFlags() const;
	/** Returns true if both moves can be sent as one. By default, only while standing still. */
	virtual bool CanCombineWith(const FSavedMovePtr& newMove, ACharacter* character, float maxDelta) const;
	/** Returns true if the move has to be sent until the server confirms it. */
	virtual bool IsImportantMove(const FSavedMovePtr& lastAckedMove) const;

	/** Client time at the end of the move, in seconds. */
	double TimeStamp = 0;
	float DeltaTime = 0.f;
	uint8 bPressedJump : 1 = false;
	uint8 bWantsToCrouch : 1 = false;
	uint8 bWasJumping : 1 = false;
	float JumpKeyHoldTime = 0.f;
	int32 JumpCurrentCount = 0;
	FVector Acceleration = FVector::ZeroVector;
	FRotator SavedControlRotation = FRotator::ZeroRotator;
	FVector StartLocation = FVector::ZeroVector;
	/** Movement mode, location and velocity after the move. */
	uint8 EndPackedMovementMode = 0;
	FVector SavedLocation = FVector::ZeroVector;
	FVector SavedVelocity = FVector::ZeroVector;
	/** Location after the move, as it is sent to the server for comparison. */
	FCharacterPlace SavedPlace;
};

/** Prediction and smoothing data of one character on a client. */
class ENGINE_API FNetworkPredictionData_Client_Character
{
public:
	explicit FNetworkPredictionData_Client_Character(const UCharacterMovementComponent& clientMovement) {}
	virtual ~FNetworkPredictionData_Client_Character() = default;

	/** Subclasses return their own type. */
	virtual FSavedMovePtr AllocateNewMove();

	/** Moves that the server has not answered yet, oldest first. */
	TArray<FSavedMovePtr> SavedMoves;
	TArray<FSavedMovePtr> FreeMoves;
	FSavedMovePtr LastAckedMove;
	/** Sum of all step durations, in seconds. Never reset, because the server uses it to tell new moves from old ones. */
	double CurrentTimeStamp = 0;
	/** Time stamp of the last move that was sent. */
	double SentTimeStamp = 0;
	uint8 bUpdatePosition : 1 = false;

	/**
	 * A proxy's mesh lags behind the capsule by at most MaxSmoothNetUpdateDist cm. After jumps longer than NoSmoothNetUpdateDist, it
	 * follows immediately.
	 */
	float MaxSmoothNetUpdateDist = 256.f;
	float NoSmoothNetUpdateDist = 384.f;
	FVector MeshTranslationOffset = FVector::ZeroVector;
	FQuat MeshRotationOffset = FQuat::Identity;
	/** True while the mesh has not reached the capsule. */
	uint8 bIsMeshBehind : 1 = false;
};
