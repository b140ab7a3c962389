#include "InstancedSplineMeshComponent.h"

UInstancedSplineMeshComponent::UInstancedSplineMeshComponent(const FObjectInitializer& initializer) : Super(initializer)
{
	SetCollisionProfileName(TEXT("NoCollision"));
}

int32 UInstancedSplineMeshComponent::AddSplineInstance(const FVector& startPos, const FVector& startTangent,
	const FVector& endPos, const FVector& endTangent, bool mergeWithLast, bool updateBounds, bool markRenderStateDirty)
{
	SplineInstances.Add({startPos, startTangent, endPos, endTangent});
	return AddInstance(FTransform(startPos));
}

bool UInstancedSplineMeshComponent::RemoveInstance(int32 index)
{
	if (!Super::RemoveInstance(index))
	{
		return false;
	}
	SplineInstances.RemoveAtSwap(index);
	return true;
}

void UInstancedSplineMeshComponent::ClearInstances()
{
	SplineInstances.Empty();
	Super::ClearInstances();
}
