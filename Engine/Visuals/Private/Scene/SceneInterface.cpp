#include "SceneInterface.h"

#include "Components/PrimitiveComponent.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "GameFramework/PlayerController.h"
#include "Misc/App.h"
#include "Misc/ScopeLock.h"
#include "PrimitiveSceneProxy.h"
#include "UObject/GarbageCollection.h"

namespace
{
	/** Time in seconds within which ReportVisibility is called on every visible component. */
	constexpr float ReportDelay = 0.2f;
	/** Minimum number of components to check in each frame. More are checked if ReportDelay requires it. */
	constexpr int32 ReportAtOnce = 256;
}

FSceneInterface::FSceneInterface(UWorld& world) : World(world) {}

FSceneInterface::~FSceneInterface() = default;

bool FSceneInterface::CanRender() const
{
	return FApp::CanEverRender() && World.GetNetMode() != NM_DedicatedServer;
}

bool FSceneInterface::IsInView(const UPrimitiveComponent& component) const
{
	if (!bHasView || !component.ShouldCreateRenderState())
	{
		return false;
	}
	// A draw distance of 0 means that there is no limit.
	const double distance = component.CachedMaxDrawDistance;
	const FVector view(ViewLocation[0], ViewLocation[1], ViewLocation[2]);
	return distance <= 0 || FVector::DistSquared(view, component.Bounds.Origin) <= distance * distance;
}

bool FSceneInterface::IsRecent(float now, float lastRenderTime, float tolerance)
{
	// A negative tolerance counts as 0. Otherwise, even an object drawn right now would not count as recently drawn.
	return now - lastRenderTime <= FMath::Max(tolerance, 0.f);
}

void FSceneInterface::NoteView()
{
	const ULocalPlayer* const player = World.GetFirstLocalPlayerFromController();
	const APlayerController* const controller = player ? player->PlayerController.Get() : nullptr;
	if (controller)
	{
		FVector location;
		FRotator rotation;
		controller->GetPlayerViewPoint(location, rotation);
		for (int32 axis = 0; axis < 3; ++axis)
		{
			ViewLocation[axis] = location[axis];
		}
	}
	bHasView = controller != nullptr;
}

void FSceneInterface::AddPrimitive(UPrimitiveComponent* component)
{
	if (!component->bReportsVisibility &&
		(component->ShouldReportVisibility() ||
			component->GetClass()->GetDefaultObject<UPrimitiveComponent>()->ShouldReportVisibility()))
	{
		component->bReportsVisibility = true;
		Reporters.Add(component);
	}
}

void FSceneInterface::ReportVisibility()
{
	int32 count = FMath::Min(
		Reporters.Num(), FMath::Max(ReportAtOnce, FMath::CeilToInt(Reporters.Num() * World.GetDeltaSeconds() / ReportDelay)));
	for (; count > 0 && !Reporters.IsEmpty(); --count)
	{
		NextReporter = NextReporter < Reporters.Num() ? NextReporter : 0;
		UPrimitiveComponent* const component = Reporters[NextReporter].Get();
		if (!component || !component->IsRenderStateCreated())
		{
			if (component)
			{
				component->bReportsVisibility = false;
			}
			Reporters.RemoveAtSwap(NextReporter);
			continue;
		}
		++NextReporter;
		if (component->GetLastRenderTime() >= Time && component->ShouldReportVisibility())
		{
			component->ReportVisibility();
		}
	}
}

void FSceneInterface::AddDirtyComponent(UActorComponent* component)
{
	const FScopeLock lock(&DirtySection);
	DirtyComponents.Add(component);
}

void FSceneInterface::RetireProxy(FPrimitiveSceneProxy* proxy)
{
	RetiredProxies.Add(TUniquePtr<FPrimitiveSceneProxy>(proxy));
}

void FSceneInterface::EndFrame()
{
	Time = float(World.GetTimeSeconds());
	if (CanRender())
	{
		NoteView();
		ReportVisibility();
	}
	TArray<TWeakObjectPtr<UActorComponent>> components;
	{
		const FScopeLock lock(&DirtySection);
		components = MoveTemp(DirtyComponents);
	}
	for (const TWeakObjectPtr<UActorComponent>& component : components)
	{
		if (component.IsValid() && component->IsRenderStateDirty())
		{
			component->RecreateRenderState_Concurrent();
		}
	}
	if (!RetiredProxies.IsEmpty() && !IsGarbageCollectionLocked())
	{
		for (const TUniquePtr<FPrimitiveSceneProxy>& proxy : RetiredProxies)
		{
			proxy->DestroyRenderThreadResources();
		}
		RetiredProxies.Empty();
	}
}
