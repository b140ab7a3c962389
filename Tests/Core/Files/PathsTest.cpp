#include "Misc/Paths.h"
#include "Misc/CommandLine.h"
#include "Misc/PackageName.h"
#include "Misc/Parse.h"
#include "Serialization/Archive.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>

#define EXPECT_TEXT(actual, expected) EXPECT_TRUE((actual).Equals(TEXT(expected))) << testing::PrintToString(actual)

TEST(Paths, SplitIntoFolderNameAndExtension)
{
	const struct
	{
		const TCHAR* Path;
		const TCHAR* Folder;
		const TCHAR* Name;
		const TCHAR* Base;
		const TCHAR* Extension;
	} cases[] = {
		{TEXT("a/b/c.tar.gz"), TEXT("a/b"), TEXT("c.tar.gz"), TEXT("c.tar"), TEXT("gz")},
		{TEXT("a.b/c"), TEXT("a.b"), TEXT("c"), TEXT("c"), TEXT("")},
		{TEXT("c.sav"), TEXT(""), TEXT("c.sav"), TEXT("c"), TEXT("sav")},
		{TEXT("a\\b.c"), TEXT("a"), TEXT("b.c"), TEXT("b"), TEXT("c")},
		{TEXT("a/"), TEXT("a"), TEXT(""), TEXT(""), TEXT("")},
	};
	for (const auto& [path, folder, name, base, extension] : cases)
	{
		EXPECT_TRUE(FPaths::GetPath(path).Equals(folder)) << testing::PrintToString(FString(path));
		EXPECT_TRUE(FPaths::GetCleanFilename(path).Equals(name)) << testing::PrintToString(FString(path));
		EXPECT_TRUE(FPaths::GetBaseFilename(path).Equals(base)) << testing::PrintToString(FString(path));
		EXPECT_TRUE(FPaths::GetExtension(path).Equals(extension)) << testing::PrintToString(FString(path));
	}
}

TEST(Paths, CanBeCombinedAndMadeRelativeOrAbsolute)
{
	EXPECT_TEXT(FPaths::Combine(TEXT("a/"), TEXT("/b"), FString(TEXT("c"))), "a/b/c");
	EXPECT_TEXT(FPaths::ConvertRelativePathToFull(TEXT("/a/b"), TEXT("../c/./d")), "/a/c/d");
	EXPECT_TEXT(FPaths::ConvertRelativePathToFull(TEXT("/a"), TEXT("/b/c/")), "/b/c/");
	EXPECT_TEXT(FPaths::ConvertRelativePathToFull(TEXT("/a"), TEXT("b/..")), "/a/");

	EXPECT_TEXT(FPaths::ConvertRelativePathToFull(TEXT("/a/b"), TEXT("..\\../../../c")), "/c");

	const struct
	{
		const TCHAR* Path;
		const TCHAR* RelativeTo;
		const TCHAR* Result;
	} cases[] = {
		{TEXT("/p/Content/Text/A.csv"), TEXT("/p/"), TEXT("Content/Text/A.csv")},
		{TEXT("/p/a/b"), TEXT("/p/c/d/file"), TEXT("../../a/b")},
		{TEXT("/q"), TEXT("/p/"), TEXT("../q")},
	};
	for (const auto& [path, relativeTo, result] : cases)
	{
		FString relative = path;
		EXPECT_TRUE(FPaths::MakePathRelativeTo(relative, relativeTo));
		EXPECT_TRUE(relative.Equals(result)) << testing::PrintToString(relative);
	}
}

TEST(Paths, InvalidFileNamesAreRejectedOrCleaned)
{
	EXPECT_TRUE(FPaths::ValidatePath(TEXT("a/b\\c d.sav")));
	for (const TCHAR* bad :
		{TEXT(""), TEXT("a:b"), TEXT("a*"), TEXT("a?"), TEXT("<a"), TEXT("a>"), TEXT("a|b"), TEXT("\"a"), TEXT("a\n")})
	{
		EXPECT_FALSE(FPaths::ValidatePath(bad)) << testing::PrintToString(FString(bad));
	}
	EXPECT_TEXT(FPaths::MakeValidFileName(TEXT("a:/b\\*?\"<>|\tc")), "abc");
	EXPECT_TEXT(FPaths::MakeValidFileName(TEXT("a/b"), TEXT('_')), "a_b");
	EXPECT_TEXT(FPaths::MakeValidFileName(TEXT("../")), "");
}

