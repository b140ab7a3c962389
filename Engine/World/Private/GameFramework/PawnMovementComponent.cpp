#include "GameFramework/PawnMovementComponent.h"

#include "Components/SceneComponent.h"
#include "GameFramework/Pawn.h"

void UPawnMovementComponent::SetUpdatedComponent(USceneComponent* component)
{
	Super::SetUpdatedComponent(component);
	PawnOwner = component ? Cast<APawn>(component->GetOwner()) : nullptr;
}

FVector UPawnMovementComponent::ConsumeInputVector()
{
	return PawnOwner ? PawnOwner->ConsumeMovementInputVector() : FVector::ZeroVector;
}

bool UPawnMovementComponent::IsMoveInputIgnored() const
{
	return !PawnOwner || PawnOwner->IsMoveInputIgnored();
}
