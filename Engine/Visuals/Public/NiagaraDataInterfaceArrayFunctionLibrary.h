#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "NiagaraDataInterfaceArrayFunctionLibrary.generated.h"

class UNiagaraComponent;

/** Functions that set array parameters of a particle effect. */
UCLASS()
class ENGINE_API UNiagaraDataInterfaceArrayFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	static void SetNiagaraArrayVector(UNiagaraComponent* effect, FName variable, const TArray<FVector>& values);
};
