#pragma once

#include "CoreMinimal.h"
#include "DebugMenuWindow.generated.h"

/** What a check box tells its function. */
USTRUCT()
struct FDebugMenuSwitch
{
	GENERATED_BODY()

	UPROPERTY()
	bool bValue = false;
};

/** What a slider tells its function. */
USTRUCT()
struct FDebugMenuAmount
{
	GENERATED_BODY()

	UPROPERTY()
	float Value = 0.f;
};
