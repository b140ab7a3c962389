#include "Logging/LogMacros.h"

#include "Async/TaskGraphInterfaces.h"
#include "Core/TestHooks.h"
#include "FatalError.h"
#include "Logging/LogBudget.h"
#include "Logging/LogLevels.h"
#include "Logging/LogOutputs.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "TemporaryFolder.h"

#include <thread>

DEFINE_LOG_CATEGORY_STATIC(LogFrugal, Warning, Log);

namespace
{
	class FLog : public testing::Test
	{
	protected:
		~FLog() override { TestHooks::ResetAll(); }

		/** Writes one line of each verbosity, and returns the verbosities that arrived. */
		static TArray<ELogVerbosity::Type> WriteAll(FLogCapture& capture)
		{
			capture.Reset();
			UE_LOG(LogFrugal, Error, TEXT("%d"), 1);
			UE_LOG(LogFrugal, Warning, TEXT("%d"), 2);
			UE_LOG(LogFrugal, Log, TEXT("%d"), 3);
			UE_LOG(LogFrugal, Verbose, TEXT("%d"), 4);
			TArray<ELogVerbosity::Type> arrived;
			for (const FLogLine& line : capture.GetLines())
			{
				EXPECT_EQ(line.Category, FName(TEXT("LogFrugal")));
				arrived.Add(line.Verbosity);
			}
			return arrived;
		}
	};

	/** An output device that may only be used on the game thread. */
	class FGameThreadDevice final : public FOutputDevice
	{
	public:
		FGameThreadDevice() { GLog->AddOutputDevice(this); }
		~FGameThreadDevice() override { GLog->RemoveOutputDevice(this); }

		void Serialize(const TCHAR* text, ELogVerbosity::Type, const FName&) override
		{
			EXPECT_TRUE(IsInGameThread());
			Text += text;
			if (Text.EndsWith(TEXT("stop")))
			{
				GLog->RemoveOutputDevice(this);
			}
		}

		FString Text;
	};
}

TEST_F(FLog, LimitsLinesCausedByClients)
{
	FLogCapture capture;
	FLogBudget budget;
	const auto writeMany = [&](FLogBudget* spent)
	{
		capture.Reset();
		const FScopedLogBudget scope(spent);
		for (int32 line = 0; line < 1000; ++line)
		{
			UE_LOG(LogFrugal, Warning, TEXT("What a client asked for makes no sense"));
		}
		return capture.GetLines().Num();
	};
	EXPECT_GE(writeMany(&budget), 400);
	EXPECT_TRUE(capture.GetLines().Last().Text.Contains(TEXT("more such lines follow")));
	EXPECT_LT(writeMany(&budget), 100);
	EXPECT_EQ(writeMany(nullptr), 1000);
}

TEST_F(FLog, FiltersLinesByVerbosity)
{
	using namespace ELogVerbosity;
	FLogCapture capture;
	EXPECT_EQ(WriteAll(capture), (TArray<Type>{Error, Warning}));

	const struct
	{
		const TCHAR* Levels;
		TArray<Type> Arrived;
	} cases[] = {
		{TEXT("logfrugal error"), {Error}},
		{TEXT("LogNet Verbose, LogFrugal Log"), {Error, Warning, Log}},
		// Verbosities that were removed at compile time stay off.
		{TEXT("LogFrugal All"), {Error, Warning, Log}},
		{TEXT("LogFrugal NoLogging"), {}},
	};
	for (const auto& [levels, arrived] : cases)
	{
		UE::Logging::ApplyLevels(levels);
		EXPECT_EQ(WriteAll(capture), arrived);
	}
	// Fatal lines still end the program.
	EXPECT_FATAL([] { UE_LOG(LogFrugal, Fatal, TEXT("out of %s"), TEXT("ideas")); }(), "out of ideas");

	UE::Logging::ApplyLevels(TEXT("LogFrugal Loud"));
	EXPECT_TRUE(capture.Contains(TEXT("LogFrugal Loud")));
	UE::Logging::ResetLevels();
	EXPECT_EQ(WriteAll(capture), (TArray<Type>{Error, Warning}));
	{
		FLogCapture everything(FLogCapture::ELines::All);
		EXPECT_EQ(WriteAll(everything), (TArray<Type>{Error, Warning, Log}));
	}
	EXPECT_EQ(WriteAll(capture), (TArray<Type>{Error, Warning}));
}

