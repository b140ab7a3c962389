#pragma once

#include "GameFramework/Actor.h"
#include "Inventory/QPInventoryTypes.h"
#include "QAPickableItem.generated.h"

/** Placed on maps that people try things on: items lie there when the game begins. */
UCLASS()
class VARNHOLT_API AQAPickableItem : public AActor
{
	GENERATED_BODY()
public:
	void BeginPlay() override;

	UPROPERTY(EditAnywhere)
	FInventoryStack Stack;
};
