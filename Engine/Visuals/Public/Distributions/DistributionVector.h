#pragma once

#include "CoreMinimal.h"
#include "UObject/Object.h"
#include "DistributionVector.generated.h"

struct FRandomStream;

/** Vector parameter of an effect. Subclasses return a constant, random or computed value. */
UCLASS(Abstract, EditInlineNew)
class ENGINE_API UDistributionVector : public UObject
{
	GENERATED_BODY()

public:
	/**
	 * @param data   object for which the value is computed, such as a particle component. May be null
	 * @param extreme   negative for the lowest possible value, positive for the highest, 0 for the normal value
	 */
	virtual FVector GetValue(float time = 0.f, UObject* data = nullptr, int32 extreme = 0, FRandomStream* stream = nullptr) const
	{
		return FVector::ZeroVector;
	}
};
