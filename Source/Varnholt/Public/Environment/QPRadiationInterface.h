#pragma once

#include "CoreMinimal.h"
#include "Templates/SubclassOf.h"
#include "UObject/Interface.h"
#include "QPRadiationInterface.generated.h"

class UDamageType;

UINTERFACE(Blueprintable)
class VARNHOLT_API UQPRadiationInterface : public UInterface
{
	GENERATED_BODY()
};

/** An actor that radiation can affect. */
class VARNHOLT_API IQPRadiationInterface
{
	GENERATED_BODY()
public:
	/** Returns true if radiation can reach the actor in this frame. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanReceiveRadiation() const;
	virtual bool CanReceiveRadiation_Implementation() const { return false; }
	/**
	 * Called in each frame in which the actor is exposed to radiation, but not when the exposure ends.
	 *
	 * @param amount   from 0 to 1
	 * @param duration   length of the frame, in seconds
	 * @param direction   towards the emitters; its length grows with the intensity
	 */
	UFUNCTION(BlueprintNativeEvent)
	void ReceiveRadiation(float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType);
	virtual void ReceiveRadiation_Implementation(
		float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType)
	{
	}
};
