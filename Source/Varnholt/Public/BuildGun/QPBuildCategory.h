#pragma once

#include "Items/QPCategory.h"
#include "QPBuildCategory.generated.h"

/** A heading in the build menu. */
UCLASS()
class VARNHOLT_API UQPBuildCategory : public UQPCategory
{
	GENERATED_BODY()
};

/** A smaller heading below one of the build menu. */
UCLASS()
class VARNHOLT_API UQPBuildSubCategory : public UQPBuildCategory
{
	GENERATED_BODY()
};
