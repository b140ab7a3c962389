#pragma once

#include "UObject/ObjectMacros.h"
#include "QPHitFeedbackType.generated.h"

/** What kind of place was hit. */
UENUM(BlueprintType)
enum class EHitFeedbackType : uint8
{
	Normal,
	WeakSpot,
	Armor
};
