#pragma once

#include "Player/QPEmote.h"
#include "SampleEmote.generated.h"

/** Base class of emotes. Each derived class defines an animation, a camera movement and a sound. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleEmote : public UQPEmote
{
	GENERATED_BODY()
public:
	/** Plays the first-person animation with the camera movement if `isToOneself`, otherwise the third-person animation that others see. */
	void Show(bool isToOneself);

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimMontage> Movement;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCameraAnimationSequence> Sway;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> Sound;
};
