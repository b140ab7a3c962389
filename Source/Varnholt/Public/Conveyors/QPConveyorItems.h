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
	/** Distance from the input end, in cm. May slightly exceed the conveyor's length. */
	UPROPERTY(EditAnywhere)
	float Offset = 0.f;
};
