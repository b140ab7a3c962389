#pragma once

#include "Map/QPActorRepresentation.h"
#include "QPTrainRepresentation.generated.h"

/** A train's mark. Maps tell trains from other marks by it. */
UCLASS()
class VARNHOLT_API UQPTrainRepresentation : public UQPActorRepresentation
{
	GENERATED_BODY()
};
