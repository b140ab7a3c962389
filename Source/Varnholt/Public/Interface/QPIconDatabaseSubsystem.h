#pragma once

#include "Framework/QPSubsystem.h"
#include "QPIconDatabaseSubsystem.generated.h"

/** Gives every icon a number that fits into saves and messages. */
UCLASS()
class VARNHOLT_API AQPIconDatabaseSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
