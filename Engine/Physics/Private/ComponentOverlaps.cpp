#include "CollisionQueryParams.h"
#include "Components/BrushComponent.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "GameFramework/PhysicsVolume.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

// Each side of an overlapping pair lists the other. Listeners may do anything while they are told: move, register or destroy either
// side, and so change both lists. So whoever walks a list walks a copy, and each pair is looked at again before it begins or ends.

FOverlapInfo::FOverlapInfo(UPrimitiveComponent* component, int32 bodyIndex)
{
	OverlapInfo.HitObjectHandle = FActorInstanceHandle(component ? component->GetOwner() : nullptr);
	OverlapInfo.Component = component;
	OverlapInfo.Item = bodyIndex;
}

FOverlapInfo::FOverlapInfo(const FHitResult& sweepResult) : bFromSweep(true), OverlapInfo(sweepResult) {}

bool UPrimitiveComponent::TakesPartInOverlaps() const
{
	// Before its actor's BeginPlay is through, nobody listens yet; that it overlaps is told then
	const AActor* const owner = GetOwner();
	return bGenerateOverlapEvents && IsPhysicsStateCreated() && CollisionEnabledHasQuery(GetCollisionEnabled()) &&
		   (!owner || (owner->HasActorBegunPlay() && !owner->IsActorBeingDestroyed()));
}

void UPrimitiveComponent::SetGenerateOverlapEvents(bool generate)
{
	if (bGenerateOverlapEvents != generate)
	{
		bGenerateOverlapEvents = generate;
		if (IsRegistered())
		{
			UpdateOverlaps();
		}
	}
}

void UPrimitiveComponent::CollectOverlaps(TArray<FOverlapInfo>& outOverlaps) const
{
	const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry();
	if (!TakesPartInOverlaps() || !geometry)
	{
		return;
	}
	FCollisionQueryParams params(NAME_None, false, GetOwner());
	params.AddIgnoredComponent(this);
	params.bIgnoreBlocks = true;
	// What both rests where it is did not begin to overlap
	params.MobilityType = Mobility == EComponentMobility::Movable ? EQueryMobilityType::Any : EQueryMobilityType::Dynamic;
	TArray<FOverlapResult> results;
	GetWorld()->GetPhysicsScene()->OverlapMulti(results, geometry->GetParts(), GetComponentTransform(),
		FCollisionFilter(GetCollisionObjectType(), GetCollisionResponseToChannels()), params);
	for (const FOverlapResult& result : results)
	{
		UPrimitiveComponent* const other = result.GetComponent();
		if (other && other->TakesPartInOverlaps())
		{
			outOverlaps.Add(FOverlapInfo(other, result.ItemIndex));
		}
	}
}

void UPrimitiveComponent::UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies)
{
	if (!TakesPartInOverlaps())
	{
		EndAllOverlaps(doNotifies);
		return;
	}
	// What a sweep passed through began there, though it may be left behind by now
	if (pendingFromSweep)
	{
		for (const FOverlapInfo& passed : *pendingFromSweep)
		{
			BeginOverlap(passed, doNotifies);
		}
	}
	TArray<FOverlapInfo> current;
	CollectOverlaps(current);
	const TArray<FOverlapInfo> known = OverlappingComponents;
	for (const FOverlapInfo& overlap : known)
	{
		if (!current.Contains(overlap))
		{
			EndOverlap(overlap, doNotifies);
		}
	}
	for (const FOverlapInfo& overlap : current)
	{
		BeginOverlap(overlap, doNotifies);
	}
}

