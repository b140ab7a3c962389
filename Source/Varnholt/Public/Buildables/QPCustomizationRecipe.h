#pragma once

#include "Items/QPRecipe.h"
#include "QPCustomizationRecipe.generated.h"

/** Changes the look of a building instead of making something. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPCustomizationRecipe : public UQPRecipe
{
	GENERATED_BODY()
};
