#pragma once

#include "CoreMinimal.h"
#include "QPKeepInventoryMode.generated.h"

/** What players still have after a death. */
UENUM(BlueprintType)
enum class EPlayerKeepInventoryMode : uint8
{
	Keep_Nothing,
	Keep_Equipment,
	Keep_Everything
};
