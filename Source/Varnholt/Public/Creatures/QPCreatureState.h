#pragma once

#include "CoreMinimal.h"
#include "QPCreatureState.generated.h"

UENUM(BlueprintType)
enum class ECreatureState : uint8
{
	CS_Default = 0,
	CS_Roam = 1,
	CS_Alert = 2,
	CS_Fight = 4,
	CS_Flee = 8,
	CS_Investigate = 16
};
