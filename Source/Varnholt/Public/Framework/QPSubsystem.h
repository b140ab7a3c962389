#pragma once

#include "GameFramework/Info.h"
#include "QPSubsystem.generated.h"

/**
 * One service of a world, e.g. its recipes or its power lines: an actor of which there is one in each world.
 *
 * The world settings spawn those that every machine has for itself, the game state those that replicate from the server. Each
 * is found through its own static `Get`, which answers null until it is there.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPSubsystem : public AInfo
{
	GENERATED_BODY()
public:
	AQPSubsystem();
};
