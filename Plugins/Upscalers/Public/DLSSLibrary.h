#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "DLSSLibrary.generated.h"

UCLASS()
class UPSCALERS_API UDLSSLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	static bool IsDLSSSupported() { return bIsSupported; }

	/** Can be changed by tests. */
	static bool bIsSupported;
};
