#pragma once

#include "UObject/Interface.h"
#include "QPExplosiveDestroyableInterface.generated.h"

class AActor;
class UParticleSystem;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPExplosiveDestroyableInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor that explosions destroy. Before the actor is destroyed, the functions below are called from top to bottom. */
class VARNHOLT_API IQPExplosiveDestroyableInterface
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintNativeEvent)
	void SetDestructionInfo(AActor* dmgCauser, const FVector& location);
	virtual void SetDestructionInfo_Implementation(AActor* dmgCauser, const FVector& location) {}
	UFUNCTION(BlueprintNativeEvent)
	UParticleSystem* GetExplosiveDestroyEffect();
	virtual UParticleSystem* GetExplosiveDestroyEffect_Implementation() { return nullptr; }
	/** Returns true if the actor handles its own destruction. Otherwise, the caller destroys the actor. */
	UFUNCTION(BlueprintNativeEvent)
	bool NotifyExploded();
	virtual bool NotifyExploded_Implementation() { return false; }
};
