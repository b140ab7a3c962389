#pragma once

#include "Framework/QPSubsystem.h"
#include "QPScannableSubsystem.generated.h"

/** Tells scanners what there is to find. */
UCLASS()
class VARNHOLT_API AQPScannableSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
