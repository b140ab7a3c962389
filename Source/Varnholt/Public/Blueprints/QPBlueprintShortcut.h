#pragma once

#include "Player/QPHotbarShortcut.h"
#include "QPBlueprintShortcut.generated.h"

/** Builds a blueprint. */
UCLASS()
class VARNHOLT_API UQPBlueprintShortcut : public UQPHotbarShortcut
{
	GENERATED_BODY()
};
