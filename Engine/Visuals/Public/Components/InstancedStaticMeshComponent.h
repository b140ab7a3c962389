#pragma once

#include "Components/StaticMeshComponent.h"
#include "InstancedStaticMeshComponent.generated.h"

/**
 * Shows a mesh in many places.
 *
 * Indices are exact: adding gives the count before, removing moves the last instance into the gap. Each instance has a body of its
 * own, which appears, moves and goes in the same statement.
 */
UCLASS()
class ENGINE_API UInstancedStaticMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	/** Before registration too. Places are kept relative to the component. */
	virtual int32 AddInstance(const FTransform& transform, bool worldSpace = false);
	/** False for a bad index. */
	virtual bool RemoveInstance(int32 index);
	/** Indices as before the call, in any order; the same result as single removals from the highest down. */
	virtual bool RemoveInstances(const TArray<int32>& indices);
	virtual bool UpdateInstanceTransform(int32 index, const FTransform& transform, bool worldSpace = false,
		bool markRenderStateDirty = false, bool teleport = false);
	virtual void ClearInstances();
	int32 GetInstanceCount() const { return InstanceTransforms.Num(); }
	bool GetInstanceTransform(int32 index, FTransform& outTransform, bool worldSpace = false) const;

	/** To the nearest instance. */
	bool GetSquaredDistanceToCollision(const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const override;
	bool HasValidPhysicsState() const override { return !InstanceBodies.IsEmpty(); }

protected:
	// Bodies (InstancedMeshBodies.cpp in physics)

	void CreateBodies() override;
	void DestroyBodies() override;
	void MoveBodies() override;
	void UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies) override;

private:
	/** The instance stands there already. */
	void AddInstanceBody(int32 index);
	void MoveInstanceBody(int32 index);
	/** The last instance is about to take the index over. */
	void RemoveInstanceBody(int32 index);
	FTransform GetInstanceToWorld(int32 index) const { return InstanceTransforms[index] * GetComponentTransform(); }
	/** Pairs with instances are kept by the other side: whoever is near looks again. */
	void UpdateOverlapsAround(const FBox& box, bool doNotifies);

	UPROPERTY()
	TArray<FTransform> InstanceTransforms;
	/** In the order of the instances; empty without a physics state. */
	TArray<int32> InstanceBodies;
};
