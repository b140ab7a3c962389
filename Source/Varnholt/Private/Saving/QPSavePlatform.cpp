#include "Saving/QPSavePlatform.h"

#include "Async/Async.h"
#include "Engine/Engine.h"
#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "Framework/QPLocalPlayer.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformMisc.h"
#include "HAL/PlatformTime.h"
#include "Misc/CoreGlobals.h"
#include "Misc/DateTime.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Online/QPOnlineAccountHelpers.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/Archive.h"
#include "Templates/UniquePtr.h"
#include "VarnholtLog.h"

static const TCHAR* const CommonFolder = TEXT("common/");
static const TCHAR* const ServerFolder = TEXT("server/");
static const TCHAR* const Extension = TEXT(".sav");

// Save folders

FString FQPSavePlatform::GetCommonSaveDirectoryPath(UWorld* world)
{
	// The world is null when the first list of saves is created, because no world exists yet.
	const UGameInstance* const game = world ? world->GetGameInstance() : nullptr;
	const bool isServer = game ? game->IsDedicatedServerInstance() : IsRunningDedicatedServer();
	return UQPSaveSystem::GetSaveDirectoryPath() / (isServer ? ServerFolder : CommonFolder);
}

bool FQPSavePlatform::GetUserSaveDirectoryPath(UWorld* world, FString& out_path)
{
	FString account;
	bool isKnown = FQPOnlineAccountHelpers::GetLastLoginId(account);
	const UGameInstance* const game = world ? world->GetGameInstance() : nullptr;
	if (UQPLocalPlayer* const player = !isKnown && game ? Cast<UQPLocalPlayer>(game->GetFirstGamePlayer()) : nullptr)
	{
		player->RefreshRecentRegisteredSocialAccountID();
		isKnown = FQPOnlineAccountHelpers::GetLastLoginId(account);
	}
	out_path = isKnown ? UQPSaveSystem::GetSaveDirectoryPath() / account + TEXT("/") : GetCommonSaveDirectoryPath(world);
	return isKnown;
}

ESaveLocationInfo FQPSavePlatform::ResolveSaveLocationForSaveDirectory(const FString& directory)
{
	return directory.EndsWith(CommonFolder)   ? ESaveLocationInfo::SLI_Common
		   : directory.EndsWith(ServerFolder) ? ESaveLocationInfo::SLI_Server
											  : ESaveLocationInfo::SLI_Default;
}

FString FQPSavePlatform::SaveNameToFileName(const FString& directory, const FString& saveName)
{
	return directory / saveName + Extension;
}

/** Finds the save to which a temporary copy belongs. Returns false if copyName is not a temporary copy. */
static bool GetOriginalName(const FString& copyName, FString& out_name)
{
	const FString number = copyName.Right(3);
	out_name = copyName.LeftChop(3);
	return number.IsNumeric() && number.Len() == 3 && out_name.RemoveFromEnd(TEXT("_BACK")) && !out_name.IsEmpty();
}

bool FQPSavePlatform::IsNameOfCopy(const FString& saveName)
{
	FString original;
	return GetOriginalName(saveName, original);
}

// Single save files

bool FQPSavePlatform::SaveExists(const FString& fileName)
{
	return IFileManager::Get().FileExists(*fileName);
}

bool FQPSavePlatform::IsSaveReadOnly(const FString& fileName)
{
	return IFileManager::Get().IsReadOnly(*fileName);
}

bool FQPSavePlatform::ReadSaveGame(const FString& fileName, TArray64<uint8>& out_bytes)
{
	return FFileHelper::LoadFileToArray(out_bytes, *fileName);
}

bool FQPSavePlatform::IsDeprecatedSave(const FString& fileName)
{
	FSaveHeader header;
	return UQPSaveSession::PeekAtFileHeader(fileName, header) && header.SaveVersion < FSaveHeader::FirstCompressedSave;
}

bool FQPSavePlatform::CheckSaveInCommon(UWorld* world, const FString& saveName)
{
	if (!UQPSaveSystem::SaveFileExistsInCommonSaveDirectory(world, saveName) ||
		UQPSaveSystem::MoveSaveFileFromCommonToEpicLocation(world, saveName))
	{
		return false;
	}
	// The save stays in the common folder. It is replaced there, unless the account's folder has a save with this name.
	FString userDirectory;
	return !GetUserSaveDirectoryPath(world, userDirectory) || !SaveExists(SaveNameToFileName(userDirectory, saveName));
}

// Files that were set aside

