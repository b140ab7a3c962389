#pragma once

#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Containers/Map.h"
#include "Math/GenericOctree.h"
#include "UObject/WeakObjectPtrTemplates.h"

/** Octree settings for foliage components and their bounds. */
struct FFoliageOctreeSemantics
{
	using FElement = TWeakObjectPtr<UHierarchicalInstancedStaticMeshComponent>;
	enum
	{
		MaxElementsPerLeaf = 10,
		MinInclusiveElementsPerNode = 5,
		MaxNodeDepth = 20
	};
	using ElementAllocator = FDefaultAllocator;

	static FBoxCenterAndExtent GetBoundingBox(const FElement& element)
	{
		const UHierarchicalInstancedStaticMeshComponent* const component = element.Get();
		return component ? FBoxCenterAndExtent(component->Bounds) : FBoxCenterAndExtent(FVector::ZeroVector, FVector::ZeroVector);
	}
	static void SetElementId(TOctree2<FElement, FFoliageOctreeSemantics>& tree, const FElement& element, FOctreeElementId2 id);
};

/** Octree of the foliage components in loaded levels. Stores their element ids, which are needed to remove them. */
class FFoliageComponentOctree : public TOctree2<FFoliageOctreeSemantics::FElement, FFoliageOctreeSemantics>
{
public:
	FFoliageComponentOctree() : TOctree2(FVector::ZeroVector, 1048576.) {}

	void AddComponent(UHierarchicalInstancedStaticMeshComponent* component)
	{
		RemoveComponent(component);
		AddElement(component);
	}
	void RemoveComponent(UHierarchicalInstancedStaticMeshComponent* component)
	{
		FOctreeElementId2 id;
		if (mFoliageComponentElementIds.RemoveAndCopyValue(component, id))
		{
			RemoveElement(id);
		}
	}

private:
	friend FFoliageOctreeSemantics;
	TMap<FFoliageOctreeSemantics::FElement, FOctreeElementId2> mFoliageComponentElementIds;
};

inline void FFoliageOctreeSemantics::SetElementId(
	TOctree2<FElement, FFoliageOctreeSemantics>& tree, const FElement& element, FOctreeElementId2 id)
{
	static_cast<FFoliageComponentOctree&>(tree).mFoliageComponentElementIds.Add(element, id);
}
