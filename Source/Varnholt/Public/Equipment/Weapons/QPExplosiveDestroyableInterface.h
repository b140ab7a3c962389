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

/** Whatever an explosion destroys. It is asked in this order, and is gone afterwards. */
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
	/** True if it goes by itself. */
	UFUNCTION(BlueprintNativeEvent)
	bool NotifyExploded();
	virtual bool NotifyExploded_Implementation() { return false; }
};
