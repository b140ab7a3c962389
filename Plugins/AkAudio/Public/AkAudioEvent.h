#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "AkAudioEvent.generated.h"

/** A sound, or an event that stops other sounds. */
UCLASS()
class AKAUDIO_API UAkAudioEvent : public UObject
{
	GENERATED_BODY()

public:
	/** Duration in seconds. */
	UPROPERTY(EditAnywhere)
	float MaximumDuration = 0.f;
	/** Distance up to which the sound is audible. 0 if the distance does not matter. */
	UPROPERTY(EditAnywhere)
	float MaxAttenuationRadius = 0.f;
	/** True if the sound plays until it is stopped. */
	UPROPERTY(EditAnywhere)
	bool bEndless = false;
	/** True for sounds of the user interface. */
	UPROPERTY(EditAnywhere)
	bool bInterface = false;
	/** Sounds that stop when this event is posted on the same object. */
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UAkAudioEvent>> Stops;
};
