#pragma once

#include "GameFramework/Actor.h"
#include "QPStaticReplicatedActor.generated.h"

/** Replicated actor that almost never changes. Code that changes it on the server has to flush its net dormancy. */
UCLASS()
class VARNHOLT_API AQPStaticReplicatedActor : public AActor
{
	GENERATED_BODY()
public:
	AQPStaticReplicatedActor();
};
