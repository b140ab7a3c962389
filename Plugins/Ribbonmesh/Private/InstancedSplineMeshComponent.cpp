#include "InstancedSplineMeshComponent.h"

#include "Components/SplineMeshComponent.h"
#include "Engine/StaticMesh.h"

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

FBox UInstancedSplineMeshComponent::CalcInstanceBox(int32 index) const
{
	const FBox meshBox = GetStaticMesh() ? GetStaticMesh()->GetBoundingBox() : FBox();
	if (!meshBox.IsValid)
	{
		return meshBox;
	}
	const FSplineInstance& piece = SplineInstances[index];
	const FVector reach = FVector::Max(meshBox.Min.GetAbs(), meshBox.Max.GetAbs());
	return USplineMeshComponent::CalcBoxAround(
		piece.StartPos, piece.StartTangent, piece.EndPos, piece.EndTangent, FVector2D(reach.Y, reach.Z).Size());
}

void UInstancedSplineMeshComponent::ClearInstances()
{
	SplineInstances.Empty();
	Super::ClearInstances();
}
