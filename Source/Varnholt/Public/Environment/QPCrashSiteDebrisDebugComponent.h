#pragma once

#include "Components/ActorComponent.h"
#include "QPCrashSiteDebrisDebugComponent.generated.h"

/** Marks debris of crash sites for the tools of an editor. */
UCLASS(Config = Engine)
class VARNHOLT_API UQPCrashSiteDebrisDebugComponent : public UActorComponent
{
	GENERATED_BODY()
};
