#include "CommonSessionSubsystem.h"
#include "CommonUserSubsystem.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameplayEvents.h"
#include "Framework/QPGameSession.h"
#include "Framework/QPGameState.h"
#include "Framework/QPWorldSettings.h"
#include "GameFramework/PlayerState.h"
#include "HAL/FileManager.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPFailedLoadMessage.h"
#include "Interface/QPGameInUseMessage.h"
#include "Interface/QPOtherMapMessage.h"
#include "Kismet/GameplayStatics.h"
#include "LocalUserInfo.h"
#include "Misc/CoreGlobals.h"
#include "Online/QPChatManager.h"
#include "Player/QPPlayerController.h"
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

// Starting a world from a save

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
	else
	{
		if (UGameplayStatics::HasOption(options, ContinueOption))
		{
			ChooseNewestSave(UGameplayStatics::ParseOption(options, ContinueOption));
		}
		if (mLoadData.SaveName.IsEmpty() && settings && !settings->GetDefaultSave().IsEmpty())
		{
			mLoadData.IsBundled = true;
			mLoadData.SaveName = settings->GetDefaultSave();
		}
	}
	if (!saveSystem || mLoadData.SaveName.IsEmpty() || !mLoadData.Failure.IsEmpty())
	{
		return;
	}
	// Waits, because the save of the previous world may not be written completely yet.
	UQPSaveSession::WaitForFiles();
	FSaveHeader save;
	FString missing;
	{
		const auto guard = UQPSaveSystem::UseBundledSavesMeanwhile(mLoadData.IsBundled);
		mLoadData.IsLoadingSave = saveSystem->SaveGameExistsSync(mLoadData.SaveName);
		missing = mLoadData.IsLoadingSave ? FString() : saveSystem->ExplainMissingSave(mLoadData.SaveName);
	}
	if (!mLoadData.IsLoadingSave)
	{
		if (IsOfDedicatedServer() && !mLoadData.IsBundled)
		{
			Fail(UQPFailedLoadMessage::StaticClass(), missing);
		}
		else
		{
			UE_LOG(LogSave, Warning, TEXT("%s: a new game begins"), *missing);
		}
	}
	else if (!mLoadData.IsBundled && saveSystem->LoadSaveGameHeaderSync(mLoadData.SaveName, save, mLoadData.IsInCommon))
	{
		const bool isNewest = !UGameplayStatics::HasOption(options, LoadGameOption);
		const FString problem = UQPSaveSystem::ExplainOtherMap(save, GetWorld()->GetPackage()->GetName(), isNewest);
		if (problem.IsEmpty())
		{
			HoldGame(save.SessionName);
			UE_CLOG(!isNewest, LogSave, Display, TEXT("The game '%s' goes on with the save '%s'"), *save.SessionName,
				*mLoadData.SaveName);
		}
		else
		{
			Fail(UQPOtherMapMessage::StaticClass(), problem);
		}
	}
}

/**
 * Finds the newest save of a game that is not damaged. For a new game, out_save keeps its empty name.
 *
 * Returns an error message if there are saves, but the game cannot continue from them.
 */
