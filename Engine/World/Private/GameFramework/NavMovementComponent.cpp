#include "GameFramework/NavMovementComponent.h"

#include "Components/SceneComponent.h"

FVector UNavMovementComponent::GetActorFeetLocation() const
{
	return UpdatedComponent ? UpdatedComponent->GetComponentLocation() - FVector(0, 0, UpdatedComponent->Bounds.BoxExtent.Z)
							: FVector::ZeroVector;
}
