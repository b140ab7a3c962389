#pragma once

#include "Resources/QPResourceDescriptor.h"
#include "QPResourceDescriptorGeyser.generated.h"

/** Resource that represents the heat of a geyser. */
UCLASS(Abstract)
class VARNHOLT_API UQPResourceDescriptorGeyser : public UQPResourceDescriptor
{
	GENERATED_BODY()
};
