#pragma once

#include "UObject/Interface.h"
#include "QPVehicleDestroyableInterface.generated.h"

class UAkAudioEvent;
class UParticleSystem;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPVehicleDestroyableInterface : public UInterface
{
	GENERATED_BODY()
};

/** Whatever breaks when a vehicle runs into it. */
class VARNHOLT_API IQPVehicleDestroyableInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	UParticleSystem* GetDestroyEffect();
	virtual UParticleSystem* GetDestroyEffect_Implementation() { return nullptr; }
	UFUNCTION(BlueprintNativeEvent)
	UAkAudioEvent* GetDestroyAudioEvent();
	virtual UAkAudioEvent* GetDestroyAudioEvent_Implementation() { return nullptr; }
	/** How hard it has to be hit. */
	UFUNCTION(BlueprintNativeEvent)
	float GetForceThreshold();
	virtual float GetForceThreshold_Implementation() { return 0.f; }
};
