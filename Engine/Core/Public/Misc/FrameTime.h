#pragma once

#include "CoreTypes.h"

#include <compare>

struct FFrameTime;

/** Frames per second as a fraction, so that rates such as 30000 / 1001 are exact. */
struct ENGINE_API FFrameRate
{
	int32 Numerator = 60000;
	int32 Denominator = 1;

	constexpr FFrameRate() = default;
	constexpr FFrameRate(int32 numerator, int32 denominator) : Numerator(numerator), Denominator(denominator) {}

	constexpr bool operator==(const FFrameRate&) const = default;
	constexpr double AsDecimal() const { return double(Numerator) / Denominator; }
	constexpr double AsInterval() const { return double(Denominator) / Numerator; }
	/** Convert between a time in seconds and the same time in frames, at this frame rate. */
	double AsSeconds(FFrameTime time) const;
	FFrameTime AsFrameTime(double seconds) const;
};

struct FFrameNumber
{
	int32 Value = 0;

	constexpr FFrameNumber() = default;
	constexpr FFrameNumber(int32 value) : Value(value) {}
	constexpr auto operator<=>(const FFrameNumber&) const = default;
};

/** Time in frames: the frame number, and a fraction from 0 to less than 1. */
struct ENGINE_API FFrameTime
{
	FFrameNumber FrameNumber;

	constexpr FFrameTime() = default;
	constexpr FFrameTime(FFrameNumber frame, float subFrame = 0.f) : FrameNumber(frame), SubFrame(subFrame) {}
	static FFrameTime FromDecimal(double frames);

	constexpr FFrameNumber GetFrame() const { return FrameNumber; }
	constexpr float GetSubFrame() const { return SubFrame; }
	constexpr double AsDecimal() const { return double(FrameNumber.Value) + double(SubFrame); }

	FFrameTime operator+(FFrameTime other) const;
	FFrameTime operator-(FFrameTime other) const;
	FFrameTime& operator+=(FFrameTime other) { return *this = *this + other; }
	FFrameTime& operator-=(FFrameTime other) { return *this = *this - other; }
	/** Compares the frames first, then the fractions. */
	constexpr auto operator<=>(const FFrameTime&) const = default;

	/** Public only for the reflection system. Other code has to use the member functions. */
	float SubFrame = 0.f;
};

/** Time that is measured in frames, together with the frame rate. */
struct FQualifiedFrameTime
{
	FFrameTime Time;
	FFrameRate Rate;

	double AsSeconds() const { return Rate.AsSeconds(Time); }
};
