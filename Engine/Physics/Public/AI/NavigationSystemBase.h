#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "NavigationSystemBase.generated.h"

/** What a world asks about ways. A world may be without. */
UCLASS(Abstract)
class ENGINE_API UNavigationSystemBase : public UObject
{
	GENERATED_BODY()
};
