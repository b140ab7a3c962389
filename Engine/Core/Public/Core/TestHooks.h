#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "HAL/CriticalSection.h"
#include "Misc/OutputDevice.h"
#include "UObject/NameTypes.h"

// What tests may turn and read of the core. ResetAll puts everything back, also what has its own place:
//   failed checks                   SetFatalHandler                  Misc/AssertionMacros.h
//   log levels                      UE::Logging::SetVerbosity        Logging/LogLevels.h
//   facts of build and machine      FProcessFacts                    Misc/App.h
//   frame counter and other globals GFrameCounter                    Misc/CoreGlobals.h
//   tasks                           PumpGameThreadTasks,
//                                   WaitForBackgroundTasks           Async/TaskGraphInterfaces.h
//   sinks of console variables      CallAllConsoleVariableSinks      HAL/IConsoleManager.h
//   random numbers                  FMath::RandInit                  Math/MathUtility.h
//   modules that load late          UnloadModule, then LoadModule    Modules/ModuleManager.h
//   command line, project folders   FCommandLine, FPaths             Misc/

/** One line of the log. */
struct FLogLine
{
	FName Category;
	ELogVerbosity::Type Verbosity;
	FString Text;
};

/** Collects the lines that all threads write to the log while it lives. */
class ENGINE_API FLogCapture final : public FOutputDevice
{
public:
	enum class ELines : uint8
	{
		/** What passes the levels of the categories. */
		Shown,
		/** Everything: raises the levels of all categories for as long as the capture lives. */
		All,
	};

	explicit FLogCapture(ELines lines = ELines::Shown);
	~FLogCapture() override;

	TArray<FLogLine> GetLines() const;
	/** How many lines hold this text, in this letter case. */
	int32 Count(const TCHAR* text) const;
	bool Contains(const TCHAR* text) const { return Count(text) > 0; }
	void Reset();

	void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override;
	bool CanBeUsedOnAnyThread() const override { return true; }

private:
	mutable FCriticalSection Section;
	TArray<FLogLine> Lines;
	const ELines Asked;
};

namespace TestHooks
{
	/** Puts back everything that the functions below, FProcessFacts and the log levels were set to, and forgets queued tasks. */
	ENGINE_API void ResetAll();

	/** Stops the clocks of FPlatformTime at a date (steps of 100 ns since the year 1, UTC) until they are moved or reset. */
	ENGINE_API void StopClocks(int64 utcTicks);
	/** Moves stopped clocks on. */
	ENGINE_API void AdvanceClocks(double seconds);
	ENGINE_API void RestartClocks();

	/** How many threads share parallel passes; 0 brings the machine's own number back. Not while a pass runs. */
	ENGINE_API void SetWorkerCount(int32 count);

	/** Gives every console variable the value it was registered with, and whoever sets it next the right to do so. */
	ENGINE_API void ResetConsole();

	/** The folder below which user settings, user documents and stored values are kept; empty for the system's own. Returns the one before. */
	ENGINE_API FString SetUserFolder(const FString& folder);
}
