#pragma once

#include "Equipment/QPEquipmentChild.h"
#include "QPWeaponChild.generated.h"

/** Second part of a weapon, for example its holster. */
UCLASS()
class VARNHOLT_API AQPWeaponChild : public AQPEquipmentChild
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadOnly)
	bool mIsLoaded = false;
};
