#pragma once

#include "Items/QPCategory.h"
#include "QPSchematicCategory.generated.h"

/** A heading for schematics, in the shop for one. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSchematicCategory : public UQPCategory
{
	GENERATED_BODY()
};
