#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPWorldSettings.h"
#include "GameFramework/PlayerState.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPFailedLoadMessage.h"
#include "Kismet/GameplayStatics.h"
#include "LocalUserInfo.h"
#include "Misc/CoreGlobals.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/Archive.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPNotificationSettings.h"
#include "SignalrySubsystem.h"
#include "VarnholtLog.h"

#include <cstdlib>

static TAutoConsoleVariable<float> MinimumDedicatedServerUptime(TEXT("QPGameMode.MinimumDedicatedServerUptimeBeforeRestart"),
	30.f,
	TEXT("Minimum uptime the current save game should have before it can be automatically restarted, in minutes. This value is "
		 "for "
		 "Dedicated Servers."));
static TAutoConsoleVariable<float> MinimumGameUptime(TEXT("QPGameMode.MinimumGameUptimeBeforeRestart"), 720.f,
	TEXT("Minimum uptime the current save game should have before it can be automatically restarted, in minutes. This value is "
		 "for "
		 "Single Player/Listen Server."));

// A world begins with a save.

void AQPGameMode::ChooseSave(const FString& options)
{
	UQPSaveSystem::SetUseBundledSaves(false);
	mLoadData = FGameModeLoadData();
	const UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(GetWorld());
	const AQPWorldSettings* const settings = AQPWorldSettings::Get(this);
	if (UGameplayStatics::HasOption(options, LoadGameOption))
	{
		mLoadData.SaveName = UGameplayStatics::ParseOption(options, LoadGameOption);
		mLoadData.IsInCommon = UGameplayStatics::HasOption(options, LoadFromCommonOption);
	}
	else if (settings && !settings->GetDefaultSave().IsEmpty())
	{
		UQPSaveSystem::SetUseBundledSaves(true);
		mLoadData.SaveName = settings->GetDefaultSave();
	}
	mLoadData.IsLoadingSave = saveSystem && !mLoadData.SaveName.IsEmpty() && saveSystem->SaveGameExistsSync(mLoadData.SaveName);
	UE_CLOG(!mLoadData.SaveName.IsEmpty() && !mLoadData.IsLoadingSave, LogSave, Warning,
		TEXT("There is no save '%s': a new game begins"), *mLoadData.SaveName);
}

void AQPGameMode::LoadChosenSave()
{
	if (mLoadData.IsLoadingSave && mSaveSession && !mSaveSession->LoadGame(mLoadData.SaveName, mLoadData.IsInCommon))
	{
		mLoadData.IsLoadingSave = false;
		mLoadData.HasFailed = true;
		mSaveSession->SetAutoSaveEnabled(false); // this world only ends
		// The travel URL may hold the name of the session that the save belongs to, whose autosaves are needed now.
		mSaveSessionName = UQPSaveSystem::Get(GetWorld())->GenerateNewSessionName(GetWorld());
		GEngine->BroadcastTravelFailure(GetWorld(), ETravelFailure::LoadMapFailure,
			FString::Printf(TEXT("The save '%s' is damaged and was left as it is. Load another one"), *mLoadData.SaveName));
	}
	UQPSaveSystem::SetUseBundledSaves(false);
	GetWorld()->OnActorsInitialized.AddWeakLambda(this,
		[this](const FActorsInitializedParams&)
		{
			if (mSaveSession)
			{
				mSaveSession->RoutePostLoadGame();
			}
		});
}

void AQPGameMode::LeaveFailedGame()
{
	UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance());
	if (game && game->IsDedicatedServerInstance())
	{
		RequestEngineExit(*FString::Printf(TEXT("the save '%s' could not be loaded"), *mLoadData.SaveName), EXIT_FAILURE);
	}
	else if (game)
	{
		game->PushError(UQPFailedLoadMessage::StaticClass());
	}
}

// What the mode itself has in a save.

void AQPGameMode::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (archive.IsSaveGame())
	{
		TArray<TObjectPtr<APlayerState>> inactivePlayers;
		for (const TObjectPtr<APlayerState>& player : InactivePlayerArray)
		{
			if (IsValid(player.Get()))
			{
				inactivePlayers.AddUnique(player);
			}
		}
		archive << inactivePlayers;
		if (archive.IsLoading())
		{
			InactivePlayerArray.Empty();
			for (const TObjectPtr<APlayerState>& player : inactivePlayers)
			{
				if (player)
				{
					InactivePlayerArray.AddUnique(player);
				}
			}
		}
	}
}

void AQPGameMode::GatherDependencies_Implementation(TArray<UObject*>&)
{
	checkNoEntry();
}

uint8 AQPGameMode::GenerateNextAutoSaveId()
{
	check(mSaveSession);
	mLastAutoSaveId = uint8(mLastAutoSaveId + 1) % mSaveSession->GetNumRotatingAutosaves();
	return mLastAutoSaveId;
}

// Saving from the console.

void AQPGameMode::TriggerWorldSave(const FString& saveName)
{
	if (mSaveSession)
	{
		mSaveSession->SaveWorldImplementation(saveName);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("Couldn't save world as no SaveSession"));
	}
}

void AQPGameMode::TriggerBundledWorldSave(const FString& saveName)
{
	if (mSaveSession)
	{
		mSaveSession->BundledSaveWorldImplementation(saveName);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("Couldn't do bundled save world as no SaveSession"));
	}
}

