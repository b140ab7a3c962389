#include "Containers/String.h"
#include "Containers/Map.h"
#include "Containers/StringConv.h"

#include <cmath>
#include <gtest/gtest.h>

TEST(String, ComparesAndHashesWithoutCase)
{
	const struct
	{
		const TCHAR* A;
		const TCHAR* B;
		int32 Order;
	} cases[] = {
		{TEXT(""), TEXT(""), 0},
		{TEXT(""), TEXT("a"), -1},
		{TEXT("Conveyor.UpdateTransforms"), TEXT("conveyor.updateTRANSFORMS"), 0},
		{TEXT("Belt"), TEXT("belt2"), -1},
		{TEXT("Belt_2"), TEXT("BeltA"), -1},
		{TEXT("\u00C4nderung"), TEXT("\u00E4nderung"), -1}, // only a to z are compared without case
		{TEXT("abc\u0141"), TEXT("ABC\u0161"), -1},
		{TEXT("[abcdefg"), TEXT("{ABCDEFG"), -1},
	};
	for (const auto& [textA, textB, order] : cases)
	{
		const FString a = textA, b = textB;
		EXPECT_EQ(a == b, order == 0) << FStringView(a);
		EXPECT_EQ(a < b, order < 0) << FStringView(a);
		EXPECT_EQ(b < a, false) << FStringView(a);
		EXPECT_EQ(GetTypeHash(a) == GetTypeHash(b), order == 0) << FStringView(a);
	}

	TMap<FString, int32> map;
	map.Add(TEXT("QP.VideoQuality"), 3);
	map.Add(TEXT("qp.videoquality"), 4);
	EXPECT_EQ(map.Num(), 1);
	EXPECT_EQ(map[TEXT("QP.VIDEOQUALITY")], 4);
	EXPECT_FALSE(FString(TEXT("a")).Equals(TEXT("A")));
}

TEST(String, FindsTextInBothDirectionsAndWithoutCase)
{
	const FString text = TEXT("One, two, ONE, two");
	EXPECT_EQ(text.Find(TEXT("one")), 0);
	EXPECT_EQ(text.Find(TEXT("one"), ESearchCase::IgnoreCase, ESearchDir::FromStart, 1), 10);
	EXPECT_EQ(text.Find(TEXT("one"), ESearchCase::IgnoreCase, ESearchDir::FromEnd), 10);
	EXPECT_EQ(text.Find(TEXT("one"), ESearchCase::IgnoreCase, ESearchDir::FromEnd, 10), 0);
	EXPECT_EQ(text.Find(TEXT("one"), ESearchCase::CaseSensitive), INDEX_NONE);
	EXPECT_EQ(text.Find(TEXT("two, one, two, one, two, one")), INDEX_NONE);
	EXPECT_TRUE(text.StartsWith(TEXT("one")) && text.EndsWith(TEXT("TWO")) && text.Contains(TEXT("o, o")));
	EXPECT_FALSE(text.StartsWith(TEXT("one"), ESearchCase::CaseSensitive));
	int32 place;
	EXPECT_TRUE(text.FindLastChar(',', place) && place == 13);
	EXPECT_FALSE(text.FindChar('o' - 0x20 + 1, place));
}

TEST(String, AppendsReplacesAndTrimsText)
{
	FString text = TEXT("Smelter");
	text += *text;
	text += *text + 10;
	EXPECT_TRUE(text.Equals(TEXT("SmelterSmelterlter")));
	text = *text + 14;
	EXPECT_TRUE(text.Equals(TEXT("lter")));
	EXPECT_TRUE((TEXT("Fi") + text + TEXT('s') + FString(TEXT("/x/")) / TEXT("y")).Equals(TEXT("Filters/x/y")));

	EXPECT_TRUE(FString(TEXT("aXbxc")).Replace(TEXT("x"), TEXT("--")).Equals(TEXT("a--b--c")));
	EXPECT_TRUE(FString(TEXT("aXbxc")).Replace(TEXT("x"), TEXT(""), ESearchCase::CaseSensitive).Equals(TEXT("aXbc")));
	text = TEXT("BP_Miner_C");
	EXPECT_TRUE(text.RemoveFromStart(TEXT("bp_")) && text.RemoveFromEnd(TEXT("_C")) && !text.RemoveFromEnd(TEXT("_C")));
	EXPECT_TRUE(text.Equals(TEXT("Miner")));
	EXPECT_TRUE(text.Mid(1, 3).Equals(TEXT("ine")) && text.Mid(3, 100).Equals(TEXT("er")) && text.Mid(9).IsEmpty());
	EXPECT_TRUE(text.Left(-1).IsEmpty() && text.Right(2).Equals(TEXT("er")) && text.LeftChop(9).IsEmpty());
	EXPECT_TRUE(FString(TEXT(" \t a b\r\n")).TrimStartAndEnd().Equals(TEXT("a b")));
	EXPECT_TRUE(FString(TEXT("\u00C9t\u00C9")).ToLower().Equals(TEXT("\u00C9t\u00C9")));
}

