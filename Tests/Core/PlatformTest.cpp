#include "HAL/PlatformMisc.h"

#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "Misc/App.h"
#include "Misc/DateTime.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "TemporaryFolder.h"

#include <gtest/gtest.h>
#include <sys/stat.h>

namespace
{
	class FPlatform : public testing::Test
	{
	protected:
		~FPlatform() override { TestHooks::ResetAll(); }
	};
}

TEST_F(FPlatform, SavesAndLoadsStoredValues)
{
	FTemporaryFolder folder;
	TestHooks::SetUserFolder(folder.GetPath());
	FString value = TEXT("untouched");
	EXPECT_FALSE(FPlatformMisc::GetStoredValue(TEXT("Store"), TEXT("Section"), TEXT("Key"), value));
	EXPECT_EQ(value, TEXT("untouched"));

	const TCHAR* const odd = TEXT("\"quotes\", a \\, a\nbreak and Zo\u00eb");
	EXPECT_TRUE(FPlatformMisc::SetStoredValue(TEXT("Store"), TEXT("Section"), TEXT("Key"), TEXT("first")));
	EXPECT_TRUE(FPlatformMisc::SetStoredValue(TEXT("Store"), odd, TEXT("Key"), odd));
	EXPECT_TRUE(FPlatformMisc::SetStoredValue(TEXT("Store"), TEXT("Section"), TEXT("Key"), TEXT("second")));
	EXPECT_TRUE(FPlatformMisc::GetStoredValue(TEXT("Store"), odd, TEXT("Key"), value));
	EXPECT_TRUE(value.Equals(odd));
	EXPECT_TRUE(FPlatformMisc::GetStoredValue(TEXT("Store"), TEXT("Section"), TEXT("Key"), value));
	EXPECT_EQ(value, TEXT("second"));

	const FString path = FPlatformProcess::UserSettingsDir() / FApp::GetProjectName() / TEXT("StoredValues.txt");
	struct stat file;
	ASSERT_EQ(stat(TCHAR_TO_UTF8(*path), &file), 0);
	EXPECT_EQ(file.st_mode & 0777, 0600u) << "others can read it";

	TestHooks::SetUserFolder(TEXT("/proc/nowhere"));
	EXPECT_FALSE(FPlatformMisc::SetStoredValue(TEXT("Store"), TEXT("Section"), TEXT("Key"), TEXT("third")));
}

TEST_F(FPlatform, LoginIdStaysWhenTheComputerIsRenamed)
{
	if (!FPaths::FileExists(TEXT("/etc/machine-id")))
	{
		GTEST_SKIP() << "Only its name tells this machine from others.";
	}
	const FTemporaryFolder home;
	const FTemporaryFolder other;
	const auto start = [](const FTemporaryFolder& settings, const TCHAR* computer)
	{
		TestHooks::SetUserFolder(settings.GetPath());
		FProcessFacts::Get().ComputerName = computer;
		FProcessFacts::Get().LoginSecret.Empty();
		return FPlatformMisc::GetLoginId();
	};
	const FString id = start(home, TEXT("Desk"));
	EXPECT_EQ(start(other, TEXT("Desk")), id);
	EXPECT_EQ(start(home, TEXT("Tower")), id);
	EXPECT_EQ(start(other, TEXT("Desk")), id);
	EXPECT_NE(start(FTemporaryFolder(), TEXT("Tower")), id) << "a machine that was set up as a copy";
}

TEST_F(FPlatform, ClocksCanBeStoppedAndAdvancedByTests)
{
	const FDateTime start(2031, 4, 5, 6, 7, 8);
	TestHooks::StopClocks(start.GetTicks());
	const double seconds = FPlatformTime::Seconds();
	EXPECT_EQ(FDateTime::UtcNow(), start);
	TestHooks::AdvanceClocks(60.5);
	EXPECT_EQ(FDateTime::UtcNow(), start + FTimespan::FromSeconds(60.5));
	EXPECT_DOUBLE_EQ(FPlatformTime::Seconds(), seconds + 60.5);
	TestHooks::RestartClocks();
	EXPECT_NE(FDateTime::UtcNow(), start + FTimespan::FromSeconds(60.5));
}
