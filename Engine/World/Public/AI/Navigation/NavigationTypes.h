#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "NavigationTypes.generated.h"

/** The ways in which something can move. */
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

/** The size for which a path is looked for. */
USTRUCT()
struct FNavAgentProperties : public FMovementProperties
{
	GENERATED_BODY()

	UPROPERTY()
	float AgentRadius = -1.f;
	UPROPERTY()
	float AgentHeight = -1.f;
	/** Negative = that of the navigation data. */
	UPROPERTY()
	float AgentStepHeight = -1.f;
	UPROPERTY()
	float NavWalkingSearchHeightScale = 0.5f;
};
