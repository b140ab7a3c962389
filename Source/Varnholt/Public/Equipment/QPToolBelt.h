#pragma once

#include "Equipment/QPEquipment.h"
#include "QPToolBelt.generated.h"

/** Gives its wearer more room for tools. */
UCLASS()
class VARNHOLT_API AQPToolBelt : public AQPEquipment
{
	GENERATED_BODY()
public:
	int32 GetNumArmSlotsToUnlock() const { return mNumArmSlotsToUnlock; }

private:
	UPROPERTY(EditDefaultsOnly)
	int32 mNumArmSlotsToUnlock = 0;
};
