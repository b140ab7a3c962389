#pragma once

#include "CoreTypes.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Templates/Atomic.h"

/** False from the moment the program begins to exit: tasks for the game thread then do nothing. */
extern ENGINE_API TAtomic<bool> GIsRunning;
/** One more with every frame of the engine: equal values mean "in the same frame". Any thread reads it. */
extern ENGINE_API TAtomic<uint64> GFrameCounter;
/** Seconds that the factory has run. Only the gameplay module sets it. */
extern ENGINE_API double GTickFactoryTime;

/** Whether this is a machine that builds and tests, and whether automated tests drive the program. */
extern ENGINE_API bool GIsBuildMachine;
extern ENGINE_API bool GIsAutomationTesting;

/** The project's name in folders and reports. */
extern ENGINE_API const TCHAR* GInternalProjectName;
/** The launcher this build was made for: one of the two below, or something else. */
extern ENGINE_API const TCHAR* GLauncherArtifact;
#define LAUNCHER_ID_EPIC TEXT("EGS")
#define LAUNCHER_ID_STEAM TEXT("Steam")

/** True on the thread that runs worlds, outside parallel passes: there it may act at once, elsewhere it posts a task. */
ENGINE_API bool IsInGameThread();

/** What the process was started as: set through FProcessFacts of Misc/App.h before any world exists. */
ENGINE_API bool IsRunningDedicatedServer();
ENGINE_API bool IsRunningCommandlet();
ENGINE_API bool IsAllowCommandletRendering();

extern ENGINE_API TAtomic<bool> GIsRequestingExit;
inline bool IsEngineExitRequested()
{
	return GIsRequestingExit;
}
/** What the process answers to whoever started it: 0 unless a failure ends it. */
extern ENGINE_API TAtomic<int32> GExitCode;
/** The engine's loop ends after this frame. The reason goes to the log. A failure gives its exit code. */
ENGINE_API void RequestEngineExit(const TCHAR* reason, int32 exitCode = 0);
