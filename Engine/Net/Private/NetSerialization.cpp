#include "Engine/NetSerialization.h"

bool FVector_NetQuantize::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	// Up to this limit, a double can represent every whole number exactly.
	constexpr double limit = double(1ll << 53);
	for (double* const part : {&X, &Y, &Z})
	{
		// The sign moves to the lowest bit, so that numbers near zero take few bytes.
		const int64 rounded = FMath::IsFinite(*part) ? int64(FMath::RoundToDouble(FMath::Clamp(*part, -limit, limit))) : 0;
		uint64 bits = uint64(rounded) << 1 ^ uint64(rounded >> 63);
		archive.SerializeIntPacked64(bits);
		if (archive.IsLoading())
		{
			*part = double(int64(bits >> 1) ^ -int64(bits & 1));
		}
	}
	outSuccess = true;
	return true;
}
