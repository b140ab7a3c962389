#pragma once

#include "UObject/ObjectMacros.h"
#include "QPOutlineColor.generated.h"

/** Meaning of an outline. The number is written into the stencil buffer, and the last rendering pass looks up the color by it. */
UENUM(BlueprintType)
enum class EOutlineColor : uint8
{
	OC_NONE,
	OC_INPUTOUTPUT,
	OC_HOLOGRAMLINE,
	OC_SOFTCLEARANCE,
	OC_USABLE,
	OC_HOLOGRAM,
	OC_INVALIDHOLOGRAM,
	OC_RED,
	OC_DISMANTLE,
	OC_SOFTCLEARANCEOVERLAP
};
