#pragma once

#include "AI/Navigation/NavigationTypes.h"
#include "GameFramework/MovementComponent.h"
#include "NavMovementComponent.generated.h"

/** Movement component with the properties that pathfinding needs. */
UCLASS(Abstract, Config = Engine)
class ENGINE_API UNavMovementComponent : public UMovementComponent
{
	GENERATED_BODY()

public:
	/** Returns the location of the actor's lowest point. */
	FVector GetActorFeetLocation() const;

	virtual bool IsCrouching() const { return false; }
	virtual bool IsFalling() const { return false; }
	virtual bool IsMovingOnGround() const { return false; }
	virtual bool IsSwimming() const { return false; }
	virtual bool IsFlying() const { return false; }

	UPROPERTY()
	FNavAgentProperties NavAgentProps;
	/** Ways of moving that are currently allowed. Can be changed at run time. */
	UPROPERTY()
	FMovementProperties MovementState;
	void ResetMoveState() { MovementState = NavAgentProps; }
};
