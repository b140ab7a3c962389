#pragma once

#include "Items/QPCategory.h"
#include "QPBuildCategory.generated.h"

/** Main category in the build menu */
UCLASS()
class VARNHOLT_API UQPBuildCategory : public UQPCategory
{
	GENERATED_BODY()
};

/** Subcategory in the build menu */
UCLASS()
class VARNHOLT_API UQPBuildSubCategory : public UQPBuildCategory
{
	GENERATED_BODY()
};
