#include "Misc/DateTime.h"

#include "Containers/String.h"
#include "HAL/PlatformTime.h"
#include "Math/MathUtility.h"
#include "Misc/AssertionMacros.h"
#include "Misc/Char.h"
#include "Templates/TypeHash.h"

namespace
{
	/** Number of days before each month in a year that is not a leap year. The last value is the length of the whole year. */
	constexpr int32 DaysBefore[13] = {0, 31, 59, 90, 120, 151, 181, 212, 243, 273, 304, 334, 365};
	constexpr int64 UnixEpoch = 719162 * ETimespan::TicksPerDay;

	int32 GetDaysBefore(int32 year, int32 month)
	{
		return DaysBefore[month - 1] + (month > 2 && FDateTime::IsLeapYear(year) ? 1 : 0);
	}

	int64 GetDaysBeforeYear(int32 year)
	{
		const int64 past = year - 1;
		return past * 365 + past / 4 - past / 100 + past / 400;
	}

	FTimespan FromUnits(double count, int64 ticks)
	{
		return FTimespan(FMath::RoundToInt64(count * double(ticks)));
	}

	/** Parses a number with exactly `digits` digits, and moves `text` to the character after it. */
	bool TakeNumber(const TCHAR*& text, int32 digits, int32& out)
	{
		int32 number = 0;
		for (int32 i = 0; i < digits; ++i)
		{
			if (!FChar::IsDigit(text[i]))
			{
				return false;
			}
			number = number * 10 + (text[i] - u'0');
		}
		out = number;
		text += digits;
		return true;
	}

	bool TakeCharacter(const TCHAR*& text, TCHAR c)
	{
		if (*text != c)
		{
			return false;
		}
		++text;
		return true;
	}
}

FTimespan FTimespan::FromDays(double days)
{
	return FromUnits(days, ETimespan::TicksPerDay);
}
FTimespan FTimespan::FromHours(double hours)
{
	return FromUnits(hours, ETimespan::TicksPerHour);
}
FTimespan FTimespan::FromMinutes(double minutes)
{
	return FromUnits(minutes, ETimespan::TicksPerMinute);
}
FTimespan FTimespan::FromSeconds(double seconds)
{
	return FromUnits(seconds, ETimespan::TicksPerSecond);
}

FTimespan FTimespan::operator*(double scale) const
{
	return FTimespan(FMath::RoundToInt64(double(Ticks) * scale));
}

FString FTimespan::ToString() const
{
	return ToString(GetDays() == 0 ? TEXT("%h:%m:%s.%f") : TEXT("%d.%h:%m:%s.%f"));
}

FString FTimespan::ToString(const TCHAR* format) const
{
	FString text = Ticks < 0 ? TEXT("-") : TEXT("+");
	for (; *format != 0; ++format)
	{
		if (*format != u'%' || format[1] == 0)
		{
			text += *format;
			continue;
		}
		++format;
		switch (*format)
		{
		case u'd':
			text += FString::Printf(TEXT("%i"), FMath::Abs(GetDays()));
			break;
		case u'h':
			text += FString::Printf(TEXT("%02i"), FMath::Abs(GetHours()));
			break;
		case u'm':
			text += FString::Printf(TEXT("%02i"), FMath::Abs(GetMinutes()));
			break;
		case u's':
			text += FString::Printf(TEXT("%02i"), FMath::Abs(GetSeconds()));
			break;
		case u'f':
			text += FString::Printf(TEXT("%03i"), FMath::Abs(GetFractionMilli()));
			break;
		case u'D':
			text += FString::Printf(TEXT("%f"), FMath::Abs(GetTotalDays()));
			break;
		case u'H':
			text += FString::Printf(TEXT("%f"), FMath::Abs(GetTotalHours()));
			break;
		case u'M':
			text += FString::Printf(TEXT("%f"), FMath::Abs(GetTotalMinutes()));
			break;
		case u'S':
			text += FString::Printf(TEXT("%f"), FMath::Abs(GetTotalSeconds()));
			break;
		case u'F':
			text += FString::Printf(TEXT("%f"), FMath::Abs(GetTotalMilliseconds()));
			break;
		default:
			text += *format;
			break;
		}
	}
	return text;
}

uint32 GetTypeHash(const FTimespan& timespan)
{
	return GetTypeHash(timespan.GetTicks());
}

FDateTime::FDateTime(int32 year, int32 month, int32 day, int32 hour, int32 minute, int32 second, int32 millisecond)
{
	check(Validate(year, month, day, hour, minute, second, millisecond));
	const int64 days = GetDaysBeforeYear(year) + GetDaysBefore(year, month) + day - 1;
	Ticks = days * ETimespan::TicksPerDay + hour * ETimespan::TicksPerHour + minute * ETimespan::TicksPerMinute +
			second * ETimespan::TicksPerSecond + millisecond * ETimespan::TicksPerMillisecond;
}

