#pragma once

#include "GameFramework/Actor.h"
#include "QPRadioactiveActor.generated.h"

/** A placed actor that emits radiation. */
UCLASS()
class VARNHOLT_API AQPRadioactiveActor : public AActor
{
	GENERATED_BODY()
public:
	AQPRadioactiveActor();
	void BeginPlay() override;

private:
	UPROPERTY(EditAnywhere)
	float mRadioactiveDecay = 0.f;
};
