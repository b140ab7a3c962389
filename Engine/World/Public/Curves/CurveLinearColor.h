#pragma once

#include "Curves/CurveBase.h"
#include "CurveLinearColor.generated.h"

/** A color over time, with one curve each for red, green, blue and alpha. */
UCLASS()
class ENGINE_API UCurveLinearColor : public UCurveBase
{
	GENERATED_BODY()

public:
	virtual FLinearColor GetLinearColorValue(float time) const;

	UPROPERTY()
	FRichCurve FloatCurves[4];

protected:
	TArray<const FRichCurve*> GetCurves() const override
	{
		return {&FloatCurves[0], &FloatCurves[1], &FloatCurves[2], &FloatCurves[3]};
	}
};

/** A color curve as a member of another object. Its own keys are used only without a curve asset. */
USTRUCT()
struct ENGINE_API FRuntimeCurveLinearColor
{
	GENERATED_BODY()

	FLinearColor GetLinearColorValue(float time) const;

	UPROPERTY()
	FRichCurve ColorCurves[4];
	UPROPERTY()
	TObjectPtr<UCurveLinearColor> ExternalCurve;
};
