#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "XeSSBlueprintLibrary.generated.h"

UCLASS()
class UPSCALERS_API UXeSSBlueprintLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	static bool IsXeSSSupported() { return bIsSupported; }

	/** Can be changed by tests. */
	static bool bIsSupported;
};
