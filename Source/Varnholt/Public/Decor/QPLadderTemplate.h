#pragma once

#include "Components/BoxComponent.h"
#include "QPLadderTemplate.generated.h"

/** Marks the location and size of a ladder in the decoration of a building. */
UCLASS()
class VARNHOLT_API UQPLadderTemplate : public UBoxComponent
{
	GENERATED_BODY()
};