/** Returns the files below a folder with their times of change, the oldest first. */
static TArray<TPair<FDateTime, FString>> FindOldestFirst(const FString& directory, const FString& extension = FString())
{
	TArray<FString> paths;
	IFileManager::Get().FindFilesRecursive(paths, *directory, *(TEXT("*") + extension), true, false, false);
	TArray<TPair<FDateTime, FString>> files;
	for (const FString& path : paths)
	{
		files.Add({IFileManager::Get().GetTimeStamp(*path), path});
	}
	files.Sort([](const auto& a, const auto& b) { return a.Key < b.Key; });
	return files;
}

void FQPSavePlatform::KeepNewest(const FString& directory, const FString& extension, int32 count)
{
	const TArray<TPair<FDateTime, FString>> files = FindOldestFirst(directory, extension);
	for (int32 index = 0; index < files.Num() - count; ++index)
	{
		UE_LOG(LogSave, Verbose, TEXT("Culling Save: %s"), *files[index].Value);
		IFileManager::Get().Delete(*files[index].Value);
	}
}

/**
 * If the disk has less than `numBytes` free bytes, deletes the oldest set-aside files. Keeps all files if this would not be enough.
 *
 * Never deletes saves that were set aside in the last two days. Blueprints are not kept so long, because guests could fill the disk with
 * them.
 */
static void MakeRoom(const FString& directory, int64 numBytes)
{
	uint64 total = 0;
	uint64 free = 0;
	if (!FPlatformMisc::GetDiskTotalAndFreeSpace(directory, total, free) || free >= uint64(numBytes))
	{
		return;
	}
	const FDateTime recently = FDateTime::UtcNow() - FTimespan::FromDays(2.0);
	TArray<FString> deleted;
	for (const auto& [time, path] : FindOldestFirst(UQPSaveSystem::GetSetAsideDirectoryPath()))
	{
		if (free < uint64(numBytes) && (time < recently || !path.EndsWith(Extension)))
		{
			free += uint64(IFileManager::Get().FileSize(*path));
			deleted.Add(path);
		}
	}
	if (free < uint64(numBytes))
	{
		return;
	}
	for (const FString& path : deleted)
	{
		UE_LOG(LogSave, Warning, TEXT("The disk is full: %s was deleted to make room"), *path);
		IFileManager::Get().Delete(*path);
	}
}

FString FQPSavePlatform::AddTimeToName(const FString& fileName)
{
	const FString time = IFileManager::Get().GetTimeStamp(*fileName).ToString();
	return FPaths::GetBaseFilename(fileName, false) + TEXT("-") + time + FPaths::GetExtension(fileName, true);
}

bool FQPSavePlatform::SetAside(const FString& fileName, bool isCopied)
{
	IFileManager& files = IFileManager::Get();
	const FString folder = UQPSaveSystem::GetSetAsideDirectoryPath() / FPaths::GetCleanFilename(FPaths::GetPath(fileName));
	const FString extension = FPaths::GetExtension(fileName, true);
	const FString target = folder / FPaths::GetCleanFilename(AddTimeToName(fileName));
	if (isCopied)
	{
		if (SaveExists(target))
		{
			return true; // the same version was copied before
		}
		MakeRoom(FPaths::GetPath(fileName), files.FileSize(*fileName));
	}
	const bool isThere = isCopied ? files.Copy(*target, *fileName) == COPY_OK : files.Move(*target, *fileName);
	if (isThere)
	{
		UE_LOG(LogSave, Display, TEXT("'%s' was set aside. It is kept at %s"), *FPaths::GetBaseFilename(fileName), *target);
		// From now on, the time of change tells how long the file has been in this folder.
		files.SetTimeStamp(*target, FDateTime::UtcNow());
		constexpr int32 numSaves = 100;
		constexpr int32 numBlueprints = 1000;
		KeepNewest(folder, extension, extension == Extension ? numSaves : numBlueprints);
	}
	return isThere;
}

bool FQPSavePlatform::DeleteSaveGame(const FString& fileName)
{
	return SaveExists(fileName) && !IsSaveReadOnly(fileName) && SetAside(fileName);
}

bool FQPSavePlatform::CanWriteTo(const FString& directory)
{
	const FString path = directory / TEXT("Trial");
	return FFileHelper::SaveStringToFile(FString(), *path) && IFileManager::Get().Delete(*path);
}

// Writing a save. The new data goes to a temporary file, which replaces the old save in a single step, so that a crash leaves one of them.
// A copy of the old save is kept until WriteAndCheck succeeds.

/** Inserts a text between the name of a save and its extension. */
static FString InsertBehindName(const FString& fileName, const FString& text)
{
	return fileName.LeftChop(FCString::Strlen(Extension)) + text + Extension;
}

