#include "Mangle.h"

#include "Core/TestHooks.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformMisc.h"
#include "Interfaces/IPluginManager.h"
#include "Internationalization/StringTable.h"
#include "Logging/LogLevels.h"
#include "Math/Vector.h"
#include "Misc/Base64.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/DateTime.h"
#include "Misc/ExpressionParser.h"
#include "Misc/FileHelper.h"
#include "Misc/HexNumber.h"
#include "Misc/PackageName.h"
#include "Misc/Parse.h"
#include "Misc/Paths.h"
#include "Misc/Variant.h"
#include "Serialization/ArchiveLoadCompressedProxy.h"
#include "Serialization/ArchiveSaveCompressedProxy.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

// Passes damaged versions of valid samples to every reader of outside data in Engine/Core. See Mangle.h.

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

TEST(MangledInput, Archive)
{
	struct FContent
	{
		TArray<FString> Texts = {TEXT("One"), TEXT("Zwei \u00fc"), FString()};
		TArray64<uint8> Bytes = {1, 2, 3};
		TMap<FName, FVector> Places = {{TEXT("Box_3"), FVector(1, 2, 3)}, {TEXT("Box"), FVector()}};
		TSet<uint16> Numbers = {5, 6};
		TArray<TArray<bool>> Nested = {{true, false}, {}};
		TOptional<FDateTime> Date = FDateTime(5);
		uint32 Packed = 300;
	};
	const auto serialize = [](FArchive& archive, FContent& content)
	{
		archive << content.Texts << content.Bytes << content.Places << content.Numbers << content.Nested << content.Date;
		archive.SerializeIntPacked(content.Packed);
	};
	FContent content;
	TArray<uint8> sample;
	FMemoryWriter writer(sample);
	serialize(writer, content);
	ReadMangled(sample,
		[&](const TArray<uint8>& bytes)
		{
			FMemoryReader reader(bytes);
			serialize(reader, content);
		});

	// A reader that does not know its position, like those of network messages.
	class FEndlessReader : public FMemoryReader
	{
	public:
		using FMemoryReader::FMemoryReader;
		int64 Tell() override { return -1; }
		int64 TotalSize() override { return -1; }
	};
	ReadMangled(sample,
		[&](const TArray<uint8>& bytes)
		{
			FEndlessReader reader(bytes);
			serialize(reader, content);
		});
}

TEST(MangledInput, CompressedArchive)
{
	TArray<uint8> compressed;
	TArray<uint8> content;
	content.Init(5, 2000);
	{
		FArchiveSaveCompressedProxy writer(compressed, NAME_Zlib);
		writer << content;
		writer.Flush();
		writer << content;
	}
	ReadMangled(compressed,
		[&](const TArray<uint8>& bytes)
		{
			FArchiveLoadCompressedProxy reader(bytes, NAME_Zlib);
			reader << content << content;
		});
}

TEST(MangledInput, Configuration)
{
	ReadMangled(TEXT("; comment\n[/Script/Game.Settings]\nSpeed=1.5\n+Names=A\n.Names=A\n-Names=B\n!Gone=ClearArray\n")
					TEXT("mMap=((\"A.B\", 3),(\"C\", 0))\nText=\" quoted \\\"\\n\"\n\n[Second]\nKey = Value\n"),
		[](const FString& text)
		{
			// Writing the parsed values and parsing them again has to give the same values.
			FConfigFile file;
			file.Combine(text);
			const FString written = file.DifferenceFrom(FConfigFile());
			FConfigFile again;
			again.Combine(written);
			EXPECT_TRUE(again.DifferenceFrom(FConfigFile()).Equals(written)) << testing::PrintToString(written);
		});
}

TEST(MangledInput, Paths)
{
	ReadMangled(TEXT("/Game/Maps/../Maps/./Flat.Flat:Level.Box"),
		[](const FString& text)
		{
			FPackageName::IsValidObjectPath(text);
			FString path = text;
			FPaths::MakePathRelativeTo(path, *text);
			EXPECT_FALSE(FPaths::ConvertRelativePathToFull(TEXT("/a"), text).Contains(TEXT("/../")));
			EXPECT_TRUE(FPaths::MakeValidFileName(text).IsEmpty() || FPaths::ValidatePath(FPaths::MakeValidFileName(text)));
		});
}

TEST(MangledInput, Console)
{
	TAutoConsoleVariable<float> number(TEXT("mangled.Number"), 1.0f, TEXT(""));
	FLogCapture answer;
	for (const TCHAR* sample : {TEXT("mangled.Number 12.5"), TEXT("Log LogNet Verbose, LogTemp Error")})
	{
		ReadMangled(sample, [&](const FString& text) { IConsoleManager::Get().ProcessUserConsoleInput(*text, answer, nullptr); });
		answer.Reset();
	}
	TestHooks::ResetAll();
}

TEST(MangledInput, StoredValuesAndPluginDescriptors)
{
	FTemporaryFolder folder;
	FLogCapture capture;
	TestHooks::SetUserFolder(folder.GetPath());
	FPaths::SetProjectDir(folder.GetPath());
	const auto readAs = [&folder](const TCHAR* file, const auto& read)
	{
		return [path = folder / file, &read](const FString& text)
		{
			// Deleting the file first is faster, because the file system writes replaced files to the disk at once.
			IFileManager::Get().Delete(*path);
			FFileHelper::SaveStringToFile(text, *path, FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM, FILEWRITE_AllowRead);
			read();
		};
	};
	ReadMangled(TEXT("\"Store\" \"Section\" \"Key\" \"a \\\"value\\\"\"\n\"Store\" \"Section\" \"Other\" \"\"\n"),
		readAs(TEXT("Settings/Varnholt/StoredValues.txt"),
			[]
			{
				FString value;
				FPlatformMisc::GetStoredValue(TEXT("Store"), TEXT("Section"), TEXT("Key"), value);
			}));
	ReadMangled(
		TEXT("{ \"FriendlyName\": \"Walls\", \"Version\": 3, \"EnabledByDefault\": true, \"Modules\": [ { \"Name\": null } ] }"),
		readAs(TEXT("Plugins/Walls/Walls.uplugin"), [] { IPluginManager::Get().RefreshPluginsList(); }));
	TestHooks::ResetAll();
	IPluginManager::Get().RefreshPluginsList();
}
