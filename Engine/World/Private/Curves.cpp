#include "Curves/CurveLinearColor.h"
#include "Curves/RichCurve.h"

float FRichCurve::Eval(float time, float defaultValue) const
{
	if (Keys.IsEmpty())
	{
		return DefaultValue != NoDefaultValue ? DefaultValue : defaultValue;
	}
	int32 next = 0;
	for (int32 high = Keys.Num(); next < high;)
	{
		const int32 middle = (next + high) / 2;
		if (Keys[middle].Time <= time)
		{
			next = middle + 1;
		}
		else
		{
			high = middle;
		}
	}
	if (next == 0 || next == Keys.Num())
	{
		return Keys[FMath::Max(next - 1, 0)].Value;
	}
	const FRichCurveKey& from = Keys[next - 1];
	const FRichCurveKey& to = Keys[next];
	const float span = to.Time - from.Time;
	const float alpha = (time - from.Time) / span;
	switch (from.InterpMode)
	{
	case RCIM_Constant:
		return from.Value;
	case RCIM_Cubic:
		return FMath::CubicInterp(from.Value, from.LeaveTangent * span, to.Value, to.ArriveTangent * span, alpha);
	default:
		return FMath::Lerp(from.Value, to.Value, alpha);
	}
}

FKeyHandle FRichCurve::AddKey(float time, float value, bool unwindRotation)
{
	int32 index = Keys.Num();
	while (index > 0 && Keys[index - 1].Time > time)
	{
		--index;
	}
	if (unwindRotation && Keys.Num() > 0)
	{
		// The value is an angle. Stores the equivalent angle that is closest to the neighboring key's value.
		const float neighbour = Keys[FMath::Max(index - 1, 0)].Value;
		value = neighbour + FMath::FindDeltaAngleDegrees(neighbour, value);
	}
	Keys.EmplaceAt(index, time, value);
	return {index};
}

FKeyHandle FRichCurve::UpdateOrAddKey(float time, float value, bool unwindRotation, float keyTimeTolerance)
{
	const int32 known =
		Keys.IndexOfByPredicate([=](const FRichCurveKey& key) { return FMath::Abs(key.Time - time) <= keyTimeTolerance; });
	if (known == INDEX_NONE)
	{
		return AddKey(time, value, unwindRotation);
	}
	Keys[known].Value = value;
	return {known};
}

void FRichCurve::RemoveRedundantKeys(float tolerance, float)
{
	// Removes keys that are on a straight line between the kept keys before and after them.
	TArray<FRichCurveKey> kept;
	for (int32 from = 0; from < Keys.Num();)
	{
		kept.Add(Keys[from]);
		const auto canSkipTo = [&](int32 to)
		{
			for (int32 index = from + 1; index < to; ++index)
			{
				const float alpha = (Keys[index].Time - Keys[from].Time) / (Keys[to].Time - Keys[from].Time);
				const float without = FMath::Lerp(Keys[from].Value, Keys[to].Value, alpha);
				if (Keys[index].InterpMode != RCIM_Linear || FMath::Abs(without - Keys[index].Value) > tolerance)
				{
					return false;
				}
			}
			return true;
		};
		int32 next = from + 1;
		while (Keys[from].InterpMode == RCIM_Linear && next + 1 < Keys.Num() && canSkipTo(next + 1))
		{
			++next;
		}
		from = next;
	}
	Keys = MoveTemp(kept);
}

void FRichCurve::GetTimeRange(float& outMin, float& outMax) const
{
	outMin = Keys.IsEmpty() ? 0.f : Keys[0].Time;
	outMax = Keys.IsEmpty() ? 0.f : Keys.Last().Time;
}

void FRichCurve::GetValueRange(float& outMin, float& outMax) const
{
	outMin = outMax = Keys.IsEmpty() ? 0.f : Keys[0].Value;
	for (const FRichCurveKey& key : Keys)
	{
		outMin = FMath::Min(outMin, key.Value);
		outMax = FMath::Max(outMax, key.Value);
	}
}

namespace
{
	using FRangeOfCurve = void (FRichCurve::*)(float&, float&) const;

	/** Returns the lowest minimum and the highest maximum of all curves. Ignores curves without keys. */
	void GetRange(const TArray<const FRichCurve*>& curves, FRangeOfCurve getRange, float& outMin, float& outMax)
	{
		bool isFirst = true;
		outMin = outMax = 0.f;
		for (const FRichCurve* const curve : curves)
		{
			float min, max;
			(curve->*getRange)(min, max);
			if (curve->HasAnyData())
			{
				outMin = isFirst ? min : FMath::Min(outMin, min);
				outMax = isFirst ? max : FMath::Max(outMax, max);
				isFirst = false;
			}
		}
	}

	/** Evaluates the curves for red, green, blue and alpha. A color without keys is black and opaque. */
	FLinearColor GetColor(const FRichCurve (&curves)[4], float time)
	{
		return FLinearColor(curves[0].Eval(time), curves[1].Eval(time), curves[2].Eval(time), curves[3].Eval(time, 1.f));
	}
}

void UCurveBase::GetTimeRange(float& outMin, float& outMax) const
{
	GetRange(GetCurves(), &FRichCurve::GetTimeRange, outMin, outMax);
}

void UCurveBase::GetValueRange(float& outMin, float& outMax) const
{
	GetRange(GetCurves(), &FRichCurve::GetValueRange, outMin, outMax);
}

FLinearColor UCurveLinearColor::GetLinearColorValue(float time) const
{
	return GetColor(FloatCurves, time);
}

FLinearColor FRuntimeCurveLinearColor::GetLinearColorValue(float time) const
{
	return ExternalCurve ? ExternalCurve->GetLinearColorValue(time) : GetColor(ColorCurves, time);
}
