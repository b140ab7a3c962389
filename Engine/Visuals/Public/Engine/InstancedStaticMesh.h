#pragma once

#include "Math/RenderTransform.h"
#include "PrimitiveSceneProxy.h"

class UInstancedStaticMeshComponent;

/**
 * Transforms and custom values of many instances, as a renderer needs them. Can be created on any thread, and is then moved to the
 * component.
 */
class ENGINE_API FStaticMeshInstanceData
{
public:
	FStaticMeshInstanceData() = default;
	/** useHalfFloat has no effect, because this engine layer draws nothing. */
	explicit FStaticMeshInstanceData(bool useHalfFloat) {}

	void AllocateInstances(int32 count, int32 numCustomDataFloats, bool destroyExisting);
	void SetInstance(int32 index, const FMatrix44f& transform, float randomInstanceId);

	int32 GetNumInstances() const { return Transforms.Num(); }
	const FMatrix44f& GetInstanceTransform(int32 index) const { return Transforms[index]; }

private:
	TArray<FMatrix44f> Transforms;
	TArray<float> RandomIds;
	TArray<float> CustomData;
	int32 NumCustomDataFloats = 0;
};

/** Instances that a worker thread has built. They are drawn instead of the component's own instances. */
struct FPerInstanceRenderData
{
	void UpdateFromPreallocatedData(FStaticMeshInstanceData& data) { InstanceBuffer = MoveTemp(data); }

	FStaticMeshInstanceData InstanceBuffer;
};

/** Holds the transforms of all drawn instances, in the current and in the previous frame. */
class ENGINE_API FInstancedStaticMeshSceneProxy : public FPrimitiveSceneProxy
{
public:
	explicit FInstancedStaticMeshSceneProxy(const UInstancedStaticMeshComponent* component);

	TArray<FRenderTransform> InstanceTransforms;
	TArray<FRenderTransform> PreviousInstanceTransforms;
};
