#pragma once

#include "UObject/Object.h"
#include "MaterialAndSlotName.generated.h"

class UMaterialInterface;

/** What worn equipment puts on one part of the player's body. */
USTRUCT(BlueprintType)
struct FMaterialAndSlotName
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FName SlotName;
	/** As the player sees it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UMaterialInterface> Material;
	/** As others see it. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UMaterialInterface> Material3P;
};
