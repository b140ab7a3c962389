#pragma once

#include "Equipment/QPEquipmentChild.h"
#include "QPWeaponChild.generated.h"

/** A second piece of a weapon, such as its holster. */
UCLASS()
class VARNHOLT_API AQPWeaponChild : public AQPEquipmentChild
{
	GENERATED_BODY()
public:
	UPROPERTY(BlueprintReadOnly)
	bool mIsLoaded = false;
};
