#pragma once

#include "Items/QPCategory.h"
#include "QPItemCategory.generated.h"

/** A category of items and their recipes. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPItemCategory : public UQPCategory
{
	GENERATED_BODY()
};
