#pragma once

#include "UObject/Object.h"
#include "DeveloperSettings.generated.h"

/** Settings of a project. The values are in the default object, which is filled from the configuration before its first use. */
UCLASS(Abstract)
class ENGINE_API UDeveloperSettings : public UObject
{
	GENERATED_BODY()
};
