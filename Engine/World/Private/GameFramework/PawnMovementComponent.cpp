#include "GameFramework/PawnMovementComponent.h"

#include "Components/SceneComponent.h"
#include "GameFramework/Pawn.h"

void UPawnMovementComponent::SetUpdatedComponent(USceneComponent* component)
{
	Super::SetUpdatedComponent(component);
	PawnOwner = component ? Cast<APawn>(component->GetOwner()) : nullptr;
}

void UPawnMovementComponent::AddInputVector(FVector worldVector, bool force)
{
	if (PawnOwner)
	{
		PawnOwner->AddMovementInput(worldVector, 1.f, force);
	}
}

FVector UPawnMovementComponent::GetPendingInputVector() const
{
	return PawnOwner ? PawnOwner->GetPendingMovementInputVector() : FVector::ZeroVector;
}

FVector UPawnMovementComponent::GetLastInputVector() const
{
	return PawnOwner ? PawnOwner->GetLastMovementInputVector() : FVector::ZeroVector;
}

FVector UPawnMovementComponent::ConsumeInputVector()
{
	return PawnOwner ? PawnOwner->ConsumeMovementInputVector() : FVector::ZeroVector;
}

bool UPawnMovementComponent::IsMoveInputIgnored() const
{
	return !PawnOwner || PawnOwner->IsMoveInputIgnored();
}
