#pragma once

#include "Kismet/BlueprintFunctionLibrary.h"
#include "NiagaraDataInterfaceArrayFunctionLibrary.generated.h"

class UNiagaraComponent;

/** Passes arrays to an effect. */
UCLASS()
class ENGINE_API UNiagaraDataInterfaceArrayFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	static void SetNiagaraArrayVector(UNiagaraComponent* effect, FName variable, const TArray<FVector>& values);
};
