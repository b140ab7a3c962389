#pragma once

#include "UObject/ObjectMacros.h"
#include "QPOutlineColor.generated.h"

/** Meaning of an outline. The last rendering pass looks up the color by this number. */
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
