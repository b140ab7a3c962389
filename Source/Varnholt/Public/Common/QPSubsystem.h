#pragma once

#include "GameFramework/Info.h"
#include "QPSubsystem.generated.h"

/**
 * A service of the world, for example for recipes or power circuits. Each world has one actor of each subsystem class.
 *
 * Some subsystems exist separately on the server and on each client. The world settings spawn them. The other subsystems are spawned by the
 * game state on the server, and replicated to clients. Each class has its own static `Get`, which returns null until the subsystem is
 * available.
 */
UCLASS(Abstract)
class VARNHOLT_API AQPSubsystem : public AInfo
{
	GENERATED_BODY()
public:
	AQPSubsystem();
};
