// Starts the game module and its world, runs them frame by frame, and shuts them down in order.

#include "Async/TaskGraphInterfaces.h"
#include "Console.h"
#include "Containers/StringConv.h"
#include "Engine/GameEngine.h"
#include "Engine/LocalPlayer.h"
#include "Engine/World.h"
#include "Framework/Application/SlateApplication.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformProcess.h"
#include "HAL/PlatformTime.h"
#include "Logging/LogLevels.h"
#include "Logging/LogMacros.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/ConfigUtilities.h"
#include "Misc/CoreGlobals.h"
#include "Misc/PlayerTerminal.h"
#include "Modules/ModuleManager.h"
#include "Options.h"
#include "Process.h"
#include "UObject/ConfigCheck.h"

#include <cstdio>

DEFINE_LOG_CATEGORY_STATIC(LogHost, Log, All);

namespace
{
	/** Default frame rates, used if the engine's GetMaxTickRate() returns 0. */
	constexpr float PlayerTickRate = 60.f;
	constexpr float ServerTickRate = 30.f;
	/** Maximum length of a frame in seconds. After a longer pause, the game continues where it was. */
	constexpr double LongestFrame = 0.5;

	const FAutoConsoleCommand Quit(TEXT("quit"), TEXT("Saves and ends the game."),
		FConsoleCommandDelegate::CreateLambda([] { RequestEngineExit(TEXT("quit was typed")); }));

	/** Stores the last error that is logged while this object lives. */
	class FLastError final : public FOutputDevice
	{
	public:
		FLastError() { GLog->AddOutputDevice(this); }
		~FLastError() override { GLog->RemoveOutputDevice(this); }

		void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName&) override
		{
			if (verbosity == ELogVerbosity::Error)
			{
				Text = text;
			}
		}
		const FString& GetText() const { return Text; }

	private:
		FString Text;
	};

	/** Returns false if a module of the game is missing. */
	bool LoadGameModules()
	{
		TArray<FString> names;
		GConfig->GetArray(TEXT("Host"), TEXT("Modules"), names, GEngineIni);
		for (const FString& name : names)
		{
			if (!FModuleManager::Get().LoadModule(FName(*name)))
			{
				UE_LOG(LogHost, Error,
					TEXT("The module %s of the game cannot be loaded. The lines above say why. Build the project again"), *name);
				return false;
			}
		}
		return true;
	}

	void RunConsoleLine(const FString& line, FConsole& console)
	{
		UWorld* const world = GWorld;
		ULocalPlayer* const player = GEngine->GetFirstGamePlayer(world);
		if (!(player ? player->Exec(world, *line, console) : GEngine->Exec(world, *line, console)))
		{
			console.Logf(TEXT("There is no command \"%s\". \"Help all\" lists all commands%s"), *line,
				player ? TEXT(". To press a key or write a text in the game, begin with \"Press\"") : TEXT(""));
		}
	}

	/**
	 * Measures frames and limits the frame rate. With a `fixedStep`, game time advances by that many seconds per frame, without waiting.
	 */
	class FFrameClock
	{
	public:
		explicit FFrameClock(double fixedStep) : FixedStep(fixedStep) {}

		double WaitForNextFrame()
		{
			if (FixedStep > 0.)
			{
				return FixedStep;
			}
			float rate = GEngine->GetMaxTickRate(float(LongestFrame));
			if (rate <= 0.f)
			{
				rate = IsRunningDedicatedServer() ? ServerTickRate : PlayerTickRate;
			}
			const double due = Last + 1. / rate;
			const double now = FPlatformTime::Seconds();
			if (now < due)
			{
				FPlatformProcess::Sleep(float(due - now));
			}
			const double start = FPlatformTime::Seconds();
			const double passed = start - Last;
			Last = start;
			return FMath::Min(passed, LongestFrame);
		}

	private:
		const double FixedStep;
		double Last = FPlatformTime::Seconds();
	};

	void PlayUntilExit(const FHostOptions& options, FConsole& console)
	{
		FFrameClock clock(options.FixedStep);
		double played = 0.;
		// If the game cannot be saved, it continues until `quit` is typed again. At the end of the input, nobody could do this, so the game
		// ends in any case.
		bool isQuitLastLine = false;
		const auto quitAtEndOfInput = [&]
		{
			const bool isEnd = isQuitLastLine && !IsEngineExitRequested() && console.HasEnded();
			if (isEnd)
			{
				RequestEngineExit(TEXT("quit was typed"));
			}
			return isEnd;
		};
		const auto run = [&](const FString& line)
		{
			if (line.IsEmpty())
			{
				return;
			}
			isQuitLastLine = line.Equals(TEXT("quit"), ESearchCase::IgnoreCase);
			if (!quitAtEndOfInput())
			{
				RunConsoleLine(line, console);
			}
		};
		for (const FString& command : options.Commands)
		{
			run(command.TrimStartAndEnd());
		}
		while (!IsEngineExitRequested())
		{
			const double delta = clock.WaitForNextFrame();
			for (FString line; console.ReadLine(line);)
			{
				run(line);
			}
			quitAtEndOfInput();
			GEngine->Tick(float(delta), false);
			played += delta;
			if (const char* const signal = HostProcess::GetEndSignal())
			{
				RequestEngineExit(*FString::Printf(TEXT("SIG%S"), signal));
			}
			else if (options.PlayFor > 0. && played >= options.PlayFor)
			{
				RequestEngineExit(TEXT("the time of -PlayFor is over"));
			}
		}
		UE_LOG(LogHost, Display, TEXT("Played for %.0f s"), played);
	}
}

