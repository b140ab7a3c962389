#pragma once

#include "Framework/QPSubsystem.h"
#include "QPCreatureSubsystem.generated.h"

/** Knows where creatures live and when they come back. */
UCLASS()
class VARNHOLT_API AQPCreatureSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
