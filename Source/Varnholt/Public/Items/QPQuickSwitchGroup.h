#pragma once

#include "UObject/Object.h"
#include "QPQuickSwitchGroup.generated.h"

/** A group of item variants between which the player can switch with one key. The game content has a subclass for each group. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPQuickSwitchGroup : public UObject
{
	GENERATED_BODY()
};
