#include "CollisionQueryParams.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "PhysicsEngine/PhysScene.h"

void AActor::SetActorEnableCollision(bool enable)
{
	if (bActorEnableCollision != enable)
	{
		bActorEnableCollision = enable;
		TInlineComponentArray<UActorComponent*> components;
		GetComponents(components);
		for (UActorComponent* component : components)
		{
			component->OnActorEnableCollisionChanged();
		}
		const UWorld* const world = GetWorld();
		if (FPhysScene* const scene = world ? world->GetPhysicsScene() : nullptr)
		{
			scene->OnActorCollisionSwitched.Broadcast(this);
		}
	}
}

void AActor::DisableComponentsSimulatePhysics()
{
	ForEachComponent<UPrimitiveComponent>(false, [](UPrimitiveComponent* component) { component->SetSimulatePhysics(false); });
}

void AActor::UpdateOverlaps(bool doNotifies)
{
	// Updates only components whose parent is not in this actor. They also update the components attached to them.
	TInlineComponentArray<USceneComponent*> components;
	GetComponents(components);
	for (USceneComponent* component : components)
	{
		const USceneComponent* const parent = component->GetAttachParent();
		if (component->IsRegistered() && (!parent || parent->GetOwner() != this))
		{
			component->UpdateOverlaps(nullptr, doNotifies);
		}
	}
}

void AActor::GetOverlappingActors(TArray<AActor*>& outActors, TSubclassOf<AActor> filter) const
{
	outActors.Reset();
	ForEachComponent<UPrimitiveComponent>(false,
		[&](const UPrimitiveComponent* component)
		{
			TArray<AActor*> others;
			component->GetOverlappingActors(others, filter);
			for (AActor* other : others)
			{
				outActors.AddUnique(other);
			}
		});
}

void AActor::GetOverlappingComponents(TArray<UPrimitiveComponent*>& outComponents) const
{
	outComponents.Reset();
	ForEachComponent<UPrimitiveComponent>(false,
		[&](const UPrimitiveComponent* component)
		{
			TArray<UPrimitiveComponent*> others;
			component->GetOverlappingComponents(others);
			for (UPrimitiveComponent* other : others)
			{
				outComponents.AddUnique(other);
			}
		});
}

void AActor::NotifyHit(UPrimitiveComponent* myComponent, AActor* other, UPrimitiveComponent* otherComponent, bool selfMoved,
	FVector location, FVector normal, FVector normalImpulse, const FHitResult& hit)
{
	OnActorHit.Broadcast(this, other, normalImpulse, hit);
	if (myComponent)
	{
		myComponent->OnComponentHit.Broadcast(myComponent, other, otherComponent, normalImpulse, hit);
	}
}

void AActor::GetSimpleCollisionCylinder(float& outRadius, float& outHalfHeight) const
{
	outRadius = 0.f;
	outHalfHeight = 0.f;
	if (const UPrimitiveComponent* const root = Cast<UPrimitiveComponent>(GetRootComponent()))
	{
		root->GetSimpleCollisionCylinder(outRadius, outHalfHeight);
	}
}

float AActor::GetSimpleCollisionRadius() const
{
	float radius, halfHeight;
	GetSimpleCollisionCylinder(radius, halfHeight);
	return radius;
}

float AActor::GetSimpleCollisionHalfHeight() const
{
	float radius, halfHeight;
	GetSimpleCollisionCylinder(radius, halfHeight);
	return halfHeight;
}
