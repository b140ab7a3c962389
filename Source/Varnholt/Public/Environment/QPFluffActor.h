#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPFluffActor.generated.h"

/** Scenery that moves, as far as somebody is near enough to see it: it ticks less often from afar. */
UCLASS()
class VARNHOLT_API AQPFluffActor : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPFluffActor() { PrimaryActorTick.bCanEverTick = true; }
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
};
