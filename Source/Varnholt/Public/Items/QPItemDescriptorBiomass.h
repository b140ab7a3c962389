#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPItemDescriptorBiomass.generated.h"

/** Leaves, wood and whatever else grows and burns. */
UCLASS()
class VARNHOLT_API UQPItemDescriptorBiomass : public UQPItemDescriptor
{
	GENERATED_BODY()
};
