#include "Containers/String.h"
#include "Misc/DateTime.h"
#include "Misc/FrameTime.h"
#include "Misc/Guid.h"

#include <gtest/gtest.h>

TEST(Time, ConvertsEachDayToItsCalendarDate)
{
	FDateTime day(1896, 1, 1);
	int32 expectedDay = 1, expectedMonth = 1, expectedYear = 1896;
	while (expectedYear < 2105)
	{
		int32 year, month, date;
		day.GetDate(year, month, date);
		ASSERT_TRUE(year == expectedYear && month == expectedMonth && date == expectedDay)
			<< expectedYear << " " << expectedMonth;
		ASSERT_EQ(FDateTime(year, month, date), day);
		day += FTimespan::FromDays(1);
		if (++expectedDay > FDateTime::DaysInMonth(expectedYear, expectedMonth))
		{
			expectedDay = 1;
			expectedYear += expectedMonth / 12;
			expectedMonth = expectedMonth % 12 + 1;
		}
	}
	EXPECT_EQ(FDateTime::MaxValue().GetYear(), 9999);
}

TEST(Time, ReadsAndWritesTexts)
{
	const FDateTime time(2024, 2, 29, 13, 5, 9, 70);
	EXPECT_EQ(time.ToString(), TEXT("2024.02.29-13.05.09"));
	EXPECT_EQ(time.ToString(TEXT("%Y-%m-%d")), TEXT("2024-02-29"));
	EXPECT_EQ(time.ToUnixTimestamp(), 1709211909);
	EXPECT_EQ(FDateTime::FromUnixTimestamp(1709211909), FDateTime(2024, 2, 29, 13, 5, 9));
	EXPECT_EQ(FTimespan(1, 2, 3, 4).ToString(), TEXT("+1.02:03:04.000"));
	EXPECT_EQ((-FTimespan::FromSeconds(1.5)).ToString(), TEXT("-00:00:01.500"));

	FDateTime read;
	EXPECT_TRUE(FDateTime::Parse(time.ToString(), read));
	EXPECT_EQ(read, FDateTime(2024, 2, 29, 13, 5, 9));
}

TEST(Time, FrameTimesCarryTheirFractions)
{
	EXPECT_EQ(FFrameTime(1, 0.75f) + FFrameTime(2, 0.5f), FFrameTime(4, 0.25f));
	EXPECT_EQ(FFrameTime(4, 0.25f) - FFrameTime(2, 0.5f), FFrameTime(1, 0.75f));
	EXPECT_LT(FFrameTime(1, 0.9f), FFrameTime(2));
	EXPECT_EQ(FFrameRate(30, 1).AsSeconds(FFrameTime(45)), 1.5);
	EXPECT_EQ(FFrameRate(30, 1).AsFrameTime(1.5), FFrameTime(45));
}

TEST(Guids, AreReadBackFromEveryForm)
{
	const FGuid guid = FGuid::NewGuid();
	EXPECT_NE(guid, FGuid::NewGuid());
	for (const EGuidFormats format :
		{EGuidFormats::Digits, EGuidFormats::DigitsWithHyphens, EGuidFormats::DigitsWithHyphensInBraces, EGuidFormats::Short})
	{
		FGuid read;
		ASSERT_TRUE(FGuid::Parse(guid.ToString(format), read)) << int32(format);
		EXPECT_EQ(read, guid);
		EXPECT_FALSE(FGuid::Parse(guid.ToString(format).LeftChop(1), read));
	}
	EXPECT_EQ(
		FGuid(1, 0x20003, 0x40005, 6).ToString(EGuidFormats::DigitsWithHyphens), TEXT("00000001-0002-0003-0004-000500000006"));
}
