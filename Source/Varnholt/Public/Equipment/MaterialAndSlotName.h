#pragma once

#include "UObject/Object.h"
#include "MaterialAndSlotName.generated.h"

class UMaterialInterface;

/** Materials that worn equipment applies to one material slot of the player's body. */
USTRUCT(BlueprintType)
struct FMaterialAndSlotName
{
	GENERATED_BODY()

	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	FName SlotName;
	/** For the first-person mesh. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UMaterialInterface> Material;
	/** For the third-person mesh. */
	UPROPERTY(EditAnywhere, BlueprintReadWrite)
	TObjectPtr<UMaterialInterface> Material3P;
};
