#include "Async/TaskGraphInterfaces.h"
#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Engine/EngineBaseTypes.h"
#include "FatalError.h"
#include "GameFramework/GameUserSettings.h"
#include "Misc/CommandLine.h"
#include "Perception/AISense_Hearing.h"
#include "TemporaryFolder.h"
#include "TestConditions.h"
#include "UObject/Class.h"

#include <unistd.h>

#if __has_feature(address_sanitizer)
/**
 * Default options of AddressSanitizer: up to 8 callers per allocation, and 64 MB of freed memory. Its own defaults, with more of both,
 * would cost a third of the test time. The environment variable ASAN_OPTIONS overrides these options.
 */
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options()
{
	return "malloc_context_size=8:quarantine_size_mb=64";
}
#endif

/** Resets files and settings after each test, so that tests do not depend on each other. */
class FSameStart : public testing::EmptyTestEventListener
{
public:
	explicit FSameStart(const FString& savedDir) : SavedDir(savedDir) {}

private:
	void OnTestStart(const testing::TestInfo&) override
	{
		// Turns off seasonal events. Otherwise some tests would fail at Christmas.
		FCommandLine::Set(TEXT("-DisableSeasonalEvents"));
	}
	/** Deletes all saves, settings and other files of the test, and the recorded noises. */
	void OnTestEnd(const testing::TestInfo&) override
	{
		WaitForBackgroundTasks();
		UAISense_Hearing::ClearReports();
		IFileManager::Get().DeleteDirectory(*SavedDir, false, true);
		IFileManager::Get().MakeDirectory(*SavedDir);
		GConfig->Reset();
		if (GEngine && GEngine->GameUserSettings)
		{
			// Objects marked as garbage are no longer called by delegates. These options would otherwise save themselves in a later test.
			GEngine->GameUserSettings->MarkAsGarbage();
			GEngine->GameUserSettings = nullptr;
		}
	}

	const FString SavedDir;
};

int main(int argc, char** argv)
{
	// Tests expect numbers and names as in English, whatever the language of the computer is.
	setenv("LC_ALL", "C", true);
	testing::InitGoogleTest(&argc, argv);
	ThrowFatalErrors();
	// Some tests host games, and many test programs run at once. The system does not assign ports in this range on its own.
	FURL::DefaultPort = 20000 + getpid() % 10000;
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	// A test that resets the user folder gets the system's folder. It must not contain the saves of the person who runs the tests.
	setenv("XDG_CONFIG_HOME", TCHAR_TO_UTF8(*saved.GetPath()), true);
	testing::UnitTest::GetInstance()->listeners().Append(new FSameStart(saved.GetPath()));
	SetUpConditions();
	ProcessNewlyLoadedUObjects();
	const int result = RUN_ALL_TESTS();
	// A save may still be in progress. The host program waits for it, too.
	WaitForBackgroundTasks();
	return result;
}
