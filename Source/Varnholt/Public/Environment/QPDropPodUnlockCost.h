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

/** What it takes to open a drop pod. */
USTRUCT(BlueprintType)
struct FQPDropPodUnlockCost
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	EQPDropPodUnlockCostType CostType = EQPDropPodUnlockCostType::None;
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FItemAmount ItemCost;
	/** Megawatts. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	float PowerConsumption = 0.f;
};
