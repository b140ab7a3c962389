#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "RichCurve.generated.h"

/** The course from a key to the next. */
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

	// Time and value first: content writes keys as [time, value].
	UPROPERTY()
	float Time = 0.f;
	UPROPERTY()
	float Value = 0.f;
	UPROPERTY()
	TEnumAsByte<ERichCurveInterpMode> InterpMode = RCIM_Linear;
	/** Per unit of time; count on cubic stretches. */
	UPROPERTY()
	float ArriveTangent = 0.f;
	UPROPERTY()
	float LeaveTangent = 0.f;
};

/** Names a key of one curve as long as the curve keeps its length. */
struct FKeyHandle
{
	int32 Index = INDEX_NONE;
};

/** A value over time: keys in order of time, straight lines between them unless a key says otherwise, end values held outside. */
USTRUCT()
struct ENGINE_API FRichCurve
{
	GENERATED_BODY()

	/** Without keys the answer is the curve's own default value if it has one, else the one given here. */
	float Eval(float time, float defaultValue = 0.f) const;
	void SetDefaultValue(float value) { DefaultValue = value; }
	float GetDefaultValue() const { return DefaultValue; }
	FKeyHandle AddKey(float time, float value, bool unwindRotation = false);
	/** Sets the value of the key at that time, or adds one. */
	FKeyHandle UpdateOrAddKey(float time, float value, bool unwindRotation = false, float keyTimeTolerance = 1.e-4f);
	void SetKeyInterpMode(FKeyHandle key, ERichCurveInterpMode mode) { Keys[key.Index].InterpMode = mode; }
	/** Takes out keys without which the curve stays within the tolerance of its values there. */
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

/** A finished curve, for reading only. Empty it is 0 everywhere. Content writes it like any other. */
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
