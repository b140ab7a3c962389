#pragma once

#include "Items/QPCategory.h"
#include "QPSchematicCategory.generated.h"

/** A heading under which menus list schematics, for example in the shop. */
UCLASS(Blueprintable)
class VARNHOLT_API UQPSchematicCategory : public UQPCategory
{
	GENERATED_BODY()
};
