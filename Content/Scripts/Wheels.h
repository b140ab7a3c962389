#pragma once

#include "CoreMinimal.h"

class UQPInteractWidget;

/** "1: Iron Ore, 2: Stone", on a round menu whose places the number keys choose. Places without a name are left out. */
void ShowPlaces(UQPInteractWidget& wheel, const TArray<FString>& names);
