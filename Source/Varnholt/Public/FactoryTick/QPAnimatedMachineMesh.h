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
 * A machine part that is animated by its material, with matching cables, sounds and effects.
 *
 * Cables, sounds and effects only exist while a player is near. If no player is near, the mesh is not updated at all.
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

	/** Position in the current animation sequence, in seconds. */
	float GetPosition() const;

	/** Called each frame while a player is near, with the distance to that player. */
	void UpdateEffectTimeline(float deltaTime, float distance);

protected:
	/**
	 * Returns the seconds between two updates of the effects. `distanceRatio` is the player's distance divided by the significance range.
	 */
	virtual float GetEffectInterval(float distanceRatio) const { return 0.f; }
	/** Called at the end of each loop of the animation, but only while a player is near. */
	virtual void OnLoopEnded() {}
	/** Calls the function for all sounds and effects of the current animation sequence. */
	virtual void ForEachNotify(TFunctionRef<void(const UQPNotifyBase*)> function) const {}
	/** Has to be called before another animation sequence starts. Plays the remaining one-shot effects and ends active effects. */
	void LeaveSequence();
	/** Starts an animation sequence with its sounds and effects at `position`, in seconds. Subclasses animate the mesh itself. */
	void StartSequence(float length, float position = 0.f, float speed = 1.f);
	void StopSequence();
	float GetAnimationSpeed() const { return mAnimationSpeed; }
	/** Returns the world time in seconds, from which the material calculates the position of the animation. */
	float GetNow() const;

	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 6000.f;
	/** Cables that move in sync with the machine. */
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<USkeletalMesh> mWireMesh;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimationAsset> mAnimationAsset;
	UPROPERTY(EditDefaultsOnly)
	float mMaxDrawRangeCable = 5000.f;
	/** Number of seconds by which the animation of the cables is behind the animation of the machine. */
	UPROPERTY(EditDefaultsOnly)
	float mWireMeshTimeAdjustment = 0.f;

private:
	/** Number of seconds for which the animation sequence has been playing, including all previous loops. */
	double GetPlayed() const;
	int64 GetLoop() const;
	/** Plays all effects that are due between the previous call and the time `played` (see GetPlayed). */
	void PlayEffects(double played);
	void UpdateWire();

	UPROPERTY(Transient)
	TObjectPtr<USkeletalMeshComponent> mSpawnedWireMeshComponent;
	UPROPERTY(Transient)
	FQPAnimationEffects mEffects;
	bool mIsSignificant = false;
	bool mIsPlaying = false;
	/** World time that corresponds to position 0 of the current animation sequence. */
	double mAnimationStartTime = 0;
	float mSequenceLength = 0.f;
	float mAnimationSpeed = 1.f;
	/** Position at which the animation sequence was stopped, in seconds. */
	float mFrozenAnimationTime = 0.f;

	// Progress of sounds and effects: seconds since the sequence started, including all loops, and number of completed loops.

	double mEffectsPlayed = 0;
	int64 mLoop = 0;
	float mTimeSinceLastTick = 0.f;
	float mViewerDistance = 0.f;
};
