#include "QPRadiationField.h"

#include <immintrin.h>

namespace
{
	constexpr double CellSize = 3200.;
	constexpr float MetresPerUnit = 0.01f;
	/** 1 / (4 * PI), because radiation spreads over a sphere. */
	constexpr float Spread = 0.07957747f;
	constexpr int32 NumLanes = 4;

	/** Returns e^-x for x >= 0, with an accuracy of about six digits. */
	__m128 ExpOfNegative(__m128 x)
	{
		const __m128 power = _mm_mul_ps(_mm_min_ps(x, _mm_set1_ps(80.f)), _mm_set1_ps(-1.44269504f));
		const __m128i whole = _mm_cvtps_epi32(power);
		const __m128 rest = _mm_sub_ps(power, _mm_cvtepi32_ps(whole));
		constexpr float series[] = {0.00133336f, 0.00961813f, 0.05550411f, 0.24022651f, 0.69314718f, 1.f};
		__m128 result = _mm_setzero_ps();
		for (const float factor : series)
		{
			result = _mm_add_ps(_mm_mul_ps(result, rest), _mm_set1_ps(factor));
		}
		// Multiplies the result by 2 to the power of `whole`, by adding `whole` to the exponent bits.
		return _mm_castsi128_ps(_mm_add_epi32(_mm_castps_si128(result), _mm_slli_epi32(whole, 23)));
	}

	float SumUp(__m128 lanes)
	{
		return (lanes[0] + lanes[1]) + (lanes[2] + lanes[3]);
	}
}

FIntVector FQPRadiationField::GetCellAt(const FVector& location)
{
	return FIntVector(FMath::FloorToInt(location.X / CellSize), FMath::FloorToInt(location.Y / CellSize),
		FMath::FloorToInt(location.Z / CellSize));
}

void FQPRadiationField::FEmitters::SetNum(int32 count)
{
	const int32 padded = (count + NumLanes - 1) / NumLanes * NumLanes;
	for (TArray<float>* const values : {&X, &Y, &Z, &Strength})
	{
		values->SetNumZeroed(padded);
	}
}

void FQPRadiationField::FEmitters::Set(int32 index, const FVector& location, float strength)
{
	const FVector offset = location - Origin;
	X[index] = float(offset.X);
	Y[index] = float(offset.Y);
	Z[index] = float(offset.Z);
	Strength[index] = strength;
}

void FQPRadiationField::Set(FPlace& place, const FVector& location, float strength)
{
	Remove(place);
	if (location.ContainsNaN() || !(strength > 0.f))
	{
		return;
	}
	const FIntVector where = GetCellAt(location);
	const int32* const known = CellIndices.Find(where);
	place.Cell = known ? *known : CellIndices.Add(where, Cells.AddDefaulted());
	FCell& cell = Cells[place.Cell];
	if (cell.Free.IsEmpty())
	{
		cell.Emitters.Origin = (FVector(where) + FVector(0.5)) * CellSize;
		const int32 first = cell.Emitters.X.Num();
		cell.Emitters.SetNum(first + NumLanes);
		for (int32 slot = first + NumLanes - 1; slot >= first; --slot)
		{
			cell.Free.Add(slot);
		}
	}
	place.Slot = cell.Free.Pop();
	cell.Emitters.Set(place.Slot, location, strength);
	Strength += strength;
}

void FQPRadiationField::Remove(FPlace& place)
{
	if (place.Cell == INDEX_NONE)
	{
		return;
	}
	FCell& cell = Cells[place.Cell];
	Strength -= Exchange(cell.Emitters.Strength[place.Slot], 0.f);
	cell.Free.Add(place.Slot);
	place = FPlace();
}

void FQPRadiationField::ResetMoving(int32 count)
{
	Moving.SetNum(0);
	Moving.SetNum(count);
}

void FQPRadiationField::SetMoving(int32 index, const FVector& location, float strength)
{
	if (!location.ContainsNaN() && strength > 0.f)
	{
		Moving.Set(index, location, strength);
	}
}

void FQPRadiationField::FEmitters::Measure(const FVector& location, const FLaws& laws, FExposure& exposure) const
{
	const FVector3f here(location - Origin);
	__m128 intensity = _mm_setzero_ps();
	__m128 directionX = intensity;
	__m128 directionY = intensity;
	__m128 directionZ = intensity;
	for (int32 index = 0; index < X.Num(); index += NumLanes)
	{
		const __m128 x = _mm_sub_ps(_mm_loadu_ps(&X[index]), _mm_set1_ps(here.X));
		const __m128 y = _mm_sub_ps(_mm_loadu_ps(&Y[index]), _mm_set1_ps(here.Y));
		const __m128 z = _mm_sub_ps(_mm_loadu_ps(&Z[index]), _mm_set1_ps(here.Z));
		const __m128 squared = _mm_add_ps(_mm_add_ps(_mm_mul_ps(x, x), _mm_mul_ps(y, y)), _mm_mul_ps(z, z));
		const __m128 distance =
			_mm_max_ps(_mm_mul_ps(_mm_sqrt_ps(squared), _mm_set1_ps(MetresPerUnit)), _mm_set1_ps(laws.LeastDistance));
		const __m128 spread = _mm_mul_ps(_mm_loadu_ps(&Strength[index]), _mm_set1_ps(Spread));
		const __m128 received = _mm_div_ps(
			_mm_mul_ps(spread, ExpOfNegative(_mm_mul_ps(distance, _mm_set1_ps(laws.Falloff)))), _mm_mul_ps(distance, distance));
		intensity = _mm_add_ps(intensity, received);
		directionX = _mm_add_ps(directionX, _mm_mul_ps(x, received));
		directionY = _mm_add_ps(directionY, _mm_mul_ps(y, received));
		directionZ = _mm_add_ps(directionZ, _mm_mul_ps(z, received));
	}
	exposure.Intensity += SumUp(intensity);
	exposure.Direction += FVector(SumUp(directionX), SumUp(directionY), SumUp(directionZ));
}

double FQPRadiationField::GetReach(const FLaws& laws) const
{
	constexpr double BeyondAnyMap = 1e8;
	double nearest = 0.;
	double farthest = BeyondAnyMap;
	while (farthest - nearest > CellSize / 2)
	{
		const double middle = (nearest + farthest) / 2;
		const double distance = middle * MetresPerUnit;
		const double most = Strength * Spread / (distance * distance) * FMath::Exp(-distance * laws.Falloff);
		(most > laws.Negligible ? nearest : farthest) = middle;
	}
	return farthest;
}

FQPRadiationField::FExposure FQPRadiationField::Measure(const FVector& location, const FLaws& laws) const
{
	const double squaredReach = FMath::Square(GetReach(laws));
	FExposure exposure;
	for (const FCell& cell : Cells)
	{
		const FVector beyond =
			((location - cell.Emitters.Origin).GetAbs() - FVector(CellSize / 2)).ComponentMax(FVector::ZeroVector);
		if (cell.Free.Num() < cell.Emitters.X.Num() && beyond.SizeSquared() < squaredReach)
		{
			cell.Emitters.Measure(location, laws, exposure);
		}
	}
	Moving.Measure(location, laws, exposure);
	return exposure;
}
