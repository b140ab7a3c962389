#pragma once

#include "Map/QPActorRepresentationInterface.h"
#include "Online/QPStaticReplicatedActor.h"
#include "QPBeacon.generated.h"

/** A flag that players put up, of older saves: it becomes a marker on the map as soon as it is there. */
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
