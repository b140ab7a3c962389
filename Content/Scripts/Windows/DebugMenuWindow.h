#pragma once

#include "CoreMinimal.h"
#include "DebugMenuWindow.generated.h"

/** Parameters of the function that a check box calls. */
USTRUCT()
struct FDebugMenuSwitch
{
	GENERATED_BODY()

	UPROPERTY()
	bool bValue = false;
};

/** Parameters of the function that a slider calls. */
USTRUCT()
struct FDebugMenuAmount
{
	GENERATED_BODY()

	UPROPERTY()
	float Value = 0.f;
};
