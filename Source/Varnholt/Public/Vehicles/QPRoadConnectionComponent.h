#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "QPRoadConnectionComponent.generated.h"

/** Connects two pieces of road. */
UCLASS()
class VARNHOLT_API UQPRoadConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
};
