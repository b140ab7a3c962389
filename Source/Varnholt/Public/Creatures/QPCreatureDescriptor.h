#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPCreatureDescriptor.generated.h"

/** Stands for a creature in lists. Nobody can hold one. */
UCLASS()
class VARNHOLT_API UQPCreatureDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};
