#include "Walker.h"

#include "GameFramework/CharacterMovementComponent.h"

AWalker::AWalker(const FObjectInitializer& initializer) : Super(initializer)
{
	GetCharacterMovement()->bRunPhysicsWithNoController = true;
	GetCharacterMovement()->NavAgentProps.bCanCrouch = true;
	GetCharacterMovement()->ResetMoveState();
}

void AWalker::Landed(const FHitResult& hit)
{
	Super::Landed(hit);
	LandingSpeeds.Add(GetVelocity().Z);
}

void AWalker::ServerMove_Implementation(const TArray<FCharacterMove>& moves)
{
	Send([moves](AWalker& server) { server.GetCharacterMovement()->ServerMove(moves); });
}

void AWalker::ClientAckMove_Implementation(double timeStamp)
{
	Send([timeStamp](AWalker& client) { client.GetCharacterMovement()->ClientAckMove(timeStamp); });
}

void AWalker::ClientAdjustPosition_Implementation(const FCharacterMoveCorrection& correction)
{
	++NumCorrections;
	Send([correction](AWalker& client) { client.GetCharacterMovement()->ClientAdjustPosition(correction); });
}

double AWalker::GetFeet() const
{
	return GetActorLocation().Z - GetSimpleCollisionHalfHeight();
}
