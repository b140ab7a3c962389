#pragma once

#include "Math/MathUtility.h"

class FString;

/**
 * Random numbers that depend only on a seed. The sequence is the same on every computer, so that client and server get the same numbers.
 *
 * Const functions also advance the sequence.
 */
struct ENGINE_API FRandomStream
{
	constexpr FRandomStream() = default;
	explicit constexpr FRandomStream(int32 seed) : InitialSeed(seed), Seed(uint32(seed)) {}

	void Initialize(int32 seed) { *this = FRandomStream(seed); }
	void GenerateNewSeed() { Initialize(FMath::Rand()); }
	void Reset() const { Seed = uint32(InitialSeed); }

	/** Returns a random number that is at least 0 and less than 1. */
	float GetFraction() const
	{
		MutateSeed();
		return __builtin_bit_cast(float, 0x3F800000u | Seed >> 9) - 1.f;
	}
	float FRand() const { return GetFraction(); }
	/** Returns a random number from 0 to limit - 1. Returns 0 if `limit` is less than 1. */
	int32 RandHelper(int32 limit) const;
	/** Returns a random number from `min` to `max`, including both limits. */
	int32 RandRange(int32 min, int32 max) const;
	float FRandRange(float min, float max) const { return min + (max - min) * FRand(); }
	double FRandRange(double min, double max) const { return min + (max - min) * double(FRand()); }
	float RandRange(float min, float max) const { return FRandRange(min, max); }
	double RandRange(double min, double max) const { return FRandRange(min, max); }
	/** Returns a random unit vector. */
	FVector VRand() const;
	FVector VRandCone(const FVector& direction, float halfAngle) const;
	FVector RandPointInBox(const FBox& box) const;

	bool operator==(const FRandomStream&) const = default;
	FString ToString() const;

	// Public only for the reflection system. Other code has to use the member functions.

	int32 InitialSeed = 0;
	mutable uint32 Seed = 0;

private:
	void MutateSeed() const { Seed = Seed * 196314165u + 907633515u; }
};
