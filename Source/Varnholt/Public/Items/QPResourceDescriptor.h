#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPResourceDescriptor.generated.h"

/** An item that lies in the ground: what its nodes and deposits look and sound like. */
UCLASS(Abstract)
class VARNHOLT_API UQPResourceDescriptor : public UQPItemDescriptor
{
	GENERATED_BODY()
};
