#pragma once

#include "Components/StaticMeshComponent.h"
#include "InstancedStaticMeshComponent.generated.h"

class FStaticMeshInstanceData;
struct FCollisionPart;
struct FPerInstanceRenderData;

/** One instance as a renderer takes it. */
struct FInstancedStaticMeshInstanceData
{
	FMatrix Transform = FMatrix::Identity;
};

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
	explicit UInstancedStaticMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Instances. Before registration too; their places are kept relative to the component.

	virtual int32 AddInstance(const FTransform& transform, bool worldSpace = false);
	/** The new indices when they are asked for. */
	virtual TArray<int32> AddInstances(const TArray<FTransform>& transforms, bool returnIndices, bool worldSpace = false);
	/** False for a bad index. */
	virtual bool RemoveInstance(int32 index);
	/** Indices as before the call, in any order; the same result as single removals from the highest down. False if one is bad. */
	virtual bool RemoveInstances(const TArray<int32>& indices);
	virtual void ClearInstances();
	void PreAllocateInstancesMemory(int32 count);

	int32 GetInstanceCount() const { return InstanceTransforms.Num(); }
	/** What is drawn: the instances, or those of a tree that was built elsewhere. */
	int32 GetNumRenderInstances() const;
	/** False for a bad index. */
	bool GetInstanceTransform(int32 index, FTransform& outTransform, bool worldSpace = false) const;
	virtual bool UpdateInstanceTransform(int32 index, const FTransform& transform, bool worldSpace = false,
		bool markRenderStateDirty = false, bool teleport = false);
	/** On an empty component, adds as many as there are ids; otherwise moves those. */
	bool UpdateInstances(const TArray<int32>& ids, const TArray<FTransform>& transforms,
		const TArray<FTransform>& previousTransforms, int32 numCustomFloatsPerInstance, const TArray<float>& customFloatData);
	/** Ascending. Those whose place lies in the sphere. Any thread, while nobody changes the instances. */
	virtual TArray<int32> GetInstancesOverlappingSphere(
		const FVector& center, float radius, bool sphereInWorldSpace = true) const;

	/** The last instance, at the old index, has taken over the place of one that was removed. */
	DECLARE_MULTICAST_DELEGATE_ThreeParams(
		FOnInstanceMoved, UInstancedStaticMeshComponent*, int32 /* old index */, int32 /* new index */);
	FOnInstanceMoved OnInstanceMoved;

	// Floats for the material, the same number for each instance.

	void SetNumCustomDataFloats(int32 count);
	/** Copies as many as fit. False for a bad index. */
	virtual bool SetCustomData(int32 index, TArrayView<const float> values, bool markRenderStateDirty = false);
	virtual bool SetCustomDataValue(int32 index, int32 slot, float value, bool markRenderStateDirty = false);

	/** May be set directly, and at any time: the next change of an instance brings the data into line, new floats being 0. */
	UPROPERTY()
	int32 NumCustomDataFloats = 0;
	/** Instance by instance. */
	UPROPERTY()
	TArray<float> PerInstanceSMCustomData;

	// Drawing.

	void SetCullDistances(int32 start, int32 end);
	/** Takes over what another thread has built. */
	void InitPerInstanceRenderData(
		bool initializeFromCurrentData, FStaticMeshInstanceData* data = nullptr, bool requireCPUAccess = false);
	/** Null while nobody has built anything. */
	TSharedPtr<FPerInstanceRenderData> PerInstanceRenderData;
	bool SetStaticMesh(UStaticMesh* mesh) override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	void UpdateBounds() override;

	/** Where the mesh fades, and where it is gone; 0 = never. */
	UPROPERTY()
	int32 InstanceStartCullDistance = 0;
	UPROPERTY()
	int32 InstanceEndCullDistance = 0;

	/** To the nearest instance. */
	bool GetSquaredDistanceToCollision(const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const override;
	bool HasValidPhysicsState() const override { return !InstanceBodies.IsEmpty(); }

protected:
	// Bodies (InstancedMeshBodies.cpp in physics)

	void CreateBodies() override;
	void DestroyBodies() override;
	void MoveBodies() override;
	void UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies) override;
	/** Whether an instance has a body. Asked when there is to be one, and by `UpdateInstanceCollision`. */
	virtual bool ShouldInstanceCollide(int32 index) const { return true; }
	void UpdateInstanceCollision(int32 index);
	/** Tells whoever overlaps an instance that this ends: for one that is to become another's. It begins anew with an update. */
	void EndInstanceOverlaps(int32 index) { TellInstanceOverlaps(index, {}); }
	/** Looks anew at who overlaps an instance, and tells them what began and ended. */
	void UpdateInstanceOverlaps(int32 index);

	/** Relative to the component. */
	const TArray<FTransform>& GetInstanceTransforms() const { return InstanceTransforms; }
	/** Around one of them, relative to the component. */
	virtual FBox CalcInstanceBox(int32 index) const;
	/** For who keeps an index of the places: the instance stands where it is from now on. */
	virtual void OnInstancePlaced(int32 index) {}
	/** It is about to go from its place. With `isRemoved`, the last one then takes over its index. */
	virtual void OnInstanceLeaves(int32 index, bool isRemoved) {}
	virtual void OnInstancesCleared() {}

	/** Set by a tree that was built elsewhere. */
	int32 NumBuiltRenderInstances = INDEX_NONE;

private:
	/** The instance stands there already. */
	void AddInstanceBody(int32 index);
	void MoveInstanceBody(int32 index);
	/** Listeners are told while everything is still in its place, and may remove instances themselves. True if this one is still there. */
	bool RemoveInstanceBody(int32& index);
	void RemoveAllInstanceBodies();
	void OnInstancesChanged();
	/** An instance is new, or has moved. */
	void GrowBounds(int32 index);
	FBox CalcInstanceBounds() const;
	/** Brings the data to the number of floats that was set. */
	void FitCustomData();
	FTransform GetInstanceToWorld(int32 index) const { return InstanceTransforms[index] * GetComponentTransform(); }
	/** An instance that others overlap has another index now. */
	void RenumberOverlaps(int32 from, int32 to);
	/** The components that overlap an instance from now on. */
	void TellInstanceOverlaps(int32 index, TArrayView<UPrimitiveComponent* const> overlapping);
	void FindOverlapping(
		TArrayView<const FCollisionPart> shape, const FTransform& transform, TArray<UPrimitiveComponent*>& outComponents) const;

	UPROPERTY()
	TArray<FTransform> InstanceTransforms;
	/** In the order of the instances, INDEX_NONE for those that do not collide; empty without a physics state. */
	TArray<int32> InstanceBodies;
	/** The instances whose overlaps are being told, INDEX_NONE for those that are gone by now. */
	TArray<int32> ToldInstances;
	/** Around all instances, relative to the component. */
	FBox InstanceBounds;
	/** Something at the edge has gone: the box may be too large. */
	bool bInstanceBoundsOutdated = true;
};
