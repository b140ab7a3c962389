#pragma once

#include "Components/BoxComponent.h"
#include "QPTriggerBoxTemplate.generated.h"

/** The place in a decoration where a building notices who comes near. The building says what follows. */
UCLASS()
class VARNHOLT_API UQPTriggerBoxTemplate : public UBoxComponent
{
	GENERATED_BODY()
};