int main(int argc, char** argv)
{
	HostProcess::Prepare();
	FString error;
	const FHostOptions options = FHostOptions::Read(argc, argv, error);
	if (!error.IsEmpty())
	{
		fprintf(stderr, "%s\nAll switches: ./run --help\n", TCHAR_TO_UTF8(*error));
		return 2;
	}
	if (options.ShowHelp)
	{
		printf("%s", TCHAR_TO_UTF8(*FHostOptions::GetHelp()));
		return 0;
	}
	FProcessFacts::Get().IsDedicatedServer = options.DedicatedServer;
	FProcessFacts::Get().RunsInRealTime = options.FixedStep <= 0.;
	const TUniquePtr<FConsole> console = FConsole::Start(options.DedicatedServer);

	if (!options.DedicatedServer)
	{
		// Creates the default objects first, because they must not use the application.
		FModuleManager::Get().OnLibraryLoaded().AddLambda(
			[]
			{
				ProcessNewlyLoadedUObjects();
				FSlateApplication::Create();
			});
	}
	if (!LoadGameModules())
	{
		return 1;
	}
	if (!options.DedicatedServer)
	{
		FSlateApplication::Create();
	}
	CheckConfiguration();
	UE::ConfigUtilities::ApplyCVarSettingsFromIni(TEXT("ConsoleVariables"), *GEngineIni, ECVF_SetBySystemSettingsIni);
	UE::Logging::ReportUnknownCategories();
	GEngine = UGameEngine::Create();
	GEngine->Init(nullptr);
	FString refusal;
	{
		const FLastError error;
		GEngine->Start();
		refusal = GExitCode != 0 ? error.GetText() : FString();
	}
	if (!IsEngineExitRequested())
	{
		UE_LOG(LogHost, Display, TEXT("Running. Type \"Help\" for the commands, or \"quit\" to save and exit"));
		PlayUntilExit(options, *console);
	}
	GEngine->PreExit();
	GIsRunning = false;
	WaitForBackgroundTasks();
	FModuleManager::Get().ShutdownModules();
	// Repeats why the start failed, because people look at the end of the log first. The terminal has already shown it.
	const FScopedLogOnly scope;
	UE_CLOG(!refusal.IsEmpty(), LogHost, Error, TEXT("%s"), *refusal);
	return GExitCode;
}
