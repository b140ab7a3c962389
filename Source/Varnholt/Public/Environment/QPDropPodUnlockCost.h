#pragma once

#include "Inventory/QPInventoryTypes.h"
#include "QPDropPodUnlockCost.generated.h"

UENUM(BlueprintType)
enum class EQPDropPodUnlockCostType : uint8
{
	None,
	Item,
	Power,
};

USTRUCT(BlueprintType)
struct FQPDropPodUnlockCost
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EQPDropPodUnlockCostType CostType = EQPDropPodUnlockCostType::None;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FItemAmount ItemCost;
	/** In megawatts. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float PowerConsumption = 0.f;
};
