#pragma once

#include "Framework/QPSubsystem.h"
#include "QPActorRepresentationManager.generated.h"

/** Keeps what compass and map show of actors. */
UCLASS()
class VARNHOLT_API AQPActorRepresentationManager : public AQPSubsystem
{
	GENERATED_BODY()
};
