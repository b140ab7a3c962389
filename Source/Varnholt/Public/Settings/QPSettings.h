#pragma once

#include "UObject/Object.h"
#include "QPSettings.generated.h"

/** Base class of settings that refer to assets. A Blueprint class holds the values, and UQPGlobalSettings names this class. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPSettings : public UObject
{
	GENERATED_BODY()
};
