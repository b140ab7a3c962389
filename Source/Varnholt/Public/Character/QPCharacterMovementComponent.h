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

/** What a hover pack draws on. */
USTRUCT()
struct FQPHoverPower
{
	GENERATED_BODY()

	UPROPERTY()
	bool bIsThere = false;
	/** Of the place where it comes from, in the world. */
	UPROPERTY()
	float Height = 0.f;
	/** Lifts its wearer at once: the player was hovering when the game was saved. */
	UPROPERTY()
	bool bLifts = false;
};

/** What a blow or an explosion does to the speed of somebody. */
USTRUCT()
struct FQPPush
{
	GENERATED_BODY()

	UPROPERTY()
	FVector Velocity = FVector::ZeroVector;
	/** In the place of the speed, or added to it. */
	UPROPERTY()
	bool bOverridesXY = false;
	UPROPERTY()
	bool bOverridesZ = false;
	/** No blow at all: the hover pack has found power, or lost it. */
	UPROPERTY()
	bool bIsPower = false;
	UPROPERTY()
	FQPHoverPower Power;
	/** No blow either: the player has put on or put away what moves them. */
	UPROPERTY()
	bool bIsTools = false;
	/** One bit for each slot whose tool counts from then on. */
	UPROPERTY()
	uint8 Tools = 0;
};

/**
 * How players move: they sprint, slide when they crouch while sprinting, jump further out of a slide, and climb ladders.
 *
 * The machine that controls the player decides before each step whether it sprints and slides, and the server hears it with the
 * move. All that a step leaves for the next is kept in the saved moves (QPCharacterMovementPrediction.cpp): so both machines come to
 * the same place, however the line is.
 */
UCLASS()
class VARNHOLT_API UQPCharacterMovementComponent : public UCharacterMovementComponent
{
	GENERATED_BODY()
public:
	UQPCharacterMovementComponent();

	// Sprinting and sliding (QPCharacterMovementSlide.cpp).

	/** Automatic release: standing still ends it. */
	void SetWantsToSprintAndHoldSprint(bool wantsToSprint, bool holdSprint, bool autoRelease);
	void ToggleWantsToSprintAndSetAutoRelease(bool holdSprint, bool autoRelease);
	bool GetWantsToSprint() const { return mWantsToSprint; }
	bool GetIsSprinting() const { return mIsSprinting; }
	bool WantsToSlide() const { return mWantsToSprint && bWantsToCrouch; }
	/** On every machine. */
	bool IsSliding() const { return mIsSliding; }
	/** The slide is over, but there is no room yet to get up from it. */
	bool IsTryingToUnslide() const { return mIsLow && !mIsSliding; }
	/** For those who only watch the player. */
	void SetReplicatedIsSliding(bool isSliding);
	/** The jump comes out of a slide. One that only begins does not count, or hops in a row would get faster and faster. */
	bool IsBoostJump() const { return mStep.mTimeSinceSlide <= mBoostJumpTimeWindow; }
	float GetBoostJumpVelocityMultiplier() const { return mBoostJumpVelocityMultiplier; }
	/** The player holds the key, which lets a flying one rise. */
	void SetIsPressingJump(bool isPressing) { mIsPressingJump = isPressing; }
	bool IsPressingJump() const { return mIsPressingJump; }
	/** Nobody controls the body any more. */
	void ReleaseKeys();
	/** What the player does, without what a belt under the feet adds. */
	const FVector& GetBaseVelocity() const { return mBaseVelocity; }
	/**
	 * Server: throws somebody who plays on another machine. That machine begins it with its next step, and the server with the same one:
	 * so their view is not pulled along behind.
	 */
	void Push(const FQPPush& push);

	/** Nobody holds a tool while they swim or travel in a tube. */
	bool HasFreeHands() const;

	// Ladders and ledges (QPCharacterMovementClimb.cpp).

