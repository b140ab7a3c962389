#include "Internationalization/Regex.h"
#include "Misc/Base64.h"
#include "Misc/Crc.h"
#include "Misc/ExpressionParser.h"
#include "Misc/HexNumber.h"
#include "Misc/SecureHash.h"
#include "Misc/Variant.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

#include "FatalError.h"

#include <gtest/gtest.h>

TEST(Encoding, ConvertsBytesToHexAndBase64)
{
	const struct
	{
		const char* Bytes;
		const TCHAR* Hex;
		const TCHAR* Base64;
	} cases[] = {
		{"", TEXT(""), TEXT("")},
		{"f", TEXT("66"), TEXT("Zg==")},
		{"fo", TEXT("666F"), TEXT("Zm8=")},
		{"foo", TEXT("666F6F"), TEXT("Zm9v")},
		{"\xFB\xFF\xBF\x01", TEXT("FBFFBF01"), TEXT("+/+/AQ==")},
	};
	for (const auto& [text, hex, base64] : cases)
	{
		const TArray<uint8> bytes(reinterpret_cast<const uint8*>(text), int32(strlen(text)));
		EXPECT_TRUE(BytesToHex(bytes.GetData(), bytes.Num()).Equals(hex));
		EXPECT_TRUE(BytesToHexLower(bytes.GetData(), bytes.Num()).Equals(FString(hex).ToLower()));
		EXPECT_TRUE(FBase64::Encode(bytes).Equals(base64));
		TArray<uint8> decoded;
		EXPECT_TRUE(FBase64::Decode(base64, decoded));
		EXPECT_EQ(decoded, bytes);
		decoded.SetNumZeroed(bytes.Num());
		EXPECT_EQ(HexToBytes(hex, decoded.GetData()), bytes.Num());
		EXPECT_EQ(decoded, bytes);
	}

	uint8 bytes[2];
	EXPECT_EQ(HexToBytes(TEXT("aBx12"), bytes), 1);
	EXPECT_EQ(bytes[0], 0xAB);
	FString out = TEXT("kept");
	for (const TCHAR* const bad : {TEXT("Zg="), TEXT("Zg==Zg=="), TEXT("Z==="), TEXT("Zm 9"), TEXT("Zm9\u0176")})
	{
		EXPECT_FALSE(FBase64::Decode(bad, out)) << FString(bad);
	}
	EXPECT_EQ(out, TEXT("kept"));
	EXPECT_TRUE(FBase64::Decode(FBase64::Encode(TEXT("\u00FF|a")), out) && out.Equals(TEXT("\u00FF|a")));
}

TEST(Encoding, ComputesMd5AndCrcInPieces)
{
	uint8 digest[16];
	FMD5 md5;
	md5.Update(reinterpret_cast<const uint8*>("ab"), 2);
	md5.Update(reinterpret_cast<const uint8*>("c"), 1);
	md5.Final(digest);
	EXPECT_TRUE(BytesToHexLower(digest, 16).Equals(TEXT("900150983cd24fb0d6963f7d28e17f72")));
	EXPECT_TRUE(FMD5::HashAnsiString(TEXT("abc")).Equals(TEXT("900150983cd24fb0d6963f7d28e17f72")));
	EXPECT_EQ(FCrc::MemCrc_DEPRECATED("c", 1, FCrc::MemCrc_DEPRECATED("ab", 2)), FCrc::MemCrc_DEPRECATED("abc", 3));
}

TEST(Encoding, MatchesRegularExpressions)
{
	const auto matches = [](const TCHAR* pattern, const TCHAR* text)
	{ return FRegexMatcher(FRegexPattern(pattern), text).FindNext(); };
	EXPECT_TRUE(matches(TEXT("^[0-9a-f]{32}$"), TEXT("900150983cd24fb0d6963f7d28e17f72")));
	EXPECT_FALSE(matches(TEXT("^[0-9a-f]{32}$"), TEXT("900150983cd24fb0d6963f7d28e17f7G")));
	EXPECT_FALSE(matches(TEXT("^[0-9]{17}$"), TEXT("1234567890123456")));
	EXPECT_FALSE(matches(TEXT("([a-"), TEXT("a")));

	FRegexMatcher matcher(FRegexPattern(TEXT("(\\w+)=(\\d+)")), TEXT("a=1, bc=22"));
	EXPECT_TRUE(matcher.FindNext() && matcher.FindNext());
	EXPECT_FALSE(matcher.FindNext());
}

TEST(Encoding, EvaluatesMathExpressions)
{
	const struct
	{
		const TCHAR* Text;
		double Value;
	} cases[] = {{TEXT("2+2"), 4}, {TEXT(" 2 + 3 * 4 - 1 "), 13}, {TEXT("-2 ^ 2 * (1 + .5)"), -6}, {TEXT("2^3^2"), 512},
		{TEXT("7 % 4 / 2"), 1.5}, {TEXT("--5"), 5}};
	for (const auto& [text, value] : cases)
	{
		const auto result = FBasicMathExpressionEvaluator().Evaluate(text);
		ASSERT_TRUE(result.IsValid()) << FString(text);
		EXPECT_EQ(result.GetValue(), value) << FString(text);
	}
	for (const TCHAR* const bad :
		{TEXT(""), TEXT("2+"), TEXT("(2"), TEXT("2)"), TEXT("1.2.3"), TEXT("."), TEXT("two"), TEXT("1/0")})
	{
		const auto result = FBasicMathExpressionEvaluator().Evaluate(bad);
		ASSERT_FALSE(result.IsValid()) << FString(bad);
		EXPECT_FALSE(result.GetError().Text.IsEmpty());
	}
}

TEST(Variant, KeepsTypeAndValueWhenSerialized)
{
	const struct
	{
		FVariant Value;
		TArray<uint8> Stored;
	} cases[] = {
		{FVariant(), {0, 0, 0, 0, 0, 0, 0, 0}},
		{FVariant(true), {2, 0, 0, 0, 4, 0, 0, 0, 1, 0, 0, 0}},
		{FVariant(1.f), {10, 0, 0, 0, 4, 0, 0, 0, 0, 0, 0x80, 0x3F}},
		{FVariant(-2), {14, 0, 0, 0, 4, 0, 0, 0, 0xFE, 0xFF, 0xFF, 0xFF}},
		{FVariant(FName(TEXT("ab"))), {19, 0, 0, 0, 7, 0, 0, 0, 3, 0, 0, 0, 'a', 'b', 0}},
	};
	for (const auto& [value, stored] : cases)
	{
		FVariant copy = value;
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << copy;
		EXPECT_EQ(bytes, stored);

		FVariant read(TEXT("old"));
		FMemoryReader reader(bytes);
		reader << read;
		EXPECT_EQ(read, value);
	}

	EXPECT_FALSE(FVariant(0.f) == FVariant(-0.f));
	EXPECT_FALSE(FVariant(0) == FVariant(0.f));
	EXPECT_EQ(FVariant(5).GetValue<int32>(), 5);
	EXPECT_EQ(FVariant(TEXT("word")).GetValue<FString>(), TEXT("word"));
	// Returns the default if the type does not match, because a value from outside may have any type.
	EXPECT_EQ(FVariant(5).GetValueOr(false), false);
	EXPECT_FATAL(FVariant().GetValue<int32>(), "type");
}
