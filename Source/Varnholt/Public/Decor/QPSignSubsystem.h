#pragma once

#include "Framework/QPSubsystem.h"
#include "QPSignSubsystem.generated.h"

/** Shares the pictures of signs that say the same. */
UCLASS()
class VARNHOLT_API AQPSignSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