	/** The player came to a ladder, or went away from it. */
	void ReachLadder(UQPLadderComponent* ladder);
	void LeaveLadder(UQPLadderComponent* ladder);
	bool CanGrabLadder(const UQPLadderComponent* ladder) const;
	void StartClimbLadder(UQPLadderComponent* ladder);
	void StopClimbLadder();
	void JumpOffLadder();
	/** Null while it climbs none. */
	UQPLadderComponent* GetOnLadder() const { return mOnLadder; }
	bool IsClimbingOnLadder() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_Ladder); }
	/** In a jump: over a low thing in the way, or up onto its edge. False when there is none. */
	bool AttemptLedgeClimb();

	// Through the air (QPCharacterMovementFlight.cpp).

	bool IsParachuting() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_Parachute); }
	/** Out of free flight, on the player's own machine. */
	void LandSafelyFromFlyingState();

	/** Zero while no hook holds. */
	const FVector& GetHookLocation() const { return mStep.mHookLocation; }

	// With a hover pack (QPCharacterMovementHover.cpp).

	/** Also while it only slows a fall. */
	bool IsHovering() const
	{
		return CustomMovementMode == uint8(ECustomMovementMode::CMM_Hover) ||
			   CustomMovementMode == uint8(ECustomMovementMode::CMM_HoverSlowFall);
	}
	/** Server: from the player's next step on. */
	void SetHoverPower(const FQPHoverPower& power);
	/** On the player's own machine: with the next step. */
	void StopHovering() { mStopsHovering = IsHovering(); }

	// Along wires (QPCharacterMovementZipline.cpp).

	UFUNCTION(BlueprintPure)
	bool IsOnZipline() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_Zipline); }
	const FPlayerZiplineData& GetZiplineDataRef() const { return mStep.mZipline; }

	// Through tubes (QPCharacterMovementPipeEntry.cpp, then QPCharacterMovementPipe.cpp).

	/** For content, when the player uses an entrance. Server. False when it leads nowhere. */
	UFUNCTION(BlueprintCallable)
	bool EnterPipeHyper(AQPPipeHyperStart* start);
	/** By that end of a tube, as fast as the player runs into it. Server. */
	bool EnterPipeHyperDirect(UQPPipeConnectionComponentBase* connection, float minSpeedFactor);
	/** Begins a trip, or goes on with one, on any machine. The progress is measured from the connection. */
	bool EnterPipeHyperInternal(UQPPipeConnectionComponentBase* connection, float velocity, float progress, float pendingTime);
	/** On a client: the server has begun the trip after that move of the player's own, or at that time of the world. */
	void FollowIntoPipeHyper(UQPPipeConnectionComponentBase* connection, double lastMove, float serverTime, float velocity,
		float progress, float pendingTime);
	/** Ends the trip where the player is. Server. */
	void PipeHyperForceExit(bool ragdoll);
	/** Server: stays where the trip was saved, until its player comes. */
	void WaitInPipeHyper(const FPlayerPipeHyperData& trip);
	/** Server: the player is back. */
	void ResumePipeHyper();
	UFUNCTION(BlueprintPure)
	bool IsInHyperPipe() const { return CustomMovementMode == uint8(ECustomMovementMode::CMM_PipeHyper); }
	const FPlayerPipeHyperData& GetPipeHyperDataRef() const { return mPipeData; }
	/** The piece that the player is in; null outside tubes. */
	AActor* GetTravelingPipeHyperActorReal() const { return mPipeData.mTravelingPipeHyperReal; }
	UFUNCTION(BlueprintPure)
	float GetPipeMinSpeed() const { return mPipeData.mMinPipeSpeed; }
	UFUNCTION(BlueprintPure)
	float GetPipeVelocity() const { return mPipeData.mPipeVelocity; }
	UFUNCTION(BlueprintPure)
	FVector GetPipeTravelDirectionWorld() const { return mPipeData.mPipeDirection; }
	/** Looks where the player goes, with that side up as far as it can be. */
	UFUNCTION(BlueprintPure)
	FRotator GetPipeCharacterTransform(const FVector& up) const;
	UFUNCTION(BlueprintPure)
	float GetTotalTravelDistanceReal() const { return mPipeData.mTotalTravelDistanceReal; }
	/** Looks ahead for the next junction. */
	void UpdatePendingJunctionInfo();
	UFUNCTION(BlueprintPure)
	FQPPendingHyperJunctionInfo GetPendingHyperJunction() const { return mPendingHyperJunction; }

	void ResetPredictionData_Server() override;
	void ServerMove(const TArray<FCharacterMove>& moves) override;
	void ClientAdjustPosition(const FCharacterMoveCorrection& correction) override;
	void TickComponent(float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction) override;
	void ControlledCharacterMove(const FVector& inputVector, float deltaSeconds) override;
	void PerformMovement(float deltaTime) override;
	void StartNewPhysics(float deltaTime, int32 iterations) override;
	void OnMovementModeChanged(EMovementMode previousMode, uint8 previousCustomMode) override;
	void OnMovementUpdated(float deltaSeconds, const FVector& oldLocation, const FVector& oldVelocity) override;
	/** Nobody falls while the world around them is not there. */
	void SetDefaultMovementMode() override;
	void CalcVelocity(float deltaTime, float friction, bool fluid, float brakingDeceleration) override;
	bool DoJump(bool replayingMoves) override;
	float BoostAirControl(float deltaTime, float tickAirControl, const FVector& fallAcceleration) override;
	bool CanCrouchInCurrentState() const override;
	/** Also while crouching. */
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
	/** In the place of those below, for those who only watch the player. */
	void GoOnAsSeen(float deltaTime);
	void PhysLadder(float deltaTime, int32 iterations);
	void PhysParachute(float deltaTime, int32 iterations);
	void PhysHover(float deltaTime);
	void PhysPipe(float deltaTime);
	void PhysZipline(float deltaTime);
	void PhysCinematic(float deltaTime, int32 iterations);

	UPROPERTY(EditDefaultsOnly)
	float mMaxSprintSpeed = 900.f;
	/** How much a sprinting player has to look where it runs: a cosine. */
	UPROPERTY(EditDefaultsOnly)
	float mSprintMinDotResult = 0.75f;
	/** The share of the sprinting speed that a slide still has after so many seconds of sliding. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mSlideCurve;
	/** How fast those seconds pass on a slope of that angle. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCurveFloat> mSlopeCurve;
	/** Between the way and the floor's normal, in radians: beyond a right angle it goes uphill. */
	UPROPERTY(EditDefaultsOnly)
	float mMaxSlideAngle = 1.65f;
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpZMultiplier = 1.5f;
	UPROPERTY(EditDefaultsOnly)
	float mBoostJumpVelocityMultiplier = 1.3f;
	/** Seconds after a slide. */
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
	/** Without it nobody climbs ledges. */
	UPROPERTY(EditDefaultsOnly)
	bool mEnableVaultPrototype = false;
	UPROPERTY(EditDefaultsOnly)
	float mVaultSweepDistance = 250.f;
	/** What is lower is jumped over, what is lower than the second is climbed. */
	UPROPERTY(EditDefaultsOnly)
	float mVaultHeightThreshold = 100.f;
	UPROPERTY(EditDefaultsOnly)
	float mLedgeClimbHeightThreshold = 180.f;
	UPROPERTY(EditDefaultsOnly)
	float mVaultForwardVelocity = 800.f;
	UPROPERTY(EditDefaultsOnly)
	float mVaultVerticalVelocity = 500.f;

	/** On a level wire, and while sprinting. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSpeed = 1350.f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSprintSpeed = 10000.f;
	/** How soon, in a second, the body hangs where it should, and goes as fast as it should. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineCorrectionSpeedMultiplier = 10.f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineVelocityInterpolationSpeed = 1.f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineVelocityInterpolationSprintSpeed = 0.05f;
	/** What a slope up or down adds to the speed: so many times, for a vertical one. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSpeedMultiplierUp = -0.6f;
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSpeedMultiplierDown = 1.f;
	/** Sprinting helps from that share of the usual speed on. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineSprintSettingsCutoff = 0.95f;
	/** The sharpest turn onto another wire, in degrees. */
	UPROPERTY(EditDefaultsOnly)
	float mZiplineContinuousTravelMaxAngle = 60.f;

	UPROPERTY(EditDefaultsOnly)
	FPlayerPipeHyperData mPipeData;

	/** Seconds of the world. */
	UPROPERTY(BlueprintReadOnly)
	float mLastJumpTimeStamp = 0.f;

