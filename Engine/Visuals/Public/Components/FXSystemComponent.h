#pragma once

#include "Components/PrimitiveComponent.h"
#include "Engine/TimerHandle.h"
#include "FXSystemComponent.generated.h"

class UFXSystemAsset;

/**
 * An effect in the world, of either kind. It runs in the world's time and ends by itself when its asset says so.
 *
 * What is to destroy itself does so at its end, and when it is deactivated.
 */
UCLASS(Abstract)
class ENGINE_API UFXSystemComponent : public UPrimitiveComponent
{
	GENERATED_BODY()

public:
	explicit UFXSystemComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	virtual UFXSystemAsset* GetFXSystemAsset() const { return nullptr; }

	/** At any time. */
	virtual void SetAutoDestroy(bool destroy) { bAutoDestroy = destroy; }
	void Activate(bool reset = false) override;
	void Deactivate() override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	// Parameters by name: any name is kept.

	virtual void SetFloatParameter(FName parameter, float value) { FloatParameters.Add(parameter, value); }

	UPROPERTY()
	uint8 bAutoDestroy : 1 = false;

private:
	void StopEndTimer();

	TMap<FName, float> FloatParameters;
	TMap<FName, FVector> VectorParameters;
	FTimerHandle EndTimer;
};
