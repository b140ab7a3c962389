#include "Conveyors/QPConveyorItemInstanceComponent.h"

#include "Engine/StaticMesh.h"

void UQPConveyorItemInstanceComponent::UpdateCustomBounds(const TArray<FTransform>& transforms, int32 first, int32 end)
{
	if (!GetStaticMesh() || transforms.IsEmpty() || !IsVisible())
	{
		return;
	}
	const FBoxSphereBounds item = GetStaticMesh()->GetBounds();
	FBoxSphereBounds bounds = item.TransformBy(transforms[FMath::Min(first, transforms.Num() - 1)]);
	for (int32 index = first + 1; index < FMath::Min(end, transforms.Num()); ++index)
	{
		bounds = bounds + item.TransformBy(transforms[index]);
	}
	if (mCustomBounds.ContainsNaN() || !mCustomBounds.GetBox().IsInside(bounds.GetBox()))
	{
		constexpr double Margin = 1.5;
		mCustomBounds = FBoxSphereBounds(bounds.Origin, bounds.BoxExtent * Margin, bounds.SphereRadius * Margin);
		mIsRenderStateDirty = true;
	}
}

void UQPConveyorItemInstanceComponent::UpdateRenderState_internal()
{
	if (Exchange(mIsRenderStateDirty, false))
	{
		UpdateBounds();
		MarkRenderTransformDirty();
	}
}
