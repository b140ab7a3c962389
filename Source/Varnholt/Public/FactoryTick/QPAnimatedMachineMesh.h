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

	/** In each frame while somebody is near, at that distance. */
	void UpdateEffectTimeline(float deltaTime, float distance);

protected:
	/** How long to wait until effects are looked at again, at that share of the range. */
	virtual float GetEffectInterval(float distanceRatio) const { return 0.f; }
	/** The sequence has been played to its end once more. Told only while somebody is near. */
	virtual void OnLoopEnded() {}
	/** What plays along the present sequence. */
	virtual void ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const {}
	/** Before another sequence takes its place: plays what was still to come, and ends what lasts. */
	void LeaveSequence();
	/** From now on, at that place. The machine follows with its material, the cables with their animation. */
	void StartSequence(float length, float position = 0.f, float speed = 1.f);
	void StopSequence();
	float GetAnimationSpeed() const { return mAnimationSpeed; }
	/** As the material counts the time. */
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
	/** Seconds of the sequence, over all its loops. */
	double GetPlayed() const;
	int64 GetLoop() const;
	/** What has come since the last time, up to there. */
	void PlayEffects(double played);
	void UpdateWire();

	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mSpawnedWireMeshComponent;
	UPROPERTY(Transient)
	FQPAnimationEffects mEffects;
	bool mIsSignificant = false;
	bool mIsPlaying = false;
	/** When the sequence would have begun, had it not been stopped. */
	double mAnimationStartTime = 0;
	float mSequenceLength = 0.f;
	float mAnimationSpeed = 1.f;
	/** Where it was stopped. */
	float mFrozenAnimationTime = 0.f;

	// What has been looked at, as GetPlayed counts. Before somebody came near, nothing was.

	double mEffectsPlayed = 0;
	int64 mLoop = 0;
	float mTimeSinceLastTick = 0.f;
	float mViewerDistance = 0.f;
};
