#include "HAL/FileManager.h"
#include "Containers/StringConv.h"
#include "Misc/FileHelper.h"
#include "Serialization/Archive.h"
#include "TemporaryFolder.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <memory>
#include <sys/stat.h>
#include <unistd.h>

namespace
{
	class FileManager : public testing::Test
	{
	protected:
		IFileManager& Files = IFileManager::Get();
		FTemporaryFolder Folder;

		void Write(const TCHAR* name, const TCHAR* text) { EXPECT_TRUE(FFileHelper::SaveStringToFile(text, *(Folder / name))); }
		/** Returns "-" if the file does not exist. */
		FString Read(const TCHAR* name)
		{
			FString text;
			return FFileHelper::LoadFileToString(text, *(Folder / name)) ? text : TEXT("-");
		}
		TArray<FString> GetNames()
		{
			TArray<FString> names;
			Files.FindFiles(names, *Folder.GetPath());
			names.Sort();
			return names;
		}
	};
}

TEST_F(FileManager, FindsFilesWhateverTheLetterCase)
{
	Write(TEXT("Saves/One.sav"), TEXT("1"));
	EXPECT_EQ(Read(TEXT("SAVES/one.SAV")), TEXT("1"));
	Write(TEXT("saves/ONE.sav"), TEXT("2"));
	EXPECT_EQ(Read(TEXT("Saves/One.sav")), TEXT("2"));
	Write(TEXT("saves/Two.sav"), TEXT("3"));

	TArray<FString> names;
	Files.FindFiles(names, *(Folder / TEXT("sAVES")), TEXT(".SAV"));
	names.Sort();
	EXPECT_EQ(names, TArray<FString>({TEXT("One.sav"), TEXT("Two.sav")}));

	// A move can change only the case of a name, here from "one.sav" to "ONE.sav".
	EXPECT_TRUE(Files.Move(*(Folder / TEXT("saves/ONE.sav")), *(Folder / TEXT("saves/one.sav")), false));
	names.Reset();
	Files.FindFiles(names, *(Folder / TEXT("Saves")), TEXT("sav"));
	names.Sort();
	EXPECT_TRUE(names[0].Equals(TEXT("ONE.sav")));

	EXPECT_TRUE(Files.Delete(*(Folder / TEXT("saves/one.sav")), true));
	EXPECT_FALSE(Files.FileExists(*(Folder / TEXT("Saves/ONE.sav"))));
}

TEST_F(FileManager, AFileIsReplacedWholeOrNotAtAll)
{
	Write(TEXT("A"), TEXT("old"));
	const std::unique_ptr<FArchive> writer(Files.CreateFileWriter(*(Folder / TEXT("A"))));
	FString text = TEXT("new");
	*writer << text;
	EXPECT_EQ(Read(TEXT("A")), TEXT("old"));
	writer->SetError();
	EXPECT_FALSE(writer->Close());
	EXPECT_EQ(Read(TEXT("A")), TEXT("old"));
	EXPECT_EQ(GetNames(), TArray<FString>({TEXT("A")}));

	const std::unique_ptr<FArchive> open(Files.CreateFileWriter(*(Folder / TEXT("A")), FILEWRITE_AllowRead));
	open->Serialize(const_cast<char*>("half"), 4);
	open->Flush();
	EXPECT_EQ(Read(TEXT("A")), TEXT("half"));
}

