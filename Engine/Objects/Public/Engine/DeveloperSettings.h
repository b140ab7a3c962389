#pragma once

#include "UObject/Object.h"
#include "DeveloperSettings.generated.h"

/** Settings of a project: the values of the default object, filled from configuration before anybody reads them. */
UCLASS(Abstract)
class ENGINE_API UDeveloperSettings : public UObject
{
	GENERATED_BODY()
};
