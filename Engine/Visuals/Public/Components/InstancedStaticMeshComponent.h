#pragma once

#include "Components/StaticMeshComponent.h"
#include "InstancedStaticMeshComponent.generated.h"

class FStaticMeshInstanceData;
struct FCollisionPart;
struct FPerInstanceRenderData;

struct FInstancedStaticMeshInstanceData
{
	FMatrix Transform = FMatrix::Identity;
};

/**
 * Shows a mesh at many locations.
 *
 * A new instance gets the old count as its index. When an instance is removed, the last one takes its index. Each instance has its own
 * body, which is created, moved and removed together with the instance.
 */
UCLASS()
class ENGINE_API UInstancedStaticMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit UInstancedStaticMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Instances. They can be changed before registration. Their transforms are stored relative to the component.

	virtual int32 AddInstance(const FTransform& transform, bool worldSpace = false);
	/** Returns the new indices if returnIndices is true. */
	virtual TArray<int32> AddInstances(const TArray<FTransform>& transforms, bool returnIndices, bool worldSpace = false);
	/** Returns false if the index is invalid. */
	virtual bool RemoveInstance(int32 index);
	/**
	 * Removes several instances. The indices are those before the call, in any order. The result is the same as removing them one by one,
	 * starting with the highest. Returns false if an index is invalid.
	 */
	virtual bool RemoveInstances(const TArray<int32>& indices);
	virtual void ClearInstances();
	void PreAllocateInstancesMemory(int32 count);

	int32 GetInstanceCount() const { return InstanceTransforms.Num(); }
	/** Returns the number of drawn instances: the component's own, or those that another thread has built. */
	int32 GetNumRenderInstances() const;
	/** Returns false if the index is invalid. */
	bool GetInstanceTransform(int32 index, FTransform& outTransform, bool worldSpace = false) const;
	virtual bool UpdateInstanceTransform(int32 index, const FTransform& transform, bool worldSpace = false,
		bool markRenderStateDirty = false, bool teleport = false);
	/** Moves the instances with the given ids. If the component is empty, adds one instance for each id instead. */
	bool UpdateInstances(const TArray<int32>& ids, const TArray<FTransform>& transforms,
		const TArray<FTransform>& previousTransforms, int32 numCustomFloatsPerInstance, const TArray<float>& customFloatData);
	/**
	 * Returns the instances whose location is inside the sphere, in ascending order. Any thread, while no other thread changes the
	 * instances.
	 */
	virtual TArray<int32> GetInstancesOverlappingSphere(
		const FVector& center, float radius, bool sphereInWorldSpace = true) const;

	/** Raised when an instance was removed and the last one has taken its index. */
	DECLARE_MULTICAST_DELEGATE_ThreeParams(
		FOnInstanceMoved, UInstancedStaticMeshComponent*, int32 /* old index */, int32 /* new index */);
	FOnInstanceMoved OnInstanceMoved;

	// Floats for the material. Each instance has the same number of them.

	void SetNumCustomDataFloats(int32 count);
	/** Copies as many values as the instance has. Returns false if the index is invalid. */
	virtual bool SetCustomData(int32 index, TArrayView<const float> values, bool markRenderStateDirty = false);
	virtual bool SetCustomDataValue(int32 index, int32 slot, float value, bool markRenderStateDirty = false);

	/** Can be set directly at any time. The next change of an instance resizes the data, with 0 for new floats. */
	UPROPERTY()
	int32 NumCustomDataFloats = 0;
	/** The values of the first instance, then those of the second one, and so on. */
	UPROPERTY()
	TArray<float> PerInstanceSMCustomData;

	void SetCullDistances(int32 start, int32 end);
	/** Uses the data that another thread has built. */
	void InitPerInstanceRenderData(
		bool initializeFromCurrentData, FStaticMeshInstanceData* data = nullptr, bool requireCPUAccess = false);
	/** Null until another thread has built data. */
	TSharedPtr<FPerInstanceRenderData> PerInstanceRenderData;
	bool SetStaticMesh(UStaticMesh* mesh) override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	void UpdateBounds() override;

	/** Distances at which instances start to fade and are hidden. 0 means never. */
	UPROPERTY()
	int32 InstanceStartCullDistance = 0;
	UPROPERTY()
	int32 InstanceEndCullDistance = 0;

	/** Returns the distance to the nearest instance. */
	bool GetSquaredDistanceToCollision(const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const override;
	bool HasValidPhysicsState() const override { return !InstanceBodies.IsEmpty(); }

protected:
	// Bodies (InstancedMeshBodies.cpp in Engine/Physics)

	void CreateBodies() override;
	void DestroyBodies() override;
	void MoveBodies() override;
	void UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies) override;
	/** Returns true if an instance has a body. Called when the body would be created, and by `UpdateInstanceCollision`. */
	virtual bool ShouldInstanceCollide(int32 index) const { return true; }
	void UpdateInstanceCollision(int32 index);
	/** Reports the end of all overlaps with an instance, for example before it gets another owner. The next update reports them again. */
	void EndInstanceOverlaps(int32 index) { TellInstanceOverlaps(index, {}); }
	/** Searches for the overlaps of an instance and reports those that began or ended. */
	void UpdateInstanceOverlaps(int32 index);

	/** Relative to the component. */
	const TArray<FTransform>& GetInstanceTransforms() const { return InstanceTransforms; }
	/** Returns the bounds of an instance, relative to the component. */
	virtual FBox CalcInstanceBox(int32 index) const;
	/** Called when an instance was added or moved. For subclasses with an index of the locations. */
	virtual void OnInstancePlaced(int32 index) {}
	/** Called before an instance is moved or removed. With `isRemoved`, the last instance then takes its index. */
	virtual void OnInstanceLeaves(int32 index, bool isRemoved) {}
	virtual void OnInstancesCleared() {}

	/** Number of drawn instances if another thread has built them, otherwise INDEX_NONE. */
	int32 NumBuiltRenderInstances = INDEX_NONE;

