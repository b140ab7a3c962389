#pragma once

#include "Containers/Array.h"
#include "Math/Vector2D.h"
#include "Templates/Function.h"
#include "UObject/Class.h"
#include "QPFogOfWar.generated.h"

/** What players know of a map: a square picture over all of it, black where nobody was and white where everything is known. */
USTRUCT()
struct VARNHOLT_API FQPFogOfWar
{
	GENERATED_BODY()
public:
	/** Pixels in a row, and rows. */
	static constexpr int32 Resolution = 512;

	/**
	 * Uncovers a circle; with a gradient, its rim stays in twilight. Center and radii are parts of the map, which need not be square.
	 * False when all of that was known.
	 */
	bool Reveal(FVector2D center, FVector2D radius, bool hasGradient);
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
