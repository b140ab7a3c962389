#pragma once

#include "Components/FXSystemComponent.h"
#include "NiagaraSystem.h"
#include "NiagaraComponent.generated.h"

/** Shows a UNiagaraSystem in the world. */
UCLASS()
class ENGINE_API UNiagaraComponent : public UFXSystemComponent
{
	GENERATED_BODY()

public:
	void SetAsset(UNiagaraSystem* system);
	UNiagaraSystem* GetAsset() const { return Asset; }
	UFXSystemAsset* GetFXSystemAsset() const override;
	/** Ends the effect at once, without waiting for the remaining particles. */
	void DestroyInstance() { Deactivate(); }
	/** If `allow` is false, the effect runs at any distance from the player. */
	void SetAllowScalability(bool allow) { bAllowScalability = allow; }
	void SetVariableFloat(FName variable, float value) { SetFloatParameter(variable, value); }
	void SetVectorArray(FName variable, const TArray<FVector>& values) { VectorArrays.Add(variable, values); }

private:
	UPROPERTY()
	TObjectPtr<UNiagaraSystem> Asset;
	UPROPERTY()
	uint8 bAllowScalability : 1 = true;
	TMap<FName, TArray<FVector>> VectorArrays;
};