private:
	friend class FSavedMove_QPCharacter;

	/** What one step leaves for the next. */
	struct FStepState
	{
		/** Where on the slide curve. */
		float mSlideTime = 0.f;
		/** Seconds of the player's own moves: both machines count the same. */
		float mTimeSinceSlide = UE_BIG_NUMBER;
		/** What the belt under the feet has added to the velocity. */
		FVector mConveyorBaseVelocity = FVector::ZeroVector;
		/** Seconds that are left of a climb, and how fast it goes up. */
		float mLedgeClimbTime = 0.f;
		float mLedgeClimbSpeed = 0.f;
		bool mIsVaulting = false;
		/** Seconds since the parachute was opened or closed. */
		float mParachuteTime = UE_BIG_NUMBER;
		/** The step begins with it. */
		TOptional<FQPPush> mPush;
		/** Where the player looks meanwhile. */
		FRotator mView = FRotator::ZeroRotator;
		float mTimeSinceJump = UE_BIG_NUMBER;
		/** What the player's machine still finds in the tank of the jet pack; below 0, as much as the pack says. */
		float mFuel = -1.f;
		/** Seconds until the pack lifts again, after the tank ran dry. */
		float mThrustCooldown = 0.f;
		/** Zero for nowhere. */
		FVector mHookLocation = FVector::ZeroVector;
		bool mWasHoldingOn = false;
		/** The wire on which the player hangs. */
		FPlayerZiplineData mZipline;
		/** Seconds until the player can hang on a wire again. */
		float mZiplineCooldown = 0.f;
		FQPHoverPower mPower;
		/** Hovers as soon as there is power. */
		bool mHoversByItself = false;
		/** What is left to slow a fall with. */
		float mHoverReserve = 0.f;
		/** One bit for each slot whose tool moves the player. */
		uint8 mTools = 0;
	};
	enum class ECollisionChange : uint8
	{
		None,
		Enable,
		Disable
	};

	AQPCharacterPlayer* GetPlayer() const;
	/** All that the player uses now. */
	void ForEachEquipment(TFunctionRef<void(AQPEquipment&)> function) const;
	float GetSprintSpeed() const;
	/** Null unless the player uses one. */
	template <typename T>
	T* FindEquipment() const
	{
		T* found = nullptr;
		ForEachEquipment([&found](AQPEquipment& equipment) { found = found ? found : Cast<T>(&equipment); });
		return found;
	}
	bool HasNoRoomToStand() const;
	/** Server: the player has left, or has not come yet. */
	void WaitForPlayer();
	void LeaveMode(AQPCharacterPlayer& player, EMovementMode mode, ECustomMovementMode customMode);
	void EnterMode(AQPCharacterPlayer& player);
	/** Modes change in the middle of a step, where the collision must stay as it is. */
	void ExecuteDeferredCollisionChange();
	FVector GetConveyorVelocity() const;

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
	/**
	 * The tool that counts in this step. It may be put away already, or not be there yet, since the player's machine and the server
	 * hear of that at different times: then it is the default one of its class.
	 */
	template <typename T>
	const T* FindMovingTool() const
	{
		const T* found = nullptr;
		ForEachMovingTool([&found](const AQPEquipment& tool) { found = found ? found : Cast<T>(&tool); });
		const T* const worn = found ? FindEquipment<T>() : nullptr;
		return worn ? worn : found;
	}
	/** The default objects of those that count in this step. */
	void ForEachMovingTool(TFunctionRef<void(const AQPEquipment&)> function) const;
	void DecideOnTools();
	/** Where the eyes are in this step: the same on all machines. */
	FVector GetStepEyes() const;
	float GetFuel(const AQPJetPack& pack) const;
	bool CanThrust(const AQPJetPack& pack) const;
	void TickJetPack(float deltaTime);
	void TickHook(float deltaTime);
	void ThrowHook(AQPHookshot& hookshot);

	void TickHoverPack(float deltaTime);
	ECustomMovementMode ChooseHoverMode(const AQPHoverPack& pack, float deltaTime);

	void TickZipline(float deltaTime);
	void StartZiplineMovement(const AQPBuildableWire* wire, const FVector& pointA, const FVector& pointB, const FVector& forward);
	void StopZiplineMovement(const FVector& exitVelocity);
	void LeaveZipline();
	/** The nearest one, after a correction. */
	void FindZipline();
	/** False at the end of the last. */
	bool GoOnToNextWire();
	void UpdateZiplineEffects() const;
	/** Of somebody whom this machine only watches. */
	void ShowZipline();
	/** For whoever looks for mistakes: how far off this machine was. */
	void ShowZiplineCorrection(const FVector& formerLocation) const;

	void TryUseParachute(float deltaTime);
	void OpenParachute();
	void CloseParachute();

	IQPPipeHyperInterface* GetPipe() const;
	/** One step of the trip. False when it has ended. */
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
	/** The server, or somebody else, has put the player elsewhere. */
	void UpdatePipeMovementDataFromCorrectionResult(const FVector& location, const FVector& velocity);
	/** False when the difference is too large to go on with the same trip. */
	bool ShiftInPipe(const FVector& location, const FVector& velocity);
	AActor* FindClosestPipeHyper(
		const FVector& location, const FVector& velocity, float& out_distance, FPipeHyperTravelData& out_data) const;

	/** It may be taken down before the player comes there. */
	UPROPERTY(Transient)
	FQPPendingHyperJunctionInfo mPendingHyperJunction;
	/** Server: the player's own time after the last move that was made. */
	double mLastMoveTimeStamp = 0;
	/** Client: the same, when it followed into the tube. What the server says of earlier moves is known already. */
	double mPipeStartTimeStamp = 0;
	/** Client: the next move that is made again begins with the trip as it was then. */
	bool mRestoresPipe = false;

	FStepState mStep;
	/** Pushes that no step has begun with yet, oldest first. */
	TArray<FQPPush> mPushes;
	/** Server: seconds of the world when the last of them came. */
	double mLastPushTime = 0;
	/** Server: what the player's machine was told last. */
	TOptional<FQPHoverPower> mToldPower;
	TOptional<uint8> mToldTools;
	FVector mBaseVelocity = FVector::ZeroVector;
	bool mWantsToSprint = false;
	bool mHoldSprint = false;
	bool mAutoReleaseSprint = false;
	bool mIsSprinting = false;
	bool mIsSliding = false;
	bool mIsPressingJump = false;
	/** The jet pack on the back is to lift. */
	bool mUsesPack = false;
	/** The hands hold a wire or a hook, or are ready to. */
	bool mHoldsOn = false;
	bool mIsThrusting = false;
	/** The player has had enough of it. */
	bool mStopsHovering = false;
	/** The capsule is as low as in a slide. */
	bool mIsLow = false;
	ECollisionChange mPendingCollisionChange = ECollisionChange::None;

	/** For each slot the default object of the last tool there that moves its wearer. */
	UPROPERTY()
	TArray<TObjectPtr<AQPEquipment>> mMovingTools;
	/** Null unless one is open. */
	UPROPERTY()
	TObjectPtr<UQPParachuteSettings> mParachuteSettings;
	UPROPERTY()
	TObjectPtr<UQPLadderComponent> mOnLadder;
	UPROPERTY()
	TArray<TObjectPtr<UQPLadderComponent>> mLaddersInReach;
};