static FString FindNewestSave(UWorld* world, const FString& sessionName, FSaveHeader& out_save)
{
	if (!AQPGameMode::IsSoundSessionName(sessionName))
	{
		return FString::Printf(TEXT("'%s' is not a valid name for a game. Use letters, digits and spaces"), *sessionName);
	}
	UQPSaveSession::WaitForFiles();
	TArray<FString> folders;
	UQPSaveSystem::GetSourceSaveDirectoriesPaths(world, folders);
	FString problem;
	const auto reportDamage = [&problem](const FString& file)
	{
		problem = FQPSavePlatform::ExplainFailedLoad(file);
		UE_LOG(LogSave, Error, TEXT("%s"), *problem);
	};
	for (const FString& file : FQPSavePlatform::FindAutosaves(folders, sessionName))
	{
		if (!TUniquePtr<FArchive>(IFileManager::Get().CreateFileReader(*file)))
		{
			return FString::Printf(TEXT("Cannot read %s, which may be the newest save of the game '%s'. Make the account that "
										"runs the game the owner of this file, or remove the file"),
				*file, *sessionName);
		}
		// Without a header, the file is not among the saves below.
		FSaveHeader header;
		if (!UQPSaveSession::ReadFileHeader(file, header))
		{
			reportDamage(file);
		}
	}
	// Tries only the newest saves. If all are damaged, a person should decide whether to continue from a much older one.
	constexpr int32 numTries = 3;
	const TArray<FSaveHeader> saves = FQPSavePlatform::FindSavesOfGame(folders, sessionName);
	for (int32 index = 0; index < FMath::Min(saves.Num(), numTries); ++index)
	{
		const FSaveHeader& save = saves[index];
		FString file;
		UQPSaveSystem::GetAbsolutePathForSaveGame(
			world, save.SaveName, file, save.SaveLocationInfo != ESaveLocationInfo::SLI_Default);
		if (UQPSaveSession::IsFileSound(file))
		{
			out_save = save;
			return FString();
		}
		reportDamage(file);
	}
	return problem.IsEmpty() ? FString() : problem + TEXT(". Load another one");
}

void AQPGameMode::ChooseNewestSave(const FString& sessionName)
{
	// Locks the session first. Otherwise, another process that runs the same session could write newer saves in the meantime.
	HoldGame(sessionName);
	FSaveHeader save;
	const FString problem = FindNewestSave(GetWorld(), sessionName, save);
	if (!problem.IsEmpty())
	{
		Fail(UQPFailedLoadMessage::StaticClass(), problem);
	}
	else if (!save.SaveName.IsEmpty())
	{
		mLoadData.SaveName = save.SaveName;
		mLoadData.IsInCommon = save.SaveLocationInfo != ESaveLocationInfo::SLI_Default;
		UE_LOG(LogSave, Display, TEXT("The game '%s' goes on with its newest save, '%s'"), *sessionName, *save.SaveName);
	}
	else
	{
		mSaveSessionName = sessionName;
		UE_LOG(LogSave, Display, TEXT("There is no save of the game '%s' yet, so a new game starts"), *sessionName);
	}
}

void AQPGameMode::LoadChosenSave()
{
	const FString newSessionName = mSaveSessionName;
	if (mLoadData.IsLoadingSave && mLoadData.Failure.IsEmpty() && mSaveSession)
	{
		const auto guard = UQPSaveSystem::UseBundledSavesMeanwhile(mLoadData.IsBundled);
		if (!mSaveSession->LoadGame(mLoadData.SaveName, mLoadData.IsInCommon))
		{
			FString file;
			UQPSaveSystem::GetAbsolutePathForSaveGame(GetWorld(), mLoadData.SaveName, file, mLoadData.IsInCommon);
			Fail(UQPFailedLoadMessage::StaticClass(), FQPSavePlatform::ExplainFailedLoad(file) + TEXT(". Load another one"));
		}
	}
	if (mLoadData.IsBundled)
	{
		// Each new game needs its own name. With the name in the save, all games on this map would overwrite each other's autosaves.
		mSaveSessionName = newSessionName;
	}
	HoldGame(mSaveSessionName);
	if (!mLoadData.Failure.IsEmpty())
	{
		mLoadData.IsLoadingSave = false;
		if (mSaveSession)
		{
			mSaveSession->SetAutoSaveEnabled(false); // this world ends immediately
		}
		// Clears the name, because this world must not replace the autosaves of the session that could not be loaded.
		mSaveSessionName.Empty();
		GEngine->BroadcastTravelFailure(GetWorld(), ETravelFailure::LoadMapFailure, mLoadData.Failure);
	}
	GetWorld()->OnActorsInitialized.AddWeakLambda(this,
		[this](const FActorsInitializedParams&)
		{
			if (mSaveSession)
			{
				mSaveSession->RoutePostLoadGame();
			}
		});
}

