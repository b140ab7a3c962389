#pragma once

#include "Components/BoxComponent.h"
#include "QPLadderTemplate.generated.h"

/** A box with which content marks the place of a ladder. */
UCLASS()
class VARNHOLT_API UQPLadderTemplate : public UBoxComponent
{
	GENERATED_BODY()
};
