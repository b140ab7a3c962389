#pragma once

#include "Character/QPAnimPlayer.h"
#include "Character/QPCustomMovementMode.h"
#include "QPAnimPlayer1p.generated.h"

class UAnimationAsset;

/**
 * Animation of the first-person arms. Computes the input values of the animation graph, once in each update.
 *
 * Members with "AG" in their names are conditions and inputs of the graph. Rotators of the aim contain the pitch in their Roll member,
 * because the bones of the arms are oriented that way. If the animation Blueprint writes a member, the comment of the member says so.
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
	/** Pose in which the equipped item is held while no animation plays. */
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<UAnimationAsset> mEquipmentIdlePose;
	UPROPERTY(BlueprintReadOnly)
	bool mChainsawHasFuelCached = false;
	/** True if the equipped bomb thrower has ammunition or is reloading. */
	UPROPERTY(BlueprintReadOnly)
	bool mHasDetonatorAmmo = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsParachuteDeployed = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsJetpackThrustingCached = false;

	// Player movement

	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayerSlidingCached = false;
	UPROPERTY(BlueprintReadOnly)
	bool mIsPlayerCrouchedCached = false;
	UPROPERTY(BlueprintReadOnly)
	FVector mPlayerArmTranslationCached = FVector::ZeroVector;
	/** Rotation that tilts the arms along the slope while sliding. */
	UPROPERTY(BlueprintReadOnly)
	FRotator mPlayerSlideFloorAngle = FRotator::ZeroRotator;
	UPROPERTY(BlueprintReadOnly)
	TEnumAsByte<EMovementMode> mMovementMode = MOVE_None;
	UPROPERTY(BlueprintReadOnly)
	ECustomMovementMode mCustomMovementMode = ECustomMovementMode::CMM_None;
	/** True if the player does not move and gives no movement input. Stricter than mIsStandingStill, which depends only on the speed. */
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
	/** The animation Blueprint sets mStopDirection, mPlayDirectionChange and mPlayStop. */
	UPROPERTY(BlueprintReadWrite)
	float mStopDirection = 0.f;
	UPROPERTY(BlueprintReadWrite)
	bool mPlayDirectionChange = false;
	UPROPERTY(BlueprintReadWrite)
	bool mPlayStop = false;

	// Lag of the arms behind the view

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

	// Leaning when the player stops and starts

	/** Location at which the player last stood still. Determines how far the body leans. Set by the animation Blueprint. */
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

	// Foot placement on uneven ground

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

	UPROPERTY(BlueprintReadOnly)
	float m1pZiplineAimYaw = 0.f;
	UPROPERTY(BlueprintReadOnly)
	FRotator m1pZiplineAimPitchRotator = FRotator::ZeroRotator;

	// Hover pack: the arms follow the body with a delay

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

	// Lean and aim values for the animation graph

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

	// Conditions for the transitions of the animation graph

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