bool AQPGameMode::IsOfDedicatedServer() const
{
	return GetGameInstance() && GetGameInstance()->IsDedicatedServerInstance();
}

void AQPGameMode::HoldGame(const FString& sessionName)
{
	if (mSaveSession && mLoadData.Failure.IsEmpty() && !mSaveSession->HoldGame(sessionName))
	{
		Fail(UQPGameInUseMessage::StaticClass(), FString::Printf(TEXT("The game '%s' is already played by another program. If no "
																	  "other program runs, make the account that runs the "
																	  "game the owner of the files in SaveGames_locks"),
													 *sessionName));
	}
}

void AQPGameMode::CheckSaveFolder()
{
	const FString folder = FQPSavePlatform::GetCommonSaveDirectoryPath(GetWorld());
	if (IsOfDedicatedServer() && mSaveSession->IsAutosaveOn() && !FQPSavePlatform::CanWriteTo(folder))
	{
		// If the folder exists, it was probably copied from another account. Otherwise, it could not be created.
		const TCHAR* const cure = IFileManager::Get().DirectoryExists(*folder)
									  ? TEXT("Make the account that runs the game the owner of this folder")
									  : TEXT("Give the account that runs the game a home directory, or set XDG_CONFIG_HOME");
		Fail(UQPFailedLoadMessage::StaticClass(),
			FString::Printf(TEXT("Cannot save games in %s: no write permission. %s"), *folder, cure));
	}
}

void AQPGameMode::Fail(TSubclassOf<UQPErrorMessage> message, const FString& reason)
{
	if (mLoadData.Failure.IsEmpty())
	{
		mLoadData.Failure = reason;
		mLoadData.FailureMessage = message;
	}
}

void AQPGameMode::LeaveFailedGame()
{
	UQPGameInstance* const game = Cast<UQPGameInstance>(GetGameInstance());
	if (game && game->IsDedicatedServerInstance())
	{
		UE_LOG(LogSave, Error, TEXT("%s"), *mLoadData.Failure);
		RequestEngineExit(TEXT("the game could not begin"), EXIT_FAILURE);
	}
	else if (game)
	{
		game->PushError(mLoadData.FailureMessage);
	}
}

static FString ExplainWhyNotToTravel(const FURL& url, UWorld* world)
{
	const UQPSaveSystem* const saveSystem = UQPSaveSystem::Get(world);
	FString map = url.Map;
	if (!GEngine->MakeSureMapNameIsValid(map))
	{
		return FString::Printf(TEXT("There is no map '%s'"), *url.Map);
	}
	const UGameInstance* const game = world->GetGameInstance();
	if (game && game->IsDedicatedServerInstance() && map == FURL(nullptr, *GEngine->GameDefaultMap, TRAVEL_Absolute).Map)
	{
		// In the main menu, a server has no admins. So nobody could make it load a game again.
		return TEXT("A server cannot go to the main menu");
	}
	FString saveName = url.GetOption(*AQPGameMode::LoadGameOption, TEXT(""));
	bool isInCommon = url.HasOption(*AQPGameMode::LoadFromCommonOption);
	const bool isNewest = saveName.IsEmpty();
	if (isNewest && url.HasOption(*AQPGameMode::ContinueOption))
	{
		FSaveHeader save;
		const FString problem = FindNewestSave(world, url.GetOption(*AQPGameMode::ContinueOption, TEXT("")), save);
		if (!problem.IsEmpty())
		{
			return problem;
		}
		saveName = save.SaveName;
		isInCommon = save.SaveLocationInfo != ESaveLocationInfo::SLI_Default;
	}
	return saveSystem && !saveName.IsEmpty() ? saveSystem->ExplainWhyNotToLoad(saveName, url.Map, isInCommon, isNewest)
											 : FString();
}

