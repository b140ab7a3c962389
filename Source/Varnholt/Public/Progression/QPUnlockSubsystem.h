#pragma once

#include "Framework/QPSubsystem.h"
#include "QPUnlockSubsystem.generated.h"

/** Keeps what the players have unlocked. */
UCLASS()
class VARNHOLT_API AQPUnlockSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
