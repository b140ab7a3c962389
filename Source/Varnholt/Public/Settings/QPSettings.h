#pragma once

#include "UObject/Object.h"
#include "QPSettings.generated.h"

/** Settings that refer to content: a class of the content holds the values, and UQPGlobalSettings names it. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPSettings : public UObject
{
	GENERATED_BODY()
};
