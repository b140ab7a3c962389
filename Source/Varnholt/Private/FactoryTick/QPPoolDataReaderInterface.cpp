#include "FactoryTick/QPPoolDataReaderInterface.h"

namespace
{
	template <typename T>
	T GetValueForLevel(const TArray<T>& values, int32 level)
	{
		return values.IsEmpty() ? T() : values[FMath::Clamp(level, 0, values.Num() - 1)];
	}
}

bool FPoolBoolScalability::GetValueForScalability(int32 level) const
{
	return GetValueForLevel(Values, level);
}

float FPoolFloatScalability::GetValueForScalability(int32 level) const
{
	return GetValueForLevel(Values, level);
}
