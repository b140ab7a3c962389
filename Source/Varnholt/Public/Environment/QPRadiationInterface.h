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

/** An actor to whom radiation does something. */
class VARNHOLT_API IQPRadiationInterface
{
	GENERATED_BODY()
public:
	/** Whether it is exposed this frame. */
	UFUNCTION(BlueprintNativeEvent)
	bool CanReceiveRadiation() const;
	virtual bool CanReceiveRadiation_Implementation() const { return false; }
	/**
	 * One frame of it. The exposure ends when this is no longer called.
	 *
	 * @param amount      from 0 to 1
	 * @param duration    seconds
	 * @param direction   towards the emitters, the longer the stronger
	 */
	UFUNCTION(BlueprintNativeEvent)
	void ReceiveRadiation(float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType);
	virtual void ReceiveRadiation_Implementation(
		float amount, float duration, FVector direction, TSubclassOf<UDamageType> damageType)
	{
	}
};