/** Copies a save before it is replaced. Returns the path of the copy, or an empty string on failure. */
static FString CopyOldSave(const FString& fileName)
{
	for (int32 number = 0; number < 1000; ++number)
	{
		const FString copy = InsertBehindName(fileName, FString::Printf(TEXT("_BACK%.3d"), number));
		if (!FQPSavePlatform::SaveExists(copy))
		{
			if (IFileManager::Get().Copy(*copy, *fileName, false, true) != COPY_OK)
			{
				break;
			}
			UE_LOG(LogSave, Log, TEXT("Existing Save File Moved Successfully."));
			return copy;
		}
		UE_LOG(LogSave, Log, TEXT("%s is a leftover of an interrupted save"), *copy);
	}
	UE_LOG(LogSave, Warning,
		TEXT("Exhausted all attempts and failed to create a transactional backup! Save file will not be written!"));
	return FString();
}

static bool WriteAndCheck(const TArray64<uint8>& bytes, const FString& fileName)
{
	const bool isWritten = FFileHelper::SaveArrayToFile(bytes, *fileName);
	GEngine->AddOnScreenDebugMessage(
		-1, 5.f, isWritten ? FColor::Green : FColor::Red, isWritten ? TEXT("save succeded") : TEXT("save failed"));
	UE_CLOG(!isWritten, LogSave, Warning, TEXT("Failed to save game, couldn't write file to location '%s', "), *fileName);

	const FFileStatData status = IFileManager::Get().GetStatData(*fileName);
	if (!status.bIsValid)
	{
		UE_LOG(LogSave, Warning,
			TEXT("FileStat is not valid, cannot verify integrity of save file! Will restore to Backup if Created"));
		return false;
	}
	if (status.FileSize <= 0)
	{
		UE_LOG(LogSave, Warning, TEXT("Save File Reported invalid Size. Will restore to Backup if Created!"));
		return false;
	}
	UE_CLOG(isWritten, LogSave, Log, TEXT("Save File Written with Size: %lld"), status.FileSize);
	return isWritten;
}

static void WriteBackup(const TArray64<uint8>& bytes, const FString& fileName)
{
	const FString time = FDateTime::Now().ToString(TEXT("%m.%d.%y-%H.%M.%S"));
	UE_LOG(LogGame, Log, TEXT("%s"), *time);
	const FString name = InsertBehindName(FPaths::GetCleanFilename(fileName), TEXT("-") + time);
	if (FFileHelper::SaveArrayToFile(bytes, *(UQPSaveSystem::GetBackupSaveDirectoryPath() / name)))
	{
		UE_LOG(LogGame, Log, TEXT("Succesfully saved a local backup with name: %s"), *name);
	}
	else
	{
		UE_LOG(LogGame, Warning, TEXT("Failed to save a local backup with name: %s"), *name);
	}
}

bool FQPSavePlatform::WriteSaveGame(const TArray64<uint8>& bytes, const FString& fileName, bool isAutosave, bool isBackupEnabled)
{
	const double startTime = FPlatformTime::Seconds();
	// Besides the new save, the disk needs space for a copy of the old one.
	MakeRoom(FPaths::GetPath(fileName), FMath::Max<int64>(IFileManager::Get().FileSize(*fileName), 0) + bytes.Num());
	if (isAutosave && IFileManager::Get().DirectoryExists(*fileName))
	{
		// Renames the folder. Otherwise, it would prevent all further autosaves.
		const FString kept = AddTimeToName(fileName);
		const bool isRenamed = IFileManager::Get().Move(*kept, *fileName, false);
		UE_CLOG(isRenamed, LogSave, Warning, TEXT("The folder %s has the name of an autosave. It was renamed to %s"), *fileName,
			*kept);
	}
	const bool isReplaced = SaveExists(fileName);
	const FString oldSave = isReplaced ? CopyOldSave(fileName) : FString();
	if (isReplaced && oldSave.IsEmpty())
	{
		return false;
	}
	if (!WriteAndCheck(bytes, fileName))
	{
		if (isReplaced && IFileManager::Get().Move(*fileName, *oldSave, true, true))
		{
			UE_LOG(LogSave, Log, TEXT("Save File Successfully restored to backup."));
		}
		return false;
	}
	if (isReplaced)
	{
		if (!isAutosave && isBackupEnabled)
		{
			WriteBackup(bytes, fileName);
		}
		IFileManager::Get().Delete(*oldSave, false, true);
		UE_LOG(LogGame, Log, TEXT("Write Backup to Disk and Cleanup time: %.03f seconds"), FPlatformTime::Seconds() - startTime);
	}
	return true;
}

