#include "Components/PrimitiveComponent.h"

UPrimitiveComponent::UPrimitiveComponent(const FObjectInitializer& initializer) : Super(initializer) {}

void UPrimitiveComponent::OnUpdateTransform(EUpdateTransformFlags flags, ETeleportType teleport)
{
	Super::OnUpdateTransform(flags, teleport);
	if (IsPhysicsStateCreated() && !EnumHasAnyFlags(flags, EUpdateTransformFlags::SkipPhysicsUpdate))
	{
		MoveBodies();
	}
	MarkRenderTransformDirty();
}
