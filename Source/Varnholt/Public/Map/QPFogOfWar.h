#pragma once

#include "Async/ParallelFor.h"
#include "Containers/Array.h"
#include "Math/Vector2D.h"
#include "Templates/Function.h"
#include "UObject/Class.h"
#include "QPFogOfWar.generated.h"

/** A part of a map that is to be uncovered. */
struct FQPFogOfWarCircle
{
	/** Center and radii are parts of the map, which need not be square. */
	FVector2D Center;
	FVector2D Radius;
	/** Its rim stays in twilight. */
	bool HasGradient;
};

/** What players know of a map: a square picture over all of it, black where nobody was and white where everything is known. */
USTRUCT()
struct VARNHOLT_API FQPFogOfWar
{
	GENERATED_BODY()
public:
	/** Pixels in a row, and rows. */
	static constexpr int32 Resolution = 512;

	/** False when all of that was known. */
	bool Reveal(const FQPFogOfWarCircle& circle, EParallelForFlags flags = EParallelForFlags::ForceSingleThread);
	/** 0 to 255. */
	uint8 GetKnown(FVector2D place) const;

	// For others who want to know it too: pixels in their order, of which the last one has that index. Black parts are left out.

	void ForEachPiece(TFunctionRef<void(const TArray<uint8>& pixels, int32 finalIndex)> visit) const;
	/** False when it has brought nothing new. */
	bool AddPiece(const TArray<uint8>& pixels, int32 finalIndex);

	/** Row by row; empty while nothing is known. */
	const TArray<uint8>& GetPixels() const { return mPixels; }
	/** A damaged save may have brought a picture of another size. */
	void DropIfBroken();

private:
	bool Brighten(int32 index, uint8 value);

	UPROPERTY(SaveGame)
	TArray<uint8> mPixels;
};
