#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "DLSSLibrary.generated.h"

UCLASS()
class UPSCALERS_API UDLSSLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	/** Whether the graphics card can do it. */
	static bool IsDLSSSupported() { return bIsSupported; }

	/** For tests. */
	static bool bIsSupported;
};
