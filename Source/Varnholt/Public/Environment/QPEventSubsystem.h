#pragma once

#include "Framework/QPSubsystem.h"
#include "QPEventSubsystem.generated.h"

/** Knows which seasonal events are on. */
UCLASS()
class VARNHOLT_API AQPEventSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
