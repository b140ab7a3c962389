#pragma once

#include "Buildables/QPConnectionComponent.h"
#include "QPRoadConnectionComponent.generated.h"

UCLASS()
class VARNHOLT_API UQPRoadConnectionComponent : public UQPConnectionComponent
{
	GENERATED_BODY()
};
