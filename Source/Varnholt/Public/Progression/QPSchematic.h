#pragma once

#include "UObject/Object.h"
#include "QPSchematic.generated.h"

/** Something that players buy or find, and what it unlocks. Content declares a class for each. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPSchematic : public UObject
{
	GENERATED_BODY()
};
