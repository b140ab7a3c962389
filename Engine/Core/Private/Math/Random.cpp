#include "Math/Box.h"
#include "Math/MathUtility.h"
#include "Math/Quat.h"
#include "Math/RandomStream.h"

#include "Containers/String.h"

#include <stdlib.h>

namespace
{
	// Functions for random directions and points. FMath and FRandomStream call them with different sources of random numbers.

	/** Converts a fraction from 0 to 1, both included, to an index below `count`. */
	int64 PickIndex(float fraction, int64 count)
	{
		return count > 0 ? FMath::Min(int64(fraction * float(count)), count - 1) : 0;
	}

	/** Returns the point on the unit sphere whose Z is `height`. `turn` is the angle around Z: 1 is a full circle. */
	FVector OnUnitSphere(double height, double turn)
	{
		double sine, cosine;
		FMath::SinCos(&sine, &cosine, turn * UE_DOUBLE_TWO_PI);
		const double radius = FMath::Sqrt(FMath::Max(0., 1 - height * height));
		return {radius * cosine, radius * sine, height};
	}

	template <typename Source>
	FVector DrawDirection(const Source& fraction)
	{
		const double height = 1 - 2 * double(fraction());
		return OnUnitSphere(height, fraction());
	}

	template <typename Source>
	FVector DrawInCone(const Source& fraction, const FVector& direction, float halfAngle)
	{
		const FVector axis = direction.GetSafeNormal();
		if (halfAngle <= 0.f)
		{
			return axis;
		}
		const double height = 1 - double(fraction()) * (1 - FMath::Cos(FMath::Min(double(halfAngle), UE_DOUBLE_PI)));
		return FQuat::FindBetweenNormals(FVector::UpVector, axis).RotateVector(OnUnitSphere(height, fraction()));
	}

	template <typename Source>
	FVector DrawInBox(const Source& fraction, const FBox& box)
	{
		const double x = fraction();
		const double y = fraction();
		const double z = fraction();
		return box.Min + box.GetSize() * FVector(x, y, z);
	}
}

int32 FMath::Rand()
{
	return rand() & 0x7FFF;
}

void FMath::RandInit(int32 seed)
{
	srand(uint32(seed));
}

float FMath::FRand()
{
	return Rand() / 32767.f;
}

int32 FMath::RandHelper(int32 limit)
{
	return int32(PickIndex(FRand(), limit));
}

int32 FMath::RandRange(int32 min, int32 max)
{
	return int32(min + PickIndex(FRand(), int64(max) - min + 1));
}

float FMath::FRandRange(float min, float max)
{
	return min + (max - min) * FRand();
}

double FMath::FRandRange(double min, double max)
{
	return min + (max - min) * FRand();
}

FVector FMath::VRand()
{
	return DrawDirection([] { return FRand(); });
}

FVector FMath::VRandCone(const FVector& direction, float halfAngle)
{
	return DrawInCone([] { return FRand(); }, direction, halfAngle);
}

FVector FMath::RandPointInBox(const FBox& box)
{
	return DrawInBox([] { return FRand(); }, box);
}

int32 FRandomStream::RandHelper(int32 limit) const
{
	return int32(PickIndex(FRand(), limit));
}

int32 FRandomStream::RandRange(int32 min, int32 max) const
{
	return int32(min + PickIndex(FRand(), int64(max) - min + 1));
}

FVector FRandomStream::VRand() const
{
	return DrawDirection([this] { return FRand(); });
}

FVector FRandomStream::VRandCone(const FVector& direction, float halfAngle) const
{
	return DrawInCone([this] { return FRand(); }, direction, halfAngle);
}

FVector FRandomStream::RandPointInBox(const FBox& box) const
{
	return DrawInBox([this] { return FRand(); }, box);
}

FString FRandomStream::ToString() const
{
	return FString::Printf(TEXT("FRandomStream(InitialSeed=%i, Seed=%u)"), InitialSeed, Seed);
}
