#pragma once

#include "Math/Vector.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "UObject/NoExportTypes.h"
#include "NetSerialization.generated.h"

/** A vector whose components are rounded to whole numbers when it is sent. */
USTRUCT()
struct FVector_NetQuantize : public FVector
{
	GENERATED_BODY()

	FVector_NetQuantize() : FVector(0, 0, 0) {}
	FVector_NetQuantize(double x, double y, double z) : FVector(x, y, z) {}
	FVector_NetQuantize(const FVector& vector) : FVector(vector) {}

	ENGINE_API bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);
};

template <>
struct TStructOpsTypeTraits<FVector_NetQuantize> : TStructOpsTypeTraitsBase2<FVector_NetQuantize>
{
	enum
	{
		WithNetSerializer = true
	};
};
