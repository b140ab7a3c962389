#pragma once

#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "QAPickableItem.generated.h"

/** Placed on test maps. Drops items at its location when the game begins. */
UCLASS()
class VARNHOLT_API AQAPickableItem : public AActor
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	UPROPERTY(EditAnywhere)
	FInventoryStack Stack;
};
