#pragma once

#include "Materials/MaterialInstance.h"
#include "MaterialInstanceConstant.generated.h"

/** An instance with fixed values from a content file. */
UCLASS()
class ENGINE_API UMaterialInstanceConstant : public UMaterialInstance
{
	GENERATED_BODY()
};
