#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "HAL/CriticalSection.h"
#include "Misc/OutputDevice.h"
#include "UObject/NameTypes.h"

// Hooks with which tests control and read the core. ResetAll restores everything except the fatal handler. Hooks in other headers:
//   failed checks                   SetFatalHandler                  Misc/AssertionMacros.h
//   log levels                      UE::Logging::SetVerbosity        Logging/LogLevels.h
//   facts of build and computer     FProcessFacts                    Misc/App.h
//   frame counter and other globals GFrameCounter                    Misc/CoreGlobals.h
//   tasks                           PumpGameThreadTasks,
//                                   WaitForBackgroundTasks           Async/TaskGraphInterfaces.h
//   sinks of console variables      CallAllConsoleVariableSinks      HAL/IConsoleManager.h
//   random numbers                  FMath::RandInit                  Math/MathUtility.h
//   modules that load late          UnloadModule, then LoadModule    Modules/ModuleManager.h
//   command line, project folders   FCommandLine, FPaths             Misc/

struct FLogLine
{
	FName Category;
	ELogVerbosity::Type Verbosity;
	FString Text;
};

/** Collects the log lines of all threads as long as this object lives. */
class ENGINE_API FLogCapture final : public FOutputDevice
{
public:
	enum class ELines : uint8
	{
		/** Collects only lines that pass the verbosity level of their category. */
		Shown,
		/** Collects all lines. Raises the level of every category while the capture exists. */
		All,
	};

	explicit FLogCapture(ELines lines = ELines::Shown);
	~FLogCapture() override;

	TArray<FLogLine> GetLines() const;
	/** Returns the number of lines that contain this text. Case-sensitive. */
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
	/** Resets the log levels, and everything that was changed through FProcessFacts or the functions below. Removes queued tasks. */
	ENGINE_API void ResetAll();

	/** Stops the clocks of FPlatformTime and sets them to a date, in steps of 100 ns since the beginning of the year 1 (UTC). */
	ENGINE_API void StopClocks(int64 utcTicks);
	/** Advances stopped clocks. */
	ENGINE_API void AdvanceClocks(double seconds);
	ENGINE_API void RestartClocks();

	/** Sets the number of worker threads for ParallelFor. 0 means one thread for each core. Must not be called during a ParallelFor. */
	ENGINE_API void SetWorkerCount(int32 count);

	/**
	 * Resets every console variable to its default value and clears its last setter. Afterwards, setters with any priority can change the
	 * variable.
	 */
	ENGINE_API void ResetConsole();

	/**
	 * Sets the folder for user settings, documents and stored values. If `folder` is empty, the system's folder is used. Returns the
	 * previous folder.
	 */
	ENGINE_API FString SetUserFolder(const FString& folder);
}
