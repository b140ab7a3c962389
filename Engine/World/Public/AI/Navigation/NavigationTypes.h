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
	/** If negative, the value of the navigation data is used instead. */
	UPROPERTY()
	float AgentStepHeight = -1.f;
	UPROPERTY()
	float NavWalkingSearchHeightScale = 0.5f;
};
