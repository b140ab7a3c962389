#pragma once

#include "Animation/AnimInstance.h"
#include "AnimSingleNodeInstance.generated.h"

/** Plays a single animation without a graph. */
UCLASS(Transient)
class ENGINE_API UAnimSingleNodeInstance : public UAnimInstance
{
	GENERATED_BODY()

public:
	/** Sets the animation, and moves to its beginning. */
	void SetAnimationAsset(UAnimationAsset* asset, bool looping = true, float playRate = 1.f);
	void SetPlaying(bool playing) { bPlaying = playing; }
	bool IsPlaying() const { return bPlaying; }
	void SetLooping(bool looping) { bLooping = looping; }
	bool IsLooping() const { return bLooping; }
	void SetPlayRate(float rate) { PlayRate = rate; }
	float GetPlayRate() const { return PlayRate; }
	/** Sets the position, in seconds. If fireNotifies is true, fires all notifies between the old and the new position. */
	void SetPosition(float position, bool fireNotifies = true);
	float GetCurrentTime() const { return Position; }
	float GetLength() const;

	void NativeUpdateAnimation(float deltaSeconds) override;

private:
	void MoveTo(float position, bool fireNotifies);

	UPROPERTY()
	TObjectPtr<UAnimationAsset> CurrentAsset;
	float Position = 0.f;
	float PlayRate = 1.f;
	bool bPlaying = false;
	bool bLooping = false;
};
