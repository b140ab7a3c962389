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

/** Some of the sides of a foundation, in one byte. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FFoundationSideSelectionFlags
{
	GENERATED_BODY()

	FFoundationSideSelectionFlags() : FFoundationSideSelectionFlags(false) {}
	explicit FFoundationSideSelectionFlags(bool all) : Front(all), Right(all), Back(all), Left(all), Top(all), Bottom(all) {}

	/** False for what is no side. */
	bool GetValueForSide(EFoundationSide side) const;
	/** The edges after so many quarter turns to the left: what was right is in front after one. Top and bottom are not chosen then. */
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
