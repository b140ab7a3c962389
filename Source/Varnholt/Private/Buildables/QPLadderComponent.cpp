#include "Buildables/QPLadderComponent.h"

#include "Character/QPCharacterMovementComponent.h"
#include "Character/QPCharacterPlayer.h"
#include "Components/CapsuleComponent.h"

void UQPLadderComponent::OnRegister()
{
	Super::OnRegister();
	mCachedUpVector = GetUpVector();
	mCachedForwardVector = GetForwardVector();
}

void UQPLadderComponent::BeginPlay()
{
	Super::BeginPlay();
	OnComponentBeginOverlap.AddUniqueDynamic(this, &UQPLadderComponent::BeginPotentialClimberOverlap);
	OnComponentEndOverlap.AddUniqueDynamic(this, &UQPLadderComponent::EndPotentialClimberOverlap);
}

void UQPLadderComponent::EndPlay(const EEndPlayReason::Type reason)
{
	Super::EndPlay(reason);
	OnComponentBeginOverlap.RemoveAll(this);
	OnComponentEndOverlap.RemoveAll(this);
}

bool UQPLadderComponent::IsAboveTop(const FVector& location) const
{
	return ((location - GetComponentLocation()) | mCachedUpVector) > GetScaledBoxExtent().Z;
}

/** Returns null unless the component is a player's capsule. */
static UQPCharacterMovementComponent* GetClimber(AActor* actor, const UPrimitiveComponent* component)
{
	const AQPCharacterPlayer* const player = Cast<AQPCharacterPlayer>(actor);
	return player && component == player->GetCapsuleComponent() ? player->GetQPMovementComponent() : nullptr;
}

void UQPLadderComponent::BeginPotentialClimberOverlap(
	UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent* otherComp, int32, bool, const FHitResult&)
{
	if (UQPCharacterMovementComponent* const climber = GetClimber(otherActor, otherComp))
	{
		climber->ReachLadder(this);
	}
}

void UQPLadderComponent::EndPotentialClimberOverlap(
	UPrimitiveComponent*, AActor* otherActor, UPrimitiveComponent* otherComp, int32)
{
	if (UQPCharacterMovementComponent* const climber = GetClimber(otherActor, otherComp))
	{
		climber->LeaveLadder(this);
	}
}
