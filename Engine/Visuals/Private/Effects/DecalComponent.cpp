#include "Components/DecalComponent.h"

#include "Engine/World.h"
#include "Materials/MaterialInstanceDynamic.h"
#include "TimerManager.h"

void UDecalComponent::SetDecalMaterial(UMaterialInterface* material)
{
	DecalMaterial = material;
	MarkRenderStateDirty();
}

UMaterialInstanceDynamic* UDecalComponent::CreateDynamicMaterialInstance()
{
	UMaterialInstanceDynamic* instance = Cast<UMaterialInstanceDynamic>(DecalMaterial.Get());
	if (!instance)
	{
		instance = UMaterialInstanceDynamic::Create(DecalMaterial, this);
		SetDecalMaterial(instance);
	}
	return instance;
}

void UDecalComponent::SetLifeSpan(float seconds)
{
	if (UWorld* const world = GetWorld())
	{
		world->GetTimerManager().ClearTimer(LifeSpanTimer);
		if (seconds > 0.f)
		{
			world->GetTimerManager().SetTimer(LifeSpanTimer, this, &UDecalComponent::OnLifeSpanEnd, seconds);
		}
	}
}

void UDecalComponent::OnComponentDestroyed(bool destroyingHierarchy)
{
	SetLifeSpan(0.f);
	Super::OnComponentDestroyed(destroyingHierarchy);
}

FBoxSphereBounds UDecalComponent::CalcBounds(const FTransform& localToWorld) const
{
	return FBoxSphereBounds(FBox(-DecalSize.GetAbs(), DecalSize.GetAbs())).TransformBy(localToWorld);
}
