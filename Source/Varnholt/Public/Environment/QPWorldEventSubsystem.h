#pragma once

#include "Framework/QPSubsystem.h"
#include "QPWorldEventSubsystem.generated.h"

/** Runs events that happen somewhere in the world. */
UCLASS()
class VARNHOLT_API AQPWorldEventSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
