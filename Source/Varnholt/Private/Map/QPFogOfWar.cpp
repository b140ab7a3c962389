#include "Map/QPFogOfWar.h"

#include "Templates/Atomic.h"

static constexpr int32 NumPixels = FQPFogOfWar::Resolution * FQPFogOfWar::Resolution;

/** Sets a pixel if the new value is brighter. Returns false otherwise. */
bool FQPFogOfWar::Brighten(int32 index, uint8 value)
{
	const bool isNew = value > mPixels[index];
	mPixels[index] = isNew ? value : mPixels[index];
	return isNew;
}

bool FQPFogOfWar::Reveal(const FQPFogOfWarCircle& circle, EParallelForFlags flags)
{
	/** Width of the circle's soft edge (see HasGradient), as a fraction of the radius. */
	constexpr double Rim = 0.25;
	const FVector2D center = circle.Center * Resolution;
	const FVector2D radius = circle.Radius * Resolution;
	if (!(radius.X > 0 && radius.Y > 0) || center.ContainsNaN())
	{
		return false;
	}
	mPixels.SetNumZeroed(NumPixels);
	const auto clamp = [](double pixel) { return int32(FMath::Clamp(pixel, 0., double(Resolution))); };
	const int32 firstRow = clamp(center.Y - radius.Y);
	TAtomic<bool> hasChanged = false;
	ParallelFor(
		TEXT("FogOfWar"), clamp(FMath::CeilToDouble(center.Y + radius.Y)) - firstRow, 16,
		[&](int32 index)
		{
			const int32 row = firstRow + index;
			const double up = FMath::Square((row + 0.5 - center.Y) / radius.Y);
			const double half = radius.X * FMath::Sqrt(FMath::Max(1 - up, 0.));
			bool isNew = false;
			for (int32 column = clamp(center.X - half), last = clamp(FMath::CeilToDouble(center.X + half)); column < last;
				 ++column)
			{
				const double distance = FMath::Sqrt(up + FMath::Square((column + 0.5 - center.X) / radius.X));
				const double light = circle.HasGradient ? (1 - distance) / Rim : 1;
				isNew |= Brighten(row * Resolution + column, uint8(FMath::Clamp(light, 0., 1.) * 255));
			}
			if (isNew)
			{
				hasChanged = true;
			}
		},
		flags);
	return hasChanged;
}

uint8 FQPFogOfWar::GetKnown(FVector2D place) const
{
	const auto find = [](double part) { return FMath::Min(int32(FMath::Clamp(part, 0., 1.) * Resolution), Resolution - 1); };
	return mPixels.IsEmpty() ? 0 : mPixels[find(place.Y) * Resolution + find(place.X)];
}

void FQPFogOfWar::ForEachPiece(TFunctionRef<void(const TArray<uint8>& pixels, int32 finalIndex)> visit) const
{
	constexpr int32 PieceSize = 16 * Resolution;
	for (int32 first = 0; first < mPixels.Num(); first += PieceSize)
	{
		const TArray<uint8> piece(mPixels.GetData() + first, PieceSize);
		if (piece.ContainsByPredicate([](uint8 pixel) { return pixel > 0; }))
		{
			visit(piece, first + PieceSize - 1);
		}
	}
}

bool FQPFogOfWar::AddPiece(const TArray<uint8>& pixels, int32 finalIndex)
{
	if (finalIndex >= NumPixels || finalIndex + 1 < pixels.Num())
	{
		return false;
	}
	const int32 first = finalIndex + 1 - pixels.Num();
	mPixels.SetNumZeroed(NumPixels);
	bool hasChanged = false;
	for (int32 index = 0; index < pixels.Num(); ++index)
	{
		hasChanged |= Brighten(first + index, pixels[index]);
	}
	return hasChanged;
}

void FQPFogOfWar::DropIfBroken()
{
	if (mPixels.Num() != NumPixels)
	{
		mPixels.Empty();
	}
}
