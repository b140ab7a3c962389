#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "RichCurve.generated.h"

/** How the value changes from a key to the next one. */
UENUM()
enum ERichCurveInterpMode : int
{
	RCIM_Linear,
	RCIM_Constant,
	RCIM_Cubic
};

USTRUCT()
struct FRichCurveKey
{
	GENERATED_BODY()

	FRichCurveKey() = default;
	FRichCurveKey(float time, float value) : Time(time), Value(value) {}
	bool operator==(const FRichCurveKey&) const = default;

	// Time and value come first, because content files write keys as [time, value].
	UPROPERTY()
	float Time = 0.f;
	UPROPERTY()
	float Value = 0.f;
	UPROPERTY()
	TEnumAsByte<ERichCurveInterpMode> InterpMode = RCIM_Linear;
	/** Value change per unit of time. Used by cubic segments only. */
	UPROPERTY()
	float ArriveTangent = 0.f;
	UPROPERTY()
	float LeaveTangent = 0.f;
};

/** Refers to a key of a curve. Valid until keys are added or removed. */
struct FKeyHandle
{
	int32 Index = INDEX_NONE;
};

/**
 * A value that changes over time, defined by keys sorted by time. Linear between keys by default. Constant before the first and after the
 * last.
 */
USTRUCT()
struct ENGINE_API FRichCurve
{
	GENERATED_BODY()

	/** Returns the value at the time. Without keys, returns the curve's DefaultValue if it is set, otherwise defaultValue. */
	float Eval(float time, float defaultValue = 0.f) const;
	void SetDefaultValue(float value) { DefaultValue = value; }
	float GetDefaultValue() const { return DefaultValue; }
	FKeyHandle AddKey(float time, float value, bool unwindRotation = false);
	/** Sets the value of the key at `time`. Adds a key if there is none. */
	FKeyHandle UpdateOrAddKey(float time, float value, bool unwindRotation = false, float keyTimeTolerance = 1.e-4f);
	void SetKeyInterpMode(FKeyHandle key, ERichCurveInterpMode mode) { Keys[key.Index].InterpMode = mode; }
	/** Removes each key whose removal changes the curve by no more than the tolerance. */
	void RemoveRedundantKeys(float tolerance, float sampleRate = 0.f);
	void SetKeys(const TArray<FRichCurveKey>& keys) { Keys = keys; }
	void Reset() { Keys.Empty(); }

	bool HasAnyData() const { return Keys.Num() > 0; }
	bool IsEmpty() const { return Keys.Num() == 0; }
	int32 GetNumKeys() const { return Keys.Num(); }
	const TArray<FRichCurveKey>& GetConstRefOfKeys() const { return Keys; }
	void GetTimeRange(float& outMin, float& outMax) const;
	void GetValueRange(float& outMin, float& outMax) const;
	bool operator==(const FRichCurve&) const = default;

	static constexpr float NoDefaultValue = FLT_MAX;

	UPROPERTY()
	TArray<FRichCurveKey> Keys;
	UPROPERTY()
	float DefaultValue = NoDefaultValue;
};

/** A read-only FRichCurve, with the same format in content files. Its value is 0 if it has no keys. */
USTRUCT()
struct FCompressedRichCurve : private FRichCurve
{
	GENERATED_BODY()

	FCompressedRichCurve() = default;
	explicit FCompressedRichCurve(const FRichCurve& curve) : FRichCurve(curve) {}
	bool operator==(const FCompressedRichCurve&) const = default;

	using FRichCurve::Eval;
	using FRichCurve::IsEmpty;
};
