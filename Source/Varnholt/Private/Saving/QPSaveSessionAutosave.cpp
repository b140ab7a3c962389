#include "Async/Async.h"
#include "Engine/World.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Misc/CommandLine.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Parse.h"
#include "Misc/Variant.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Settings/QPLocalDevSettings.h"
#include "Settings/QPNotificationSettings.h"
#include "TimerManager.h"
#include "UObject/Package.h"
#include "VarnholtLog.h"

void UQPSaveSession::SetupAutosave()
{
	static const TCHAR* const offSwitch = TEXT("NoAutoSave");
	if (FParse::Param(FCommandLine::Get(), offSwitch))
	{
		UE_LOG(LogSave, Log, TEXT("Autosave are disabled by flag: %s"), offSwitch);
		return;
	}
	const UWorld* const world = GetWorld();
	FTimerManager& timers = world->GetTimerManager();
	const bool isWorldSaved =
		world->WorldType == EWorldType::Game || (world->IsPlayInEditor() && UQPLocalDevSettings::Get()->mEnableAutoSaveInPIE);
	if (mAutosaveEnabled && mAutosaveInterval > 0.f && isWorldSaved)
	{
		timers.SetTimer(mAutosaveTimer, this, &ThisClass::Autosave, mAutosaveInterval);
		CheckAutoSaveNotificationTimer();
	}
	else
	{
		timers.ClearTimer(mAutosaveTimer);
		timers.ClearTimer(mNotificationTimer);
		UE_LOG(LogSave, Log, TEXT("Autosave disabled"));
	}
}

void UQPSaveSession::Autosave()
{
	const AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>();
	if (!gameMode)
	{
		return;
	}
	if (!mIsSaving)
	{
		int32 id = 0;
		SaveGame(GenerateAutosaveName(id, gameMode->GetSaveSessionName()), FOnSaveGameComplete(), nullptr, ESaveKind::Autosave);
	}
	SetupAutosave();
}

bool UQPSaveSession::IsAutosaveOn() const
{
	return GetWorld()->GetTimerManager().TimerExists(mAutosaveTimer);
}

void UQPSaveSession::AutosaveBeforeExit()
{
	SaveBeforeEnd(FString());
}

void UQPSaveSession::AutosaveBeforeLeaving(const FString& nextSave)
{
	// No autosave is needed if `nextSave` was just written for a restart.
	if (nextSave.IsEmpty() || nextSave != mRestartSaveName)
	{
		SaveBeforeEnd(nextSave);
	}
}

FString UQPSaveSession::SaveBeforeCommand(const FString& command)
{
	constexpr double SecondsToRepeat = 30.;
	const double* const refusal = mRefusedCommands.Find(command);
	const bool isRepeated = refusal && GetWorld()->GetRealTimeSeconds() - *refusal < SecondsToRepeat;
	// The second time, the world is saved only when it ends, as after a signal.
	if (isRepeated || !SaveBeforeEnd(FString()))
	{
		return FString();
	}
	const FText error = WaitForFiles();
	if (error.IsEmpty())
	{
		// The world ends in the next frame, and needs no other save then. If it does not end, for example because there is no main menu, it
		// is saved as usual.
		mNextFrameToSave = GFrameCounter + 2;
		return FString();
	}
	// At the end of the frame, because the player may have typed the command again while the game was being saved.
	AsyncTask(ENamedThreads::GameThread,
		[session = TWeakObjectPtr<UQPSaveSession>(this), command]
		{
			if (session.IsValid())
			{
				session->mRefusedCommands.Add(command, session->GetWorld()->GetRealTimeSeconds());
			}
		});
	return FString::Printf(TEXT("%s. So the game continues. To end it without saving, type \"%s\" again within %.0f seconds"),
		*error.ToString(), *command, SecondsToRepeat);
}

/** Returns the text in single quotes, in which shells expand nothing. */
static FString QuoteForShell(const FString& text)
{
	return TEXT("'") + text.Replace(TEXT("'"), TEXT("'\\''")) + TEXT("'");
}

/** Returns the command with which the player can continue the game. */
static FString GetCommandToContinue(const UWorld& world, const FString& game)
{
	// The URL also contains "listen" if nobody could join because another program used the port.
	const TCHAR* const listen = world.URL.HasOption(TEXT("listen")) ? TEXT("?listen") : TEXT("");
	const FString place = UQPSaveSystem::SanitizeMapName(world.GetPackage()->GetName()) + listen + TEXT("?continue=") + game;
	FString command = TEXT("./run ") + QuoteForShell(place);
	// Under another name, the player would begin anew. At another port, friends would not find the game.
	for (const TCHAR* const name : {TEXT("-Login="), TEXT("-port=")})
	{
		FString value;
		if (FParse::Value(FCommandLine::Get(), name, value))
		{
			command += TEXT(" ") + (name + QuoteForShell(value));
		}
	}
	return command;
}

