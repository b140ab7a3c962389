#pragma once

#include "Character/QPCustomMovementMode.h"
#include "Character/QPPlayerZiplineData.h"
#include "GameFramework/CharacterMovementComponent.h"
#include "Misc/Optional.h"
#include "Pipes/Tubes/QPPipeHyperJunctionInfo.h"
#include "Pipes/Tubes/QPPlayerPipeHyperData.h"
#include "QPCharacterMovementComponent.generated.h"

class AQPCharacterPlayer;
class AQPEquipment;
class AQPHookshot;
class AQPHoverPack;
class AQPJetPack;
class AQPParachute;
class AQPPipeHyperStart;
class UCurveFloat;
class UQPLadderComponent;
class UQPParachuteSettings;

/** Power source of a hover pack. */
USTRUCT()
struct FQPHoverPower
{
	GENERATED_BODY()

	UPROPERTY()
	bool bIsThere = false;
	/** Height of the power source in world space. */
	UPROPERTY()
	float Height = 0.f;
	/** True to start hovering without a key press, because the player was hovering when the game was saved. */
	UPROPERTY()
	bool bLifts = false;
};

/** A change that the server makes to the movement of a player, for example because of an explosion. */
USTRUCT()
struct FQPPush
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Velocity = FVector::ZeroVector;
	/** True to replace the horizontal velocity, false to add to it. */
	UPROPERTY()
	bool bOverridesXY = false;
	UPROPERTY()
	bool bOverridesZ = false;
	/** True if the server sends a new power source of the hover pack (Power) instead of a change of the velocity. */
	UPROPERTY()
	bool bIsPower = false;
	UPROPERTY()
	FQPHoverPower Power;
	/** True if the push sets Tools instead of changing the velocity. */
	UPROPERTY()
	bool bIsTools = false;
	/** One bit for each equipment slot whose item affects the movement. */
	UPROPERTY()
	uint8 Tools = 0;
};

/**
 * Movement of players: sprinting, sliding, ladders, ledges, parachutes, hover packs, ziplines and hypertubes.
 *
 * Saved moves contain all state that a step needs (QPCharacterMovementPrediction.cpp). Therefore, client and server calculate the same
 * location.
 */
UCLASS()
class VARNHOLT_API UQPCharacterMovementComponent : public UCharacterMovementComponent
{
	GENERATED_BODY()
public:
	UQPCharacterMovementComponent();

	// Sprinting and sliding (QPCharacterMovementSlide.cpp)

	/** @param autoRelease   True to stop sprinting when the player stands still. */
	void SetWantsToSprintAndHoldSprint(bool wantsToSprint, bool holdSprint, bool autoRelease);
	void ToggleWantsToSprintAndSetAutoRelease(bool holdSprint, bool autoRelease);
	bool GetWantsToSprint() const { return IsOnZipline() ? mWantsToSprintOnZipline : mWantsToSprint; }
	bool GetIsSprinting() const { return mIsSprinting; }
	bool WantsToSlide() const { return mWantsToSprint && bWantsToCrouch; }
	/** Returns the correct value on the server and all clients, also for other players. */
	bool IsSliding() const { return mIsSliding; }
	/** True if the slide is over, but there is no room for the player to stand up. */
	bool IsTryingToUnslide() const { return mIsLow && !mIsSliding; }
	/** Sets whether the player slides, as replicated by the server. Called on clients for remote players. */
	void SetReplicatedIsSliding(bool isSliding);
	/** Returns true during a slide and shortly after it. */
	bool IsBoostJump() const { return mStep.mTimeSinceSlide <= mBoostJumpTimeWindow; }
	float GetBoostJumpVelocityMultiplier() const { return mBoostJumpVelocityMultiplier; }
	/** In free flight, the jump key lifts the player. */
	void SetIsPressingJump(bool isPressing) { mIsPressingJump = isPressing; }
	bool IsPressingJump() const { return mIsPressingJump; }
	/** Called when nobody controls the character any more. */
	void ReleaseKeys();
	/** Returns the player's velocity without that of a conveyor belt below the player. */
	const FVector& GetBaseVelocity() const { return mBaseVelocity; }
	/** Returns the horizontal velocity of the conveyor belt below the player. Zero if there is none. */
	FVector GetConveyorVelocity() const;
	/** Server: pushes a remote player. Client and server apply the push in the same move. */
	void Push(const FQPPush& push);

