#pragma once

#include "Common/QPUseState.h"
#include "Conveyors/QPConveyorItems.h"
#include "QPConveyorUseStates.generated.h"

/** The player can take an item from a conveyor. */
UCLASS()
class VARNHOLT_API UQPUseState_ConveyorBeltValid : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_ConveyorBeltValid()
	{
		mWantAdditonalData = true;
		mIsUsableState = true;
	}

	UPROPERTY()
	FConveyorBeltItem Item;
};

/** Use state while the player has no room for the item. Only reliable on the player's own computer. */
UCLASS()
class VARNHOLT_API UQPUseState_ConveyorBeltFullInventory : public UQPUseState
{
	GENERATED_BODY()
public:
	UQPUseState_ConveyorBeltFullInventory() { mWantAdditonalData = true; }

	UPROPERTY()
	FConveyorBeltItem Item;
};

/** Use state while there is no item where the player looks. */
UCLASS()
class VARNHOLT_API UQPUseState_ConveyorBeltEmpty : public UQPUseState
{
	GENERATED_BODY()
};
