#pragma once

#include "CoreTypes.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Templates/Atomic.h"

/** False as soon as the program begins to exit. Tasks for the game thread are then discarded. */
extern ENGINE_API TAtomic<bool> GIsRunning;
/** Incremented in every frame of the engine, so equal values mean the same frame. Any thread may read it. */
extern ENGINE_API TAtomic<uint64> GFrameCounter;
/** Number of seconds for which the factory has run. Only the gameplay module sets it. */
extern ENGINE_API double GTickFactoryTime;

/** GIsBuildMachine is true on build servers. GIsAutomationTesting is true while automated tests control the program. */
extern ENGINE_API bool GIsBuildMachine;
extern ENGINE_API bool GIsAutomationTesting;

/** Name of the project in folders and reports. */
extern ENGINE_API const TCHAR* GInternalProjectName;
/** Launcher for which this build was made. LAUNCHER_ID_EPIC, LAUNCHER_ID_STEAM or another id. */
extern ENGINE_API const TCHAR* GLauncherArtifact;
#define LAUNCHER_ID_EPIC TEXT("EGS")
#define LAUNCHER_ID_STEAM TEXT("Steam")

/** Returns true on the thread that updates worlds, except in the body of a ParallelFor. */
ENGINE_API bool IsInGameThread();

/** Return how the process was started. The values are set in FProcessFacts (Misc/App.h) before any world exists. */
ENGINE_API bool IsRunningDedicatedServer();
ENGINE_API bool IsRunningCommandlet();
ENGINE_API bool IsAllowCommandletRendering();

extern ENGINE_API TAtomic<bool> GIsRequestingExit;
inline bool IsEngineExitRequested()
{
	return GIsRequestingExit;
}
/** Exit code of the process. 0 unless the process ends because of a failure. */
extern ENGINE_API TAtomic<int32> GExitCode;
/** Ends the program after this frame and logs the reason. If the reason is a failure, pass an `exitCode` other than 0. */
ENGINE_API void RequestEngineExit(const TCHAR* reason, int32 exitCode = 0);
