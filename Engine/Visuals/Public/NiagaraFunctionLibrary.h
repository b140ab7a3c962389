#pragma once

#include "Kismet/GameplayStatics.h"
#include "NiagaraFunctionLibrary.generated.h"

class UNiagaraComponent;
class UNiagaraSystem;

enum class ENCPoolMethod : uint8
{
	None,
	AutoRelease,
	ManualRelease,
	ManualRelease_OnComplete,
	FreeInPool
};

/**
 * Functions that start a particle effect. They return null if `system` is null, or if the world draws nothing, as on a dedicated server.
 */
UCLASS()
class ENGINE_API UNiagaraFunctionLibrary : public UBlueprintFunctionLibrary
{
	GENERATED_BODY()

public:
	static UNiagaraComponent* SpawnSystemAtLocation(const UObject* worldContext, UNiagaraSystem* system, FVector location,
		FRotator rotation = FRotator::ZeroRotator, FVector scale = FVector::OneVector, bool autoDestroy = true,
		bool autoActivate = true, ENCPoolMethod poolingMethod = ENCPoolMethod::None, bool preCullCheck = true);
};
