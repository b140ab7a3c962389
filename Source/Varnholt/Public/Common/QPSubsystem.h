#pragma once

#include "GameFramework/Info.h"
#include "QPSubsystem.generated.h"

/**
 * One service of a world, for example for recipes or power circuits. Each world has one actor of each subsystem class.
 *
 * The world settings spawn the subsystems that the server and each client have for themselves. The game state spawns those that are
 * replicated from the server. Each has its own static `Get`, which returns null until the subsystem is available.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPSubsystem : public AInfo
{
	GENERATED_BODY()
public:
	AQPSubsystem();
};
