#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPFluffActor.generated.h"

/** Moving scenery. It ticks less often when players are far away. */
UCLASS()
class VARNHOLT_API AQPFluffActor : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPFluffActor() { PrimaryActorTick.bCanEverTick = true; }
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
};
