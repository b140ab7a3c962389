#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "NavigationTypes.generated.h"

/** Ways in which an agent can move. */
USTRUCT()
struct FMovementProperties
{
	GENERATED_BODY()

	UPROPERTY()
	uint8 bCanCrouch : 1 = false;
	UPROPERTY()
	uint8 bCanJump : 1 = false;
	UPROPERTY()
	uint8 bCanWalk : 1 = false;
	UPROPERTY()
	uint8 bCanSwim : 1 = false;
	UPROPERTY()
	uint8 bCanFly : 1 = false;
};

/** Size and abilities of an agent for which a path is searched. */
USTRUCT()
struct FNavAgentProperties : public FMovementProperties
{
	GENERATED_BODY()

	UPROPERTY()
	float AgentRadius = -1.f;
	UPROPERTY()
	float AgentHeight = -1.f;
	/** Maximum height that the agent can step up, in cm. Negative if it is not set. */
	UPROPERTY()
	float AgentStepHeight = -1.f;
	UPROPERTY()
	float NavWalkingSearchHeightScale = 0.5f;
};
