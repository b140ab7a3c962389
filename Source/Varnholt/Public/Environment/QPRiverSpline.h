#pragma once

#include "GameFramework/Actor.h"
#include "QPRiverSpline.generated.h"

class UAkAudioEvent;
class UQPSoundSplineComponent;

/** Defines the sound along a river. Blueprints play it. */
UCLASS()
class VARNHOLT_API AQPRiverSpline : public AActor
{
	GENERATED_BODY()
public:
	void PostLoad() override;

private:
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mAudioEvent;
	/** Distance between two sound emitters, in cm. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mEmitterInterval = 600.f;
	/** Used only by older levels. */
	UPROPERTY()
	TObjectPtr<UQPSoundSplineComponent> mSoundSplineComponent;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mShouldHaveAudio = true;
};
