#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "QPRoadConnectionComponent.generated.h"

/** Where one piece of road goes on in the next. */
UCLASS()
class VARNHOLT_API UQPRoadConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
};