	/** Returns false while the player swims or travels in a tube. */
	bool HasFreeHands() const;

	// Ladders and ledges (QPCharacterMovementClimb.cpp)

	/** Adds a ladder to those that the player can grab. LeaveLadder removes it. */
	void ReachLadder(UQPLadderComponent* ladder);
	void LeaveLadder(UQPLadderComponent* ladder);
	bool CanGrabLadder(const UQPLadderComponent* ladder) const;
	void StartClimbLadder(UQPLadderComponent* ladder);
	void StopClimbLadder();
	void JumpOffLadder();
	/** Returns the ladder that the player is climbing, or null. */
	UQPLadderComponent* GetOnLadder() const { return mOnLadder; }
	bool IsClimbingOnLadder() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_Ladder); }
	/** Vaults over a low obstacle, or climbs onto a higher one. Called during a jump. Returns false if neither is possible. */
	bool AttemptLedgeClimb();

	// Free flight and parachute (QPCharacterMovementFlight.cpp)

	bool IsParachuting() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_Parachute); }
	/** Ends free flight. Called on the player's computer. */
	void LandSafelyFromFlyingState();

	/** Location at which the hook of the hookshot is attached, or zero if the hook is not in use. */
	const FVector& GetHookLocation() const { return mStep.mHookLocation; }

	// Hover pack (QPCharacterMovementHover.cpp)

	/** Returns true while the player hovers, or falls slowly with the reserve of the hover pack. */
	bool IsHovering() const
	{
		return CustomMovementMode == uint8(ECustomMovementMode::CMM_Hover) ||
			   CustomMovementMode == uint8(ECustomMovementMode::CMM_HoverSlowFall);
	}
	/** Server: sets the power source. It takes effect in the player's next move. */
	void SetHoverPower(const FQPHoverPower& power);
	/** Stops hovering in the next move. Called on the player's computer. */
	void StopHovering() { mStopsHovering = IsHovering(); }

	// Ziplines (QPCharacterMovementZipline.cpp)

	UFUNCTION(BlueprintPure)
	bool IsOnZipline() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_Zipline); }
	UFUNCTION(BlueprintPure)
	const FPlayerZiplineData& GetZiplineDataRef() const { return mStep.mZipline; }
	/** Speed on a level wire, in cm/s. Higher while the player sprints. */
	UFUNCTION(BlueprintPure)
	float GetZiplineSpeed() const { return mIsSprinting ? mZiplineSprintSpeed : mZiplineSpeed; }
	/** Factor for the speed. Depends on the slope of the wire. */
	UFUNCTION(BlueprintPure)
	float GetZipLineSpeedMultiplier() const { return mStep.mZipline.SpeedMultiplier; }
	/** Direction of travel along the wire, with length 1. */
	UFUNCTION(BlueprintPure)
	FVector GetZipLineDirection() const { return mStep.mZipline.Direction; }

	// Hypertubes: entering in QPCharacterMovementPipeEntry.cpp, traveling in QPCharacterMovementPipe.cpp

	/** Server: called by a Blueprint when the player uses an entrance. Returns false if no tube is connected to it. */
	UFUNCTION(BlueprintCallable)
	bool EnterPipeHyper(AQPPipeHyperStart* start);
	/** Server: puts the player into the tube at this connection. The player's speed is at least mMinPipeSpeed times `minSpeedFactor`. */
	bool EnterPipeHyperDirect(UQPPipeConnectionComponentBase* connection, float minSpeedFactor);
	/**
	 * Starts or continues a trip through a hypertube. Called on the server and all clients.
	 *
	 * @param progress   Distance from the connection, in cm
	 * @param pendingTime   Seconds of the trip that still have to be simulated
	 */
	bool EnterPipeHyperInternal(UQPPipeConnectionComponentBase* connection, float velocity, float progress, float pendingTime);
	/**
	 * Client: puts the player into the tube that the player has entered on the server.
	 *
	 * @param lastMove   Time stamp of the last move before the trip
	 * @param serverTime   World time on the server when the trip began
	 */
	void FollowIntoPipeHyper(UQPPipeConnectionComponentBase* connection, double lastMove, double serverTime, float velocity,
		float progress, float pendingTime);
	/** Server: ends the trip at the player's current location. */
	void PipeHyperForceExit(bool ragdoll);
	/** Server: puts the character into the tube at the location of a saved trip. The trip continues when ResumePipeHyper is called. */
	void WaitInPipeHyper(const FPlayerPipeHyperData& trip);
	/** Server: continues the trip after WaitInPipeHyper. Called when the player controls the character again. */
	void ResumePipeHyper();
	UFUNCTION(BlueprintPure)
	bool IsInHyperPipe() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_PipeHyper); }
	const FPlayerPipeHyperData& GetPipeHyperDataRef() const { return mPipeData; }
	/** Returns the tube piece in which the player is, or null. */
	AActor* GetTravelingPipeHyperActorReal() const { return mPipeData.mTravelingPipeHyperReal; }
	UFUNCTION(BlueprintPure)
	float GetPipeMinSpeed() const { return mPipeData.mMinPipeSpeed; }
	UFUNCTION(BlueprintPure)
	float GetPipeVelocity() const { return mPipeData.mPipeVelocity; }
	UFUNCTION(BlueprintPure)
	FVector GetPipeTravelDirectionWorld() const { return mPipeData.mPipeDirection; }
	/** Returns the rotation that faces the direction of travel, with its up axis as close to `up` as possible. */
	UFUNCTION(BlueprintPure)
	FRotator GetPipeCharacterTransform(const FVector& up) const;
	UFUNCTION(BlueprintPure)
	float GetTotalTravelDistanceReal() const { return mPipeData.mTotalTravelDistanceReal; }
	/** Searches for the next junction ahead. */
	void UpdatePendingJunctionInfo();
	UFUNCTION(BlueprintPure)
	FQPPendingHyperJunctionInfo GetPendingHyperJunction() const { return mPendingHyperJunction; }

	void ResetPredictionData_Client() override;
	void ResetPredictionData_Server() override;
	void ServerMove(const TArray<FCharacterMove>& moves) override;
	void ClientAdjustPosition(const FCharacterMoveCorrection& correction) override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	void ControlledCharacterMove(const FVector& inputVector, float deltaSeconds) override;
	void PerformMovement(float deltaTime) override;
	void StartNewPhysics(float deltaTime, int32 iterations) override;
	void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode) override;
	void OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity) override;
	/** Does nothing while the player respawns or is held (see AQPCharacterBase::Hold), because the world below may not be loaded yet. */
	void SetDefaultMovementMode() override;
	void CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration) override;
	bool DoJump(bool replayingMoves) override;
	float BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration) override;
	bool CanCrouchInCurrentState() const override;
	/** Allows jumps while crouching, too. */
	bool CanAttemptJump() const override { return MovementState.bCanJump && (IsMovingOnGround() || IsFalling()); }
	float GetMaxSpeed() const override;
	float GetMaxJumpZVelocity() const override;
	FVector NewFallVelocity(const FVector& initialVelocity, const FVector& gravity, float deltaTime) const override;
	float ImmersionDepth() const override { return Super::ImmersionDepth() * 0.9f; }
	FRotator ComputeOrientToMovementRotation(
		const FRotator& currentRotation, float deltaTime, FRotator& deltaRotation) const override;
	bool ClientUpdatePositionAfterServerUpdate() override;
	void UpdateFromCompressedFlags(uint8 flags) override;
	void SmoothClientPosition(float deltaSeconds) override;
	FNetworkPredictionData_Client_Character* GetPredictionData_Client() const override;

