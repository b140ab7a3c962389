#include "Async/TaskGraphInterfaces.h"
#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "Engine/EngineBaseTypes.h"
#include "FatalError.h"
#include "Misc/CommandLine.h"
#include "TemporaryFolder.h"
#include "UObject/Class.h"

#include <unistd.h>

#if __has_feature(address_sanitizer)
/**
 * Whose memory it was is told by the nearest callers, and what was freed is kept for 64 MB of others: all callers, and more memory, cost a
 * third of the time of the tests. ASAN_OPTIONS says otherwise.
 */
extern "C" __attribute__((visibility("default"))) const char* __asan_default_options()
{
	return "malloc_context_size=8:quarantine_size_mb=64";
}
#endif

/** What holds on other days shall hold at Christmas, also after a test that has put everything back. */
class FOrdinaryDays : public testing::EmptyTestEventListener
{
	void OnTestStart(const testing::TestInfo&) override { FCommandLine::Set(TEXT("-DisableSeasonalEvents")); }
};

int main(int argc, char** argv)
{
	testing::InitGoogleTest(&argc, argv);
	ThrowFatalErrors();
	// Some tests host for other machines, and many of these programs run at once. The system gives none of these ports to whoever asks for any.
	FURL::DefaultPort = 20000 + getpid() % 10000;
	const FTemporarySavedDir saved;
	TestHooks::SetUserFolder(saved.GetPath());
	// A test that puts everything back gets the system's own folder: it must not be the one with this person's saves.
	setenv("XDG_CONFIG_HOME", TCHAR_TO_UTF8(*saved.GetPath()), true);
	testing::UnitTest::GetInstance()->listeners().Append(new FOrdinaryDays);
	ProcessNewlyLoadedUObjects();
	const int result = RUN_ALL_TESTS();
	// As the host does it: a save may still be under way.
	WaitForBackgroundTasks();
	return result;
}
