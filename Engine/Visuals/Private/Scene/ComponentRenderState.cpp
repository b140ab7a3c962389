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
	++RenderMarks.State;
	if (bRegistered && !bRenderStateDirty && WorldPrivate->Scene->CanRender())
	{
		bRenderStateDirty = true;
		WorldPrivate->Scene->AddDirtyComponent(this);
	}
}

// A component that is seen has a proxy as long as its render state exists, if its class makes one.

bool UPrimitiveComponent::ShouldCreateRenderState() const
{
	return true;
}

void UPrimitiveComponent::CreateRenderState_Concurrent()
{
	Super::CreateRenderState_Concurrent();
	if (GetWorld()->Scene->CanRender())
	{
		SceneProxy = CreateSceneProxy();
		if (SceneProxy)
		{
			SceneProxy->CreateRenderThreadResources();
		}
		GetWorld()->Scene->AddPrimitive(this);
	}
}

void UPrimitiveComponent::DestroyRenderState_Concurrent()
{
	if (SceneProxy)
	{
		GetWorld()->Scene->RetireProxy(Exchange(SceneProxy, nullptr));
	}
	Super::DestroyRenderState_Concurrent();
}

// When it was drawn.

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
	return bIsDrawable ? FMath::Max(LastRenderTime, GetWorld()->Scene->GetLastViewTime(*this)) : LastRenderTime;
}

bool UPrimitiveComponent::WasRecentlyRendered(float tolerance) const
{
	// A frame that takes longer than the tolerance was drawn all the same
	const UWorld* const world = GetWorld();
	return world && world->GetTimeSeconds() - GetLastRenderTime() <= FMath::Max(tolerance, world->GetDeltaSeconds() + 0.001f);
}

void UPrimitiveComponent::UpdateDrawable()
{
	const bool isDrawable = IsRegistered() && ShouldRender();
	if (isDrawable != bool(bIsDrawable))
	{
		// The scene answers by what the component is now, so what it was is settled here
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
