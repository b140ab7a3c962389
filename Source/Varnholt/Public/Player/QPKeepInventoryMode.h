#pragma once

#include "CoreMinimal.h"
#include "QPKeepInventoryMode.generated.h"

/** Items that players keep after a death. */
UENUM(BlueprintType)
enum class EPlayerKeepInventoryMode : uint8
{
	Keep_Nothing,
	Keep_Equipment,
	Keep_Everything
};