void AQPGameMode::ProcessServerTravel(const FString& url, bool absolute)
{
	// Checks the new world first, because the current world is lost as soon as players are travelling.
	const FString problem = mIsMainMenu ? FString() : ExplainWhyNotToTravel(FURL(nullptr, *url, TRAVEL_Absolute), GetWorld());
	if (problem.IsEmpty())
	{
		Super::ProcessServerTravel(url, absolute);
		return;
	}
	GEngine->BroadcastTravelFailure(
		GetWorld(), ETravelFailure::ServerTravelFailure, problem + TEXT(". The current game continues"));
	if (AQPPlayerControllerBase* const admin = AQPGameSession::GetRunningAdmin())
	{
		admin->ClientMessage(TEXT("Server: ") + problem);
	}
	TellHost(problem);
}

void AQPGameMode::TellHost(const FString& problem) const
{
	AQPChatManager::TellPlayer(GetGameInstance()->GetFirstLocalPlayerController(), problem);
}

// Saved data of the game mode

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

// Console commands for saving

void AQPGameMode::TriggerWorldSave(const FString& saveName)
{
	AQPPlayerControllerBase* const admin = AQPGameSession::GetRunningAdmin();
	if (mSaveSession && admin)
	{
		// Sends the result to the admin, who cannot read the server's log.
		const auto tell = [admin, saveName](bool success, const FText& error, void*)
		{
			admin->ClientMessage(success ? FString::Printf(TEXT("Server: The game is saved as %s"), *saveName)
										 : FString::Printf(TEXT("Server: %s"), *error.ToString()));
		};
		mSaveSession->SaveGame(saveName, FOnSaveGameComplete::CreateWeakLambda(admin, tell));
	}
	else if (mSaveSession)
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

// Other console commands for the host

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
		UE_LOG(LogGame, Display, TEXT("Session ID: %s"), *sessions->OnlineSessionIdToString(session->GetSessionId()));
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

// Daily restart, at an hour that the host chooses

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
		// RebootSession saves the game, so it has to wait until the current save is finished.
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
	const auto travel = [this, saveName](bool success, const FText& error, void*)
	{
		if (success && GetMatchState() != MatchState::LeavingMap)
		{
			GetWorld()->ServerTravel(BuildRestartSessionURL(saveName), true, false);
		}
		// If saving has failed or the travel was refused, tries again later.
		if (GetMatchState() != MatchState::LeavingMap)
		{
			constexpr double minutesToNextTry = 10.0;
			UE_LOG(LogGame, Warning, TEXT("Failed to auto save the game to reboot the session: %s. Another try follows"),
				*error.ToString());
			mIsRebootPending = false;
			mSessionRestartTime = FDateTime::Now() + FTimespan::FromMinutes(minutesToNextTry);
		}
	};
	mSaveSession->SaveGame(saveName, FOnSaveGameComplete::CreateWeakLambda(this, travel), nullptr, ESaveKind::Restart);
}

FString AQPGameMode::GetRestartSessionSaveName() const
{
	static const FString suffix(TEXT("_continue"));
	FString name = mLoadData.IsLoadingSave ? mLoadData.SaveName : mSaveSessionName;
	if (!mLoadData.IsLoadingSave || !name.EndsWith(suffix))
	{
		name += suffix;
	}
	// Adds further suffixes while a write-protected save has this name, because such a save cannot be replaced.
	FString file;
	while (UQPSaveSystem::GetAbsolutePathForSaveGame(GetWorld(), name, file) && FQPSavePlatform::IsSaveReadOnly(file))
	{
		name += suffix;
	}
	return name;
}

FString AQPGameMode::BuildRestartSessionURL(const FString& saveName) const
{
	FURL url = GetWorld()->URL;
	url.Portal.Empty();
	// All players receive this URL. Removes secret and temporary options. Keeps "listen", so that players can join again.
	const FString listen(TEXT("listen"));
	for (const FString& option : MapOptionsToNeverSave)
	{
		if (option != listen)
		{
			url.RemoveOption(*option);
		}
	}
	url.AddOption(*FString::Printf(TEXT("%s=%s"), *LoadGameOption, *saveName));
	return url.ToString();
}
