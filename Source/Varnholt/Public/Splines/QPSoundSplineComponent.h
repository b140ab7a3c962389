#pragma once

#include "AkComponent.h"
#include "QPSoundSplineComponent.generated.h"

/** Plays one sound along the whole spline to which it is attached. */
UCLASS()
class VARNHOLT_API UQPSoundSplineComponent : public UAkComponent
{
	GENERATED_BODY()
public:
	explicit UQPSoundSplineComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void Activate(bool reset = false) override;
	/** Sets whether the sound starts by itself. In the owner's construction script, `false` also stops a sound that already plays. */
	void SetAutoActivate(bool autoActivate) override;
	/** Does nothing, because the positions of the sound are set only when the component is activated. */
	void UpdateGameObjectPosition() override {}

	/** Can only be called while the component is inactive. */
	UFUNCTION(BlueprintCallable)
	void SetEmitterInterval(float interval);
	UFUNCTION(BlueprintPure)
	float GetEmitterInterval() const { return mEmitterInterval; }

private:
	/** Distance between the positions that emit the sound, in cm */
	UPROPERTY(EditDefaultsOnly)
	float mEmitterInterval = 200.f;
};