TEST_F(FileManager, ReadersSeekAndStopAtTheEnd)
{
	TArray<uint8> bytes;
	for (int32 i = 0; i < 200000; ++i)
	{
		bytes.Add(uint8(i % 251));
	}
	const FString path = Folder / TEXT("deep/er/A");
	ASSERT_TRUE(FFileHelper::SaveArrayToFile(bytes, *path));
	EXPECT_EQ(Files.FileSize(*path), 200000);

	const std::unique_ptr<FArchive> reader(Files.CreateFileReader(*path));
	ASSERT_TRUE(reader);
	for (const int64 position : {199990, 3, 70000})
	{
		uint8 read[10];
		reader->Seek(position);
		reader->Serialize(read, 10);
		EXPECT_EQ(memcmp(read, bytes.GetData() + position, 10), 0) << position;
	}
	TArray<uint8> rest;
	rest.SetNum(200000 - 70010);
	reader->Serialize(rest.GetData(), rest.Num());
	EXPECT_EQ(memcmp(rest.GetData(), bytes.GetData() + 70010, rest.Num()), 0);
	EXPECT_TRUE(reader->AtEnd() && !reader->IsError());
	uint8 beyond = 1;
	*reader << beyond;
	EXPECT_TRUE(reader->IsError());
	EXPECT_EQ(beyond, 0);

	EXPECT_EQ(Files.CreateFileReader(*(Folder / TEXT("nothing"))), nullptr);
	EXPECT_EQ(Files.CreateFileReader(*Folder.GetPath()), nullptr);
	EXPECT_EQ(Files.FileSize(*(Folder / TEXT("nothing"))), -1);
	EXPECT_EQ(Files.CreateFileWriter(*(Folder / TEXT("deep"))), nullptr);
}

TEST_F(FileManager, ProtectsExistingAndReadOnlyFiles)
{
	Write(TEXT("A"), TEXT("a"));
	Write(TEXT("B"), TEXT("b"));
	const FString a = Folder / TEXT("A");
	const FString b = Folder / TEXT("B");
	EXPECT_FALSE(Files.Move(*b, *a, false));
	EXPECT_EQ(Files.Copy(*b, *a, false), COPY_Fail);
	EXPECT_EQ(Read(TEXT("B")), TEXT("b"));

	chmod(FTCHARToUTF8(*b).Get(), 0444);
	EXPECT_TRUE(Files.IsReadOnly(*b));
	EXPECT_FALSE(Files.Move(*b, *a));
	EXPECT_FALSE(Files.Delete(*b));
	EXPECT_FALSE(FFileHelper::SaveStringToFile(TEXT("x"), *b));
	EXPECT_EQ(Read(TEXT("B")), TEXT("b"));
	EXPECT_TRUE(Files.Move(*b, *a, true, true));
	EXPECT_EQ(Read(TEXT("B")), TEXT("a"));
	EXPECT_FALSE(Files.FileExists(*a));

	EXPECT_EQ(Files.Copy(*(Folder / TEXT("new/C")), *b), COPY_OK);
	EXPECT_EQ(Read(TEXT("new/C")), TEXT("a"));
	EXPECT_FALSE(Files.Move(*a, *(Folder / TEXT("nothing"))));
	EXPECT_TRUE(Files.Delete(*a));
	EXPECT_FALSE(Files.Delete(*a, true));

	const FDateTime time(2020, 12, 24, 18, 30, 1);
	EXPECT_TRUE(Files.SetTimeStamp(*b, time));
	EXPECT_EQ(Files.GetTimeStamp(*b), time);
}

/** Otherwise, a link in a downloaded folder of saves could lead the game to any file of the player. */
TEST_F(FileManager, WritingReplacesLinksInsteadOfTheirTargets)
{
	Write(TEXT("Letter"), TEXT("Dear Ann"));
	for (const char* const target : {"Letter", "Nothing"})
	{
		ASSERT_EQ(symlink(target, TCHAR_TO_UTF8(*(Folder / TEXT("Link")))), 0);
		Write(TEXT("Link"), TEXT("saved"));
		EXPECT_EQ(Read(TEXT("Link")), TEXT("saved"));
		Files.Delete(*(Folder / TEXT("Link")));
	}
	EXPECT_EQ(Read(TEXT("Letter")), TEXT("Dear Ann"));
	EXPECT_EQ(Read(TEXT("Nothing")), TEXT("-"));
	ASSERT_EQ(symlink(".", TCHAR_TO_UTF8(*(Folder / TEXT("Link")))), 0);
	EXPECT_FALSE(FFileHelper::SaveStringToFile(TEXT("saved"), *(Folder / TEXT("Link"))));
	EXPECT_EQ(Read(TEXT("Link/Letter")), TEXT("Dear Ann")) << "links to folders are kept";
}

