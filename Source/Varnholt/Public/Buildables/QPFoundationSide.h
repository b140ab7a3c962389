#pragma once

#include "CoreMinimal.h"
#include "QPFoundationSide.generated.h"

UENUM(BlueprintType)
enum class EFoundationSide : uint8
{
	FoundationFront,
	FoundationRight,
	FoundationBack,
	FoundationLeft,
	FoundationTop,
	FoundationBottom,
	FoundationNumSides,
	Invalid
};

/** Set of foundation sides, in one byte */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFoundationSideSelectionFlags
{
	GENERATED_BODY()

	FFoundationSideSelectionFlags() : FFoundationSideSelectionFlags(false) {}
	explicit FFoundationSideSelectionFlags(bool all) : Front(all), Right(all), Back(all), Left(all), Top(all), Bottom(all) {}

	/** Returns false for values that are not a side. */
	bool GetValueForSide(EFoundationSide side) const;
	/** Moves the flags of the edges. After one step, Front has the old value of Right. Top and Bottom become false. */
	FFoundationSideSelectionFlags RotateEdges(int32 steps) const;

	UPROPERTY(EditAnywhere)
	uint8 Front : 1;
	UPROPERTY(EditAnywhere)
	uint8 Right : 1;
	UPROPERTY(EditAnywhere)
	uint8 Back : 1;
	UPROPERTY(EditAnywhere)
	uint8 Left : 1;
	UPROPERTY(EditAnywhere)
	uint8 Top : 1;
	UPROPERTY(EditAnywhere)
	uint8 Bottom : 1;
};
