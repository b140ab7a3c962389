#include "Async/ParallelFor.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Engine/StaticMesh.h"
#include "Environment/Foliage/QPFoliageRemovalSubsystem.h"
#include "Environment/Foliage/QPFoliageResourceUserData.h"
#include "QPFoliageComponentOctree.h"

// Searches for plants: first for components with bounds near the location, then for instances in these components

namespace
{
	constexpr int32 NumTasks = 4;

	/** Calls the function for each component. Each task processes a range of components. */
	template <typename Function>
	void ForEachInParallel(const TArray<UHierarchicalInstancedStaticMeshComponent*>& components, Function&& function)
	{
		if (components.IsEmpty())
		{
			return;
		}
		const int32 share = (components.Num() + NumTasks - 1) / NumTasks;
		ParallelFor(TEXT("ParallelFor Task"), NumTasks, 1,
			[&](int32 task)
			{
				const int32 end = FMath::Min((task + 1) * share, components.Num());
				for (int32 index = task * share; index < end; ++index)
				{
					function(task, components[index]);
				}
			});
	}

	FTransform GetPlace(const UHierarchicalInstancedStaticMeshComponent& component, int32 instance)
	{
		FTransform transform;
		const bool result = component.GetInstanceTransform(instance, transform, true);
		check(result);
		return transform;
	}
}

TArray<UHierarchicalInstancedStaticMeshComponent*> AQPFoliageRemovalSubsystem::FindComponents(
	const FVector& location, double extent) const
{
	TArray<UHierarchicalInstancedStaticMeshComponent*> components;
	mFoliageComponentOctree->FindElementsWithBoundsTest(FBoxCenterAndExtent(location, FVector(extent)),
		[&components](const TWeakObjectPtr<UHierarchicalInstancedStaticMeshComponent>& component)
		{
			if (component.IsValid())
			{
				components.Add(component.Get());
			}
		});
	return components;
}

bool AQPFoliageRemovalSubsystem::GetFoliageWithinRadius(const FVector& location, float radius, TArray<int32>& out_instanceArray,
	TArray<FVector>& out_locationArray, TArray<UHierarchicalInstancedStaticMeshComponent*>& out_componentArray,
	bool includeLocations)
{
	struct FFound
	{
		TArray<int32> Instances;
		TArray<FVector> Locations;
		TArray<UHierarchicalInstancedStaticMeshComponent*> Components;
	};
	FFound found[NumTasks];
	ForEachInParallel(FindComponents(location, radius),
		[&](int32 task, UHierarchicalInstancedStaticMeshComponent* component)
		{
			for (const int32 instance : component->GetInstancesOverlappingSphere(location, radius))
			{
				found[task].Instances.Add(instance);
				found[task].Components.Add(component);
				if (includeLocations)
				{
					found[task].Locations.Add(GetPlace(*component, instance).GetLocation());
				}
			}
		});
	for (const FFound& share : found)
	{
		out_instanceArray.Append(share.Instances);
		out_locationArray.Append(share.Locations);
		out_componentArray.Append(share.Components);
	}
	return !out_instanceArray.IsEmpty();
}

bool AQPFoliageRemovalSubsystem::GetFoliageWithinRadius(
	const FVector& location, float radius, TMap<UHierarchicalInstancedStaticMeshComponent*, TArray<int32>>& out_instances)
{
	TArray<int32> instances;
	TArray<FVector> locations;
	TArray<UHierarchicalInstancedStaticMeshComponent*> components;
	const bool hasFound = GetFoliageWithinRadius(location, radius, instances, locations, components, false);
	for (int32 index = 0; index < instances.Num(); ++index)
	{
		out_instances.FindOrAdd(components[index]).Add(instances[index]);
	}
	return hasFound;
}

int32 AQPFoliageRemovalSubsystem::GetFoliageCountWithinRadius(const FVector& location, float radius) const
{
	int32 counts[NumTasks] = {};
	ForEachInParallel(FindComponents(location, radius),
		[&](int32 task, const UHierarchicalInstancedStaticMeshComponent* component)
		{ counts[task] += component->GetInstancesOverlappingSphere(location, radius).Num(); });
	return counts[0] + counts[1] + counts[2] + counts[3];
}

