#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "QPProductionStatus.generated.h"

/** Production status that a machine's light shows. */
UENUM(BlueprintType)
enum class EProductionStatus : uint8
{
	IS_NONE = 0,
	IS_PRODUCING = 1,
	IS_PRODUCING_WITH_CRYSTAL = 2,
	IS_STANDBY = 3,
	IS_ERROR = 4,
	IS_MAX = 5
};
