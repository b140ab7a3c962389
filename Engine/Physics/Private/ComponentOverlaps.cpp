#include "CollisionQueryParams.h"
#include "Components/BrushComponent.h"
#include "Components/PrimitiveComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "GameFramework/Actor.h"
#include "GameFramework/PhysicsVolume.h"
#include "Overlaps.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

// If two components overlap, each of them has an entry for the other one in its list.
//
// Listeners may run any code. They may move, register or destroy either component, or remove instances. So no list is iterated while
// listeners are called, and each pair is checked again before its event is raised. The end of an overlap is reported only to listeners that
// were notified of its beginning.

FOverlapInfo::FOverlapInfo(UPrimitiveComponent* component, int32 bodyIndex)
{
	OverlapInfo.HitObjectHandle = FActorInstanceHandle(component ? component->GetOwner() : nullptr);
	OverlapInfo.Component = component;
	OverlapInfo.Item = bodyIndex;
}

FOverlapInfo::FOverlapInfo(const FHitResult& sweepResult) : bFromSweep(true), OverlapInfo(sweepResult) {}

bool UPrimitiveComponent::TakesPartInOverlaps() const
{
	// Overlaps are reported only after BeginPlay, because actors bind their event handlers there.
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

void UPrimitiveComponent::FindOverlapChanges(FOverlapKeys& outBegun, FOverlapKeys& outEnded) const
{
	TArray<FOverlapResult> results;
	if (const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry())
	{
		FCollisionQueryParams params(NAME_None, false, GetOwner());
		params.AddIgnoredComponent(this);
		params.bIgnoreBlocks = true;
		// Overlaps between two components that cannot move are never reported. So a component that cannot move only searches for movable
		// ones.
		params.MobilityType = Mobility == EComponentMobility::Movable ? EQueryMobilityType::Any : EQueryMobilityType::Dynamic;
		GetWorld()->GetPhysicsScene()->OverlapMulti(results, geometry->GetParts(), GetComponentTransform(),
			FCollisionFilter(GetCollisionObjectType(), GetCollisionResponseToChannels()), params);
	}
	TArray<bool, TInlineAllocator<64>> remains;
	remains.SetNumZeroed(GetOverlapInfos().Num());
	// Several results in a row often have the same component. TakesPartInOverlaps is then called only once.
	UPrimitiveComponent* other = nullptr;
	bool takesPart = false;
	for (const FOverlapResult& result : results)
	{
		if (UPrimitiveComponent* const component = result.GetComponent(); component != other)
		{
			other = component;
			takesPart = other && other->TakesPartInOverlaps();
		}
		if (takesPart)
		{
			const FOverlapKey key = {other, result.ItemIndex};
			if (const int32 index = Overlaps ? Overlaps->Find(key) : INDEX_NONE; index != INDEX_NONE)
			{
				remains[index] = true;
			}
			else
			{
				outBegun.Add(key);
			}
		}
	}
	for (int32 index = 0; index < remains.Num(); ++index)
	{
		if (!remains[index])
		{
			outEnded.Add(Overlaps->GetPairs()[index].Key);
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
	// Reports all overlaps during the move as begun. The code below ends those that are already over.
	if (pendingFromSweep)
	{
		for (const FOverlapInfo& passed : *pendingFromSweep)
		{
			BeginOverlap(passed, doNotifies);
		}
	}
	FOverlapKeys begun, ended;
	FindOverlapChanges(begun, ended);
	const FPhysScene& scene = *GetWorld()->GetPhysicsScene();
	const uint32 itemChanges = scene.GetNumItemChanges();
	for (const FOverlapKey& key : ended)
	{
		EndOverlap(key.Component, key.Item, doNotifies);
		if (scene.GetNumItemChanges() != itemChanges)
		{
			// A listener has removed instances, so the items in `ended` and `begun` may be invalid. Starts again with a new search.
			UpdateOverlapsImpl(nullptr, doNotifies);
			return;
		}
	}
	for (const FOverlapKey& key : begun)
	{
		BeginOverlap(FOverlapInfo(key.Component, key.Item), doNotifies);
		if (scene.GetNumItemChanges() != itemChanges)
		{
			UpdateOverlapsImpl(nullptr, doNotifies);
			return;
		}
	}
}

void UPrimitiveComponent::BeginOverlap(const FOverlapInfo& overlap, bool doNotifies)
{
	UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent();
	const int32 item = overlap.GetBodyIndex();
	if (!other || (Overlaps && Overlaps->Find({other, item}) != INDEX_NONE) || !other->TakesPartInOverlaps() ||
		!TakesPartInOverlaps())
	{
		return;
	}
	for (UPrimitiveComponent* const side : {this, other})
	{
		if (!side->Overlaps)
		{
			side->Overlaps = MakeUnique<FOverlapList>();
		}
	}
	Overlaps->Add({other, item}, overlap);
	if (const int32 reverse = other->Overlaps->Find({this}); reverse != INDEX_NONE)
	{
		++(*other->Overlaps)[reverse].NumBodies;
	}
	else
	{
		FOverlapInfo reversed = overlap;
		reversed.OverlapInfo = FHitResult::GetReversedHit(overlap.OverlapInfo);
		reversed.OverlapInfo.HitObjectHandle = FActorInstanceHandle(GetOwner());
		reversed.OverlapInfo.Component = this;
		reversed.OverlapInfo.Item = INDEX_NONE;
		other->Overlaps->Add({this}, reversed);
	}
	TellBeginOverlap(other, item, doNotifies);
	other->TellBeginOverlap(this, INDEX_NONE, doNotifies);
}

void UPrimitiveComponent::TellBeginOverlap(UPrimitiveComponent* other, int32 bodyIndex, bool doNotifies)
{
	const int32 index = Overlaps->Find({other, bodyIndex});
	if (index != INDEX_NONE && !Exchange((*Overlaps)[index].bIsTold, true) && doNotifies)
	{
		const FOverlapInfo told = Overlaps->GetInfos()[index];
		OnComponentBeginOverlap.Broadcast(this, other->GetOwner(), other, bodyIndex, told.bFromSweep, told.OverlapInfo);
	}
}

void UPrimitiveComponent::EndOverlap(UPrimitiveComponent* other, int32 bodyIndex, bool doNotifies)
{
	const int32 index = Overlaps ? Overlaps->Find({other, bodyIndex}) : INDEX_NONE;
	if (index == INDEX_NONE)
	{
		return;
	}
	const bool isToTell = (*Overlaps)[index].bIsTold && doNotifies;
	Overlaps->RemoveAt(index);
	bool isToTellOther = false;
	const int32 reverse = other->Overlaps->Find({this});
	if (FOverlapList::FPair& pair = (*other->Overlaps)[reverse]; --pair.NumBodies == 0)
	{
		isToTellOther = pair.bIsTold && doNotifies;
		other->Overlaps->RemoveAt(reverse);
	}
	AActor* const owner = GetOwner();
	AActor* const otherOwner = other->GetOwner();
	if (isToTell)
	{
		OnComponentEndOverlap.Broadcast(this, otherOwner, other, bodyIndex);
	}
	if (isToTellOther)
	{
		other->OnComponentEndOverlap.Broadcast(other, owner, this, INDEX_NONE);
	}
}

void UPrimitiveComponent::EndAllOverlaps(bool doNotifies)
{
	while (Overlaps && !Overlaps->GetPairs().IsEmpty())
	{
		const FOverlapKey last = Overlaps->GetPairs().Last().Key;
		if (last.Component->Overlaps->Find({this}) != INDEX_NONE)
		{
			EndOverlap(last.Component, last.Item, doNotifies);
			continue;
		}
		// This component has instances, and the other component has a separate overlap with each of them. Ends all these overlaps.
		FOverlapKeys instances;
		for (const FOverlapList::FPair& pair : last.Component->Overlaps->GetPairs())
		{
			if (pair.Key.Component == this)
			{
				instances.Add(pair.Key);
			}
		}
		for (const FOverlapKey& instance : instances)
		{
			last.Component->EndOverlap(this, instance.Item, doNotifies);
		}
	}
}

const TArray<FOverlapInfo>& UPrimitiveComponent::GetOverlapInfos() const
{
	static const TArray<FOverlapInfo> none;
	return Overlaps ? Overlaps->GetInfos() : none;
}

void UPrimitiveComponent::GetOverlappingComponents(TArray<UPrimitiveComponent*>& outComponents) const
{
	TSet<UPrimitiveComponent*> components;
	for (const FOverlapInfo& overlap : GetOverlapInfos())
	{
		if (UPrimitiveComponent* const other = overlap.OverlapInfo.GetComponent())
		{
			components.Add(other);
		}
	}
	outComponents = components.Array();
}

void UPrimitiveComponent::GetOverlappingActors(TArray<AActor*>& outActors, TSubclassOf<AActor> filter) const
{
	TSet<AActor*> actors;
	for (const FOverlapInfo& overlap : GetOverlapInfos())
	{
		AActor* const other = overlap.OverlapInfo.GetActor();
		if (other && (!filter || other->IsA(filter)))
		{
			actors.Add(other);
		}
	}
	outActors = actors.Array();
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
