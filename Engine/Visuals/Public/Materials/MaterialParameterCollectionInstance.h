#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "MaterialParameterCollectionInstance.generated.h"

class UMaterialParameterCollection;

/** The values of a parameter collection in one world. */
UCLASS()
class ENGINE_API UMaterialParameterCollectionInstance : public UObject
{
	GENERATED_BODY()
};
