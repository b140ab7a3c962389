#pragma once

#include "UObject/Object.h"
#include "QPQuickSwitchGroup.generated.h"

/** Kinds of one group are variants of each other: one key changes between them. Content declares a class for each group. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPQuickSwitchGroup : public UObject
{
	GENERATED_BODY()
};