/** Called on the side that has a single body: the other may have many, each with a pair of its own. */
void UPrimitiveComponent::BeginOverlap(const FOverlapInfo& overlap, bool doNotifies)
{
	UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent();
	if (!other || OverlappingComponents.Contains(overlap) || !other->TakesPartInOverlaps() || !TakesPartInOverlaps())
	{
		return;
	}
	AActor* const owner = GetOwner();
	AActor* const otherOwner = other->GetOwner();
	const bool isFirstOfActors = owner && otherOwner && !owner->IsOverlappingActor(otherOwner);

	FOverlapInfo reversed = overlap;
	reversed.OverlapInfo = FHitResult::GetReversedHit(overlap.OverlapInfo);
	reversed.OverlapInfo.HitObjectHandle = FActorInstanceHandle(owner);
	reversed.OverlapInfo.Component = this;
	reversed.OverlapInfo.Item = INDEX_NONE;
	const bool isFirstOfComponents = !other->OverlappingComponents.Contains(reversed);
	OverlappingComponents.Add(overlap);
	if (isFirstOfComponents)
	{
		other->OverlappingComponents.Add(reversed);
	}

	if (doNotifies)
	{
		OnComponentBeginOverlap.Broadcast(
			this, otherOwner, other, overlap.GetBodyIndex(), overlap.bFromSweep, overlap.OverlapInfo);
		if (isFirstOfComponents && IsValid(other))
		{
			other->OnComponentBeginOverlap.Broadcast(other, owner, this, INDEX_NONE, reversed.bFromSweep, reversed.OverlapInfo);
		}
		if (isFirstOfActors && IsValid(owner) && IsValid(otherOwner))
		{
			owner->NotifyActorBeginOverlap(otherOwner);
			otherOwner->NotifyActorBeginOverlap(owner);
		}
	}
}

void UPrimitiveComponent::EndOverlap(const FOverlapInfo& overlap, bool doNotifies)
{
	UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent();
	if (OverlappingComponents.RemoveSingle(overlap) == 0 || !other)
	{
		return;
	}
	const bool isLastOfComponents =
		!IsOverlappingComponent(other) && other->OverlappingComponents.RemoveSingle(FOverlapInfo(this)) > 0;
	if (!doNotifies)
	{
		return;
	}
	AActor* const owner = GetOwner();
	AActor* const otherOwner = other->GetOwner();
	OnComponentEndOverlap.Broadcast(this, otherOwner, other, overlap.GetBodyIndex());
	if (isLastOfComponents && IsValid(other))
	{
		other->OnComponentEndOverlap.Broadcast(other, owner, this, INDEX_NONE);
	}
	if (owner && otherOwner && !owner->IsOverlappingActor(otherOwner))
	{
		owner->NotifyActorEndOverlap(otherOwner);
		otherOwner->NotifyActorEndOverlap(owner);
	}
}

void UPrimitiveComponent::EndAllOverlaps(bool doNotifies)
{
	while (!OverlappingComponents.IsEmpty())
	{
		const FOverlapInfo overlap = OverlappingComponents.Last();
		UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent();
		// Where the other lists instances of this component, the pairs are there
		const FOverlapInfo* const instance =
			other ? other->OverlappingComponents.FindByPredicate([this](const FOverlapInfo& pair)
						{ return pair.OverlapInfo.Component == this && pair.GetBodyIndex() != INDEX_NONE; })
				  : nullptr;
		if (instance)
		{
			other->EndOverlap(FOverlapInfo(*instance), doNotifies);
		}
		else
		{
			EndOverlap(overlap, doNotifies);
		}
	}
}

void UPrimitiveComponent::EndInstanceOverlaps(int32 bodyIndex, int32 lastBodyIndex)
{
	TArray<UPrimitiveComponent*> others;
	GetOverlappingComponents(others);
	for (UPrimitiveComponent* other : others)
	{
		other->EndOverlap(FOverlapInfo(this, bodyIndex), true);
		for (FOverlapInfo& overlap : other->OverlappingComponents)
		{
			if (overlap.OverlapInfo.Component == this && overlap.OverlapInfo.Item == lastBodyIndex)
			{
				overlap.OverlapInfo.Item = bodyIndex;
			}
		}
	}
}

