#include "Conveyors/QPConveyorInstanceMeshBucket.h"

#include "Engine/InstancedStaticMesh.h"
#include "SceneInterface.h"

UQPConveyorInstanceMeshBucket::UQPConveyorInstanceMeshBucket()
{
	SetCollisionEnabled(ECollisionEnabled::NoCollision);
	CastShadow = false;
	bCanEverAffectNavigation = false;
}

void UQPConveyorInstanceMeshBucket::Init(UStaticMesh* mesh)
{
	check(GetInstanceCount() == 0);
	SetStaticMesh(mesh);
	TArray<FTransform> places;
	places.SetNum(NumInstances);
	AddInstances(places, false);
	SetVisibility(false);
}

FBoxSphereBounds UQPConveyorInstanceMeshBucket::CalcBounds(const FTransform&) const
{
	constexpr double Everywhere = 1ull << 42;
	return FBoxSphereBounds(FVector::ZeroVector, FVector(Everywhere), Everywhere);
}

FPrimitiveSceneProxy* UQPConveyorInstanceMeshBucket::CreateSceneProxy()
{
	return new FInstancedStaticMeshSceneProxy(this);
}

void UQPConveyorInstanceMeshBucket::SubmitToGPU(
	TConstArrayView<FRenderTransform> current, TConstArrayView<FRenderTransform> previous)
{
	check(current.Num() <= NumInstances && current.Num() == previous.Num());
	mNumDrawn = current.Num();
	SetVisibility(mNumDrawn > 0);
	auto* const proxy = static_cast<FInstancedStaticMeshSceneProxy*>(GetSceneProxy());
	if (!proxy || mNumDrawn == 0)
	{
		return;
	}
	// Instances with a scale of 0 are invisible.
	const FRenderTransform nowhere(FMatrix44f({0, 0, 0}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}));
	for (int32 index = 0; index < NumInstances; ++index)
	{
		proxy->InstanceTransforms[index] = index < mNumDrawn ? current[index] : nowhere;
		proxy->PreviousInstanceTransforms[index] = index < mNumDrawn ? previous[index] : nowhere;
	}
	proxy->GetScene().UpdatePrimitiveInstances(proxy);
}

TConstArrayView<FRenderTransform> UQPConveyorInstanceMeshBucket::GetDrawn() const
{
	const auto* const proxy = static_cast<const FInstancedStaticMeshSceneProxy*>(GetSceneProxy());
	return proxy ? TConstArrayView<FRenderTransform>(proxy->InstanceTransforms.GetData(), mNumDrawn)
				 : TConstArrayView<FRenderTransform>();
}