TEST(String, SplitsAtDelimiters)
{
	FString left, right;
	const FString option = TEXT("?Name=a=b");
	EXPECT_TRUE(option.Split(TEXT("="), &left, &right));
	EXPECT_EQ(left + TEXT("|") + right, TEXT("?Name|a=b"));
	EXPECT_TRUE(option.Split(TEXT("="), &left, &right, ESearchCase::CaseSensitive, ESearchDir::FromEnd));
	EXPECT_EQ(left + TEXT("|") + right, TEXT("?Name=a|b"));
	EXPECT_TRUE(right.Split(TEXT("b"), &right, nullptr) && right.IsEmpty());
	EXPECT_FALSE(option.Split(TEXT(";"), &left, &right));
	EXPECT_EQ(left, TEXT("?Name=a"));

	const auto pieces = [](const TCHAR* text, auto parse)
	{
		TArray<FString> out = {TEXT("old")};
		EXPECT_EQ(parse(FString(text), out), out.Num());
		return FString::Join(out, TEXT("|"));
	};
	const auto culled = [](const FString& text, TArray<FString>& out) { return text.ParseIntoArray(out, TEXT(",")); };
	const auto all = [](const FString& text, TArray<FString>& out) { return text.ParseIntoArray(out, TEXT(","), false); };
	const auto lines = [](const FString& text, TArray<FString>& out) { return text.ParseIntoArrayLines(out); };
	const auto words = [](const FString& text, TArray<FString>& out) { return text.ParseIntoArrayWS(out); };
	EXPECT_EQ(pieces(TEXT(",a,,b,"), culled), TEXT("a|b"));
	EXPECT_EQ(pieces(TEXT(",a,,b,"), all), TEXT("|a||b|"));
	EXPECT_EQ(pieces(TEXT(""), culled), TEXT(""));
	EXPECT_EQ(pieces(TEXT("a b\r\n\r\nc\n"), lines), TEXT("a b|c"));
	EXPECT_EQ(pieces(TEXT(" give  \t all 5 "), words), TEXT("give|all|5"));
}

namespace
{
	template <typename... Args>
	void ExpectLikeC(const char* format, Args... args)
	{
		char expected[600];
		snprintf(expected, sizeof(expected), format, args...);
		EXPECT_EQ(std::string(TCHAR_TO_UTF8(FString::Printf(UTF8_TO_TCHAR(format), args...))), expected) << format;
	}
}

TEST(String, FormatsAsTheCLibraryDoes)
{
	for (const char* flags : {"", "-", "0", "+", " ", "#", "-0", "+0", "-#+"})
	{
		for (const char* size : {"", "1", "6", "20", ".0", ".3", "8.3", "3.12", "12.1"})
		{
			const auto format = [&](const char* conversion) { return std::string("<%") + flags + size + conversion + ">"; };
			const std::string all = flags;
			for (const int32 value : {0, 1, -1, 255, -98765, INT32_MAX, INT32_MIN})
			{
				ExpectLikeC(format("d").c_str(), value);
				ExpectLikeC(format("i").c_str(), value);
				ExpectLikeC(format("u").c_str(), value);
				ExpectLikeC(format("x").c_str(), value);
				ExpectLikeC(format("X").c_str(), value);
				ExpectLikeC(format("hhx").c_str(), value);
				ExpectLikeC(format("lld").c_str(), value * 1000000000ll);
				ExpectLikeC(format("llu").c_str(), value * 1000000000ll);
			}
			for (const double value :
				{0.0, -0.0, 1.0, 0.5, 1.5, 2.5, -63.4999, 1e-7, 123456789.125, 1e22, 1.7e308, double(INFINITY), double(NAN)})
			{
				// The "#" flag is supported only for integers.
				if (all.find('#') == std::string::npos)
				{
					ExpectLikeC(format("f").c_str(), value);
					ExpectLikeC(format("g").c_str(), value);
					ExpectLikeC(format("e").c_str(), value);
				}
			}
		}
	}
	ExpectLikeC("%d%%, %c%c and %5d", 99, 'o', 'k', -3);
	ExpectLikeC("%*d|%-*d|%.*f", 5, 1, 5, 2, 1, 0.25);
	ExpectLikeC("%p %p", static_cast<void*>(nullptr), static_cast<void*>(stdout));
}

