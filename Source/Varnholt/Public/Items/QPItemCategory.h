#pragma once

#include "Items/QPCategory.h"
#include "QPItemCategory.generated.h"

/** A heading for items and the recipes that make them. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPItemCategory : public UQPCategory
{
	GENERATED_BODY()
};
