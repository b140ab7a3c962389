#pragma once

#include "GameFramework/Actor.h"
#include "QPStaticReplicatedActor.generated.h"

/** An actor that clients see and that almost never changes. Whoever changes it on the server flushes its dormancy. */
UCLASS()
class VARNHOLT_API AQPStaticReplicatedActor : public AActor
{
	GENERATED_BODY()
public:
	AQPStaticReplicatedActor();
};
