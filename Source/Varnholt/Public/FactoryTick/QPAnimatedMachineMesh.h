#pragma once

#include "Buildables/QPColoredInstanceMeshProxy.h"
#include "FactoryTick/QPAnimationNotifies.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Templates/Function.h"
#include "QPAnimatedMachineMesh.generated.h"

class UAnimationAsset;
class USkeletalMesh;
class USkeletalMeshComponent;

/**
 * A part of a machine that its material animates, with the cables, sounds and effects that go along with it. Those are there only
 * while a player is near; out of sight such a mesh costs nothing.
 */
UCLASS(Abstract)
class VARNHOLT_API UQPAnimatedMachineMesh : public UQPColoredInstanceMeshProxy, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	UQPAnimatedMachineMesh();

	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void GainedSignificance_Implementation() override;
	void LostSignificance_Implementation() override;
	float GetSignificanceRange() override { return mSignificanceRange; }

	/** Seconds into the sequence. */
	float GetPosition() const;

	// Asked while somebody is near.

	/** How long to wait until effects are looked at again, at that share of the range. */
	virtual float GetEffectInterval(float distanceRatio) const { return 0.f; }
	void UpdateEffectTimeline(float elapsedTime, float distance);
	/** The sequence has been played to its end once more. */
	virtual void OnLoopEnded() {}

protected:
	/** What plays along the present sequence. */
	virtual void ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const {}
	/** Before another sequence takes its place: what lasts ends with its own. */
	void LeaveSequence();
	/** From now on, at that place. The machine follows with its material, the cables with their animation. */
	void StartSequence(float length, float position = 0.f);
	void StopSequence();
	void SetAnimationSpeed(float speed);
	float GetAnimationSpeed() const { return mAnimationSpeed; }
	bool IsSequencePlaying() const { return mIsPlaying; }
	float GetNow() const;

	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 6000.f;
	/** Cables, which move in step. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USkeletalMesh> mWireMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimationAsset> mAnimationAsset;
	UPROPERTY(EditDefaultsOnly)
	float mMaxDrawRangeCable = 5000.f;
	/** Seconds by which they are behind. */
	UPROPERTY(EditDefaultsOnly)
	float mWireMeshTimeAdjustment = 0.f;

private:
	friend class UVertexAnimationNotifySubsystem;

	void UpdateWire();

	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mSpawnedWireMeshComponent;
	UPROPERTY(Transient)
	FQPAnimationEffects mEffects;
	bool mIsSignificant = false;
	bool mIsPlaying = false;
	/** When the sequence would have begun at its present speed. */
	float mAnimationStartTime = 0.f;
	/** When it really began, or went on after a stop. */
	float mPlayingSince = 0.f;
	float mSequenceLength = 0.f;
	float mAnimationSpeed = 1.f;
	/** Where it was stopped. */
	float mFrozenAnimationTime = 0.f;
	float mTimeSinceLastTick = 0.f;
};
