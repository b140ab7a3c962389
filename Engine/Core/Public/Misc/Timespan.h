#pragma once

#include "CoreTypes.h"

#include <compare>

class FString;

/** Units of time in ticks of 100 ns. */
namespace ETimespan
{
	inline constexpr int64 TicksPerMicrosecond = 10;
	inline constexpr int64 TicksPerMillisecond = 10000;
	inline constexpr int64 TicksPerSecond = 10000000;
	inline constexpr int64 TicksPerMinute = 60 * TicksPerSecond;
	inline constexpr int64 TicksPerHour = 60 * TicksPerMinute;
	inline constexpr int64 TicksPerDay = 24 * TicksPerHour;
}

/** Duration in ticks of 100 ns. May be negative. */
struct ENGINE_API FTimespan
{
	constexpr FTimespan() = default;
	explicit constexpr FTimespan(int64 ticks) : Ticks(ticks) {}
	constexpr FTimespan(int32 hours, int32 minutes, int32 seconds) : FTimespan(0, hours, minutes, seconds) {}
	constexpr FTimespan(int32 days, int32 hours, int32 minutes, int32 seconds, int32 nanoseconds = 0)
		: Ticks(days * ETimespan::TicksPerDay + hours * ETimespan::TicksPerHour + minutes * ETimespan::TicksPerMinute +
				seconds * ETimespan::TicksPerSecond + nanoseconds / 100)
	{
	}
	static constexpr FTimespan Zero() { return {}; }
	static constexpr FTimespan MinValue() { return FTimespan(INT64_MIN); }
	static constexpr FTimespan MaxValue() { return FTimespan(INT64_MAX); }
	// The results are rounded to the nearest tick.
	static FTimespan FromDays(double days);
	static FTimespan FromHours(double hours);
	static FTimespan FromMinutes(double minutes);
	static FTimespan FromSeconds(double seconds);

	constexpr FTimespan operator+(FTimespan other) const { return FTimespan(Ticks + other.Ticks); }
	constexpr FTimespan operator-(FTimespan other) const { return FTimespan(Ticks - other.Ticks); }
	constexpr FTimespan operator-() const { return FTimespan(-Ticks); }
	FTimespan operator*(double scale) const;
	constexpr FTimespan& operator+=(FTimespan other) { return *this = *this + other; }
	constexpr FTimespan& operator-=(FTimespan other) { return *this = *this - other; }
	constexpr auto operator<=>(const FTimespan&) const = default;

	// Return one part of the duration, as on a clock.

	constexpr int32 GetDays() const { return int32(Ticks / ETimespan::TicksPerDay); }
	constexpr int32 GetHours() const { return int32(Ticks / ETimespan::TicksPerHour % 24); }
	constexpr int32 GetMinutes() const { return int32(Ticks / ETimespan::TicksPerMinute % 60); }
	constexpr int32 GetSeconds() const { return int32(Ticks / ETimespan::TicksPerSecond % 60); }
	constexpr int32 GetFractionMilli() const { return int32(Ticks % ETimespan::TicksPerSecond / ETimespan::TicksPerMillisecond); }

	// Return the whole duration in one unit.

	constexpr int64 GetTicks() const { return Ticks; }
	constexpr double GetTotalDays() const { return double(Ticks) / ETimespan::TicksPerDay; }
	constexpr double GetTotalHours() const { return double(Ticks) / ETimespan::TicksPerHour; }
	constexpr double GetTotalMinutes() const { return double(Ticks) / ETimespan::TicksPerMinute; }
	constexpr double GetTotalSeconds() const { return double(Ticks) / ETimespan::TicksPerSecond; }
	constexpr double GetTotalMilliseconds() const { return double(Ticks) / ETimespan::TicksPerMillisecond; }
	constexpr bool IsZero() const { return Ticks == 0; }

	/** Returns "+hh:mm:ss.mmm", with days before the hours if there are any. */
	FString ToString() const;
	/**
	 * Formats the duration. %d, %h, %m, %s and %f are its days, hours, minutes, seconds and milliseconds. Capital letters give the whole
	 * duration in one unit: for 90 minutes, %H is 1.500000.
	 */
	FString ToString(const TCHAR* format) const;

	/** Public only for the reflection system. Other code has to use the member functions. */
	int64 Ticks = 0;
};

ENGINE_API uint32 GetTypeHash(const FTimespan& timespan);
