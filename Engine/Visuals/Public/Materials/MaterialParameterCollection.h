#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "MaterialParameterCollection.generated.h"

/** Names and defaults of parameters that all materials of a world share. */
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
