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
 * Shows a mesh at many locations. Each instance has an index and its own physics body. New instances are added at the end. When an instance
 * is removed, the last one moves to its index.
 */
UCLASS()
class ENGINE_API UInstancedStaticMeshComponent : public UStaticMeshComponent
{
	GENERATED_BODY()

public:
	explicit UInstancedStaticMeshComponent(const FObjectInitializer& initializer = FObjectInitializer::Get());

	// Instances. They can be changed before the component is registered. Their transforms are stored relative to the component.

	virtual int32 AddInstance(const FTransform& transform, bool worldSpace = false);
	/** If returnIndices is true, returns the indices of the new instances, otherwise an empty array. */
	virtual TArray<int32> AddInstances(const TArray<FTransform>& transforms, bool returnIndices, bool worldSpace = false);
	/** Removes an instance, and moves the last instance to its index. Returns false if there is no instance with this index. */
	virtual bool RemoveInstance(int32 index);
	/** Removes several instances. All indices refer to the list before this call, in any order. Returns false if one is invalid. */
	virtual bool RemoveInstances(const TArray<int32>& indices);
	virtual void ClearInstances();
	void PreAllocateInstancesMemory(int32 count);

	int32 GetInstanceCount() const { return InstanceTransforms.Num(); }
	/** Returns NumBuiltRenderInstances if it is set, otherwise GetInstanceCount(). */
	int32 GetNumRenderInstances() const;
	/** Returns false if there is no instance with this index. */
	bool GetInstanceTransform(int32 index, FTransform& outTransform, bool worldSpace = false) const;
	virtual bool UpdateInstanceTransform(int32 index, const FTransform& transform, bool worldSpace = false,
		bool markRenderStateDirty = false, bool teleport = false);
	/** Sets the transforms of the instances in `ids`. If there are no instances yet, ignores `ids` and adds one for each transform. */
	bool UpdateInstances(const TArray<int32>& ids, const TArray<FTransform>& transforms,
		const TArray<FTransform>& previousTransforms, int32 numCustomFloatsPerInstance, const TArray<float>& customFloatData);
	/**
	 * Returns the ascending indices of instances whose location is inside the sphere. Any thread, while no other thread changes them.
	 */
	virtual TArray<int32> GetInstancesOverlappingSphere(
		const FVector& center, float radius, bool sphereInWorldSpace = true) const;

	/** Called when the last instance has moved to the index of a removed instance. */
	DECLARE_MULTICAST_DELEGATE_ThreeParams(
		FOnInstanceMoved, UInstancedStaticMeshComponent*, int32 /* old index */, int32 /* new index */);
	FOnInstanceMoved OnInstanceMoved;

	// Custom values for the material. All instances have the same number of values.

	void SetNumCustomDataFloats(int32 count);
	/** Ignores values beyond NumCustomDataFloats. Returns false if there is no instance with this index. */
	virtual bool SetCustomData(int32 index, TArrayView<const float> values, bool markRenderStateDirty = false);
	virtual bool SetCustomDataValue(int32 index, int32 slot, float value, bool markRenderStateDirty = false);

	/** Number of custom values per instance. If it is set directly, PerInstanceSMCustomData is resized later. */
	UPROPERTY()
	int32 NumCustomDataFloats = 0;
	/** Custom values of all instances: first those of instance 0, then those of instance 1, and so on. */
	UPROPERTY()
	TArray<float> PerInstanceSMCustomData;

	void SetCullDistances(int32 start, int32 end);
	/** Creates PerInstanceRenderData, and fills it with `data` if that is not null. Other parameters have no effect. */
	void InitPerInstanceRenderData(
		bool initializeFromCurrentData, FStaticMeshInstanceData* data = nullptr, bool requireCPUAccess = false);
	/** Instances that a worker thread has built. Null if there are none. */
	TSharedPtr<FPerInstanceRenderData> PerInstanceRenderData;
	bool SetStaticMesh(UStaticMesh* mesh) override;
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	void UpdateBounds() override;

	/** Distance at which instances start to fade, in cm. */
	UPROPERTY()
	int32 InstanceStartCullDistance = 0;
	/** Distance at which instances are hidden, in cm. 0 means that they are never hidden. */
	UPROPERTY()
	int32 InstanceEndCullDistance = 0;

