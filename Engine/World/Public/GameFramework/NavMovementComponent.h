#pragma once

#include "AI/Navigation/NavigationTypes.h"
#include "GameFramework/MovementComponent.h"
#include "NavMovementComponent.generated.h"

/** Movement that path-finding can ask about. */
UCLASS(Abstract, Config = Engine)
class ENGINE_API UNavMovementComponent : public UMovementComponent
{
	GENERATED_BODY()

public:
	/** Of the actor's bottom. */
	FVector GetActorFeetLocation() const;

	virtual bool IsCrouching() const { return false; }
	virtual bool IsFalling() const { return false; }
	virtual bool IsMovingOnGround() const { return false; }
	virtual bool IsSwimming() const { return false; }
	virtual bool IsFlying() const { return false; }

	UPROPERTY()
	FNavAgentProperties NavAgentProps;
	/** What it may do now: switched at run time. */
	UPROPERTY()
	FMovementProperties MovementState;
	void ResetMoveState() { MovementState = NavAgentProps; }
};
