#pragma once

#include "Equipment/QPEquipment.h"
#include "QPToolBelt.generated.h"

/** Stands for more room for tools. Wearing it gives none: what unlocks the belt unlocks the slots, too (UQPUnlockArmEquipmentSlot). */
UCLASS()
class VARNHOLT_API AQPToolBelt : public AQPEquipment
{
	GENERATED_BODY()
private:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArmSlotsToUnlock = 0;
};
