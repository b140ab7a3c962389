#pragma once

#include "AkComponent.h"
#include "QPSoundSplineComponent.generated.h"

/** One sound, heard from all along the curve that it is attached to. */
UCLASS()
class VARNHOLT_API UQPSoundSplineComponent : public UAkComponent
{
	GENERATED_BODY()
public:
	explicit UQPSoundSplineComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	void Activate(bool reset = false) override;
	/** While its owner is being put together, it changes at once. */
	void SetAutoActivate(bool autoActivate) override;
	/** Its places stay where they were at activation. */
	void UpdateGameObjectPosition() override {}

	/** Only while it is not active. */
	UFUNCTION(BlueprintCallable)
	void SetEmitterInterval(float interval);
	UFUNCTION(BlueprintPure)
	float GetEmitterInterval() const { return mEmitterInterval; }

private:
	/** How far apart the places are from which it is heard. */
	UPROPERTY(EditDefaultsOnly)
	float mEmitterInterval = 200.f;
};
