#include "CollisionQueryParams.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "Overlaps.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

void UInstancedStaticMeshComponent::CreateBodies()
{
	if (const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry())
	{
		InstanceBodies.Reserve(InstanceTransforms.Num());
		for (int32 index = 0; index < InstanceTransforms.Num(); ++index)
		{
			InstanceBodies.Add(ShouldInstanceCollide(index) ? GetWorld()->GetPhysicsScene()->AddBody(BodyInstance,
																  geometry.ToSharedRef(), GetInstanceToWorld(index), index)
															: INDEX_NONE);
		}
	}
}

void UInstancedStaticMeshComponent::DestroyBodies()
{
	for (const int32 body : InstanceBodies)
	{
		if (body != INDEX_NONE)
		{
			GetWorld()->GetPhysicsScene()->RemoveBody(body);
		}
	}
	InstanceBodies.Empty();
}

void UInstancedStaticMeshComponent::MoveBodies()
{
	for (int32 index = 0; index < InstanceBodies.Num(); ++index)
	{
		if (InstanceBodies[index] != INDEX_NONE)
		{
			GetWorld()->GetPhysicsScene()->MoveBody(InstanceBodies[index], GetInstanceToWorld(index));
		}
	}
}

void UInstancedStaticMeshComponent::AddInstanceBody(int32 index)
{
	if (IsPhysicsStateCreated() && GetCollisionGeometry())
	{
		InstanceBodies.Add(INDEX_NONE);
		UpdateInstanceCollision(index);
	}
}

void UInstancedStaticMeshComponent::UpdateInstanceCollision(int32 index)
{
	const bool collides = ShouldInstanceCollide(index);
	if (InstanceBodies.IsValidIndex(index) && collides != (InstanceBodies[index] != INDEX_NONE))
	{
		FPhysScene& scene = *GetWorld()->GetPhysicsScene();
		if (collides)
		{
			InstanceBodies[index] =
				scene.AddBody(BodyInstance, GetCollisionGeometry().ToSharedRef(), GetInstanceToWorld(index), index);
		}
		else
		{
			scene.RemoveBody(Exchange(InstanceBodies[index], INDEX_NONE));
		}
		UpdateInstanceOverlaps(index);
	}
}

void UInstancedStaticMeshComponent::MoveInstanceBody(int32 index)
{
	if (InstanceBodies.IsValidIndex(index) && InstanceBodies[index] != INDEX_NONE)
	{
		GetWorld()->GetPhysicsScene()->MoveBody(InstanceBodies[index], GetInstanceToWorld(index));
		UpdateInstanceOverlaps(index);
	}
}

bool UInstancedStaticMeshComponent::RemoveInstanceBody(int32& index)
{
	if (InstanceBodies.IsValidIndex(index) && InstanceBodies[index] != INDEX_NONE)
	{
		GetWorld()->GetPhysicsScene()->RemoveBody(Exchange(InstanceBodies[index], INDEX_NONE));
		ToldInstances.Add(index);
		EndInstanceOverlaps(index);
		index = ToldInstances.Pop(false);
	}
	if (index == INDEX_NONE)
	{
		return false;
	}
	const int32 last = InstanceTransforms.Num() - 1;
	for (int32& told : ToldInstances)
	{
		told = told == index ? INDEX_NONE : told == last ? index : told;
	}
	if (!InstanceBodies.IsEmpty())
	{
		InstanceBodies.RemoveAtSwap(index, 1, false);
		if (index != last && InstanceBodies[index] != INDEX_NONE)
		{
			GetWorld()->GetPhysicsScene()->SetBodyItem(InstanceBodies[index], index);
			RenumberOverlaps(last, index);
		}
	}
	return true;
}

void UInstancedStaticMeshComponent::RemoveAllInstanceBodies()
{
	for (int32& body : InstanceBodies)
	{
		if (body != INDEX_NONE)
		{
			GetWorld()->GetPhysicsScene()->RemoveBody(Exchange(body, INDEX_NONE));
		}
	}
	if (!GetOverlapInfos().IsEmpty())
	{
		UpdateOverlaps();
	}
	InstanceBodies.Empty();
	for (int32& told : ToldInstances)
	{
		told = INDEX_NONE;
	}
}

// An overlap with an instance is recorded by the other component. Overlaps between two instances are not reported.

