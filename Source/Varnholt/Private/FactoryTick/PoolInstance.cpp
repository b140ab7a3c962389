#include "FactoryTick/PoolInstance.h"

#include "Components/InstancedStaticMeshComponent.h"
#include "Components/SpotLightComponent.h"
#include "VarnholtLog.h"

FPoolInstanceBase::~FPoolInstanceBase()
{
	if (USceneComponent* const component = Component.Get())
	{
		component->DestroyComponent();
	}
}

void FPoolInstanceBase::SetPoolItemId(int32 itemId)
{
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("[%p]Setting id from %d to %d"), this, PoolItemId, itemId);
	PoolItemId = itemId;
}

void FPoolInstanceBase::Release(int32)
{
	MarkDirty();
	SetPoolItemId(INDEX_NONE);
}

void FPoolInstanceBase::Claim(int32 itemId)
{
	SetPoolItemId(itemId);
	MarkDirty();
}

UClass* FPoolMeshComponent::GetComponentClass() const
{
	return UStaticMeshComponent::StaticClass();
}

UClass* FPoolLightComponent::GetComponentClass() const
{
	return USpotLightComponent::StaticClass();
}

UClass* FPoolInstanceComponent::GetComponentClass() const
{
	return UInstancedStaticMeshComponent::StaticClass();
}

void FPoolInstanceComponent::Claim(int32 itemId)
{
	ClaimedItemIds.AddUnique(itemId);
	MarkDirty();
}

void FPoolInstanceComponent::Release(int32 itemId)
{
	MarkDirty();
	ClaimedItemIds.RemoveSwap(itemId);
}
