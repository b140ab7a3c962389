#pragma once

#include "Framework/QPSubsystem.h"
#include "QPCentralStorageSubsystem.generated.h"

/** Holds the items that containers upload, for all players to pay from. */
UCLASS()
class VARNHOLT_API AQPCentralStorageSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
