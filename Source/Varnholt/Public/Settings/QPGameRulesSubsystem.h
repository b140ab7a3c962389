#pragma once

#include "Framework/QPSubsystem.h"
#include "QPGameRulesSubsystem.generated.h"

/** Keeps the rules that the players chose for this world. */
UCLASS()
class VARNHOLT_API AQPGameRulesSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
