#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "AkAudioEvent.generated.h"

/** A sound, or what ends other sounds. */
UCLASS()
class AKAUDIO_API UAkAudioEvent : public UObject
{
	GENERATED_BODY()

public:
	/** Seconds until it has ended by itself. */
	UPROPERTY(EditAnywhere)
	float MaximumDuration = 0.f;
	/** Nobody hears it from further away. 0 for sounds that distance does not matter to. */
	UPROPERTY(EditAnywhere)
	float MaxAttenuationRadius = 0.f;
	/** Goes on until it is stopped. */
	UPROPERTY(EditAnywhere)
	bool bEndless = false;
	/** Belongs to the interface, not to the world. */
	UPROPERTY(EditAnywhere)
	bool bInterface = false;
	/** End on the same object when this one is posted. */
	UPROPERTY(EditAnywhere)
	TArray<TObjectPtr<UAkAudioEvent>> Stops;
};