void UInstancedStaticMeshComponent::FindOverlapping(
	TArrayView<const FCollisionPart> shape, const FTransform& transform, TArray<UPrimitiveComponent*>& outComponents) const
{
	if (!TakesPartInOverlaps())
	{
		return;
	}
	FCollisionQueryParams params(NAME_None, false, GetOwner());
	params.AddIgnoredComponent(this);
	params.bIgnoreBlocks = true;
	params.MobilityType = Mobility == EComponentMobility::Movable ? EQueryMobilityType::Any : EQueryMobilityType::Dynamic;
	TArray<FOverlapResult> overlaps;
	GetWorld()->GetPhysicsScene()->OverlapMulti(
		overlaps, shape, transform, FCollisionFilter(GetCollisionObjectType(), GetCollisionResponseToChannels()), params);
	for (const FOverlapResult& overlap : overlaps)
	{
		UPrimitiveComponent* const component = overlap.GetComponent();
		if (component && component->TakesPartInOverlaps() && !component->IsA<UInstancedStaticMeshComponent>())
		{
			outComponents.AddUnique(component);
		}
	}
}

void UInstancedStaticMeshComponent::RenumberOverlaps(int32 from, int32 to)
{
	for (int32 index = 0; index < GetOverlapInfos().Num(); ++index)
	{
		FOverlapList& theirs = *Overlaps->GetPairs()[index].Key.Component->Overlaps;
		if (const int32 pair = theirs.Find({this, from}); pair != INDEX_NONE)
		{
			theirs.SetItem(pair, to);
		}
	}
}

void UInstancedStaticMeshComponent::UpdateInstanceOverlaps(int32 index)
{
	TArray<UPrimitiveComponent*> overlapping;
	if (InstanceBodies.IsValidIndex(index) && InstanceBodies[index] != INDEX_NONE)
	{
		FindOverlapping(GetCollisionGeometry()->GetParts(), GetInstanceToWorld(index), overlapping);
	}
	TellInstanceOverlaps(index, overlapping);
}

void UInstancedStaticMeshComponent::TellInstanceOverlaps(int32 index, TArrayView<UPrimitiveComponent* const> overlapping)
{
	if (overlapping.IsEmpty() && GetOverlapInfos().IsEmpty())
	{
		return;
	}
	TArray<UPrimitiveComponent*> known;
	GetOverlappingComponents(known);
	const int32 place = ToldInstances.Add(index);
	for (UPrimitiveComponent* other : known)
	{
		if (ToldInstances[place] != INDEX_NONE && !overlapping.Contains(other))
		{
			other->EndOverlap(this, ToldInstances[place], true);
		}
	}
	for (UPrimitiveComponent* other : overlapping)
	{
		if (ToldInstances[place] != INDEX_NONE)
		{
			other->BeginOverlap(FOverlapInfo(this, ToldInstances[place]), true);
		}
	}
	ToldInstances.Pop(false);
}

void UInstancedStaticMeshComponent::UpdateOverlapsImpl(const TArray<FOverlapInfo>*, bool doNotifies)
{
	FBox all;
	for (const int32 body : InstanceBodies)
	{
		if (body != INDEX_NONE)
		{
			all += GetWorld()->GetPhysicsScene()->GetBodyBounds(body);
		}
	}
	TArray<UPrimitiveComponent*> neighbours;
	GetOverlappingComponents(neighbours);
	if (all.IsValid)
	{
		FindOverlapping({FCollisionPart(FCollisionShape::MakeBox(all.GetExtent()))}, FTransform(all.GetCenter()), neighbours);
	}
	for (UPrimitiveComponent* neighbour : neighbours)
	{
		neighbour->UpdateOverlaps(nullptr, doNotifies);
	}
}

bool UInstancedStaticMeshComponent::GetSquaredDistanceToCollision(
	const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const
{
	double nearest = DBL_MAX;
	for (const int32 body : InstanceBodies)
	{
		FVector candidate;
		const double distance =
			body != INDEX_NONE ? GetWorld()->GetPhysicsScene()->GetNearestPoint(body, point, candidate) : DBL_MAX;
		if (distance < nearest)
		{
			nearest = distance;
			outClosestPoint = candidate;
			outSquaredDistance = float(distance * distance);
		}
	}
	return nearest < DBL_MAX;
}
