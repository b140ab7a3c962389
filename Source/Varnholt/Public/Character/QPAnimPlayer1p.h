#pragma once

#include "Character/QPAnimPlayer.h"
#include "Character/QPCustomMovementMode.h"
#include "QPAnimPlayer1p.generated.h"

class UAnimationAsset;

/**
 * For the arms that players see of themselves: all that their graph blends by, ready made with each update.
 *
 * The members with "AG" in their names are the conditions of the graph itself. Rotators of the aim carry its pitch as their roll, the
 * way the arms' bones lie. What the animation's own scripts write is marked so.
 */
UCLASS()
class VARNHOLT_API UQPAnimPlayer1p : public UQPAnimPlayer
{
	GENERATED_BODY()
public:
	void NativeUpdateAnimation(float deltaSeconds) override;

protected:
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<USkeletalMeshComponent> mSkeletalmeshComponent;
	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayingAnyMontagesCached = false;
	/** How the thing in the hands is held while nothing happens. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UAnimationAsset> mEquipmentIdlePose;
	UPROPERTY(BlueprintReadOnly)
	bool mChainsawHasFuelCached = false;
	/** The bomb thrower in the hands has one left. */
	UPROPERTY(BlueprintReadOnly)
	bool mHasDetonatorAmmo = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsParachuteDeployed = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsJetpackThrustingCached = false;

	// How the player moves.

	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayerSlidingCached = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayerCrouchedCached = false;
	UPROPERTY(BlueprintReadOnly)
	FVector mPlayerArmTranslationCached = FVector::ZeroVector;
	/** Tilts the arms as the slope is. */
	UPROPERTY(BlueprintReadOnly)
	FRotator mPlayerSlideFloorAngle = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	TEnumAsByte<EMovementMode> mMovementMode = MOVE_None;
	UPROPERTY(BlueprintReadOnly)
	ECustomMovementMode mCustomMovementMode = ECustomMovementMode::CMM_None;
	/** Stricter than mIsStandingStill: nor does the player want to move. */
	UPROPERTY(BlueprintReadOnly)
	bool mStandingStill = false;
	UPROPERTY(BlueprintReadOnly)
	bool mStandingStillLastTick = false;
	UPROPERTY(BlueprintReadOnly)
	float mSpeedLastTick = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FVector mVelocityLocalNormalizedLastTick = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	float mDesiredDirection = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float mChangeDirectionAngle = 0.f;
	/** Scripts write these. */
	UPROPERTY(BlueprintReadWrite)
	float mStopDirection = 0.f;
	UPROPERTY(BlueprintReadWrite)
	bool mPlayDirectionChange = false;
	UPROPERTY(BlueprintReadWrite)
	bool mPlayStop = false;

	// The arms lag behind the view.

	UPROPERTY(BlueprintReadOnly)
	float mAimPitchLag = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float mAimYawLag = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAimRotation = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAimRotationDelta = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAimRotationLastTick = FRotator::ZeroRotator;

	// Coming to rest, and leaning away from there.

	/** Scripts write it. */
	UPROPERTY(BlueprintReadWrite)
	FVector mStandingStillLocation = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	float mStandingStillLeanDirection = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float mStandingStillLeanDistance = 0.f;
	UPROPERTY(BlueprintReadOnly)
	bool mPlayStopLean = false;
	UPROPERTY(BlueprintReadOnly)
	float mStandingStillStopDirection = 0.f;

	// Feet on uneven ground.

	UPROPERTY(BlueprintReadOnly)
	float mIKFootLOffset = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator mIKFootLRotationOffset = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	float mIKFootROffset = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator mIKFootRRotationOffset = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_UseFootIK = false;
	UPROPERTY(BlueprintReadOnly)
	FVector mAG_MinIkFootOffsetVector = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	FVector mAG_IkFootLOffsetVector = FVector::ZeroVector;
	UPROPERTY(BlueprintReadOnly)
	FVector mAG_IkFootROffsetVector = FVector::ZeroVector;

	// On ladders.

	UPROPERTY(BlueprintReadOnly)
	float m1pLadderMeshRotation = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float m1pLadderLookYaw = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pLadderAimPitch = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pLadderMeshRotator = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	bool m1pLadderIsClimbing = false;

	// On wires.

	UPROPERTY(BlueprintReadOnly)
	float m1pZiplineAimYaw = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pZiplineAimPitchRotator = FRotator::ZeroRotator;

	// With a hover pack, where the arms follow the body a little later.

	UPROPERTY(BlueprintReadOnly)
	FRotator m1pHoverPackAimPitch = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	float m1pHoverPackAimPitchYawLag = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pHoverPackAimRotation = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pHoverPackAimRotationDelta = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pHoverPackRotationLastTick = FRotator::ZeroRotator;

	// The aim, as the graph wants it.

	UPROPERTY(BlueprintReadOnly)
	float mAG_StandingStillLeanDistanceAlpha = 0.f;
	UPROPERTY(BlueprintReadOnly)
	float mAG_InvertedAimPitch = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAG_InvertedAimYawRotator = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAG_InvertedAimPitchRotator = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAG_AimPitchRotatorParachute = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAG_AimPitchRotatorSwimClamped = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	FRotator mAG_CrouchArmRotator = FRotator::ZeroRotator;

	// Conditions of the graph.

	UPROPERTY(BlueprintReadOnly)
	bool mAG_HasPositiveVectorLength = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_HasNoAcceleration = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_IsWalking = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_RunToSprintTransition = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_RunToChangeDirectionTransition = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_SprintToRunTransition = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_IsJumping = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_IsFalling = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_IdleToRunTransition = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_IsSwimming = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_TurnInPlaceArms = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_JumpLoopToFallingTransition = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_FallingToJumpLoopTransition = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_UseArmBaseRotation = false;
	UPROPERTY(BlueprintReadOnly)
	bool AG_UseHandIK = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_NothingEquipped = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_SwimToIdle = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_SprintToRun_02 = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_RunToSprint_02 = false;
	UPROPERTY(BlueprintReadOnly)
	float mAG_SlidePlayRate = 0.f;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_IsOnLadder = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_MovingOnLadder = false;
	UPROPERTY(BlueprintReadOnly)
	bool mAG_NoAOBlend = false;

private:
	void CachePlayer();
	void UpdateAimLag(float deltaSeconds);
	void UpdateDirections();
	void UpdateLean();
	void UpdateFeet();
	float PlaceFoot(FName socket, FRotator& out_rotation) const;
	void UpdateLadder();
	void UpdateZipline();
	void UpdateHoverPack(float deltaSeconds);
	void UpdateGraphAim();
	void UpdateGraphMovement();
	void UpdateGraphEquipment();
};
