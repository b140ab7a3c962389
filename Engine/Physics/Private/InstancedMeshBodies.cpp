#include "CollisionQueryParams.h"
#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/OverlapResult.h"
#include "Engine/World.h"
#include "PhysicsEngine/CollisionGeometry.h"
#include "PhysicsEngine/PhysScene.h"

void UInstancedStaticMeshComponent::CreateBodies()
{
	if (const TSharedPtr<const FCollisionGeometry> geometry = GetCollisionGeometry())
	{
		InstanceBodies.Reserve(InstanceTransforms.Num());
		for (int32 index = 0; index < InstanceTransforms.Num(); ++index)
		{
			InstanceBodies.Add(GetWorld()->GetPhysicsScene()->AddBody(
				BodyInstance, geometry.ToSharedRef(), GetInstanceToWorld(index), index));
		}
	}
}

void UInstancedStaticMeshComponent::DestroyBodies()
{
	for (const int32 body : InstanceBodies)
	{
		GetWorld()->GetPhysicsScene()->RemoveBody(body);
	}
	InstanceBodies.Empty();
}

void UInstancedStaticMeshComponent::MoveBodies()
{
	for (int32 index = 0; index < InstanceBodies.Num(); ++index)
	{
		GetWorld()->GetPhysicsScene()->MoveBody(InstanceBodies[index], GetInstanceToWorld(index));
	}
}

void UInstancedStaticMeshComponent::AddInstanceBody(int32 index)
{
	const TSharedPtr<const FCollisionGeometry> geometry = IsPhysicsStateCreated() ? GetCollisionGeometry() : nullptr;
	if (geometry)
	{
		FPhysScene& scene = *GetWorld()->GetPhysicsScene();
		InstanceBodies.Add(scene.AddBody(BodyInstance, geometry.ToSharedRef(), GetInstanceToWorld(index), index));
		UpdateOverlapsAround(scene.GetBodyBounds(InstanceBodies.Last()), true);
	}
}

void UInstancedStaticMeshComponent::MoveInstanceBody(int32 index)
{
	if (InstanceBodies.IsValidIndex(index))
	{
		FPhysScene& scene = *GetWorld()->GetPhysicsScene();
		const int32 body = InstanceBodies[index];
		const FBox before = scene.GetBodyBounds(body);
		scene.MoveBody(body, GetInstanceToWorld(index));
		UpdateOverlapsAround(before + scene.GetBodyBounds(body), true);
	}
}

void UInstancedStaticMeshComponent::RemoveInstanceBody(int32 index)
{
	if (InstanceBodies.IsValidIndex(index))
	{
		FPhysScene& scene = *GetWorld()->GetPhysicsScene();
		const int32 lastIndex = InstanceBodies.Num() - 1;
		scene.RemoveBody(InstanceBodies[index]);
		if (index != lastIndex)
		{
			scene.SetBodyItem(InstanceBodies[lastIndex], index);
		}
		InstanceBodies.RemoveAtSwap(index);
		EndInstanceOverlaps(index, lastIndex);
	}
}

void UInstancedStaticMeshComponent::UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies)
{
	FBox all;
	for (const int32 body : InstanceBodies)
	{
		all += GetWorld()->GetPhysicsScene()->GetBodyBounds(body);
	}
	UpdateOverlapsAround(all, doNotifies);
}

void UInstancedStaticMeshComponent::UpdateOverlapsAround(const FBox& box, bool doNotifies)
{
	TArray<UPrimitiveComponent*> neighbours;
	GetOverlappingComponents(neighbours);
	if (box.IsValid && GetGenerateOverlapEvents())
	{
		FCollisionQueryParams params(NAME_None, false, GetOwner());
		params.AddIgnoredComponent(this);
		params.bIgnoreBlocks = true;
		params.MobilityType = Mobility == EComponentMobility::Movable ? EQueryMobilityType::Any : EQueryMobilityType::Dynamic;
		TArray<FOverlapResult> near;
		GetWorld()->GetPhysicsScene()->OverlapMulti(near, {FCollisionPart(FCollisionShape::MakeBox(box.GetExtent()))},
			FTransform(box.GetCenter()), FCollisionFilter(GetCollisionObjectType(), GetCollisionResponseToChannels()), params);
		for (const FOverlapResult& overlap : near)
		{
			neighbours.AddUnique(overlap.GetComponent());
		}
	}
	for (UPrimitiveComponent* neighbour : neighbours)
	{
		// Instances of two components never tell each other
		if (IsValid(neighbour) && neighbour->GetGenerateOverlapEvents() && !neighbour->IsA<UInstancedStaticMeshComponent>())
		{
			neighbour->UpdateOverlaps(nullptr, doNotifies);
		}
	}
}

bool UInstancedStaticMeshComponent::GetSquaredDistanceToCollision(
	const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const
{
	double nearest = DBL_MAX;
	for (const int32 body : InstanceBodies)
	{
		FVector candidate;
		const double distance = GetWorld()->GetPhysicsScene()->GetNearestPoint(body, point, candidate);
		if (distance < nearest)
		{
			nearest = distance;
			outClosestPoint = candidate;
			outSquaredDistance = float(distance * distance);
		}
	}
	return !InstanceBodies.IsEmpty();
}
