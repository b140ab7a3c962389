#include "Misc/Parse.h"

#include <gtest/gtest.h>

TEST(Parse, FindsSwitchesAndValues)
{
	const TCHAR* const line = TEXT("Map?Name=Pod -log -NoAutoSaves -noautosave -Dir=\"/a b/-quiet, c\" Christmas=24,x Empty= ") //
		TEXT("MaxCount=5 File=/x/-hidden Count=-12 Speed=1.5 Word=many");
	EXPECT_TRUE(FParse::Param(line, TEXT("NoAutoSave")) && FParse::Param(line, TEXT("LOG")));
	for (const TCHAR* const absent : {TEXT("NoAuto"), TEXT("AutoSave"), TEXT("quiet"), TEXT("Dir"), TEXT("hidden")})
	{
		EXPECT_FALSE(FParse::Param(line, absent)) << FString(absent);
	}

	const struct
	{
		const TCHAR* Key;
		const TCHAR* Value;
	} cases[] = {{TEXT("dir="), TEXT("/a b/-quiet, c")}, {TEXT("Christmas="), TEXT("24")}, {TEXT("Empty="), TEXT("")},
		{TEXT("Name="), TEXT("Pod")}, {TEXT("Count="), TEXT("-12")}};
	for (const auto& [key, expected] : cases)
	{
		FString value = TEXT("old");
		EXPECT_TRUE(FParse::Value(line, key, value));
		EXPECT_EQ(value, expected);
	}
	FString text;
	EXPECT_TRUE(FParse::Value(line, TEXT("Christmas="), text, false) && text == TEXT("24,x"));
	EXPECT_FALSE(FParse::Value(line, TEXT("mas="), text));

	int32 count = 7;
	float speed = 0;
	EXPECT_TRUE(FParse::Value(line, TEXT("Count="), count) && count == -12);
	EXPECT_TRUE(FParse::Value(line, TEXT("Speed="), speed) && speed == 1.5f);
	EXPECT_FALSE(FParse::Value(line, TEXT("Word="), count) || FParse::Value(line, TEXT("Empty="), count));
	EXPECT_EQ(count, -12);
}

TEST(Parse, TakesWordsOffTheFront)
{
	const TCHAR* rest = TEXT("  listHiddenTextures 5 \"two words\" \"a \\\"b\\\"\\n\" end");
	EXPECT_FALSE(FParse::Command(&rest, TEXT("List")));
	EXPECT_TRUE(FParse::Command(&rest, TEXT("ListHiddenTextures")));
	EXPECT_EQ(FParse::Token(rest, false), TEXT("5"));
	EXPECT_EQ(FParse::Token(rest, false), TEXT("two words"));
	EXPECT_EQ(FParse::Token(rest, true), TEXT("a \"b\"\n"));
	EXPECT_EQ(FParse::Token(rest, true), TEXT("end"));
	FString none;
	EXPECT_FALSE(FParse::Token(rest, none, true));
	EXPECT_FALSE(FParse::QuotedString(TEXT("\"open\\\""), none));
}

TEST(Parse, ReadsBackWhatWasEscaped)
{
	FString every;
	for (TCHAR c = 1; c < 0x180; ++c)
	{
		every += c;
	}
	const FString quoted = TEXT("\"") + every.ReplaceCharWithEscapedChar() + TEXT("\" tail");
	FString read;
	int32 length;
	ASSERT_TRUE(FParse::QuotedString(*quoted, read, &length));
	EXPECT_TRUE(read.Equals(every));
	EXPECT_EQ(length, quoted.Len() - 5);
}
