#include "Core/TestHooks.h"

#include "Async/Async.h"
#include "Async/WorkerPool.h"
#include "Logging/LogLevels.h"
#include "Math/MathUtility.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Paths.h"
#include "Misc/ScopeLock.h"
#include "Modules/ModuleManager.h"

FLogCapture::FLogCapture(ELines lines) : Asked(lines)
{
	if (Asked == ELines::All)
	{
		UE::Logging::ShowEverything(true);
	}
	GLog->AddOutputDevice(this);
}

FLogCapture::~FLogCapture()
{
	GLog->RemoveOutputDevice(this);
	if (Asked == ELines::All)
	{
		UE::Logging::ShowEverything(false);
	}
}

TArray<FLogLine> FLogCapture::GetLines() const
{
	FScopeLock lock(&Section);
	return Lines;
}

int32 FLogCapture::Count(const TCHAR* text) const
{
	int32 count = 0;
	for (const FLogLine& line : GetLines())
	{
		count += line.Text.Contains(text, ESearchCase::CaseSensitive);
	}
	return count;
}

void FLogCapture::Reset()
{
	FScopeLock lock(&Section);
	Lines.Reset();
}

void FLogCapture::Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category)
{
	FScopeLock lock(&Section);
	Lines.Add({category, verbosity, text});
}

void TestHooks::ResetAll()
{
	// Removes all queued tasks, so that they do not run during the next test. While GIsRunning is false, PumpGameThreadTasks does not call
	// the tasks.
	WaitForBackgroundTasks();
	GIsRunning = false;
	PumpGameThreadTasks();

	GIsRunning = true;
	GIsRequestingExit = false;
	GExitCode = 0;
	GFrameCounter = 0;
	GTickFactoryTime = 0.0;
	GIsBuildMachine = false;
	GIsAutomationTesting = false;
	GLauncherArtifact = TEXT("");
	FProcessFacts::Get() = FProcessFacts();

	UE::Logging::ResetLevels();
	RestartClocks();
	SetWorkerCount(0);
	ResetConsole();
	FMath::RandInit(0);
	for (const TCHAR* heldBack : {TEXT("DLSS"), TEXT("XeSSPlugin"), TEXT("XeSSBlueprint")})
	{
		FModuleManager::Get().LoadModule(heldBack);
	}

	FCommandLine::Reset();
	SetUserFolder(FString());
	FPaths::SetProjectDir(FString());
	FPaths::SetProjectSavedDir(FString());
	GConfig->Reset();
}

void TestHooks::SetWorkerCount(int32 count)
{
	FWorkerPool::Get().SetNumWorkers(count);
}
