#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "PrimitiveSceneProxy.h"
#include "SceneInterface.h"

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
	bRenderStateDirty = false;
	if (bRegistered && ShouldCreateRenderState())
	{
		CreateRenderState_Concurrent();
	}
}

void UActorComponent::MarkRenderStateDirty()
{
	if (bRegistered && !bRenderStateDirty && WorldPrivate->Scene->CanRender() && !bRenderStateDirty.Exchange(true))
	{
		WorldPrivate->Scene->AddDirtyComponent(this);
	}
}

// Render state of primitive components. Some classes also create a scene proxy, which exists as long as the render state.

bool UPrimitiveComponent::ShouldCreateRenderState() const
{
	return true;
}

void UPrimitiveComponent::CreateRenderState_Concurrent()
{
	Super::CreateRenderState_Concurrent();
	if (GetWorld()->Scene->CanRender())
	{
		// Stores the pointer last, because worker threads may then use the proxy immediately.
		if (FPrimitiveSceneProxy* const proxy = CreateSceneProxy())
		{
			proxy->CreateRenderThreadResources();
			SceneProxy = proxy;
		}
		GetWorld()->Scene->AddPrimitive(this);
	}
}

void UPrimitiveComponent::DestroyRenderState_Concurrent()
{
	if (FPrimitiveSceneProxy* const proxy = SceneProxy.Exchange(nullptr))
	{
		GetWorld()->Scene->RetireProxy(proxy);
	}
	Super::DestroyRenderState_Concurrent();
}

void UPrimitiveComponent::OnRegister()
{
	Super::OnRegister();
	TakeOverDefaultPrimitiveData();
	UpdateDrawable();
}

void UPrimitiveComponent::OnUnregister()
{
	Super::OnUnregister();
	UpdateDrawable();
}

float UPrimitiveComponent::GetLastRenderTime() const
{
	if (bIsDrawable && GetWorld()->Scene->IsInView(*this))
	{
		LastRenderTime = GetWorld()->Scene->GetTime();
	}
	return LastRenderTime;
}

bool UPrimitiveComponent::WasRecentlyRendered(float tolerance) const
{
	const UWorld* const world = GetWorld();
	// Reads the time before GetLastRenderTime, because a new frame may begin between the two calls.
	const float now = world ? world->Scene->GetTime() : 0.f;
	return world && FSceneInterface::IsRecent(now, GetLastRenderTime(), tolerance);
}

bool UPrimitiveComponent::IsVisible() const
{
	return IsRegistered() ? bIsDrawable.Load() : ShouldRender();
}

void UPrimitiveComponent::UpdateDrawable()
{
	bIsDrawable = IsRegistered() && ShouldRender();
}

void UPrimitiveComponent::OnVisibilityChanged()
{
	Super::OnVisibilityChanged();
	UpdateDrawable();
}

void UPrimitiveComponent::OnHiddenInGameChanged()
{
	Super::OnHiddenInGameChanged();
	UpdateDrawable();
}
