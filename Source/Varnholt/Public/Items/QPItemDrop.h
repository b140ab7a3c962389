#pragma once

#include "CoreMinimal.h"
#include "Items/QPItemDescriptor.h"
#include "Math/Interval.h"
#include "QPItemDrop.generated.h"

/** A random number of items of one type. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemDrop
{
	GENERATED_BODY()

	/** Returns the same number for the same seed. */
	int32 GetRandomItemAmount(uint32 seed) const;

	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FInt32Interval NumItems = FInt32Interval(1, 2);
};

/** An item drop that only occurs with a certain probability. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemDropWithChance
{
	GENERATED_BODY()

	bool ShouldDrop(uint32 seed) const;

	/** From 0 for never to 1 for always. */
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	float DropChance = 1.f;
	UPROPERTY(EditAnywhere, BlueprintReadOnly)
	FItemDrop Drop;
};
