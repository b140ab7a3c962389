#pragma once

#include "Common/QPBuildGunModeDescriptor.h"
#include "QPHologramBuildModeDescriptor.generated.h"

/** One of several ways to place a preview: a single building, a row, at an angle. */
UCLASS()
class VARNHOLT_API UQPHologramBuildModeDescriptor : public UQPBuildGunModeDescriptor
{
	GENERATED_BODY()
};