private:
	/** The instance has to exist already. */
	void AddInstanceBody(int32 index);
	void MoveInstanceBody(int32 index);
	/**
	 * Notifies overlap listeners before anything is removed. They may remove instances themselves. Returns true if the instance still
	 * exists, and updates its index.
	 */
	bool RemoveInstanceBody(int32& index);
	void RemoveAllInstanceBodies();
	void OnInstancesChanged();
	/** Enlarges the bounds for a new or moved instance. */
	void GrowBounds(int32 index);
	FBox CalcInstanceBounds() const;
	/** Resizes the data to NumCustomDataFloats per instance. */
	void FitCustomData();
	FTransform GetInstanceToWorld(int32 index) const { return InstanceTransforms[index] * GetComponentTransform(); }
	/** Updates the overlaps of an instance that got another index. */
	void RenumberOverlaps(int32 from, int32 to);
	/** Reports changes of an instance's overlaps. `overlapping` is the new list. */
	void TellInstanceOverlaps(int32 index, TArrayView<UPrimitiveComponent* const> overlapping);
	void FindOverlapping(
		TArrayView<const FCollisionPart> shape, const FTransform& transform, TArray<UPrimitiveComponent*>& outComponents) const;

	UPROPERTY()
	TArray<FTransform> InstanceTransforms;
	/** Body of each instance, or INDEX_NONE if it has no collision. Empty without a physics state. */
	TArray<int32> InstanceBodies;
	/** Instances whose overlaps are being reported. INDEX_NONE for those that were removed meanwhile. */
	TArray<int32> ToldInstances;
	/** Bounds of all instances, relative to the component. */
	FBox InstanceBounds;
	/** True if an instance at the edge was removed, so that the bounds may be too large. */
	bool bInstanceBoundsOutdated = true;
};
