#pragma once

#include "UObject/ObjectMacros.h"
#include "QPHitFeedbackType.generated.h"

/** Kind of body part that was hit. */
UENUM(BlueprintType)
enum class EHitFeedbackType : uint8
{
	Normal,
	WeakSpot,
	Armor
};
