#include "Misc/CoreGlobals.h"

#include "Logging/LogMacros.h"
#include "Misc/App.h"

TAtomic<bool> GIsRunning = true;
TAtomic<bool> GIsRequestingExit = false;
TAtomic<int32> GExitCode = 0;
TAtomic<uint64> GFrameCounter = 0;
double GTickFactoryTime = 0.0;

bool GIsBuildMachine = false;
bool GIsAutomationTesting = false;

const TCHAR* GInternalProjectName = TEXT("Varnholt");
const TCHAR* GLauncherArtifact = TEXT("");

void RequestEngineExit(const TCHAR* reason, int32 exitCode)
{
	UE_LOG(LogCore, Display, TEXT("Exit requested: %s"), reason);
	if (exitCode != 0)
	{
		GExitCode = exitCode;
	}
	GIsRequestingExit = true;
}

bool IsRunningDedicatedServer()
{
	return FProcessFacts::Get().IsDedicatedServer;
}

bool IsRunningCommandlet()
{
	return FProcessFacts::Get().IsCommandlet;
}

bool IsAllowCommandletRendering()
{
	return FProcessFacts::Get().AllowCommandletRendering;
}
