#pragma once

#include "Curves/CurveBase.h"
#include "CurveFloat.generated.h"

/** One number over time. */
UCLASS()
class ENGINE_API UCurveFloat : public UCurveBase
{
	GENERATED_BODY()

public:
	float GetFloatValue(float time) const { return FloatCurve.Eval(time); }

	UPROPERTY()
	FRichCurve FloatCurve;

protected:
	TArray<const FRichCurve*> GetCurves() const override { return {&FloatCurve}; }
};

/** A curve for use as a member of another object. If ExternalCurve is set, it is used instead of EditorCurveData. */
USTRUCT()
struct ENGINE_API FRuntimeFloatCurve
{
	GENERATED_BODY()

	FRichCurve* GetRichCurve() { return ExternalCurve ? &ExternalCurve->FloatCurve : &EditorCurveData; }
	const FRichCurve* GetRichCurveConst() const { return ExternalCurve ? &ExternalCurve->FloatCurve : &EditorCurveData; }

	UPROPERTY()
	FRichCurve EditorCurveData;
	UPROPERTY()
	TObjectPtr<UCurveFloat> ExternalCurve;
};
