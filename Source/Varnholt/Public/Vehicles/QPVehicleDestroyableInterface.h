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

/** Implemented by actors that break when a vehicle runs into them. */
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
	/** Minimum impact force that breaks the actor. */
	UFUNCTION(BlueprintNativeEvent)
	float GetForceThreshold();
	virtual float GetForceThreshold_Implementation() { return 0.f; }
};
