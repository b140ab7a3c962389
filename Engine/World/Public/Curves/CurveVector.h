#pragma once

#include "Curves/CurveBase.h"
#include "CurveVector.generated.h"

/** A vector over time. */
UCLASS()
class ENGINE_API UCurveVector : public UCurveBase
{
	GENERATED_BODY()

public:
	FVector GetVectorValue(float time) const
	{
		return FVector(FloatCurves[0].Eval(time), FloatCurves[1].Eval(time), FloatCurves[2].Eval(time));
	}

	UPROPERTY()
	FRichCurve FloatCurves[3];

protected:
	TArray<const FRichCurve*> GetCurves() const override { return {&FloatCurves[0], &FloatCurves[1], &FloatCurves[2]}; }
};
