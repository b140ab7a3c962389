#pragma once

#include "Components/PrimitiveComponent.h"
#include "Engine/TimerHandle.h"
#include "FXSystemComponent.generated.h"

class UFXSystemAsset;

/**
 * A particle effect. It uses the world's time and ends by itself if its asset has a duration.
 *
 * With bAutoDestroy, the component is destroyed when the effect ends or is deactivated.
 */
UCLASS(Abstract)
class ENGINE_API UFXSystemComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UFXSystemComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual UFXSystemAsset* GetFXSystemAsset() const { return nullptr; }

	/** Can be called at any time. */
	virtual void SetAutoDestroy(bool destroy) { bAutoDestroy = destroy; }
	void Activate(bool reset = false) override;
	void Deactivate() override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	// Parameters. Any name is accepted.

	virtual void SetFloatParameter(FName parameter, float value) { FloatParameters.Add(parameter, value); }

	UPROPERTY()
	uint8 bAutoDestroy : 1 = false;

private:
	void StopEndTimer();

	TMap<FName, float> FloatParameters;
	TMap<FName, FVector> VectorParameters;
	FTimerHandle EndTimer;
};
