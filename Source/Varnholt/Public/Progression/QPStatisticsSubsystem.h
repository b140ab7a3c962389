#pragma once

#include "Framework/QPSubsystem.h"
#include "QPStatisticsSubsystem.generated.h"

/** Counts what the players made, built and paid. */
UCLASS()
class VARNHOLT_API AQPStatisticsSubsystem : public AQPSubsystem
{
	GENERATED_BODY()
};
