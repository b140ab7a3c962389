#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "DistributionVector.generated.h"

struct FRandomStream;

/** A vector that an effect asks for, anew each time: constant, random, or from elsewhere. */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API UDistributionVector : public UObject
{
	GENERATED_BODY()

public:
	/**
	 * @param data      may be the particle component that asks
	 * @param extreme   below 0 the least value, above 0 the greatest
	 */
	virtual FVector GetValue(float time = 0.f, UObject* data = nullptr, int32 extreme = 0, FRandomStream* stream = nullptr) const
	{
		return FVector::ZeroVector;
	}
};
