#include "Framework/QPGameEngine.h"

#include "AkAudioDevice.h"
#include "Async/Async.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameSession.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/NetworkVersion.h"
#include "Misc/OutputDevice.h"
#include "Misc/Parse.h"
#include "Saving/QPSaveSession.h"
#include "VarnholtLog.h"

bool UQPGameEngine::IsLegacyConveyorRenderer = false;

void UQPGameEngine::SetUsingLegacyConveyorRenderer(bool isChosen)
{
	IsLegacyConveyorRenderer = isChosen || FParse::Param(FCommandLine::Get(), TEXT("UseLegacyConveyorBelts"));
}

/** Returns true if the player has chosen the legacy renderer. Reads the settings file, because the options are not loaded yet. */
static bool IsLegacyConveyorRendererStored()
{
	FString options;
	GConfig->GetString(TEXT("/Script/Varnholt.QPGameUserSettings"), TEXT("mIntValues"), options, GGameUserSettingsIni);
	return options.Contains(TEXT("\"conveyor.UseExperimental\", 0"), ESearchCase::IgnoreCase);
}

void UQPGameEngine::Init(IEngineLoop* engineLoop)
{
	mEngineCommonImp.Init(this, engineLoop);
	Super::Init(engineLoop);
	FNetworkVersion::SetProjectVersion(FApp::GetBuildVersion());
	SetUsingLegacyConveyorRenderer(IsLegacyConveyorRendererStored());
	// Removes the engine's handlers, because the game shows its own screen while levels are streamed.
	BeginStreamingPauseDelegate.Unbind();
	EndStreamingPauseDelegate.Unbind();
}

void UQPGameEngine::Tick(float deltaSeconds, bool idleMode)
{
	Super::Tick(deltaSeconds, idleMode);
	mEngineCommonImp.Tick(deltaSeconds);
}

bool UQPGameEngine::Exec(UWorld* world, const TCHAR* command, FOutputDevice& output)
{
	const TCHAR* arguments = command;
	UQPSaveSession* const session = world && FParse::Command(&arguments, TEXT("quit")) ? UQPSaveSession::Get(world) : nullptr;
	const bool isForAdmin = AQPGameSession::IsRunningForAdmin();
	const FString refusal = session ? session->SaveBeforeCommand(isForAdmin ? TEXT("Admin quit") : TEXT("quit")) : FString();
	if (refusal.IsEmpty())
	{
		return mEngineCommonImp.Exec(world, command, output) || Super::Exec(world, command, output);
	}
	if (isForAdmin)
	{
		output.Log(refusal);
	}
	else
	{
		// At the end of the frame, because a `quit` that is typed after this message has to end the game.
		AsyncTask(ENamedThreads::GameThread, [refusal] { UE_LOG(LogSave, Warning, TEXT("%s"), *refusal); });
	}
	return true;
}

bool UQPGameEngine::LoadMap(FWorldContext& context, FURL url, UPendingNetGame* pending, FString& error)
{
	if (!MakeSureMapNameIsValid(url.Map))
	{
		// The base class refuses the map, and the current world continues.
		return Super::LoadMap(context, url, pending, error);
	}
	if (UQPSaveSession* const session = context.World() ? UQPSaveSession::Get(context.World()) : nullptr)
	{
		session->AutosaveBeforeLeaving(url.GetOption(*AQPGameMode::LoadGameOption, TEXT("")));
	}
	if (FAkAudioDevice* const audio = FAkAudioDevice::Get())
	{
		audio->StopAllSounds(false);
	}
	FQPBackgroundThread::Shutdown(context.World());
	return Super::LoadMap(context, url, pending, error);
}
