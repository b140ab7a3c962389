#include "Components/PrimitiveComponent.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "GameFramework/DamageType.h"
#include "GameFramework/WorldSettings.h"
#include "Net/Core/PushModel/PushModel.h"

const FTransform& AActor::GetTransform() const
{
	return RootComponent ? RootComponent->GetComponentTransform() : CachedActorTransform;
}

void AActor::OnRep_CachedActorTransform()
{
	bHasCachedActorTransform = true;
	MARK_PROPERTY_DIRTY_FROM_NAME(AActor, CachedActorTransform, this);
}

FVector AActor::GetVelocity() const
{
	return RootComponent ? RootComponent->GetComponentVelocity() : FVector::ZeroVector;
}

float AActor::GetDistanceTo(const AActor* other) const
{
	return other ? float(FVector::Dist(GetActorLocation(), other->GetActorLocation())) : 0.f;
}

// Functions that move the actor. Without a root component, they change the stored transform.

bool AActor::SetActorLocation(const FVector& location, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	return SetActorLocationAndRotation(location, GetActorQuat(), sweep, outSweepHit, teleport);
}

bool AActor::SetActorRotation(const FRotator& rotation, ETeleportType teleport)
{
	return SetActorRotation(rotation.Quaternion(), teleport);
}

bool AActor::SetActorRotation(const FQuat& rotation, ETeleportType teleport)
{
	return SetActorLocationAndRotation(GetActorLocation(), rotation, false, nullptr, teleport);
}

bool AActor::SetActorLocationAndRotation(
	const FVector& location, const FRotator& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	return SetActorLocationAndRotation(location, rotation.Quaternion(), sweep, outSweepHit, teleport);
}

bool AActor::SetActorLocationAndRotation(
	const FVector& location, const FQuat& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	if (RootComponent)
	{
		return RootComponent->MoveComponent(location - GetActorLocation(), rotation, sweep, outSweepHit, 0, teleport);
	}
	CachedActorTransform = FTransform(rotation, location, CachedActorTransform.GetScale3D());
	OnRep_CachedActorTransform();
	return true;
}

bool AActor::SetActorTransform(const FTransform& transform, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetActorScale3D(transform.GetScale3D());
	return SetActorLocationAndRotation(transform.GetLocation(), transform.GetRotation(), sweep, outSweepHit, teleport);
}

void AActor::SetActorScale3D(const FVector& scale)
{
	if (RootComponent)
	{
		RootComponent->SetWorldScale3D(scale);
	}
	else
	{
		CachedActorTransform.SetScale3D(scale);
		OnRep_CachedActorTransform();
	}
}

void AActor::SetActorRelativeLocation(const FVector& location, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	if (RootComponent)
	{
		RootComponent->SetRelativeLocation(location, sweep, outSweepHit, teleport);
	}
}

void AActor::SetActorRelativeRotation(const FRotator& rotation, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	if (RootComponent)
	{
		RootComponent->SetRelativeRotation(rotation, sweep, outSweepHit, teleport);
	}
}

void AActor::AddActorWorldOffset(const FVector& delta, bool sweep, FHitResult* outSweepHit, ETeleportType teleport)
{
	SetActorLocation(GetActorLocation() + delta, sweep, outSweepHit, teleport);
}

bool AActor::TeleportTo(const FVector& location, const FRotator& rotation, bool isATest, bool noCheck)
{
	FVector place = location;
	if (!noCheck && GetActorEnableCollision() && !GetWorld()->FindTeleportSpot(this, place, rotation))
	{
		return false;
	}
	return isATest || SetActorLocationAndRotation(place, rotation, false, nullptr, ETeleportType::TeleportPhysics);
}

bool AActor::CheckStillInWorld()
{
	const AWorldSettings* const settings = GetWorld()->GetWorldSettings();
	if (!settings || GetActorLocation().Z >= settings->KillZ || !HasAuthority() || IsActorBeingDestroyed())
	{
		return true;
	}
	FellOutOfWorld(*GetDefault<UDamageType>());
	return false;
}

void AActor::FellOutOfWorld(const UDamageType&)
{
	Destroy();
}

bool AActor::AttachToActor(AActor* parent, const FAttachmentTransformRules& rules, FName socket)
{
	return parent && parent != this && AttachToComponent(parent->RootComponent, rules, socket);
}

bool AActor::AttachToComponent(USceneComponent* parent, const FAttachmentTransformRules& rules, FName socket)
{
	return RootComponent && RootComponent->AttachToComponent(parent, rules, socket);
}

void AActor::DetachFromActor(const FDetachmentTransformRules& rules)
{
	if (RootComponent)
	{
		RootComponent->DetachFromComponent(rules);
	}
}

AActor* AActor::GetAttachParentActor() const
{
	return RootComponent ? RootComponent->GetAttachParentActor() : nullptr;
}

void AActor::GetAttachedActors(TArray<AActor*>& outActors, bool resetArray, bool recursivelyIncludeAttachedActors) const
{
	if (resetArray)
	{
		outActors.Reset();
	}
	const int32 first = outActors.Num();
	for (const UActorComponent* component : OwnedComponents)
	{
		if (const USceneComponent* const scene = Cast<USceneComponent>(component))
		{
			for (const USceneComponent* child : scene->GetAttachChildren())
			{
				AActor* const actor = child->GetOwner();
				if (actor && actor != this)
				{
					outActors.AddUnique(actor);
				}
			}
		}
	}
	for (int32 index = first, end = outActors.Num(); recursivelyIncludeAttachedActors && index < end; ++index)
	{
		outActors[index]->GetAttachedActors(outActors, false, true);
	}
}

bool AActor::IsAttachedTo(const AActor* other) const
{
	const AActor* parent = GetAttachParentActor();
	while (parent && parent != other)
	{
		parent = parent->GetAttachParentActor();
	}
	return parent != nullptr;
}

FBox AActor::GetComponentsBoundingBox(bool nonColliding, bool) const
{
	FBox box(ForceInit);
	for (const UActorComponent* component : OwnedComponents)
	{
		const UPrimitiveComponent* const primitive = Cast<UPrimitiveComponent>(component);
		if (primitive && (nonColliding || primitive->IsCollisionEnabled()))
		{
			box += primitive->IsRegistered() ? primitive->Bounds.GetBox()
											 : primitive->CalcBounds(primitive->GetComponentTransform()).GetBox();
		}
	}
	return box;
}

FBox AActor::CalculateComponentsBoundingBoxInLocalSpace(bool nonColliding, bool) const
{
	FBox box(ForceInit);
	for (const UActorComponent* component : OwnedComponents)
	{
		const UPrimitiveComponent* const primitive = Cast<UPrimitiveComponent>(component);
		if (primitive && (nonColliding || primitive->IsCollisionEnabled()))
		{
			box += primitive->CalcBounds(primitive->GetComponentTransform().GetRelativeTransform(GetTransform())).GetBox();
		}
	}
	return box;
}

void AActor::GetActorBounds(
	bool onlyCollidingComponents, FVector& outOrigin, FVector& outExtent, bool includeFromChildActors) const
{
	const FBox box = GetComponentsBoundingBox(!onlyCollidingComponents, includeFromChildActors);
	if (box.IsValid)
	{
		box.GetCenterAndExtents(outOrigin, outExtent);
	}
	else
	{
		outOrigin = GetActorLocation();
		outExtent = FVector::ZeroVector;
	}
}
