#pragma once

#include "Components/BoxComponent.h"
#include "QPLadderTemplate.generated.h"

/** A box that content marks as a ladder's. */
UCLASS()
class VARNHOLT_API UQPLadderTemplate : public UBoxComponent
{
	GENERATED_BODY()
};
