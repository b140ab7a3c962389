#pragma once

#include "Player/QPEmote.h"
#include "SampleEmote.generated.h"

/** A gesture that content describes by what it looks and sounds like. */
UCLASS(Abstract)
class SAMPLESCRIPTS_API USampleEmote : public UQPEmote
{
	GENERATED_BODY()
public:
	/** The player sees the own arms, and the view sways with them; the others see the body. */
	void Show(bool isToOneself);

protected:
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAnimMontage> Movement;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UCameraAnimationSequence> Sway;
	UPROPERTY(EditDefaultsOnly)
	TObjectPtr<UAkAudioEvent> Sound;
};