void FQPSavePlatform::RemoveLeftovers(const FString& directory)
{
	IFileManager& files = IFileManager::Get();
	const FDateTime longAgo = FDateTime::UtcNow() - FTimespan::FromHours(1);
	TArray<FString> names;
	files.FindFiles(names, *directory, nullptr);
	for (const FString& name : names)
	{
		const FString path = directory / name;
		FString original;
		const bool isCopy = name.EndsWith(Extension) && GetOriginalName(FPaths::GetBaseFilename(name), original);
		const bool isTemporary = name.StartsWith(TEXT(".")) && name.EndsWith(TEXT(".tmp"));
		if ((!isCopy && !isTemporary) || files.GetTimeStamp(*path) > longAgo)
		{
			continue;
		}
		if (isCopy && !SaveExists(SaveNameToFileName(directory, original)))
		{
			// The copy is all that is left of the save, so it is restored.
			files.Move(*SaveNameToFileName(directory, original), *path);
			continue;
		}
		UE_LOG(LogSave, Log, TEXT("Removed %s, a leftover of an interrupted save"), *name);
		files.Delete(*path);
	}
}

FString FQPSavePlatform::ExplainFailedLoad(const FString& fileName)
{
	const bool isOpen = TUniquePtr<FArchive>(IFileManager::Get().CreateFileReader(*fileName)).IsValid();
	return FString::Printf(
		isOpen ? TEXT("The save '%s' is damaged and was left as it is")
			   : TEXT("The save '%s' cannot be opened: no read permission. Make the account that runs the game its owner"),
		*FPaths::GetBaseFilename(fileName));
}

// Lists of saves

TArray<FSaveHeader> FQPSavePlatform::FindSaveGamesSync(const TArray<FString>& directories)
{
	TArray<FSaveHeader> saves;
	for (const FString& directory : directories)
	{
		TArray<FString> names;
		IFileManager::Get().FindFiles(names, *directory, Extension);
		for (const FString& name : names)
		{
			FSaveHeader header;
			const FString saveName = FPaths::GetBaseFilename(name);
			if (!IsNameOfCopy(saveName) && ReadSaveGameHeader(directory, saveName, header))
			{
				saves.Add(MoveTemp(header));
			}
		}
	}
	return saves;
}

TArray<FSaveHeader> FQPSavePlatform::FindSavesOfGame(const TArray<FString>& directories, const FString& sessionName)
{
	TArray<FSaveHeader> saves = FindSaveGamesSync(directories);
	saves.RemoveAll([&](const FSaveHeader& save) { return save.SessionName != sessionName; });
	UQPSaveSystem::SortSaves(saves, ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Descending);
	return saves;
}

TArray<FString> FQPSavePlatform::FindAutosaves(const TArray<FString>& directories, const FString& sessionName)
{
	const FString prefix = sessionName + TEXT("_autosave_");
	TArray<FString> files;
	for (const FString& directory : directories)
	{
		TArray<FString> names;
		IFileManager::Get().FindFiles(names, *directory, Extension);
		for (const FString& name : names)
		{
			// Copies of autosaves have more than a number behind the prefix.
			if (name.StartsWith(prefix) && FPaths::GetBaseFilename(name).RightChop(prefix.Len()).IsNumeric())
			{
				files.Add(directory / name);
			}
		}
	}
	return files;
}

bool FQPSavePlatform::ReadSaveGameHeader(const FString& directory, const FString& saveName, FSaveHeader& out_header)
{
	FSaveHeader header;
	if (!UQPSaveSession::ReadFileHeader(SaveNameToFileName(directory, saveName), header))
	{
		return false;
	}
	header.SaveName = saveName;
	header.SaveLocationInfo = ResolveSaveLocationForSaveDirectory(directory);
	out_header = MoveTemp(header);
	return true;
}

void FQPSavePlatform::FindSaveGames(const TArray<FString>& directories, TWeakPtr<FOnEnumerateSaveGamesComplete> onComplete)
{
	AsyncTask(ENamedThreads::AnyThread,
		[directories, onComplete = MoveTemp(onComplete)]() mutable
		{
			AsyncTask(ENamedThreads::GameThread,
				[saves = FindSaveGamesSync(directories), onComplete = MoveTemp(onComplete)]
				{
					if (const TSharedPtr<FOnEnumerateSaveGamesComplete> listeners = onComplete.Pin())
					{
						listeners->Broadcast(true, saves);
					}
				});
		});
}
