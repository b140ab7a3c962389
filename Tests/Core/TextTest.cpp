#include "Core/TestHooks.h"
#include "Internationalization/Internationalization.h"
#include "Internationalization/StringTable.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "TemporaryFolder.h"

#include <atomic>
#include <gtest/gtest.h>
#include <thread>

#define LOCTEXT_NAMESPACE "TextTest"

namespace
{
	const FName Table(TEXT("TextTest/Menus"));

	class TextTest : public testing::Test
	{
	protected:
		static void Register(const TCHAR* content)
		{
			FStringTableRegistry::Get().UnregisterStringTable(Table);
			FStringTableRegistry::Get().RegisterStringTable(Table, content, TEXT("Menus.csv"));
		}
		~TextTest() override
		{
			FStringTableRegistry::Get().UnregisterStringTable(Table);
			FInternationalization::Get().SetCurrentCulture(FInternationalization::Get().GetDefaultCulture()->GetName());
		}
	};

	FText SentAndReceived(FText text)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		writer << text;
		FText received = INVTEXT("old");
		FMemoryReader reader(bytes);
		reader << received;
		EXPECT_TRUE(!reader.IsError() && reader.Tell() == bytes.Num());
		return received;
	}
}

TEST_F(TextTest, LooksUpStringTableEntriesWhenDisplayed)
{
	const FText title = FText::FromStringTable(Table, TEXT("Menu/Title"));
	const FText greeting = FText::Format(FText::FromStringTable(Table, TEXT("Greeting")), title);
	const FText copy = title;
	EXPECT_TRUE(title.ToString().Contains(TEXT("Menu/Title"))) << "a missing entry must be seen";

	Register(TEXT("Key,SourceString\nMenu/Title,\"Start, now\"\nGreeting,<{0}>\n"));
	EXPECT_EQ(title.ToString(), TEXT("Start, now"));
	EXPECT_EQ(copy.ToString(), TEXT("Start, now"));
	EXPECT_EQ(greeting.ToString(), TEXT("<Start, now>"));
	Register(TEXT("Key,SourceString\nMenu/Title,Los\nGreeting,[{0}]\n"));
	EXPECT_EQ(greeting.ToString(), TEXT("[Los]"));
}

TEST_F(TextTest, LoadsATableThatNobodyRegistered)
{
	const FTemporaryFolder folder;
	FPaths::SetProjectDir(folder.GetPath());
	FFileHelper::SaveStringToFile(
		TEXT("Key,SourceString\nTitle,Late\n"), *(FPaths::ProjectContentDir() / Table.ToString() + TEXT(".csv")));
	const FText title = FText::FromStringTable(Table, TEXT("Title"));
	// Texts from the network must not open files.
	EXPECT_NE(SentAndReceived(title).ToString(), TEXT("Late"));
	EXPECT_EQ(title.ToString(), TEXT("Late"));
	EXPECT_EQ(SentAndReceived(title).ToString(), TEXT("Late"));
	FPaths::SetProjectDir(FString());
}

TEST_F(TextTest, ReportsWhatIsWrongInTables)
{
	const FLogCapture log;
	Register(TEXT("Key,SourceString\r\nA,\"two\r\nlines, \"\"quoted\"\"\"\r\nB\r\n\r\nA,again\r\nC,last\r\nD,\"open\r\nE,lost"));
	EXPECT_EQ(FText::FromStringTable(Table, TEXT("A")).ToString(), TEXT("two\nlines, \"quoted\""));
	EXPECT_EQ(FText::FromStringTable(Table, TEXT("C")).ToString(), TEXT("last"));
	EXPECT_TRUE(log.Contains(TEXT("Menus.csv(4)")) && log.Contains(TEXT("Menus.csv(6)")) && log.Contains(TEXT("Menus.csv(8)")));

	FStringTableRegistry& registry = FStringTableRegistry::Get();
	EXPECT_FALSE(registry.RegisterStringTable(Table, TEXT("Key,SourceString\nC,other"), TEXT("Second.csv")));
	EXPECT_FALSE(registry.RegisterStringTable(TEXT("TextTest/NoHeader"), TEXT("A,B\n"), TEXT("NoHeader.csv")));
	EXPECT_FALSE(registry.Internal_LocTableFromFile(TEXT("TextTest/NoFile"), TEXT(""), TEXT("No/File.csv"), TEXT("/nowhere")));
	EXPECT_EQ(FText::FromStringTable(Table, TEXT("C")).ToString(), TEXT("last"));
	EXPECT_TRUE(
		log.Contains(TEXT("Second.csv")) && log.Contains(TEXT("NoHeader.csv(1)")) && log.Contains(TEXT("/nowhere/No/File.csv")));
}

