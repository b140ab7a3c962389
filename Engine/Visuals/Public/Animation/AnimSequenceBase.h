#pragma once

#include "Animation/AnimationAsset.h"
#include "Animation/AnimTypes.h"
#include "AnimSequenceBase.generated.h"

/** Animation with a length and a list of notifies. */
UCLASS(Abstract)
class ENGINE_API UAnimSequenceBase : public UAnimationAsset
{
	GENERATED_BODY()

public:
	float GetPlayLength() const override { return SequenceLength; }
	/** Inserts a notify into the list, which is sorted by time. */
	void AddNotify(FAnimNotifyEvent notify);
	void PostLoad() override;

	UPROPERTY()
	float SequenceLength = 0.f;
	/** Normal speed of the animation. Multiplied by the play rate that the caller chooses. */
	UPROPERTY()
	float RateScale = 1.f;
	/** Sorted by time. */
	UPROPERTY()
	TArray<FAnimNotifyEvent> Notifies;
};