TEST(String, FormatsTexts)
{
	const FString name = TEXT("\u00D6lraffinerie");
	EXPECT_EQ(FString::Printf(TEXT("<%s|%-15.10s|%5.2s>"), *name, *name, *name),
		TEXT("<\u00D6lraffinerie|\u00D6lraffiner     |   \u00D6l>"));
	EXPECT_EQ(FString::Printf(TEXT("%S %hs %s"), "narrow", "\xC3\x96l", "too"), TEXT("narrow \u00D6l too"));
	EXPECT_EQ(FString::Printf(TEXT("%s"), static_cast<const TCHAR*>(nullptr)), TEXT("(null)"));
	EXPECT_EQ(
		FString::Printf(TEXT("%d %u %lld"), 3000000000u, 3000000000u, 3000000000u), TEXT("-1294967296 3000000000 3000000000"));
	// Arguments that do not match the format are printed by their own type.
	EXPECT_EQ(FString::Printf(TEXT("%s %d %d %y %"), 5, TEXT("five"), 5.0), TEXT("5 five 5.000000 %y %"));
	EXPECT_EQ(FString::Printf(TEXT("%s%s"), TEXT("one")), TEXT("one"));
	const FString longText = FString::Printf(TEXT("%2000s"), TEXT("end"));
	EXPECT_EQ(FString::Printf(TEXT("%s%s"), *longText, *longText).Len(), 4000);
	EXPECT_FALSE((std::is_constructible_v<FFormatArgument, FString>));
}

TEST(String, ReadsAndWritesNumbers)
{
	const struct
	{
		const TCHAR* Text;
		int64 Whole;
		double Real;
		bool IsNumeric;
	} cases[] = {
		{TEXT(""), 0, 0, false},
		{TEXT("42"), 42, 42, true},
		{TEXT(" \t-42.5 kg"), -42, -42.5, false},
		{TEXT("+.25"), 0, 0.25, true},
		{TEXT("1.2.3"), 1, 1.2, false},
		{TEXT("1e3"), 1, 1000, false},
		{TEXT("0x10"), 0, 0, false},
		{TEXT("nan"), 0, 0, false},
		{TEXT("inf"), 0, 0, false},
		{TEXT("- 5"), 0, 0, false},
		{TEXT("9223372036854775808"), INT64_MAX, 9223372036854775808.0, true},
		{TEXT("-99999999999999999999"), INT64_MIN, -99999999999999999999.0, true},
	};
	for (const auto& [text, whole, real, isNumeric] : cases)
	{
		EXPECT_EQ(FCString::Atoi64(text), whole) << FStringView(text);
		EXPECT_EQ(FCString::Atoi(text), whole < INT32_MIN   ? INT32_MIN
										: whole > INT32_MAX ? INT32_MAX
															: whole)
			<< FStringView(text);
		EXPECT_EQ(FCString::Atod(text), real) << FStringView(text);
		EXPECT_EQ(FString(text).IsNumeric(), isNumeric) << FStringView(text);
	}
	EXPECT_TRUE(FCString::IsNumeric(TEXT("")));
	EXPECT_EQ(FCString::Strtoui64(TEXT("18446744073709551615"), nullptr, 10), UINT64_MAX);
	uint8 small;
	LexFromString(small, TEXT("-3"));
	EXPECT_EQ(small, 0);

	for (const TCHAR* const yes : {TEXT("true"), TEXT("YES"), TEXT("On"), TEXT("1"), TEXT("-0.5")})
	{
		EXPECT_TRUE(FToBoolHelper::FromCStringWide(yes)) << FStringView(yes);
	}
	for (const TCHAR* const no : {TEXT(""), TEXT("False"), TEXT("no"), TEXT("OFF"), TEXT("0"), TEXT("trueish")})
	{
		EXPECT_FALSE(FToBoolHelper::FromCStringWide(no)) << FStringView(no);
	}

	const struct
	{
		double Value;
		int32 MinDigits;
		const TCHAR* Text;
	} floats[] = {{1, 1, TEXT("1.0")}, {0.25, 1, TEXT("0.25")}, {4, 0, TEXT("4")}, {0.25, 3, TEXT("0.250")},
		{100, 0, TEXT("100")}, {1e-9, 1, TEXT("0.0")}, {-0.5, 8, TEXT("-0.50000000")}};
	for (const auto& [value, minDigits, text] : floats)
	{
		EXPECT_EQ(FString::SanitizeFloat(value, minDigits), text);
	}
}

TEST(String, ConvertsToUtf8AndBack)
{
	const FString text = TEXT("a\u00E9\u20AC\U0001F3ED");
	EXPECT_EQ(std::string(TCHAR_TO_UTF8(text)), "a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x8F\xAD");
	EXPECT_TRUE(FString("a\xC3\xA9\xE2\x82\xAC\xF0\x9F\x8F\xAD").Equals(text));
	EXPECT_TRUE(FString("\xFF|\xC3").Equals(TEXT("\uFFFD|\uFFFD")));
	const TCHAR halfPair[] = {0xD83C, 'x', 0};
	EXPECT_EQ(std::string(TCHAR_TO_UTF8(halfPair)), "\xEF\xBF\xBDx");
}
