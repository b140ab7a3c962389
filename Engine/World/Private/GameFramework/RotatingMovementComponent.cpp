#include "GameFramework/RotatingMovementComponent.h"

#include "Components/SceneComponent.h"

URotatingMovementComponent::URotatingMovementComponent(const FObjectInitializer& initializer) : Super(initializer) {}

void URotatingMovementComponent::TickComponent(
	float deltaTime, ELevelTick tickType, FActorComponentTickFunction* thisTickFunction)
{
	Super::TickComponent(deltaTime, tickType, thisTickFunction);
	if (ShouldSkipUpdate(deltaTime) || !IsActive())
	{
		return;
	}
	const FQuat before = UpdatedComponent->GetComponentQuat();
	const FQuat turn = (RotationRate * deltaTime).Quaternion();
	const FQuat after = bRotationInLocalSpace ? before * turn : turn * before;
	const FVector delta = before.RotateVector(PivotTranslation) - after.RotateVector(PivotTranslation);
	MoveUpdatedComponent(delta, after, false);
}
