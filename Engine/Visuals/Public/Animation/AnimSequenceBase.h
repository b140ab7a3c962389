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
	/** Adds a notify where its time belongs. */
	void AddNotify(FAnimNotifyEvent notify);
	void PostLoad() override;

	UPROPERTY()
	float SequenceLength = 0.f;
	/** How fast it runs by itself. */
	UPROPERTY()
	float RateScale = 1.f;
	/** By time. */
	UPROPERTY()
	TArray<FAnimNotifyEvent> Notifies;
};
