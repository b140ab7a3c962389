#pragma once

#include "InputTriggers.h"
#include "QPInputTriggerChordBinding.generated.h"

/** Trigger for key combinations in the game's input contexts: the action's key only counts while a modifier key is held. */
UCLASS(Config = Input)
class VARNHOLT_API UQPInputTriggerChordBinding : public UInputTriggerChordAction
{
	GENERATED_BODY()
};
