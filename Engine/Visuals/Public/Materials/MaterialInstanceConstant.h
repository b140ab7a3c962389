#pragma once

#include "Materials/MaterialInstance.h"
#include "MaterialInstanceConstant.generated.h"

/** An instance whose values stand in content and stay. */
UCLASS()
class ENGINE_API UMaterialInstanceConstant : public UMaterialInstance
{
	GENERATED_BODY()
};
