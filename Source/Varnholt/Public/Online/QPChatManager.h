#pragma once

#include "Framework/QPSubsystem.h"
#include "QPChatManager.generated.h"

/** Carries what players say to each other. */
UCLASS()
class VARNHOLT_API AQPChatManager : public AQPSubsystem
{
	GENERATED_BODY()
};