bool AQPFoliageRemovalSubsystem::GetClosestFoliage(const FVector& location, float radius,
	TSubclassOf<UQPFoliageIdentifier> identifier, UHierarchicalInstancedStaticMeshComponent*& out_component,
	int32& out_instanceId, FVector& out_instanceLocation, EProximityEffectTypes& out_type) const
{
	float best = radius * radius + 1.f;
	bool hasFound = false;
	for (UHierarchicalInstancedStaticMeshComponent* const component : FindComponents(location, radius))
	{
		if (!HasIdentifier(component, identifier))
		{
			continue;
		}
		for (const int32 instance : component->GetInstancesOverlappingSphere(location, radius))
		{
			const FVector place = GetPlace(*component, instance).GetLocation();
			const float distance = float(FVector::DistSquared(location, place));
			if (distance < best)
			{
				best = distance;
				hasFound = true;
				out_component = component;
				out_instanceId = instance;
				out_instanceLocation = place;
				out_type = UQPFoliageResourceUserData::GetProximityEffectTypeByMesh(component->GetStaticMesh());
			}
		}
	}
	return hasFound;
}

bool AQPFoliageRemovalSubsystem::GetFoliageAroundLocationOfGivenTypes(const FVector& location, float maxDistance,
	TSubclassOf<UQPFoliageIdentifier> foliageIdentifier, const TArray<EProximityEffectTypes>& desiredTypes,
	UHierarchicalInstancedStaticMeshComponent*& out_component, int32& out_instanceId, FVector& out_instanceLocation,
	EProximityEffectTypes& out_Type) const
{
	struct FCandidate
	{
		UHierarchicalInstancedStaticMeshComponent* Component;
		TArray<int32> Instances;
		EProximityEffectTypes Type;
	};
	out_Type = EProximityEffectTypes::PET_None;
	TArray<FCandidate> candidates;
	for (UHierarchicalInstancedStaticMeshComponent* const component : FindComponents(location, maxDistance))
	{
		const UQPFoliageResourceUserData* const data =
			UQPFoliageResourceUserData::Find(component->GetStaticMesh(), [&](const UQPFoliageResourceUserData& candidate)
				{ return candidate.IdentifiesWith(foliageIdentifier) && desiredTypes.Contains(candidate.GetEffectCategory()); });
		TArray<int32> instances = data ? component->GetInstancesOverlappingSphere(location, maxDistance) : TArray<int32>();
		if (!instances.IsEmpty())
		{
			candidates.Add({component, MoveTemp(instances), data->GetEffectCategory()});
		}
	}
	if (candidates.IsEmpty())
	{
		return false;
	}
	const FCandidate& chosen = candidates[FMath::RandHelper(candidates.Num())];
	out_component = chosen.Component;
	out_instanceId = chosen.Instances[FMath::RandHelper(chosen.Instances.Num())];
	out_instanceLocation = GetPlace(*out_component, out_instanceId).GetLocation();
	out_Type = chosen.Type;
	return true;
}

bool AQPFoliageRemovalSubsystem::GetLookAtFoliage(const FVector& start, const FVector& end,
	TSubclassOf<UQPFoliageIdentifier> identifier, UHierarchicalInstancedStaticMeshComponent*& out_component,
	int32& out_instanceId, FVector& out_instanceLocation) const
{
	constexpr float Beside = 0.2f;
	const double length = FVector::Dist(start, end);
	const FVector direction = (end - start).GetSafeNormal();
	float best = float(1.21 * length * length);
	bool hasFound = false;
	for (UHierarchicalInstancedStaticMeshComponent* const component : FindComponents(end, length))
	{
		if (!HasIdentifier(component, identifier))
		{
			continue;
		}
		const FBox meshBox = component->GetStaticMesh()->GetBoundingBox();
		for (const int32 instance : component->GetInstancesOverlappingSphere((start + end) / 2, float(length / 2)))
		{
			const FTransform transform = GetPlace(*component, instance);
			const FVector way = transform.GetLocation() - start;
			const FBox box = meshBox.TransformBy(transform);
			const bool isAhead = FMath::Abs(float((way.GetSafeNormal() | direction) - 1)) <= Beside;
			const float distance = float(way.SizeSquared());
			if (distance < best &&
				((isAhead && FMath::LineBoxIntersection(box, start, end, end - start)) || box.IsInsideOrOn(start)))
			{
				best = distance;
				hasFound = true;
				out_component = component;
				out_instanceId = instance;
				out_instanceLocation = transform.GetLocation();
			}
		}
	}
	return hasFound;
}
