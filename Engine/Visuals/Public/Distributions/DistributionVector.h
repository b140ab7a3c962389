#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "DistributionVector.generated.h"

struct FRandomStream;

/** A vector parameter of an effect. It can be constant, random or computed. */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API UDistributionVector : public UObject
{
	GENERATED_BODY()

public:
	/**
	 * @param data      may be the particle component that requests the value
	 * @param extreme   below 0 for the lowest value, above 0 for the highest
	 */
	virtual FVector GetValue(float time = 0.f, UObject* data = nullptr, int32 extreme = 0, FRandomStream* stream = nullptr) const
	{
		return FVector::ZeroVector;
	}
};
