#pragma once

#include "Misc/Timespan.h"

/** Date and time in ticks of 100 ns since the beginning of the year 1, without a time zone. */
struct ENGINE_API FDateTime
{
	constexpr FDateTime() = default;
	explicit constexpr FDateTime(int64 ticks) : Ticks(ticks) {}
	/** The arguments must form a valid date. Check values from outside with Validate first. */
	FDateTime(int32 year, int32 month, int32 day, int32 hour = 0, int32 minute = 0, int32 second = 0, int32 millisecond = 0);
	static bool Validate(int32 year, int32 month, int32 day, int32 hour, int32 minute, int32 second, int32 millisecond);
	/** Returns the current date and time in the time zone of this computer. Tests may set the clock. */
	static FDateTime Now();
	static FDateTime UtcNow();
	static FDateTime FromUnixTimestamp(int64 seconds);
	static constexpr FDateTime MinValue() { return FDateTime(); }
	/** The end of the year 9999. */
	static constexpr FDateTime MaxValue() { return FDateTime(3652059 * ETimespan::TicksPerDay - 1); }

	constexpr FDateTime operator+(FTimespan time) const { return FDateTime(Ticks + time.GetTicks()); }
	constexpr FDateTime operator-(FTimespan time) const { return FDateTime(Ticks - time.GetTicks()); }
	constexpr FTimespan operator-(FDateTime other) const { return FTimespan(Ticks - other.Ticks); }
	constexpr FDateTime& operator+=(FTimespan time) { return *this = *this + time; }
	constexpr FDateTime& operator-=(FTimespan time) { return *this = *this - time; }
	constexpr auto operator<=>(const FDateTime&) const = default;

	/** Months and days are counted from 1. */
	void GetDate(int32& outYear, int32& outMonth, int32& outDay) const;
	constexpr FDateTime GetDate() const { return FDateTime(Ticks - Ticks % ETimespan::TicksPerDay); }
	constexpr FTimespan GetTimeOfDay() const { return FTimespan(Ticks % ETimespan::TicksPerDay); }
	int32 GetYear() const;
	int32 GetMonth() const;
	int32 GetDay() const;
	/** Returns 1 on the first of January. */
	int32 GetDayOfYear() const;
	constexpr int32 GetHour() const { return GetTimeOfDay().GetHours(); }
	/** From 1 to 12. */
	constexpr int32 GetHour12() const { return (GetHour() + 11) % 12 + 1; }
	constexpr bool IsMorning() const { return GetHour() < 12; }
	constexpr int32 GetMinute() const { return GetTimeOfDay().GetMinutes(); }
	constexpr int32 GetSecond() const { return GetTimeOfDay().GetSeconds(); }
	constexpr int32 GetMillisecond() const { return GetTimeOfDay().GetFractionMilli(); }
	constexpr int64 GetTicks() const { return Ticks; }
	/** Returns the number of seconds since the beginning of 1970. */
	int64 ToUnixTimestamp() const;

	static int32 DaysInMonth(int32 year, int32 month);
	static bool IsLeapYear(int32 year) { return year % 4 == 0 && (year % 100 != 0 || year % 400 == 0); }

	/** Returns "YYYY.MM.DD-HH.MM.SS", which is valid in file names. */
	FString ToString() const;
	/** Formats the date. Supports %Y %y %m %d %j %H %I %M %S %s (milliseconds) %p %P. */
	FString ToString(const TCHAR* format) const;
	/** Parses the result of ToString(). Returns false and does not change `out` for any other text. */
	static bool Parse(const FString& text, FDateTime& out);

	/** Public only for the reflection system. Other code has to use the member functions. */
	int64 Ticks = 0;
};

ENGINE_API uint32 GetTypeHash(const FDateTime& dateTime);
