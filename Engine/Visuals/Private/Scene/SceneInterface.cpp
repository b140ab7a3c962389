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
	constexpr float Never = -1000.f;
	/** Of the views within this distance of each other only the latest is remembered. */
	constexpr double ViewStep = 1000;
	/** The longest time anybody looks back. */
	constexpr float ViewMemory = 60.f;
	/** How long it may take until a component that is seen hears of it. */
	constexpr float ReportDelay = 0.2f;
	/** So few hear of it in the same frame. */
	constexpr int32 ReportAtOnce = 256;
}

FSceneInterface::FSceneInterface(UWorld& world) : World(world) {}

FSceneInterface::~FSceneInterface() = default;

bool FSceneInterface::CanRender() const
{
	return FApp::CanEverRender() && World.GetNetMode() != NM_DedicatedServer;
}

// What was seen.

float FSceneInterface::GetLastViewTime(const UPrimitiveComponent& component) const
{
	switch (DrawnRule)
	{
	case EDrawnRule::ByHand:
		return Never;
	case EDrawnRule::All:
		return CanRender() ? float(World.GetTimeSeconds()) : Never;
	case EDrawnRule::NearView:
		break;
	}
	if (Views.IsEmpty() || Views[0].Number <= component.NumViewsBefore || !component.ShouldCreateRenderState())
	{
		return Never;
	}
	const double distance = component.CachedMaxDrawDistance;
	for (const FView& view : Views)
	{
		if (view.Number <= component.NumViewsBefore)
		{
			break;
		}
		if (distance <= 0 || FVector::DistSquared(view.Location, component.Bounds.Origin) <= distance * distance)
		{
			return view.Time;
		}
	}
	return Never;
}

void FSceneInterface::NoteView()
{
	const ULocalPlayer* const player = World.GetFirstLocalPlayerFromController();
	const APlayerController* const controller = player ? player->PlayerController.Get() : nullptr;
	if (!controller)
	{
		return;
	}
	FVector location;
	FRotator rotation;
	controller->GetPlayerViewPoint(location, rotation);
	const float now = float(World.GetTimeSeconds());
	if (Views.IsEmpty() || FVector::DistSquared(FirstNearView, location) > ViewStep * ViewStep)
	{
		FirstNearView = location;
		Views.Insert(FView{location, 0, now}, 0);
		while (now - Views.Last().Time > ViewMemory)
		{
			Views.Pop(false);
		}
	}
	Views[0] = {location, ++NumViews, now};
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
	const float now = float(World.GetTimeSeconds());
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
		if (component->GetLastRenderTime() >= now && component->ShouldReportVisibility())
		{
			component->ReportVisibility();
		}
	}
}

// What changed.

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
