#pragma once

#include "Blueprints/QPCategory.h"
#include "QPBuildCategory.generated.h"

/** A heading in the build menu. */
UCLASS()
class VARNHOLT_API UQPBuildCategory : public UQPCategory
{
	GENERATED_BODY()
};

/** One below such a heading. */
UCLASS()
class VARNHOLT_API UQPBuildSubCategory : public UQPBuildCategory
{
	GENERATED_BODY()
};
