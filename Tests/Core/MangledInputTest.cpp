#include "Mangle.h"

#include "Internationalization/StringTable.h"
#include "Misc/Base64.h"
#include "Misc/ExpressionParser.h"
#include "Misc/HexNumber.h"
#include "Misc/Parse.h"
#include "Misc/Variant.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

#include <gtest/gtest.h>

// Every reader of outside data in this area, each with a valid sample. See Mangle.h.

namespace
{
	template <typename T>
	TArray<uint8> Written(T value)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << value;
		return bytes;
	}
}

TEST(MangledInput, StringTable)
{
	ReadMangled(TEXT("Key,SourceString\r\nMenu/Title,\"Say \"\"hi\"\",\nfriend\"\r\n\r\nMenu/{0},Plain {1} text\r\n"),
		[](const FString& text)
		{
			const FName id(TEXT("Mangled"));
			FStringTableRegistry::Get().RegisterStringTable(id, text, TEXT("Mangled.csv"));
			FText::Format(FText::FromStringTable(id, TEXT("Menu/{0}")), TEXT("{0}"), 5).ToString();
			FStringTableRegistry::Get().UnregisterStringTable(id);
		});
}

TEST(MangledInput, CommandLine)
{
	ReadMangled(TEXT("Map?Name=A,B -log -NoAutoSave -Dir=\"/a b/c\" Count=-12 Speed=1.5e3 \"quoted \\\"word\\\" \\u0041\\n\""),
		[](const FString& text)
		{
			FString value;
			int32 count;
			float speed;
			FParse::Param(*text, TEXT("NoAutoSave"));
			FParse::Value(*text, TEXT("Dir="), value);
			FParse::Value(*text, TEXT("Count="), count);
			FParse::Value(*text, TEXT("Speed="), speed);
			const TCHAR* rest = *text;
			while (FParse::Token(rest, value, true))
			{
			}
		});
}

TEST(MangledInput, Expression)
{
	ReadMangled(
		TEXT("-(2 + 3.5) * 4 ^ 2 / (7 % 4) - +1"), [](const FString& text) { FBasicMathExpressionEvaluator().Evaluate(*text); });
}

TEST(MangledInput, EncodedBytes)
{
	ReadMangled(TEXT("0123456789abcdefABCDEF=="),
		[](const FString& text)
		{
			TArray<uint8> bytes;
			FBase64::Decode(text, bytes);
			bytes.SetNumUninitialized(text.Len() / 2);
			HexToBytes(text, bytes.GetData());
		});
}

TEST(MangledInput, Text)
{
	const FText inner = FText::Format(INVTEXT("{0}{0}{Name}"), FText::FromStringTable(TEXT("Table"), TEXT("Key")), 3, 0.5);
	const FFormatNamedArguments arguments = {{TEXT("Name"), inner}, {TEXT("0"), NSLOCTEXT("Space", "Key", "Words")}};
	ReadMangled(Written(FText::Format(INVTEXT("{Name}{0}{Name}"), arguments)),
		[](const TArray<uint8>& bytes)
		{
			FText text;
			FMemoryReader reader(bytes);
			reader << text;
			text.ToString();
			text.BuildSourceString();
		});
}

TEST(MangledInput, Variant)
{
	ReadMangled(Written(FVariant(TEXT("Value"))),
		[](const TArray<uint8>& bytes)
		{
			FVariant variant;
			FMemoryReader reader(bytes);
			reader << variant;
			variant.GetValueOr(FString());
			variant.GetValueOr(0);
		});
}
