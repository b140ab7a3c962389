#include "Framework/QPGameEngine.h"

#include "AkAudioDevice.h"
#include "FactoryTick/QPBackgroundThread.h"
#include "Framework/QPGameMode.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/NetworkVersion.h"
#include "Misc/Parse.h"
#include "Saving/QPSaveSession.h"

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
	return mEngineCommonImp.Exec(world, command, output) || Super::Exec(world, command, output);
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
