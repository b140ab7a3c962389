#pragma once

#include "Components/FXSystemComponent.h"
#include "NiagaraSystem.h"
#include "NiagaraComponent.generated.h"

/** An effect of the newer kind in the world. */
UCLASS()
class ENGINE_API UNiagaraComponent : public UFXSystemComponent
{
	GENERATED_BODY()

public:
	void SetAsset(UNiagaraSystem* system);
	UNiagaraSystem* GetAsset() const { return Asset; }
	UFXSystemAsset* GetFXSystemAsset() const override;
	/** Ends at once, without waiting for what is still in the air. */
	void DestroyInstance() { Deactivate(); }
	/** Off: the effect runs whatever the distance. */
	void SetAllowScalability(bool allow) { bAllowScalability = allow; }
	bool GetAllowScalability() const { return bAllowScalability; }
	void SetVariableFloat(FName variable, float value) { SetFloatParameter(variable, value); }
	void SetVectorArray(FName variable, const TArray<FVector>& values) { VectorArrays.Add(variable, values); }

private:
	UPROPERTY()
	TObjectPtr<UNiagaraSystem> Asset;
	UPROPERTY()
	uint8 bAllowScalability : 1 = true;
	TMap<FName, TArray<FVector>> VectorArrays;
};