// Other commands for the host.

static ULocalUserInfo* GetHostInfo(const UWorld* world)
{
	const UGameInstance* const game = world->GetGameInstance();
	const UCommonUserSubsystem* const users = UGameInstance::GetSubsystem<UCommonUserSubsystem>(game);
	return users ? users->GetUserInfoForLocalPlayer(game->GetFirstGamePlayer()) : nullptr;
}

void AQPGameMode::PrintSessionId()
{
	const ULocalUserInfo* const user = GetHostInfo(GetWorld());
	const USessionInformation* const session = user ? user->GetGameSession() : nullptr;
	if (session)
	{
		const UCommonSessionSubsystem* const sessions =
			UGameInstance::GetSubsystem<UCommonSessionSubsystem>(GetWorld()->GetGameInstance());
		UE_LOG(LogGame, Log, TEXT("Session ID: %s"), *sessions->OnlineSessionIdToString(session->GetSessionId()));
	}
}

void AQPGameMode::ShowInviteUI()
{
	if (ULocalUserInfo* const user = GetHostInfo(GetWorld()))
	{
		user->ShowExternalFriendsUI();
	}
}

void AQPGameMode::BuildFoundationsBro(int32 count)
{
	USignalrySubsystem::Tell(
		GetGameInstance(), QPGameplayEvents::FoundationPlaced, {GetWorld()->GetFirstPlayerController()}, FVariant(count));
}

// The restart that keeps clocks exact and servers fast: once a day, at an hour that the host chooses.

void AQPGameMode::RecalculateSessionRestartTime()
{
	const float minimumUptime = mDedicatedServerInterface ? MinimumDedicatedServerUptime.GetValueOnGameThread()
														  : MinimumGameUptime.GetValueOnGameThread();
	const FDateTime earliest = FMath::Max(mSessionStartTime + FTimespan::FromMinutes(minimumUptime), FDateTime::Now());
	const FTimespan day = FTimespan::FromDays(1);
	const UQPGameUserSettings* const settings = UQPGameUserSettings::GetQPGameUserSettings();
	mSessionRestartTime =
		earliest.GetDate() +
		(settings ? FTimespan::FromMinutes(settings->GetFloatOptionValue(TEXT("QP.ServerRestartTimeSlot"))) : day);
	while (mSessionRestartTime <= earliest)
	{
		mSessionRestartTime += day;
	}
}

void AQPGameMode::TickSessionRebootTimer()
{
	const FTimespan remaining = mSessionRestartTime - FDateTime::Now();
	if (remaining < FTimespan::Zero())
	{
		// Another save would have this one refused, and nobody would ask again before tomorrow.
		const bool isSaving = mSaveSession && mSaveSession->IsSaving();
		if (!isSaving && !Exchange(mIsRebootPending, true))
		{
			UE_LOG(LogGame, Display,
				TEXT("Session Restart Timer elapsed, rebooting the session to maintain clock stability/game performance."));
			RebootSession();
		}
		return;
	}
	const TArray<float>& timings = GetDefault<UQPNotificationSettings>()->mServerRestartNotificationTimings;
	if (timings.IsEmpty() || mNextRestartNotificationIndex < 0)
	{
		return;
	}
	mNextRestartNotificationIndex = FMath::Min(mNextRestartNotificationIndex, timings.Num() - 1);
	const float timing = timings[mNextRestartNotificationIndex];
	if (remaining.GetTotalSeconds() <= timing)
	{
		--mNextRestartNotificationIndex;
		if (AQPGameState* const gameState = GetGameState<AQPGameState>())
		{
			gameState->BroadcastServerRestartTimeNotification(timing);
		}
	}
}

void AQPGameMode::RebootSession()
{
	if (!mSaveSession)
	{
		return;
	}
	const FString saveName = GetRestartSessionSaveName();
	mSaveSession->SaveGame(saveName,
		FOnSaveGameComplete::CreateWeakLambda(this,
			[this, saveName](bool success, const FText& error, void*)
			{
				if (!success)
				{
					UE_LOG(LogGame, Warning, TEXT("Failed to auto save the game to reboot the session: %s"), *error.ToString());
				}
				else if (GetMatchState() != MatchState::LeavingMap)
				{
					GetWorld()->ServerTravel(BuildRestartSessionURL(saveName), true, false);
				}
			}));
}

FString AQPGameMode::GetRestartSessionSaveName() const
{
	static const FString suffix(TEXT("_continue"));
	if (!mLoadData.IsLoadingSave)
	{
		return mSaveSessionName + suffix;
	}
	return mLoadData.SaveName.EndsWith(suffix) ? mLoadData.SaveName : mLoadData.SaveName + suffix;
}

FString AQPGameMode::BuildRestartSessionURL(const FString& saveName) const
{
	FURL url = GetWorld()->URL;
	url.Portal.Empty();
	url.AddOption(*FString::Printf(TEXT("%s=%s"), *LoadGameOption, *saveName));
	url.RemoveOption(*LoadFromCommonOption);
	// All players are sent there. Who the host is, or by which key it talks to somebody, is not for them.
	url.RemoveOption(TEXT("ClientIdentity"));
	url.RemoveOption(TEXT("EncryptionToken"));
	return url.ToString();
}
