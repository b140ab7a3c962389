#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPItemDescriptorBiomass.generated.h"

/** Leaves, wood and other plant material that can be burnt. */
UCLASS()
class VARNHOLT_API UQPItemDescriptorBiomass : public UQPItemDescriptor
{
	GENERATED_BODY()
};