TEST(PackageName, MountPointsMapPackageNamesToFiles)
{
	const FTemporaryFolder plugin;
	FPackageName::RegisterMountPoint(TEXT("/Extra/"), plugin.GetPath());
	TArray<FString> roots;
	FPackageName::QueryRootContentPaths(roots);
	EXPECT_EQ(roots, TArray<FString>({TEXT("/Engine/"), TEXT("/Game/"), TEXT("/Extra/")}));

	FString path;
	EXPECT_TRUE(FPackageName::TryConvertLongPackageNameToFilename(TEXT("/Extra/Maps/Flat"), path, TEXT(".json")));
	EXPECT_TRUE(path.Equals(plugin / TEXT("Maps/Flat.json"))) << testing::PrintToString(path);
	FString name;
	EXPECT_TRUE(FPackageName::TryConvertFilenameToLongPackageName(path, name));
	EXPECT_TEXT(name, "/Extra/Maps/Flat");

	FPackageName::UnRegisterMountPoint(TEXT("/Extra/"), plugin.GetPath());
	EXPECT_FALSE(FPackageName::IsValidLongPackageName(name));
}

TEST(PackageName, ValidatesObjectPaths)
{
	const FString path = TEXT("/Game/Maps/Flat.Flat:Level.Box");
	EXPECT_TEXT(FPackageName::GetShortName(TEXT("/Game/Maps/Flat")), "Flat");

	EXPECT_TRUE(FPackageName::IsValidObjectPath(path));
	EXPECT_TRUE(FPackageName::IsValidObjectPath(TEXT("/Script/Module.Class")));
	for (const TCHAR* bad : {TEXT(""), TEXT("/Game/Flat"), TEXT("/Game/Flat."), TEXT("/Nowhere/Flat.Flat"),
			 TEXT("/Game//Flat.Flat"), TEXT("Flat.Flat")})
	{
		EXPECT_FALSE(FPackageName::IsValidObjectPath(bad)) << testing::PrintToString(FString(bad));
	}
}

TEST(CommandLine, KeepsWordsWithBlanksWhole)
{
	const ANSICHAR* const arguments[] = {"Host", "Camp?loadgame=Bens evening?listen", "-Login=Ann Lee"};
	FCommandLine::Set(FCommandLine::BuildFromArgV(3, arguments));
	const TCHAR* line = FCommandLine::Get();
	EXPECT_EQ(TEXT("Camp?loadgame=Bens evening?listen"), FParse::Token(line, false));
	FString login;
	EXPECT_TRUE(FParse::Value(line, TEXT("-Login="), login));
	EXPECT_EQ(TEXT("Ann Lee"), login);
	FCommandLine::Reset();
}

TEST(CommandLine, TheLogShowsNoSecrets)
{
	const ANSICHAR* const arguments[] = {"Host", "Flat?AdminPassword=a b?Listen", "-Login=Ann", "-Title=two words", "-token=xyz"};
	FCommandLine::Set(FCommandLine::BuildFromArgV(5, arguments));
	EXPECT_TRUE(FStringView(FCommandLine::Get()).Contains(TEXT("-Title=\"two words\" -token=xyz")));
	const FString shown = FCommandLine::GetForLogging();
	EXPECT_FALSE(shown.Contains(TEXT("a b")) || shown.Contains(TEXT("xyz"))) << testing::PrintToString(shown);
	EXPECT_TRUE(shown.Contains(TEXT("-Login=Ann"))) << testing::PrintToString(shown);
	FCommandLine::Reset();
}
