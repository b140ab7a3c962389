#pragma once

#include "Animation/AnimationAsset.h"
#include "Animation/AnimTypes.h"
#include "AnimSequenceBase.generated.h"

/** An animation with a length and notifies along it. */
UCLASS(Abstract)
class ENGINE_API UAnimSequenceBase : public UAnimationAsset
{
	GENERATED_BODY()

public:
	float GetPlayLength() const override { return SequenceLength; }
	/** Inserts a notify, sorted by time. */
	void AddNotify(FAnimNotifyEvent notify);
	void PostLoad() override;

	UPROPERTY()
	float SequenceLength = 0.f;
	/** Playback speed of the animation. Multiplied with the caller's play rate. */
	UPROPERTY()
	float RateScale = 1.f;
	/** Sorted by time. */
	UPROPERTY()
	TArray<FAnimNotifyEvent> Notifies;
};
