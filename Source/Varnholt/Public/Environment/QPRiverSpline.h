#pragma once

#include "GameFramework/Actor.h"
#include "QPRiverSpline.generated.h"

class UAkAudioEvent;
class UQPSoundSplineComponent;

/** Says what is heard along a river. Content lets it sound. */
UCLASS()
class VARNHOLT_API AQPRiverSpline : public AActor
{
	GENERATED_BODY()
public:
	void PostLoad() override;

private:
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TObjectPtr<UAkAudioEvent> mAudioEvent;
	/** How far apart the places are from which it is heard. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float mEmitterInterval = 600.f;
	/** Of older levels. */
	UPROPERTY()
	TObjectPtr<UQPSoundSplineComponent> mSoundSplineComponent;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	bool mShouldHaveAudio = true;
};
