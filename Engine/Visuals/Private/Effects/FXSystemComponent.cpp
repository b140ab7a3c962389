#include "Components/FXSystemComponent.h"

#include "Engine/World.h"
#include "NiagaraComponent.h"
#include "NiagaraDataInterfaceArrayFunctionLibrary.h"
#include "Particles/ParticleSystemComponent.h"
#include "TimerManager.h"

UFXSystemComponent::UFXSystemComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	bAutoActivate = true;
	SetCollisionEnabled(ECollisionEnabled::NoCollision);
	SetGenerateOverlapEvents(false);
}

void UFXSystemComponent::Activate(bool reset)
{
	const bool starts = reset || ShouldActivate();
	Super::Activate(reset);
	const UFXSystemAsset* const asset = GetFXSystemAsset();
	if (starts && asset && asset->Duration > 0.f && GetWorld())
	{
		GetWorld()->GetTimerManager().SetTimer(EndTimer, this, &UFXSystemComponent::Deactivate, asset->Duration);
	}
}

void UFXSystemComponent::Deactivate()
{
	Super::Deactivate();
	StopEndTimer();
	if (bAutoDestroy)
	{
		DestroyComponent();
	}
}

void UFXSystemComponent::StopEndTimer()
{
	if (EndTimer.IsValid() && GetWorld())
	{
		GetWorld()->GetTimerManager().ClearTimer(EndTimer);
	}
}

void UFXSystemComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	StopEndTimer();
	Super::OnComponentDestroyed(destroyingHierarchy);
}

void UParticleSystemComponent::SetTemplate(UParticleSystem* system)
{
	if (Template != system)
	{
		Template = system;
		if (IsActive())
		{
			Activate(true);
		}
	}
}

UFXSystemAsset* UNiagaraComponent::GetFXSystemAsset() const
{
	return Asset;
}

void UNiagaraComponent::SetAsset(UNiagaraSystem* system)
{
	if (Asset != system)
	{
		Asset = system;
		if (IsActive())
		{
			Activate(true);
		}
	}
}

void UNiagaraDataInterfaceArrayFunctionLibrary::SetNiagaraArrayVector(
	UNiagaraComponent* effect, FName variable, const TArray<FVector>& values)
{
	if (effect)
	{
		effect->SetVectorArray(variable, values);
	}
}
