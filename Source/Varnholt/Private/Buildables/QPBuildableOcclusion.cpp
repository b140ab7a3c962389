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

FSimpleBuildingInfo AQPBuildable::GetRainOcclusionShape() const
{
	FSimpleBuildingInfo info{{}, mOcclusionShape};
	const FTransform& place = GetActorTransform();
	if (mOcclusionShape == EQPRainOcclusionShape::ROCS_CustomMesh)
	{
		return info;
	}
	if (mOcclusionShape == EQPRainOcclusionShape::ROCS_Box_Special)
	{
		for (const FBox& box : GetOcclusionBoxes())
		{
			info.Components.Add(DescribeOccluder(box.ShiftBy(place.GetLocation()), place.GetRotation(), place.GetScale3D()));
		}
		return info;
	}
	if (mInstanceDataCDO && DoesContainLightweightInstances_Native())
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
	ForEachComponent<UStaticMeshComponent>(false,
		[&](const UStaticMeshComponent* component)
		{
			const FTransform& meshPlace = component->GetComponentTransform();
			info.Components.Add(DescribeOccluder(
				component->Bounds.GetBox(), meshPlace.GetRotation(), meshPlace.GetScale3D(), component->GetStaticMesh()));
		});
	return info;
}
