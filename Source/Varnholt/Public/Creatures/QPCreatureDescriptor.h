#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPCreatureDescriptor.generated.h"

/** Represents a creature in lists. Cannot be picked up. */
UCLASS()
class VARNHOLT_API UQPCreatureDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
protected:
	bool Internal_CanItemBePickedup() const override { return false; }
};
