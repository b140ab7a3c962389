#pragma once

#include "Internationalization/Text.h"
#include "UObject/Object.h"
#include "QPMapArea.generated.h"

/** A part of the world with a name of its own. */
UCLASS(Abstract, Blueprintable)
class VARNHOLT_API UQPMapArea : public UObject
{
	GENERATED_BODY()
};
