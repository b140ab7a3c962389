#pragma once

#include "CoreMinimal.h"
#include "Curves/RichCurve.h"
#include "UObject/Object.h"
#include "CurveBase.generated.h"

/** An asset that holds one or more curves. */
UCLASS(Abstract)
class ENGINE_API UCurveBase : public UObject
{
	GENERATED_BODY()

public:
	void GetTimeRange(float& outMin, float& outMax) const;
	/** Returns the lowest and the highest value of all keys in all curves. */
	void GetValueRange(float& outMin, float& outMax) const;

protected:
	virtual TArray<const FRichCurve*> GetCurves() const { return {}; }
};
