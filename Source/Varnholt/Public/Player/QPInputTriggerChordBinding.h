#pragma once

#include "InputTriggers.h"
#include "QPInputTriggerChordBinding.generated.h"

/** Makes a key of the game's contexts a combination. */
UCLASS(Config = Input)
class VARNHOLT_API UQPInputTriggerChordBinding : public UInputTriggerChordAction
{
	GENERATED_BODY()
};
