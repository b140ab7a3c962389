#pragma once

#include "Materials/MaterialInstance.h"
#include "MaterialInstanceConstant.generated.h"

/** Material instance that is loaded from a content file. Its values do not change. */
UCLASS()
class ENGINE_API UMaterialInstanceConstant : public UMaterialInstance
{
	GENERATED_BODY()
};
