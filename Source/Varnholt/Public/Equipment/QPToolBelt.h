#pragma once

#include "Equipment/QPEquipment.h"
#include "QPToolBelt.generated.h"

/** Item that represents additional slots for tools. The slots are unlocked together with the belt, by UQPUnlockArmEquipmentSlot. */
UCLASS()
class VARNHOLT_API AQPToolBelt : public AQPEquipment
{
	GENERATED_BODY()
private:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArmSlotsToUnlock = 0;
};