TEST_F(TextTest, FormatsNamedAndNumberedArguments)
{
	const FFormatNamedArguments named = {{TEXT("StationName"), TEXT("North")}, {TEXT("Count"), 3}};
	const struct
	{
		FText Text;
		const TCHAR* Words;
	} cases[] = {
		{FText::Format(INVTEXT("{1}-{0}-{1}"), LOCTEXT("Key", "a"), TEXT("b")), TEXT("b-a-b")},
		{FText::Format(INVTEXT("{stationname}: {Count}"), named), TEXT("North: 3")},
		{FText::Format(INVTEXT("{0} {2} {x} {} {{0} }{"), FString(TEXT("a"))), TEXT("a {2} {x} {} {a }{")},
		{FText::Format(INVTEXT("{0}"), INVTEXT("{0}")), TEXT("{0}")},
		{FText::Format(FText(), 1), TEXT("")},
	};
	for (const auto& [text, words] : cases)
	{
		EXPECT_EQ(text.ToString(), words);
		EXPECT_EQ(text.BuildSourceString(), words);
	}
}

TEST_F(TextTest, FormatsNumbersForTheCurrentCulture)
{
	FInternationalization& cultures = FInternationalization::Get();
	const FText number = FText::Format(INVTEXT("{0} / {1}"), 1234567, 0.5);
	ASSERT_TRUE(cultures.SetCurrentCulture(TEXT("en_us")));
	EXPECT_EQ(cultures.GetCurrentCulture()->GetName(), TEXT("en-US"));
	EXPECT_EQ(number.ToString(), TEXT("1,234,567 / 0.5"));
	EXPECT_LT(FText::FromString(TEXT("\u00E4rger")).CompareTo(FText::FromString(TEXT("Zorn"))), 0);
	EXPECT_FALSE(INVTEXT("a").EqualTo(INVTEXT("A")));
	ASSERT_TRUE(cultures.SetCurrentCulture(TEXT("de")));
	EXPECT_EQ(number.ToString(), TEXT("1.234.567 / 0,5"));
	EXPECT_EQ(number.BuildSourceString(), TEXT("1234567 / 0.5"));
	EXPECT_TRUE(FText::FromString(TEXT("\u00C4RGER")).ToLower().ToString().Equals(TEXT("\u00E4rger")));
	for (const TCHAR* const unknown : {TEXT(""), TEXT("xx"), TEXT("../de")})
	{
		EXPECT_FALSE(cultures.SetCurrentCulture(unknown));
	}
	EXPECT_EQ(cultures.GetCurrentLanguage()->GetName(), TEXT("de"));
}

TEST_F(TextTest, ReadsOnWorkersWhileTablesChange)
{
	const FText title = FText::FromStringTable(Table, TEXT("Title"));
	const FText line = FText::Format(INVTEXT("{0}{0}"), title);
	Register(TEXT("Key,SourceString\nTitle,a\n"));
	std::atomic<bool> stop = false;
	std::thread readers[4];
	for (std::thread& reader : readers)
	{
		reader = std::thread(
			[&]
			{
				while (!stop)
				{
					const FText copy = line;
					const FString& words = copy.ToString();
					EXPECT_EQ(words.Left(words.Len() / 2), words.Right(words.Len() / 2));
				}
			});
	}
	for (int32 round = 0; round < 200; ++round)
	{
		Register(round % 2 ? TEXT("Key,SourceString\nTitle,a\n") : TEXT("Key,SourceString\nTitle,longer words\n"));
	}
	stop = true;
	for (std::thread& reader : readers)
	{
		reader.join();
	}
	EXPECT_EQ(line.ToString(), TEXT("aa"));
}

TEST_F(TextTest, StaysIdenticalWhenSerialized)
{
	const FText entry = FText::FromStringTable(Table, TEXT("Title"));
	const FText texts[] = {FText(), FText::FromString(TEXT("typed")), INVTEXT("same"), LOCTEXT("Key", "source"), entry,
		FText::AsNumber(int64(-5)), FText::AsNumber(2.5), FText::Format(entry, entry, 5),
		FText::Format(entry, FFormatNamedArguments{{TEXT("Name"), entry}})};
	TArray<FText> received;
	for (const FText& text : texts)
	{
		received.Add(SentAndReceived(text));
		for (const FText& other : texts)
		{
			EXPECT_EQ(received.Last().IdenticalTo(other), &text == &other) << text.BuildSourceString();
		}
	}
	Register(TEXT("Key,SourceString\nTitle,Here {0}{Name}\n"));
	EXPECT_EQ(received[7].ToString(), TEXT("Here Here {0}{Name}{Name}"));

	FText grown = INVTEXT("0");
	for (int32 line = 1; line < 100; ++line)
	{
		grown = FText::Format(INVTEXT("{0} {1}"), grown, line);
	}
	EXPECT_EQ(SentAndReceived(grown).ToString(), grown.ToString());
}
