#pragma once

#include "UObject/Object.h"
#include "QPUnlock.generated.h"

/** One reward of a schematic, made inside it by content. */
UCLASS(Abstract, EditInlineNew, DefaultToInstanced)
class VARNHOLT_API UQPUnlock : public UObject
{
	GENERATED_BODY()
};
