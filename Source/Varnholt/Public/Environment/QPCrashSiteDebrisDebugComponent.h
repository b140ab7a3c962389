#pragma once

#include "Components/ActorComponent.h"
#include "QPCrashSiteDebrisDebugComponent.generated.h"

/** Marks the debris of crash sites for editor tools. */
UCLASS(Config = Engine)
class VARNHOLT_API UQPCrashSiteDebrisDebugComponent : public UActorComponent
{
	GENERATED_BODY()
};
