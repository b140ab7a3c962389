#pragma once

#include "UObject/Object.h"
#include "BlueprintFunctionLibrary.generated.h"

/** Base of classes that only hold static functions for content. */
UCLASS(Abstract)
class ENGINE_API UBlueprintFunctionLibrary : public UObject
{
	GENERATED_BODY()
};
