#pragma once

#include "Equipment/QPEquipment.h"
#include "QPToolBelt.generated.h"

/** Gives its wearer more room for tools. */
UCLASS()
class VARNHOLT_API AQPToolBelt : public AQPEquipment
{
	GENERATED_BODY()
private:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArmSlotsToUnlock = 0;
};
