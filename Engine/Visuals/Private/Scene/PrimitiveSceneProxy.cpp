#include "PrimitiveSceneProxy.h"

#include "Components/InstancedStaticMeshComponent.h"
#include "Engine/InstancedStaticMesh.h"
#include "Engine/World.h"

FPrimitiveSceneProxy::FPrimitiveSceneProxy(const UPrimitiveComponent* component)
	: Scene(component->GetWorld()->Scene)
	, LocalToWorld(component->GetComponentTransform().ToMatrixWithScale())
	, Bounds(component->Bounds)
{
}

FInstancedStaticMeshSceneProxy::FInstancedStaticMeshSceneProxy(const UInstancedStaticMeshComponent* component)
	: FPrimitiveSceneProxy(component)
{
	InstanceTransforms.Reserve(component->GetInstanceCount());
	for (int32 index = 0; index < component->GetInstanceCount(); ++index)
	{
		FTransform transform;
		component->GetInstanceTransform(index, transform);
		InstanceTransforms.Emplace(FTransform3f(transform));
	}
	PreviousInstanceTransforms = InstanceTransforms;
}

void FStaticMeshInstanceData::AllocateInstances(int32 count, int32 numCustomDataFloats, bool destroyExisting)
{
	if (destroyExisting || numCustomDataFloats != NumCustomDataFloats)
	{
		Transforms.Empty();
		RandomIds.Empty();
		CustomData.Empty();
	}
	NumCustomDataFloats = numCustomDataFloats;
	Transforms.SetNum(count);
	RandomIds.SetNumZeroed(count);
	CustomData.SetNumZeroed(count * numCustomDataFloats);
}

void FStaticMeshInstanceData::SetInstance(int32 index, const FMatrix44f& transform, float randomInstanceId)
{
	Transforms[index] = transform;
	RandomIds[index] = randomInstanceId;
}
