#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPConveyorItems.generated.h"

/** One item on a conveyor. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FConveyorBeltItem
{
	GENERATED_BODY()

	FConveyorBeltItem() = default;
	FConveyorBeltItem(const FInventoryItem& item, float offset) : Item(item), Offset(offset) {}

	UPROPERTY(EditAnywhere)
	FInventoryItem Item;
	/** From the conveyor's input end; beyond its length by up to a step's way. */
	UPROPERTY(EditAnywhere)
	float Offset = 0.f;
};