protected:
	UFUNCTION(Client, Reliable)
	void Client_Push(const FQPPush& push);

	void PhysFlying(float deltaTime, int32 iterations) override;
	void PhysCustom(float deltaTime, int32 iterations) override;
	/** Client: moves a remote player. Replaces all Phys functions below except PhysPipe. */
	void GoOnAsSeen(float deltaTime);
	void PhysLadder(float deltaTime, int32 iterations);
	void PhysParachute(float deltaTime, int32 iterations);
	void PhysHover(float deltaTime);
	void PhysPipe(float deltaTime);
	void PhysZipline(float deltaTime);
	void PhysCinematic(float deltaTime, int32 iterations);

	UPROPERTY(EditDefaultsOnly)
	float mMaxSprintSpeed = 900.f;
	/** The player can only sprint if the cosine of the angle between view and velocity is at least this value. */
	UPROPERTY(EditDefaultsOnly)
	float mSprintMinDotResult = 0.75f;
	/** Speed of a slide, as a multiple of the sprinting speed. The input of the curve is mSlideTime. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mSlideCurve;
	/** Increase of mSlideTime per second, depending on the slope (GetSlopeAngle). */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mSlopeCurve;
	/** Steepest uphill slide: maximum angle between velocity and floor normal, in radians. Flat ground is 1.57. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxSlideAngle = 1.65f;
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpZMultiplier = 1.5f;
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpVelocityMultiplier = 1.3f;
	/** A jump within this number of seconds after a slide is a boost jump. */
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpTimeWindow = 0.15f;
	UPROPERTY(EditDefaultsOnly)
	float mVerticalFlyingSpeed = 3000.f;
	UPROPERTY(EditDefaultsOnly)
	float mVerticalFlyingSprintSpeed = 6000.f;
	UPROPERTY(EditDefaultsOnly)
	float mMaxFlySprintSpeed = 6000.f;

	UPROPERTY(EditDefaultsOnly, BlueprintReadOnly)
	float mClimbSpeed = 500.f;
	UPROPERTY(EditDefaultsOnly)
	float mJumpOffLadderVelocity = 300.f;
	/** Enables vaulting and climbing of ledges. */
	UPROPERTY(EditDefaultsOnly)
	bool mEnableVaultPrototype = false;
	UPROPERTY(EditDefaultsOnly)
	float mVaultSweepDistance = 250.f;
	/** The player vaults over obstacles below this height, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mVaultHeightThreshold = 100.f;
	/** The player climbs onto higher obstacles up to this height, in cm. */
	UPROPERTY(EditDefaultsOnly)
	float mLedgeClimbHeightThreshold = 180.f;
	UPROPERTY(EditDefaultsOnly)
	float mVaultForwardVelocity = 800.f;
	UPROPERTY(EditDefaultsOnly)
	float mVaultVerticalVelocity = 500.f;

	/** Speed on a level wire without sprinting. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSpeed = 1350.f;
	/** Speed on a level wire while sprinting. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSprintSpeed = 10000.f;
	/** Defines how fast the player is pulled to the correct position below the wire. Higher values are faster. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineCorrectionSpeedMultiplier = 10.f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineVelocityInterpolationSpeed = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineVelocityInterpolationSprintSpeed = 0.05f;
	/** Influence of the slope on the speed. On a vertical wire, the speed is multiplied by 1 plus this value. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSpeedMultiplierUp = -0.6f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSpeedMultiplierDown = 1.f;
	/** Players can sprint after they have reached this fraction of the normal speed (mZiplineSpeed), from 0 to 1. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSprintSettingsCutoff = 0.95f;
	/** Largest change of direction at which the player glides on from one wire to the next, in degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineContinuousTravelMaxAngle = 60.f;

	UPROPERTY(EditDefaultsOnly)
	FPlayerPipeHyperData mPipeData;

	/** World time in seconds. */
	UPROPERTY(BlueprintReadOnly)
	float mLastJumpTimeStamp = 0.f;

