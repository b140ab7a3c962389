#pragma once

#include "Map/QPActorRepresentationInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPBeacon.generated.h"

/** A beacon from an old save. Converted into a map marker in BeginPlay. */
UCLASS()
class VARNHOLT_API AQPBeacon : public AQPStaticReplicatedActor
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	UFUNCTION(BlueprintImplementableEvent)
	ECompassViewDistance GetCompassViewDistance();
	UFUNCTION(BlueprintImplementableEvent)
	FLinearColor GetRepresentationColor();
	UFUNCTION(BlueprintImplementableEvent)
	FText GetRepresentationText();
};
