#include "Buildables/QPBuildable.h"
#include "Components/StaticMeshComponent.h"
#include "Engine/StaticMesh.h"

void AQPBuildable::OnConstruction(const FTransform& transform)
{
	Super::OnConstruction(transform);
	if (mAffectsOcclusion)
	{
		Tags.AddUnique(TEXT("RainOcclusion"));
	}
}

FSimpleComponentInfo AQPBuildable::DescribeOccluder(
	const FBox& bounds, const FQuat& rotation, const FVector& scale, const UStaticMesh* mesh) const
{
	return {mesh, bounds, rotation.Rotator(), scale, float(rotation.GetUpVector().Z), mCustomScaleType, mScaleCustomOffset};
}

FSimpleBuildingInfo AQPBuildable::GetRainOcclusionShapeAt(const FTransform& place) const
{
	FSimpleBuildingInfo info{{}, mOcclusionShape};
	if (mOcclusionShape == EQPRainOcclusionShape::ROCS_Box_Special)
	{
		for (const FBox& box : GetOcclusionBoxes())
		{
			info.Components.Add(DescribeOccluder(box.ShiftBy(place.GetLocation()), place.GetRotation(), place.GetScale3D()));
		}
	}
	else if (mOcclusionShape != EQPRainOcclusionShape::ROCS_CustomMesh && mInstanceDataCDO)
	{
		for (const FInstanceData& instance : mInstanceDataCDO->GetInstanceData())
		{
			if (instance.Mesh)
			{
				const FTransform meshPlace = instance.RelativeTransform * place;
				FSimpleComponentInfo& piece =
					info.Components.Add_GetRef(DescribeOccluder(instance.Mesh->GetBounds().TransformBy(meshPlace).GetBox(),
						place.GetRotation(), place.GetScale3D(), instance.Mesh));
				piece.Rotation = meshPlace.Rotator();
			}
		}
	}
	return info;
}

FSimpleBuildingInfo AQPBuildable::GetRainOcclusionShape() const
{
	const bool isMadeOfMeshes =
		mOcclusionShape != EQPRainOcclusionShape::ROCS_CustomMesh && mOcclusionShape != EQPRainOcclusionShape::ROCS_Box_Special;
	FSimpleBuildingInfo info{{}, mOcclusionShape};
	if (!isMadeOfMeshes || DoesContainLightweightInstances_Native())
	{
		info = GetRainOcclusionShapeAt(GetActorTransform());
	}
	if (isMadeOfMeshes)
	{
		ForEachComponent<UStaticMeshComponent>(false,
			[&](const UStaticMeshComponent* component)
			{
				const FTransform& meshPlace = component->GetComponentTransform();
				info.Components.Add(DescribeOccluder(
					component->Bounds.GetBox(), meshPlace.GetRotation(), meshPlace.GetScale3D(), component->GetStaticMesh()));
			});
	}
	return info;
}