TEST_F(FLog, VerbosityCanBeSetBeforeTheCategoryExists)
{
	EXPECT_FALSE(UE::Logging::SetVerbosity(TEXT("LogLatecomer"), ELogVerbosity::Verbose));
	const FLogCategory<ELogVerbosity::Log, ELogVerbosity::All> latecomer(TEXT("LogLatecomer"));
	EXPECT_FALSE(latecomer.IsSuppressed(ELogVerbosity::Verbose));
	EXPECT_TRUE(latecomer.IsSuppressed(ELogVerbosity::VeryVerbose));
}

TEST_F(FLog, BringsLinesOfOtherThreadsToTheGameThreadInOrder)
{
	FGameThreadDevice device;
	FLogCapture capture;
	const auto writeElsewhere = [](const TCHAR* text) { std::thread([text] { UE_LOG(LogTemp, Log, TEXT("%s"), text); }).join(); };

	UE_LOG(LogTemp, Log, TEXT("a"));
	EXPECT_EQ(device.Text, TEXT("a"));
	writeElsewhere(TEXT("b"));
	writeElsewhere(TEXT("c"));
	EXPECT_EQ(device.Text, TEXT("a"));
	EXPECT_TRUE(capture.Contains(TEXT("c")));
	UE_LOG(LogTemp, Log, TEXT("d"));
	EXPECT_EQ(device.Text, TEXT("abcd"));
	writeElsewhere(TEXT("e"));
	PumpGameThreadTasks();
	EXPECT_EQ(device.Text, TEXT("abcde"));

	// A device may remove itself while a line is written to it.
	UE_LOG(LogTemp, Log, TEXT("stop"));
	UE_LOG(LogTemp, Log, TEXT("f"));
	EXPECT_EQ(device.Text, TEXT("abcdestop"));
}

TEST(LogDeathTest, KeepsALogFileOfEachCrash)
{
	FTemporaryFolder folder;
	FPaths::SetProjectDir(folder.GetPath());
	EXPECT_TRUE(FFileHelper::SaveStringToFile(
		TEXT("[Core.Log]\nLogNet=Verbose\nLogTemp=Verbose\n"), *(folder / TEXT("Config/DefaultEngine.ini"))));
	GConfig->Reset();
	for (const TCHAR* name : {TEXT("\u00c4nn"), TEXT("Eve\n[2026]LogNet: \u202eforged\x1b")})
	{
		EXPECT_DEATH(
			{
				FCommandLine::Set(TEXT("-log=Server -LogCmds=\"LogTemp Warning, LogCore All\""));
				(void)!freopen("/dev/null", "w", stdout);
				UE::Logging::StartOutputs();
				UE_LOG(LogNet, Verbose, TEXT("%s joins"), name);
				UE_LOG(LogTemp, Log, TEXT("unwanted"));
				SetFatalHandler(nullptr);
				check(folder.GetPath().IsEmpty());
			},
			"folder.GetPath\\(\\).IsEmpty\\(\\)");
	}
	FString older, newer;
	EXPECT_TRUE(FFileHelper::LoadFileToString(older, *(FPaths::ProjectLogDir() / TEXT("Server.1.log"))));
	EXPECT_TRUE(FFileHelper::LoadFileToString(newer, *(FPaths::ProjectLogDir() / TEXT("Server.log"))));
	TestHooks::ResetAll();
	EXPECT_TRUE(older.Contains(TEXT("]LogNet: Verbose: \u00c4nn joins\n")));
	EXPECT_FALSE(older.Contains(TEXT("unwanted")));
	EXPECT_TRUE(older.Contains(TEXT("LogCore: Fatal: Failed: folder.GetPath().IsEmpty()")));
	EXPECT_TRUE(newer.Contains(TEXT("]LogNet: Verbose: Eve\\n[2026]LogNet: \\u202eforged\\u001b joins\n")));
}
