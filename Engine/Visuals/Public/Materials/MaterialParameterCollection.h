#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "MaterialParameterCollection.generated.h"

/** Set of parameters that all materials in a world can read. Contains the names and default values. */
UCLASS()
class ENGINE_API UMaterialParameterCollection : public UObject
{
	GENERATED_BODY()

public:
	UPROPERTY()
	TMap<FName, float> ScalarParameters;
	UPROPERTY()
	TMap<FName, FLinearColor> VectorParameters;
};