/** Otherwise, the main menu would wait forever for the other end of the pipe, and a save would disappear in the device. */
TEST_F(FileManager, NeverWaitsForPipesNorWritesToLinkedDevices)
{
	ASSERT_EQ(mkfifo(TCHAR_TO_UTF8(*(Folder / TEXT("Pipe"))), 0666), 0);
	ASSERT_EQ(symlink("/dev/null", TCHAR_TO_UTF8(*(Folder / TEXT("Device")))), 0);
	for (const TCHAR* const name : {TEXT("Pipe"), TEXT("Device")})
	{
		EXPECT_EQ(Read(name), TEXT(""));
		Write(name, TEXT("saved"));
		EXPECT_EQ(Read(name), TEXT("saved"));
	}
}

/** If the output of the program is redirected to a file, /dev/stdout is a link to this file. */
TEST_F(FileManager, WritingKeepsTheSystemsLinksToOpenFiles)
{
	Write(TEXT("Output"), TEXT("old"));
	const int file = open(TCHAR_TO_UTF8(*(Folder / TEXT("Output"))), O_WRONLY);
	EXPECT_TRUE(FFileHelper::SaveStringToFile(TEXT("new"), *FString::Printf(TEXT("/dev/fd/%d"), file)));
	close(file);
	EXPECT_EQ(Read(TEXT("Output")), TEXT("new"));
}

TEST_F(FileManager, OtherUsersCannotReadOwnerOnlyFiles)
{
	Write(TEXT("Key"), TEXT("old"));
	const FString path = Folder / TEXT("Key");
	EXPECT_TRUE(FFileHelper::SaveStringToFile(TEXT("k"), *path, FFileHelper::EEncodingOptions::AutoDetect, FILEWRITE_OwnerOnly));
	struct stat status;
	ASSERT_EQ(stat(FTCHARToUTF8(*path).Get(), &status), 0);
	EXPECT_EQ(status.st_mode & 0777, 0600u);
}

TEST_F(FileManager, WalksFoldersUntilToldToStop)
{
	Write(TEXT("a/b/1"), TEXT(""));
	Write(TEXT("a/2"), TEXT(""));
	Write(TEXT("3"), TEXT(""));
	int32 folders = 0;
	int32 files = 0;
	EXPECT_TRUE(Files.IterateDirectoryRecursively(*Folder.GetPath(),
		[&](const TCHAR* path, bool isFolder)
		{
			EXPECT_TRUE(FStringView(path).StartsWith(Folder.GetPath()));
			++(isFolder ? folders : files);
			return true;
		}));
	EXPECT_EQ(folders, 2);
	EXPECT_EQ(files, 3);
	EXPECT_FALSE(Files.IterateDirectoryRecursively(*Folder.GetPath(),
		[&](const TCHAR* path, bool)
		{
			++files;
			return !FStringView(path).EndsWith(TEXT("a"));
		}));
	EXPECT_LE(files, 5);
	EXPECT_FALSE(Files.DeleteDirectory(*(Folder / TEXT("a"))));
	EXPECT_TRUE(Files.DeleteDirectory(*(Folder / TEXT("a")), true, true));
	EXPECT_FALSE(Files.DirectoryExists(*(Folder / TEXT("a"))));
}

TEST_F(FileManager, TextsKeepEveryCharacter)
{
	const TCHAR* const text = TEXT("Z\u00fcrich \u2192 \U0001F600\n");
	for (const auto encoding : {FFileHelper::EEncodingOptions::AutoDetect, FFileHelper::EEncodingOptions::ForceUTF8WithoutBOM})
	{
		ASSERT_TRUE(FFileHelper::SaveStringToFile(text, *(Folder / TEXT("A")), encoding));
		EXPECT_TRUE(Read(TEXT("A")).Equals(text));
	}
	ASSERT_TRUE(FFileHelper::SaveArrayToFile(TArray<uint8>({0xEF, 0xBB, 0xBF, 'a'}), *(Folder / TEXT("A"))));
	EXPECT_TRUE(Read(TEXT("A")).Equals(TEXT("a")));
}