	/** Gets the squared distance from the point to the nearest instance with collision. Returns false if there is no such instance. */
	bool GetSquaredDistanceToCollision(const FVector& point, float& outSquaredDistance, FVector& outClosestPoint) const override;
	bool HasValidPhysicsState() const override { return !InstanceBodies.IsEmpty(); }

protected:
	// Physics bodies of the instances (implemented in InstancedMeshBodies.cpp in Engine/Physics)

	void CreateBodies() override;
	void DestroyBodies() override;
	void MoveBodies() override;
	void UpdateOverlapsImpl(const TArray<FOverlapInfo>* pendingFromSweep, bool doNotifies) override;
	/**
	 * Returns true if an instance needs a physics body. Called before a body is created, and whenever UpdateInstanceCollision is called.
	 */
	virtual bool ShouldInstanceCollide(int32 index) const { return true; }
	void UpdateInstanceCollision(int32 index);
	/** Ends all overlaps of an instance, for example before it gets another owner. The next update reports them again. */
	void EndInstanceOverlaps(int32 index) { TellInstanceOverlaps(index, {}); }
	/** Searches for objects that overlap an instance. Notifies them if an overlap has begun or ended. */
	void UpdateInstanceOverlaps(int32 index);

	/** Relative to the component. */
	const TArray<FTransform>& GetInstanceTransforms() const { return InstanceTransforms; }
	/** Relative to the component. */
	virtual FBox CalcInstanceBox(int32 index) const;
	/** Called after an instance was added or moved. Subclasses use this to update their grid of instance locations. */
	virtual void OnInstancePlaced(int32 index) {}
	/** Called before an instance is moved or removed. If `isRemoved` is true, the last instance will move to this index. */
	virtual void OnInstanceLeaves(int32 index, bool isRemoved) {}
	virtual void OnInstancesCleared() {}

	/** Number of instances that a worker thread has prepared for drawing. If INDEX_NONE, those in InstanceTransforms are drawn. */
	int32 NumBuiltRenderInstances = INDEX_NONE;

private:
	/** Creates the physics body of an instance that is already in the list. */
	void AddInstanceBody(int32 index);
	void MoveInstanceBody(int32 index);
	/**
	 * Removes an instance's body and ends its overlaps. Notified objects may remove instances. So this updates `index`, and returns false
	 * if the instance is gone.
	 */
	bool RemoveInstanceBody(int32& index);
	void RemoveAllInstanceBodies();
	void OnInstancesChanged();
	/** Enlarges the bounds of the component so that they contain a new or moved instance. */
	void GrowBounds(int32 index);
	FBox CalcInstanceBounds() const;
	/** Resizes the array of custom values to NumCustomDataFloats values per instance. */
	void FitCustomData();
	FTransform GetInstanceToWorld(int32 index) const { return InstanceTransforms[index] * GetComponentTransform(); }
	/** Replaces the index of an instance in all overlaps, after the instance has moved to another index. */
	void RenumberOverlaps(int32 from, int32 to);
	/**
	 * Notifies objects that have begun or stopped overlapping an instance. `overlapping` contains all components that overlap the instance
	 * now.
	 */
	void TellInstanceOverlaps(int32 index, TArrayView<UPrimitiveComponent* const> overlapping);
	void FindOverlapping(
		TArrayView<const FCollisionPart> shape, const FTransform& transform, TArray<UPrimitiveComponent*>& outComponents) const;

	UPROPERTY()
	TArray<FTransform> InstanceTransforms;
	/**
	 * Physics body of each instance. INDEX_NONE for instances without collision. The array is empty if the component has no physics state.
	 */
	TArray<int32> InstanceBodies;
	/**
	 * Indices of the instances whose overlaps are being reported. If a notified object removes such an instance, its entry becomes
	 * INDEX_NONE.
	 */
	TArray<int32> ToldInstances;
	/** Relative to the component. */
	FBox InstanceBounds;
	/** True if InstanceBounds could be too large, because an instance was moved or removed. */
	bool bInstanceBoundsOutdated = true;
};
