#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "SceneInterface.h"

void AActor::SetActorHiddenInGame(bool hidden)
{
	if (bHidden != hidden)
	{
		SetHidden(hidden);
		OnRep_Hidden();
	}
}

void AActor::OnRep_Hidden()
{
	const TArray<UActorComponent*, TInlineAllocator<16>> components(OwnedComponents);
	for (UActorComponent* const component : components)
	{
		if (USceneComponent* const scene = Cast<USceneComponent>(component))
		{
			scene->OnHiddenInGameChanged();
		}
	}
}

float AActor::GetLastRenderTime() const
{
	float latest = -1000.f;
	for (const UActorComponent* const component : OwnedComponents)
	{
		if (const UPrimitiveComponent* const primitive = Cast<UPrimitiveComponent>(component))
		{
			latest = FMath::Max(latest, primitive->GetLastRenderTime());
		}
	}
	return latest;
}

bool AActor::WasRecentlyRendered(float tolerance) const
{
	const UWorld* const world = GetWorld();
	// Reads the current time before the render time. A frame rendered between the two reads then still counts as recent.
	const float now = world ? world->Scene->GetTime() : 0.f;
	return world && FSceneInterface::IsRecent(now, GetLastRenderTime(), tolerance);
}

void AActor::MarkComponentsRenderStateDirty()
{
	for (UActorComponent* const component : OwnedComponents)
	{
		if (component)
		{
			component->MarkRenderStateDirty();
		}
	}
}

void AActor::GetActorEyesViewPoint(FVector& outLocation, FRotator& outRotation) const
{
	outLocation = GetActorLocation();
	outRotation = GetActorRotation();
}
