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

// Render state of primitive components. If the class creates a proxy, it exists as long as the render state.

bool UPrimitiveComponent::ShouldCreateRenderState() const
{
	return true;
}

void UPrimitiveComponent::CreateRenderState_Concurrent()
{
	Super::CreateRenderState_Concurrent();
	if (GetWorld()->Scene->CanRender())
	{
		// Stored only when it is complete, because other threads may use it at once.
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
	const float time = LastRenderTime.Load(EMemoryOrder::Relaxed);
	return bIsDrawable ? FMath::Max(time, GetWorld()->Scene->GetLastViewTime(*this)) : time;
}

bool UPrimitiveComponent::WasRecentlyRendered(float tolerance) const
{
	const UWorld* const world = GetWorld();
	// Read first, because frames may pass while another thread is in this function.
	const float now = world ? world->Scene->GetTime() : 0.f;
	return world && FSceneInterface::IsRecent(now, GetLastRenderTime(), tolerance);
}

bool UPrimitiveComponent::IsVisible() const
{
	return IsRegistered() ? bIsDrawable.Load() : ShouldRender();
}

void UPrimitiveComponent::UpdateDrawable()
{
	const bool isDrawable = IsRegistered() && ShouldRender();
	if (isDrawable != bIsDrawable)
	{
		// The scene computes the time from the component's current state, so the time until now is stored before the state changes.
		LastRenderTime = GetLastRenderTime();
		NumViewsBefore = GetWorld() ? GetWorld()->Scene->GetNumViews() : 0;
		bIsDrawable = isDrawable;
	}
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
