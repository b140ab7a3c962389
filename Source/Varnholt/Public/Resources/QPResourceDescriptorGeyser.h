#pragma once

#include "Resources/QPResourceDescriptor.h"
#include "QPResourceDescriptorGeyser.generated.h"

/** The heat of a geyser. */
UCLASS(Abstract)
class VARNHOLT_API UQPResourceDescriptorGeyser : public UQPResourceDescriptor
{
	GENERATED_BODY()
};