bool UPrimitiveComponent::IsOverlappingComponent(const UPrimitiveComponent* other) const
{
	return OverlappingComponents.ContainsByPredicate(
		[other](const FOverlapInfo& overlap) { return overlap.OverlapInfo.Component == other; });
}

bool UPrimitiveComponent::IsOverlappingActor(const AActor* other) const
{
	return OverlappingComponents.ContainsByPredicate(
		[other](const FOverlapInfo& overlap) { return overlap.OverlapInfo.HitObjectHandle == other; });
}

void UPrimitiveComponent::GetOverlappingComponents(TArray<UPrimitiveComponent*>& outComponents) const
{
	outComponents.Reset();
	for (const FOverlapInfo& overlap : OverlappingComponents)
	{
		if (UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent())
		{
			outComponents.AddUnique(other);
		}
	}
}

void UPrimitiveComponent::GetOverlappingActors(TArray<AActor*>& outActors, TSubclassOf<AActor> filter) const
{
	outActors.Reset();
	for (const FOverlapInfo& overlap : OverlappingComponents)
	{
		AActor* const other = overlap.OverlapInfo.GetActor();
		if (other && (!filter || other->IsA(filter)))
		{
			outActors.AddUnique(other);
		}
	}
}

void UPrimitiveComponent::DispatchBlockingHit(const FHitResult& hit)
{
	UPrimitiveComponent* const other = hit.GetComponent();
	AActor* const owner = GetOwner();
	if (!hit.bBlockingHit || !owner || !other)
	{
		return;
	}
	AActor* const otherOwner = other->GetOwner();
	owner->NotifyHit(this, otherOwner, other, true, hit.Location, hit.Normal, FVector::ZeroVector, hit);
	if (otherOwner && IsValid(owner) && IsValid(otherOwner))
	{
		const FHitResult reversed = FHitResult::GetReversedHit(hit);
		otherOwner->NotifyHit(other, owner, this, false, hit.Location, reversed.Normal, FVector::ZeroVector, reversed);
	}
}

// Scene components

void USceneComponent::UpdateOverlaps(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies)
{
	UpdateOverlapsImpl(pendingFromSweep, doNotifies);
	for (int32 i = 0; i < AttachChildren.Num(); ++i)
	{
		AttachChildren[i]->UpdateOverlaps(nullptr, doNotifies);
	}
	if (bShouldUpdatePhysicsVolume && IsRegistered())
	{
		UpdatePhysicsVolume(doNotifies);
	}
}

APhysicsVolume* USceneComponent::GetPhysicsVolume() const
{
	if (APhysicsVolume* const volume = PhysicsVolume.Get())
	{
		return volume;
	}
	const UWorld* const world = GetWorld();
	return world ? world->GetDefaultPhysicsVolume() : nullptr;
}

void USceneComponent::UpdatePhysicsVolume(bool triggerNotifiers)
{
	APhysicsVolume* found = nullptr;
	for (APhysicsVolume* volume : GetWorld()->GetPhysicsScene()->PhysicsVolumes)
	{
		if ((!found || volume->Priority > found->Priority) && FBoxSphereBounds::BoxesIntersect(volume->GetBounds(), Bounds) &&
			volume->IsOverlapInVolume(*this))
		{
			found = volume;
		}
	}
	SetPhysicsVolume(found, triggerNotifiers);
}

void USceneComponent::SetPhysicsVolume(APhysicsVolume* volume, bool triggerNotifiers)
{
	if (PhysicsVolume == volume)
	{
		return;
	}
	APhysicsVolume* const left = GetPhysicsVolume();
	PhysicsVolume = volume;
	if (triggerNotifiers)
	{
		APhysicsVolume* const entered = GetPhysicsVolume();
		if (AActor* const owner = GetOwner(); owner && owner->GetRootComponent() == this)
		{
			left->ActorLeavingVolume(owner);
			entered->ActorEnteredVolume(owner);
		}
		PhysicsVolumeChangedDelegate.Broadcast(entered);
	}
}
