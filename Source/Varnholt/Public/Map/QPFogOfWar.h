#pragma once

#include "Async/ParallelFor.h"
#include "Containers/Array.h"
#include "Math/Vector2D.h"
#include "Templates/Function.h"
#include "UObject/Class.h"
#include "QPFogOfWar.generated.h"

/** An area of a map that is to be revealed. */
struct FQPFogOfWarCircle
{
	/** Center and radius relative to the size of the map, from 0 to 1. If the map is not square, the radii in X and Y differ. */
	FVector2D Center;
	FVector2D Radius;
	/** True if the area is revealed only partly near its border. */
	bool HasGradient;
};

/** The parts of a map that players have seen, as a square picture. Black is unknown, white is fully revealed. */
USTRUCT()
struct VARNHOLT_API FQPFogOfWar
{
	GENERATED_BODY()
public:
	/** Width and height in pixels. */
	static constexpr int32 Resolution = 512;

	/** Returns false if the whole circle was revealed already. */
	bool Reveal(const FQPFogOfWarCircle& circle, EParallelForFlags flags = EParallelForFlags::ForceSingleThread);
	/** Returns 0 for an unknown location, and up to 255 for a revealed one. The map's corners are (0, 0) and (1, 1). */
	uint8 GetKnown(FVector2D place) const;

	// Sections of the picture, for sending it to clients. finalIndex is the index of a section's last pixel in the whole picture.

	void ForEachPiece(TFunctionRef<void(const TArray<uint8>& pixels, int32 finalIndex)> visit) const;
	/** Adds a section that the server has sent. Returns false if it has revealed nothing new. */
	bool AddPiece(const TArray<uint8>& pixels, int32 finalIndex);

	/** Brightness of each pixel, row by row. Empty if nothing has been revealed. */
	const TArray<uint8>& GetPixels() const { return mPixels; }
	/** Clears the picture if its size is wrong, which can happen with a damaged save. */
	void DropIfBroken();

private:
	bool Brighten(int32 index, uint8 value);

	UPROPERTY(SaveGame)
	TArray<uint8> mPixels;
};
