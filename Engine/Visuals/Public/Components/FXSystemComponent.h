#pragma once

#include "Components/PrimitiveComponent.h"
#include "Engine/TimerHandle.h"
#include "FXSystemComponent.generated.h"

class UFXSystemAsset;

/**
 * Particle effect. If its asset has a duration, the effect ends after this time, measured in world time.
 *
 * If bAutoDestroy is true, the component is destroyed when the effect ends or is deactivated.
 */
UCLASS(Abstract)
class ENGINE_API UFXSystemComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UFXSystemComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual UFXSystemAsset* GetFXSystemAsset() const { return nullptr; }

	/** Sets whether the component is destroyed when the effect ends. Can also be called while the effect is playing. */
	virtual void SetAutoDestroy(bool destroy) { bAutoDestroy = destroy; }
	void Activate(bool reset = false) override;
	void Deactivate() override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	// Parameters of the effect. The names are not checked.

	virtual void SetFloatParameter(FName parameter, float value) { FloatParameters.Add(parameter, value); }

	UPROPERTY()
	uint8 bAutoDestroy : 1 = false;

private:
	void StopEndTimer();

	TMap<FName, float> FloatParameters;
	TMap<FName, FVector> VectorParameters;
	FTimerHandle EndTimer;
};