bool UQPSaveSession::SaveBeforeEnd(const FString& nextSave)
{
	const AQPGameMode* const gameMode = GetWorld() ? GetWorld()->GetAuthGameMode<AQPGameMode>() : nullptr;
	if (!gameMode || !gameMode->HasActorBegunPlay() || GetWorld()->GetTimeSeconds() <= 0.f || !IsAutosaveOn() ||
		GFrameCounter < mNextFrameToSave)
	{
		return false;
	}
	const FString& game = gameMode->GetSaveSessionName();
	UE_LOG(LogSave, Display, TEXT("The game is saved before it ends"));
	// `?continue=` cannot contain "#", because a URL ends there.
	if (!IsRunningDedicatedServer() && !game.Contains(TEXT("#")))
	{
		// The command is logged on its own, because the player's terminal does not wrap lines that begin with "./run".
		UE_LOG(LogSave, Display, TEXT("To continue it later, start the program with:"));
		UE_LOG(LogSave, Display, TEXT("%s"), *GetCommandToContinue(*GetWorld(), game));
	}
	int32 id = 0;
	SaveWorld(GenerateAutosaveName(id, game), ESaveKind::Autosave, false, nextSave);
	return true;
}

static FString MakeAutosaveName(const FString& sessionName, int32 id)
{
	return FString::Printf(TEXT("%s_autosave_%d"), *sessionName, id);
}

TArray<FString> UQPSaveSession::GetAutosaveNames(const FString& firstChoice, const FString& nextSave) const
{
	const FString& sessionName = GetWorld()->GetAuthGameMode<AQPGameMode>()->GetSaveSessionName();
	TArray<FString> names = {firstChoice};
	// Adds the names of all rotating autosaves. If all these files are write-protected, continues with higher numbers.
	bool areAllKept = true;
	for (int32 id = 0; areAllKept || id % GetNumRotatingAutosaves() != 0; ++id)
	{
		const FString name = MakeAutosaveName(sessionName, id);
		FString file;
		areAllKept &= UQPSaveSystem::GetAbsolutePathForSaveGame(GetWorld(), name, file) && FQPSavePlatform::IsSaveReadOnly(file);
		names.AddUnique(name);
	}
	names.Remove(nextSave);
	return names.IsEmpty() ? TArray<FString>{MakeAutosaveName(sessionName, GetNumRotatingAutosaves())} : names;
}

FString UQPSaveSession::GenerateAutosaveName(int32& id, const FString& sessionName)
{
	if (AQPGameMode* const gameMode = GetWorld()->GetAuthGameMode<AQPGameMode>())
	{
		id = gameMode->GenerateNextAutoSaveId();
	}
	return MakeAutosaveName(sessionName, id);
}

uint8 UQPSaveSession::GetNumRotatingAutosaves() const
{
	return FMath::Max<uint8>(uint8(mNumRotatingAutosaves), 1);
}

void UQPSaveSession::SetAutoSaveEnabled(bool isEnabled)
{
	if (mAutosaveEnabled != isEnabled)
	{
		mAutosaveEnabled = isEnabled;
		SetupAutosave();
	}
}

void UQPSaveSession::SetAutosaveInterval(int32 seconds)
{
	if (float(seconds) == mAutosaveInterval)
	{
		return;
	}
	const FTimerManager& timers = GetWorld()->GetTimerManager();
	const bool isNotificationPending = timers.TimerExists(mNotificationTimer) && !timers.IsTimerPaused(mNotificationTimer);
	const bool wasOff = FMath::IsNearlyZero(mAutosaveInterval);
	mAutosaveInterval = float(seconds);
	// If the last warning was already shown, the next autosave keeps its old time.
	if (isNotificationPending || wasOff)
	{
		SetupAutosave();
	}
}

void UQPSaveSession::OnAutosaveIntervalUpdated(const FString&, const FVariant& value)
{
	SetAutosaveInterval(int32(value.GetValue<float>()));
}

void UQPSaveSession::CheckAutoSaveNotificationTimer()
{
	FTimerManager& timers = GetWorld()->GetTimerManager();
	const bool isNotificationDue = timers.TimerExists(mNotificationTimer) && !timers.IsTimerPaused(mNotificationTimer) &&
								   timers.GetTimerRemaining(mNotificationTimer) == 0.f;
	AQPGameState* const gameState = GetWorld()->GetGameState<AQPGameState>();
	if (isNotificationDue && gameState)
	{
		gameState->BroadcastAutoSaveTimeNotification(mNotificationLead);
	}

	const float remaining = timers.GetTimerRemaining(mAutosaveTimer);
	float lead = -1.f;
	for (const float timing : GetDefault<UQPNotificationSettings>()->mAutoSaveNotificationTimings)
	{
		lead = timing < remaining ? FMath::Max(lead, timing) : lead;
	}
	if (lead > 0.f)
	{
		mNotificationLead = lead;
		timers.SetTimer(mNotificationTimer, this, &ThisClass::CheckAutoSaveNotificationTimer, remaining - lead);
	}
}
