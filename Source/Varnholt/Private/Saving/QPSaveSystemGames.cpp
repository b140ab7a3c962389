#include "CommonSessionSubsystem.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPDedicatedServerInterface.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "GameFramework/PlayerController.h"
#include "Misc/Guid.h"
#include "Online/QPSessionInformationModel.h"
#include "Online/QPSessionSettings.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "SessionMigrationSequence.h"
#include "Settings/QPNewGameSettings.h"
#include "VarnholtLog.h"

// Starting, loading, saving and deleting games from menus

TDelegate<ESaveModCheckResult(const FSaveHeader& save, FText& out_message)> UQPSaveSystem::CheckModdedSaveCompatibilityDelegate;

// Starting, loading and saving

USessionMigrationSequence* UQPSaveSystem::CreateNewGame(const FString& SessionName, const FSoftObjectPath& MapAssetName,
	const FCreateNewGameParameters& CreateNewGameParameters, APlayerController* Player)
{
	FCreateNewGameParameters parameters = CreateNewGameParameters;
	parameters.InitialCustomSessionSettings = UQPSessionInformationModel::GetInitialSessionSettingsForNewGame(
		SessionName, IsValid(parameters.AdvancedGameSettings.GetObject()));
	return CreateSessionAndTravelToMap(SessionName, MapAssetName, parameters, Player);
}

/** Returns the options of the saved game. Leaves out those that a save must not set, because it may come from another player. */
static TMap<FString, FString> ReadMapOptions(const FSaveHeader& save)
{
	TMap<FString, FString> options;
	// The last "#" in a URL ends the options. Adds one, because the options themselves may contain "#".
	const FURL url(nullptr, *(save.MapOptions + TEXT("#")), TRAVEL_Absolute);
	for (const FString& option : url.Op)
	{
		FString key = option;
		FString value;
		option.Split(TEXT("="), &key, &value);
		const bool isNameOfHost = key == TEXT("Name");
		if (!isNameOfHost && !AQPGameMode::MapOptionsToNeverSave.Contains(key))
		{
			options.Add(key, value);
		}
	}
	return options;
}

USessionMigrationSequence* UQPSaveSystem::LoadSaveFile(
	const FSaveHeader& SaveGame, const FLoadSaveFileParameters& LoadSaveFileParameters, APlayerController* Player)
{
	FCreateNewGameParameters parameters;
	parameters.ExtraOptions = ReadMapOptions(SaveGame);
	parameters.ExtraOptions.Add(AQPGameMode::LoadGameOption, SaveGame.SaveName);
	if (SaveGame.SaveLocationInfo != ESaveLocationInfo::SLI_Default)
	{
		parameters.ExtraOptions.Add(AQPGameMode::LoadFromCommonOption, FString());
	}
	if (LoadSaveFileParameters.bEnableAdvancedGameSettings)
	{
		parameters.ExtraOptions.Add(AQPGameMode::EnableAdvancedGameSettingsOption, FString());
	}
	parameters.InitialCustomSessionSettings = UQPSessionInformationModel::GetInitialSessionSettingsFromSaveHeader(SaveGame);

	FSoftObjectPath map = UQPNewGameSettings::Get()->mDefaultMap.ToSoftObjectPath();
	FTopLevelAssetPath savedMap;
	if (UQPBlueprintFunctionLibrary::TryConvertShortMapNameToTopLevelAssetPath(SaveGame.MapName, savedMap))
	{
		map = FSoftObjectPath(savedMap);
	}
	else
	{
		UE_LOG(LogGame, Warning,
			TEXT("Failed to resolve legacy mapName '%s' into a valid World Asset. Falling back to default World '%s'"),
			*SaveGame.MapName, *map.ToString());
	}
	return CreateSessionAndTravelToMap(SaveGame.SessionName, map, parameters, Player);
}

USessionMigrationSequence* UQPSaveSystem::CreateSessionAndTravelToMap(
	const FString& sessionName, const FSoftObjectPath& map, const FCreateNewGameParameters& parameters, APlayerController* player)
{
	if (mLastSequence.IsValid() && mLastSequence->IsRunning())
	{
		// The player has clicked twice. Without this check, another new world would replace the first one.
		return mLastSequence.Get();
	}
	const FCommonSessionCreationSettings settings =
		UQPSessionSettings::MakeSessionCreationSettings(player, sessionName, map, parameters);
	const UQPGameInstance* const game = CastChecked<UQPGameInstance>(GetOuter());
	USessionMigrationSequence* sequence = nullptr;
	IQPDedicatedServerInterface* const server = game->IsDedicatedServerInstance() ? game->GetDedicatedServerInterface() : nullptr;
	if (server)
	{
		sequence = server->CreateSessionAndTravelToMap(settings);
	}
	if (sequence)
	{
		// Nothing to do, because the server interface has created the sequence.
	}
	else if (IsValid(player))
	{
		UCommonSessionSubsystem* const sessions = UGameInstance::GetSubsystem<UCommonSessionSubsystem>(player->GetGameInstance());
		sequence = sessions ? Cast<USessionMigrationSequence>(sessions->CreateSessionCreationSequence(settings)) : nullptr;
	}
	else
	{
		UE_LOG(LogGame, Error,
			TEXT("UQPSaveSystem::CreateSessionAndTravelToMap: Cannot create non dedicated server session without a player "
				 "controller"));
	}
	mLastSequence = sequence;
	if (sequence)
	{
		sequence->Start();
	}
	return sequence;
}

