#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "DamageType.generated.h"

/** A kind of damage. Events refer to the class, and its default object holds the settings. */
UCLASS(Const, Blueprintable)
class ENGINE_API UDamageType : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	uint8 bScaleMomentumByMass : 1 = true;
	/** True if the impulse of radial damage changes the velocity, regardless of the body's mass. */
	UPROPERTY()
	uint8 bRadialDamageVelChange : 1 = false;
	UPROPERTY()
	float DamageImpulse = 800.f;
	UPROPERTY()
	float DestructibleImpulse = 800.f;
	UPROPERTY()
	float DamageFalloff = 1.f;
};
