#pragma once

#include "Components/BoxComponent.h"
#include "QPTriggerBoxTemplate.generated.h"

/** A box in a decoration that detects people who come near. The building decides what happens then. */
UCLASS()
class VARNHOLT_API UQPTriggerBoxTemplate : public UBoxComponent
{
	GENERATED_BODY()
};