bool UQPSaveSystem::SupportsOnlineSettings() const
{
	return !CastChecked<UGameInstance>(GetOuter())->IsDedicatedServerInstance();
}

ESaveModCheckResult UQPSaveSystem::CheckModdedSaveCompatibility(const FSaveHeader& save, FText& out_message)
{
	if (CheckModdedSaveCompatibilityDelegate.IsBound())
	{
		return CheckModdedSaveCompatibilityDelegate.Execute(save, out_message);
	}
	return save.IsModdedSave ? ESaveModCheckResult::MCR_Unknown : ESaveModCheckResult::MCR_Supported;
}

FString UQPSaveSystem::GenerateNewSessionName(UWorld* world)
{
	const UGameInstance* const game = world ? world->GetGameInstance() : nullptr;
	const UWorld* const ownWorld = GetWorld();
	const TCHAR* const prefix = game && game->IsDedicatedServerInstance()            ? TEXT("SERVER-SESSION")
								: ownWorld && ownWorld->WorldType == EWorldType::PIE ? TEXT("PIE")
																					 : TEXT("SESSION");
	FString name;
	do
	{
		// The list of saves may not be read yet. The random number prevents equal names, which would overwrite each other's autosaves.
		name = FString::Printf(TEXT("%s%u"), prefix, FGuid::NewGuid().A);
	} while (IsSessionNameUsed(name));
	AddSessionNameToUsed(name);
	return name;
}

void UQPSaveSystem::SaveGame(const FString& SaveName, const FOnSaveMgrInterfaceSaveGameComplete& CompleteDelegate)
{
	if (UQPSaveSession* const session = UQPSaveSession::Get(static_cast<const UObject*>(this)))
	{
		session->SaveGame(SaveName, FOnSaveGameComplete::CreateLambda([CompleteDelegate](bool success, const FText& error, void*)
										{ CompleteDelegate.ExecuteIfBound(success, error); }));
	}
}

// Deleting saves

void UQPSaveSystem::DeleteSaveFiles(
	const TArray<FString>& saveNames, const FOnDeleteSaveGamesComplete& onComplete, void* userData)
{
	bool success = true;
	for (const FString& saveName : saveNames)
	{
		FString path;
		if (success && GetAbsolutePathForSaveGame(GetWorld(), saveName, path))
		{
			success = FQPSavePlatform::DeleteSaveGame(path);
		}
	}
	onComplete.ExecuteIfBound(success, userData);
	OnSaveCollectionChanged.Broadcast();
}

void UQPSaveSystem::DeleteSaveFile(const FSaveHeader& SaveGame, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate)
{
	FSessionSaveStruct session;
	session.SaveHeaders.Add(SaveGame);
	DeleteSaveSession(session, CompleteDelegate);
}

/** Finds the file of a save. SaveLocationInfo tells whether it is in the default or the common folder. */
static bool FindListedSave(UWorld* world, const FSaveHeader& save, FString& out_path)
{
	if (save.SaveLocationInfo == ESaveLocationInfo::SLI_Default)
	{
		return UQPSaveSystem::GetAbsolutePathForSaveGame(world, save.SaveName, out_path);
	}
	out_path = FQPSavePlatform::SaveNameToFileName(FQPSavePlatform::GetCommonSaveDirectoryPath(world), save.SaveName);
	return UQPSaveSystem::SaveFileExistsInCommonSaveDirectory(world, save.SaveName);
}

void UQPSaveSystem::DeleteSaveSession(
	const FSessionSaveStruct& Session, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate)
{
	bool success = true;
	for (const FSaveHeader& save : Session.SaveHeaders)
	{
		FString path;
		if (success && FindListedSave(GetWorld(), save, path))
		{
			success = FQPSavePlatform::DeleteSaveGame(path);
		}
	}
	CompleteDelegate.ExecuteIfBound(success);
	OnSaveCollectionChanged.Broadcast();
}
