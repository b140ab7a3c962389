#pragma once

#include "CoreMinimal.h"
#include "QPPlayerHostilityMode.generated.h"

/** How creatures treat a player. */
UENUM(BlueprintType)
enum class EPlayerHostilityMode : uint8
{
	PHM_Default,
	PHM_Passive,
	/** Creatures only fight back. */
	PHM_Retaliate
};
