#pragma once

#include "Components/FXSystemComponent.h"
#include "NiagaraSystem.h"
#include "NiagaraComponent.generated.h"

/** Particle effect in the world. Its asset is a UNiagaraSystem. */
UCLASS()
class ENGINE_API UNiagaraComponent : public UFXSystemComponent
{
	GENERATED_BODY()

public:
	void SetAsset(UNiagaraSystem* system);
	UNiagaraSystem* GetAsset() const { return Asset; }
	UFXSystemAsset* GetFXSystemAsset() const override;
	/** Ends the effect immediately. Particles that are still visible disappear. */
	void DestroyInstance() { Deactivate(); }
	/** Sets whether the effect can be reduced or turned off when the player is far away. */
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
