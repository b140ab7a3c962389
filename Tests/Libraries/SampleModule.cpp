#include "HAL/IConsoleManager.h"
#include "Misc/CoreGlobals.h"
#include "Modules/ModuleManager.h"

// A module in a dynamic library, for tests that load one. It reports its events in a console variable.

static TAutoConsoleVariable<FString> Story(TEXT("SampleModule.Story"), TEXT("registered"), TEXT(""));

static void Tell(const TCHAR* event)
{
	Story->Set(*(Story.GetValueOnAnyThread() + TEXT(", ") + event));
}

class FSampleModule final : public FDefaultGameModuleImpl
{
public:
	FSampleModule() { Tell(TEXT("made")); }
	~FSampleModule() override { Tell(TEXT("deleted")); }
	void StartupModule() override { Tell(IsInGameThread() ? TEXT("started") : TEXT("started elsewhere")); }
	void PreUnloadCallback() override { Tell(TEXT("warned")); }
	void PostLoadCallback() override { Tell(TEXT("back")); }
	void ShutdownModule() override { Tell(TEXT("shut down")); }
};

IMPLEMENT_GAME_MODULE(FSampleModule, SampleModule)