bool FDateTime::Validate(int32 year, int32 month, int32 day, int32 hour, int32 minute, int32 second, int32 millisecond)
{
	return year >= 1 && year <= 9999 && month >= 1 && month <= 12 && day >= 1 && day <= DaysInMonth(year, month) && hour >= 0 &&
		   hour <= 23 && minute >= 0 && minute <= 59 && second >= 0 && second <= 59 && millisecond >= 0 && millisecond <= 999;
}

FDateTime FDateTime::Now()
{
	return FDateTime(FPlatformTime::LocalTicks());
}

FDateTime FDateTime::UtcNow()
{
	return FDateTime(FPlatformTime::UtcTicks());
}

FDateTime FDateTime::FromUnixTimestamp(int64 seconds)
{
	return FDateTime(UnixEpoch + seconds * ETimespan::TicksPerSecond);
}

int64 FDateTime::ToUnixTimestamp() const
{
	return (Ticks - UnixEpoch) / ETimespan::TicksPerSecond;
}

void FDateTime::GetDate(int32& outYear, int32& outMonth, int32& outDay) const
{
	// Estimates the year from the average length of a year. The following loops correct the estimate.
	const int64 days = Ticks / ETimespan::TicksPerDay;
	outYear = int32(days * 400 / 146097) + 1;
	while (GetDaysBeforeYear(outYear + 1) <= days)
	{
		++outYear;
	}
	while (GetDaysBeforeYear(outYear) > days)
	{
		--outYear;
	}
	const int32 dayOfYear = int32(days - GetDaysBeforeYear(outYear));
	outMonth = 1;
	while (outMonth < 12 && GetDaysBefore(outYear, outMonth + 1) <= dayOfYear)
	{
		++outMonth;
	}
	outDay = dayOfYear - GetDaysBefore(outYear, outMonth) + 1;
}

int32 FDateTime::GetYear() const
{
	int32 year, month, day;
	GetDate(year, month, day);
	return year;
}

int32 FDateTime::GetMonth() const
{
	int32 year, month, day;
	GetDate(year, month, day);
	return month;
}

int32 FDateTime::GetDay() const
{
	int32 year, month, day;
	GetDate(year, month, day);
	return day;
}

int32 FDateTime::GetDayOfYear() const
{
	return int32(Ticks / ETimespan::TicksPerDay - GetDaysBeforeYear(GetYear())) + 1;
}

int32 FDateTime::DaysInMonth(int32 year, int32 month)
{
	return DaysBefore[month] - DaysBefore[month - 1] + (month == 2 && IsLeapYear(year) ? 1 : 0);
}

FString FDateTime::ToString() const
{
	return ToString(TEXT("%Y.%m.%d-%H.%M.%S"));
}

FString FDateTime::ToString(const TCHAR* format) const
{
	int32 year, month, day;
	GetDate(year, month, day);
	FString text;
	for (; *format != 0; ++format)
	{
		if (*format != u'%' || format[1] == 0)
		{
			text += *format;
			continue;
		}
		++format;
		switch (*format)
		{
		case u'Y':
			text += FString::Printf(TEXT("%04i"), year);
			break;
		case u'y':
			text += FString::Printf(TEXT("%02i"), year % 100);
			break;
		case u'm':
			text += FString::Printf(TEXT("%02i"), month);
			break;
		case u'd':
			text += FString::Printf(TEXT("%02i"), day);
			break;
		case u'j':
			text += FString::Printf(TEXT("%03i"), GetDayOfYear());
			break;
		case u'H':
			text += FString::Printf(TEXT("%02i"), GetHour());
			break;
		case u'I':
			text += FString::Printf(TEXT("%02i"), GetHour12());
			break;
		case u'M':
			text += FString::Printf(TEXT("%02i"), GetMinute());
			break;
		case u'S':
			text += FString::Printf(TEXT("%02i"), GetSecond());
			break;
		case u's':
			text += FString::Printf(TEXT("%03i"), GetMillisecond());
			break;
		case u'p':
			text += IsMorning() ? TEXT("AM") : TEXT("PM");
			break;
		case u'P':
			text += IsMorning() ? TEXT("am") : TEXT("pm");
			break;
		default:
			text += *format;
			break;
		}
	}
	return text;
}

bool FDateTime::Parse(const FString& text, FDateTime& out)
{
	const TCHAR* rest = *text;
	int32 year, month, day, hour, minute, second;
	if (!TakeNumber(rest, 4, year) || !TakeCharacter(rest, u'.') || !TakeNumber(rest, 2, month) || !TakeCharacter(rest, u'.') ||
		!TakeNumber(rest, 2, day) || !TakeCharacter(rest, u'-') || !TakeNumber(rest, 2, hour) || !TakeCharacter(rest, u'.') ||
		!TakeNumber(rest, 2, minute) || !TakeCharacter(rest, u'.') || !TakeNumber(rest, 2, second) || *rest != 0 ||
		!Validate(year, month, day, hour, minute, second, 0))
	{
		return false;
	}
	out = FDateTime(year, month, day, hour, minute, second);
	return true;
}

uint32 GetTypeHash(const FDateTime& dateTime)
{
	return GetTypeHash(dateTime.GetTicks());
}