private:
	friend class FSavedMove_QPCharacter;

	/** State that each movement step passes to the next one. */
	struct FStepState
	{
		/** Progress of the current slide, which mSlideCurve converts to a speed. 0 if the player does not slide. */
		float mSlideTime = 0.f;
		/** Seconds since the last slide. Adds up the durations of moves, so that client and server get the same value. */
		float mTimeSinceSlide = UE_BIG_NUMBER;
		/** Part of the velocity that comes from a conveyor belt. */
		FVector mConveyorBaseVelocity = FVector::ZeroVector;
		/** Seconds left of the ledge climb. */
		float mLedgeClimbTime = 0.f;
		float mLedgeClimbSpeed = 0.f;
		bool mIsVaulting = false;
		/** Seconds since the parachute was opened or closed. */
		float mParachuteTime = UE_BIG_NUMBER;
		/** Push, for example by an explosion, that is applied at the start of the step. */
		TOptional<FQPPush> mPush;
		FRotator mView = FRotator::ZeroRotator;
		float mTimeSinceJump = UE_BIG_NUMBER;
		/** Fuel of the jet pack as predicted by the client. Negative to use the replicated value of the pack. */
		float mFuel = -1.f;
		/** Seconds until the jet pack can thrust again after its tank was empty. */
		float mThrustCooldown = 0.f;
		/** Location at which the hook of the hookshot is attached, or zero. */
		FVector mHookLocation = FVector::ZeroVector;
		bool mWasHoldingOn = false;
		/** Wire on which the player hangs, and the direction of travel. */
		FPlayerZiplineData mZipline;
		/** Seconds until the player can grab a wire again. */
		float mZiplineCooldown = 0.f;
		FQPHoverPower mPower;
		/** True to hover as soon as there is power, even if no key is pressed. */
		bool mHoversByItself = false;
		/** Remaining power reserve of the hover pack, which slows a fall while the pack has no power connection. */
		float mHoverReserve = 0.f;
		/** Bit mask of the equipment slots whose items affect the player's movement. */
		uint8 mTools = 0;
	};
	enum class ECollisionChange : uint8
	{
		None,
		Enable,
		Disable
	};

	AQPCharacterPlayer* GetPlayer() const;
	/** Calls the function for all equipment that is in use. */
	void ForEachEquipment(TFunctionRef<void(AQPEquipment&)> function) const;
	float GetSprintSpeed() const;
	/** Returns the first active equipment of this type, or null. */
	template <typename T>
	T* FindEquipment() const
	{
		T* found = nullptr;
		ForEachEquipment([&found](AQPEquipment& equipment) { found = found ? found : Cast<T>(&equipment); });
		return found;
	}
	bool HasNoRoomToStand() const;
	/** Server: called in each tick while the character has no player. */
	void WaitForPlayer();
	void LeaveMode(AQPCharacterPlayer& player, EMovementMode mode, ECustomMovementMode customMode);
	void EnterMode(AQPCharacterPlayer& player);
	/** Called after the movement step, because the collision must not change during the step. */
	void ExecuteDeferredCollisionChange();
	/**
	 * Returns the current velocity relative to the belt below the player. Sprinting depends on it, because a fast belt carries players
	 * backward until they sprint.
	 */
	FVector GetVelocityOnFloor() const;

	void TakeNextPush();
	void BeginPush();

	void UpdateSprintAndSlide();
	bool CanSprint() const;
	bool CanStartSlide() const;
	bool CanSlide() const;
	float GetSlopeAngle() const;
	void HoldSlideVelocity();
	void TickSlide(float deltaTime);
	void UpdateSlideHeight();

	void TryGrabLadder();
	UQPLadderComponent* FindLadderInReach() const;
	bool StartLedgeClimb(float duration, float speed);
	void TickLedgeClimb(float deltaTime);

	void UpdateTools();
	/** Returns the class default object of the T that affects the movement, or null if there is none. */
	template <typename T>
	const T* FindMovingTool() const
	{
		const T* found = nullptr;
		ForEachMovingTool([&found](const AQPEquipment& tool) { found = found ? found : Cast<T>(&tool); });
		const T* const worn = found ? FindEquipment<T>() : nullptr;
		return worn ? worn : found;
	}
	/** Passes class default objects of the equipment that affects the step, because the equipment may be missing on this computer. */
	void ForEachMovingTool(TFunctionRef<void(const AQPEquipment&)> function) const;
	void DecideOnTools();
	/** Returns the eye location in this movement step. The result is the same on the player's computer and on the server. */
	FVector GetStepEyes() const;
	float GetFuel(const AQPJetPack& pack) const;
	bool CanThrust(const AQPJetPack& pack) const;
	void TickJetPack(float deltaTime);
	/** Returns the velocity after a step in which gravity and the jet pack act on the player. */
	FVector GetThrustVelocity(FVector velocity, const FVector& gravity, float deltaTime) const;
	void TickHook(float deltaTime);
	void ThrowHook(AQPHookshot& hookshot);

	void TickHoverPack(float deltaTime);
	ECustomMovementMode ChooseHoverMode(const AQPHoverPack& pack, float deltaTime);

	void TickZipline(float deltaTime);
	void StartZiplineMovement(const AQPBuildableWire* wire, const FVector& pointA, const FVector& pointB, const FVector& forward);
	void StopZiplineMovement(const FVector& exitVelocity);
	void LeaveZipline();
	/** Finds the wire nearest to the player after the server has corrected the player's location. */
	void FindZipline();
	/** Returns false if there is no next wire. */
	bool GoOnToNextWire();
	void UpdateZiplineEffects() const;
	/** Updates the zipline effects of a remote player. */
	void ShowZipline();
	/** Draws the difference between the old and the corrected location, for debugging. */
	void ShowZiplineCorrection(const FVector& formerLocation) const;

	void TryUseParachute(float deltaTime);
	void OpenParachute();
	void CloseParachute();

	IQPPipeHyperInterface* GetPipe() const;
	/** Simulates one step of the trip. Returns false if the trip has ended. */
	bool StepPipe(float step);
	void SteerInPipe(float step);
	void FollowPipe(IQPPipeHyperInterface& pipe, float step);
	bool LeavePipe(IQPPipeHyperInterface& pipe);
	void GoOnInPipe(AActor* next, UQPPipeConnectionComponentBase* entry, FQPPipeHyperDynamicPipeData data);
	void BounceInPipe();
	void EjectFromPipe(UQPPipeConnectionComponentBase* exit, float distance);
	void EndEjection();
	void ShowPlaceInPipe(float deltaTime);
	void UpdatePlaceInPipe();
	void ForgetPipe();
	/** Updates the player's trip through the hypertubes after a correction by the server or a teleport. */
	void UpdatePipeMovementDataFromCorrectionResult(const FVector& location, const FVector& velocity);
	/** Corrects the player's location and speed within the current tube. Returns false if the difference is too large. */
	bool ShiftInPipe(const FVector& location, const FVector& velocity);
	AActor* FindClosestPipeHyper(
		const FVector& location, const FVector& velocity, float& out_distance, FPipeHyperTravelData& out_data) const;

	/** Next junction ahead. It may be dismantled before the player reaches it. */
	UPROPERTY(Transient)
	FQPPendingHyperJunctionInfo mPendingHyperJunction;
	/** Server: time stamp of the last move that was received. */
	double mLastMoveTimeStamp = 0;
	/** Client: time stamp at which the player took control of the character. */
	double mFirstTimeStamp = 0;
	/** Client: time stamp of the move with which the player entered the tube. Corrections of earlier moves are ignored. */
	double mPipeStartTimeStamp = 0;
	/** Client: true if the next replayed move has to restore mPipeData from its saved copy. */
	bool mRestoresPipe = false;

	FStepState mStep;
	/** Pushes, for example by explosions, that no movement step has applied yet. Oldest first. */
	TArray<FQPPush> mPushes;
	/** Server: world time at which the last entry was added to mPushes, in seconds. */
	double mLastPushTime = 0;
	/** Server: power source of the hover pack, and equipment that affects the movement, as last sent to the client. */
	TOptional<FQPHoverPower> mToldPower;
	TOptional<uint8> mToldTools;
	FVector mBaseVelocity = FVector::ZeroVector;
	bool mWantsToSprint = false;
	bool mWantsToSprintOnZipline = false;
	bool mHoldSprint = false;
	bool mAutoReleaseSprint = false;
	bool mIsSprinting = false;
	bool mIsSliding = false;
	bool mIsPressingJump = false;
	/** True while the player holds the jump key to fly with a jet pack. */
	bool mUsesPack = false;
	/** True while the player wants to grab or hold something with the hookshot or the zipline. */
	bool mHoldsOn = false;
	bool mIsThrusting = false;
	/** True if the player stops hovering in the next move. */
	bool mStopsHovering = false;
	/** True if the capsule has the low height for sliding. */
	bool mIsLow = false;
	ECollisionChange mPendingCollisionChange = ECollisionChange::None;

	/** Class default objects of equipment that affects the movement, by slot. Only used while the slot's bit in mStep.mTools is set. */
	UPROPERTY()
	TArray<TObjectPtr<AQPEquipment>> mMovingTools;
	/** Null while no parachute is open. */
	UPROPERTY()
	TObjectPtr<UQPParachuteSettings> mParachuteSettings;
	UPROPERTY()
	TObjectPtr<UQPLadderComponent> mOnLadder;
	UPROPERTY()
	TArray<TObjectPtr<UQPLadderComponent>> mLaddersInReach;
};
