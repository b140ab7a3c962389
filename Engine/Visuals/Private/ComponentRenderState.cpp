#include "Components/ActorComponent.h"
#include "Components/PrimitiveComponent.h"

void UActorComponent::CreateRenderState_Concurrent()
{
	bRenderStateCreated = true;
	bRenderStateDirty = false;
}

void UActorComponent::DestroyRenderState_Concurrent()
{
	bRenderStateCreated = false;
}

void UActorComponent::RecreateRenderState_Concurrent()
{
	if (bRenderStateCreated)
	{
		DestroyRenderState_Concurrent();
	}
	if (bRegistered && ShouldCreateRenderState())
	{
		CreateRenderState_Concurrent();
	}
}

void UActorComponent::MarkRenderStateDirty()
{
	bRenderStateDirty = true;
}

void UActorComponent::MarkRenderTransformDirty()
{
	bRenderTransformDirty = true;
}

void UActorComponent::MarkRenderDynamicDataDirty() {}

void UActorComponent::MarkRenderInstancesDirty() {}

// A component that is seen has a proxy as long as its render state exists.

bool UPrimitiveComponent::ShouldCreateRenderState() const
{
	return true;
}

void UPrimitiveComponent::CreateRenderState_Concurrent()
{
	Super::CreateRenderState_Concurrent();
	SceneProxy = CreateSceneProxy();
}

void UPrimitiveComponent::DestroyRenderState_Concurrent()
{
	SceneProxy = nullptr;
	Super::DestroyRenderState_Concurrent();
}

void UPrimitiveComponent::SendRenderTransform_Concurrent() {}

void UPrimitiveComponent::OnVisibilityChanged()
{
	Super::OnVisibilityChanged();
}

void UPrimitiveComponent::OnHiddenInGameChanged()
{
	Super::OnHiddenInGameChanged();
}
