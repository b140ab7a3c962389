#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "XeSSBlueprintLibrary.generated.h"

UCLASS()
class UPSCALERS_API UXeSSBlueprintLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	/** Whether the graphics card can do it. */
	static bool IsXeSSSupported() { return bIsSupported; }

	/** For tests. */
	static bool bIsSupported;
};
