#pragma once

#include "CoreMinimal.h"
#include "Items/QPItemDescriptor.h"
#include "Math/Interval.h"
#include "QPItemDrop.generated.h"

/** Some items of a kind, as chance has it. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemDrop
{
	GENERATED_BODY()

	/** The same for the same seed, which is left as it is. */
	int32 GetRandomItemAmount(uint32 seed) const;

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FInt32Interval NumItems = FInt32Interval(1, 2);
};

/** The same, if there are any at all. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemDropWithChance
{
	GENERATED_BODY()

	/** One seed rolls the same for the chance and for the amount. */
	bool ShouldDrop(uint32 seed) const;

	/** From 0, never, to 1, always. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float DropChance = 1.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FItemDrop Drop;
};
