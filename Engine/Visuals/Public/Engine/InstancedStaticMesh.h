#pragma once

#include "Math/RenderTransform.h"
#include "PrimitiveSceneProxy.h"

class UInstancedStaticMeshComponent;

/** Instances as drawing takes them, made on any thread and handed over whole. */
class ENGINE_API FStaticMeshInstanceData
{
public:
	FStaticMeshInstanceData() = default;
	/** Half precision saves memory on a graphics device; here the values stay whole either way. */
	explicit FStaticMeshInstanceData(bool useHalfFloat) : bUseHalfFloat(useHalfFloat) {}

	void AllocateInstances(int32 count, int32 numCustomDataFloats, bool destroyExisting);
	void SetInstance(int32 index, const FMatrix44f& transform, float randomInstanceId);

	int32 GetNumInstances() const { return Transforms.Num(); }
	const FMatrix44f& GetInstanceTransform(int32 index) const { return Transforms[index]; }

private:
	TArray<FMatrix44f> Transforms;
	TArray<float> RandomIds;
	TArray<float> CustomData;
	int32 NumCustomDataFloats = 0;
	bool bUseHalfFloat = true;
};

/** What is drawn in place of a component's own instances, when a thread has built it. */
struct FPerInstanceRenderData
{
	void UpdateFromPreallocatedData(FStaticMeshInstanceData& data) { InstanceBuffer = MoveTemp(data); }

	FStaticMeshInstanceData InstanceBuffer;
};

/** The places of all instances for this frame and the one before, which worker threads may overwrite at any time. */
class ENGINE_API FInstancedStaticMeshSceneProxy : public FPrimitiveSceneProxy
{
public:
	explicit FInstancedStaticMeshSceneProxy(const UInstancedStaticMeshComponent* component);

	TArray<FRenderTransform> InstanceTransforms;
	TArray<FRenderTransform> PreviousInstanceTransforms;
};
