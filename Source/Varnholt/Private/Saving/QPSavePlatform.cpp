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
#include "Templates/Atomic.h"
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

// Files that were set aside. Instead of being deleted or overwritten, they are kept in another folder for a month.

namespace
{
	struct FFileAside
	{
		FString Path;
		/** Path without the date and time that were added to the file name when the file was set aside. */
		FString Original;
		FDateTime Time;
		/** Time between the last change of the file and the moment at which it was set aside. */
		FTimespan Life;
		/** True for the last few files with the same original name, which are kept even after a month. */
		bool IsLast = false;
	};
}

static FFileAside ReadNameAside(const FString& path)
{
	const FDateTime written = IFileManager::Get().GetTimeStamp(*path);
	FFileAside file = {path, path, written};
	const FString extension = FPaths::GetExtension(path, true);
	FString name = path.LeftChop(extension.Len());
	const int32 timeLength = FDateTime().ToString().Len();
	int32 dash = INDEX_NONE;
	if (!FDateTime::Parse(name.Right(timeLength), file.Time) && name.FindLastChar(TEXT('-'), dash))
	{
		// Removes the number that SetAside adds if the file name already exists.
		name = name.Left(dash);
	}
	if (FDateTime::Parse(name.Right(timeLength), file.Time))
	{
		file.Original = name.LeftChop(timeLength) + extension;
	}
	file.Life = file.Time - written;
	return file;
}

/** Returns the set-aside files in the order of deletion: from old to new, but the newest three of each name last. */
static TArray<FFileAside> FindSetAside()
{
	TArray<FString> paths;
	IFileManager::Get().FindFilesRecursive(paths, *UQPSaveSystem::GetSetAsideDirectoryPath(), TEXT("*"), true, false);
	TArray<FFileAside> files;
	for (const FString& path : paths)
	{
		files.Add(ReadNameAside(path));
	}
	files.Sort([](const FFileAside& a, const FFileAside& b) { return a.Time > b.Time; });
	// Marks the newest files of each name. They are kept even if they seem old, because the clock may have been wrong.
	constexpr int32 numLast = 3;
	TMap<FString, int32> counts;
	for (FFileAside& file : files)
	{
		file.IsLast = counts.FindOrAdd(file.Original)++ < numLast;
	}
	files.Sort([](const FFileAside& a, const FFileAside& b) { return a.IsLast != b.IsLast ? b.IsLast : a.Time < b.Time; });
	return files;
}

static int64 GetCostOfDrawing(const FString& path)
{
	// Each file counts as at least 16 KB. This limits the number of small files.
	constexpr int64 fewestBytes = 16 << 10;
	return FMath::Max(IFileManager::Get().FileSize(*path), fewestBytes);
}

/**
 * Limits the disk space of deleted or overwritten blueprints, which are kept for a while (see SetAside).
 *
 * First deletes those that existed for the shortest time, so that a guest with many new blueprints cannot displace older ones.
 */
static void LimitDrawingsAside()
{
	int64 mostBytes = 64 << 20;
	TArray<FFileAside> drawings = FindSetAside();
	drawings.RemoveAll([](const FFileAside& file) { return file.Path.EndsWith(Extension); });
	drawings.Sort([](const FFileAside& a, const FFileAside& b) { return a.Life > b.Life; });
	uint64 total = 0;
	uint64 room = 0;
	if (FPlatformMisc::GetDiskTotalAndFreeSpace(UQPSaveSystem::GetSetAsideDirectoryPath(), total, room))
	{
		for (const FFileAside& drawing : drawings)
		{
			room += uint64(IFileManager::Get().FileSize(*drawing.Path));
		}
		mostBytes = FMath::Min(mostBytes, int64(room / 2));
	}
	int64 numBytes = 0;
	for (const FFileAside& drawing : drawings)
	{
		numBytes += GetCostOfDrawing(drawing.Path);
		if (numBytes > mostBytes)
		{
			IFileManager::Get().Delete(*drawing.Path);
		}
	}
}

bool FQPSavePlatform::SetAside(const FString& fileName, const FString& name, bool staysToo, FString* out_path)
{
	IFileManager& files = IFileManager::Get();
	const FString folder = UQPSaveSystem::GetSetAsideDirectoryPath() / FPaths::GetBaseFilename(FPaths::GetPath(fileName));
	const FString time = FDateTime::UtcNow().ToString();
	FString target;
	for (int32 number = 0; number == 0 || SaveExists(target); ++number)
	{
		target = folder / name + TEXT("-") + time + (number > 0 ? FString::Printf(TEXT("-%d"), number) : FString()) +
				 FPaths::GetExtension(fileName, true);
	}
	const bool isThere =
		staysToo ? files.Copy(*target, *fileName, false) == COPY_OK && files.SetTimeStamp(*target, files.GetTimeStamp(*fileName))
				 : files.Move(*target, *fileName, false);
	UE_CLOG(isThere, LogSave, Display, TEXT("'%s' was set aside. It is kept for a month at %s"), *name, *target);
	if (out_path)
	{
		*out_path = target;
	}
	static TAtomic<int64> newBytes = 0;
	constexpr int64 mostNewBytes = 8 << 20;
	if (isThere && !target.EndsWith(Extension) && newBytes.FetchAdd(GetCostOfDrawing(target)) > mostNewBytes)
	{
		newBytes = 0;
		AsyncTask(ENamedThreads::AnyThread, [] { LimitDrawingsAside(); });
	}
	return isThere;
}

bool FQPSavePlatform::DeleteSaveGame(const FString& fileName)
{
	return SaveExists(fileName) && !IsSaveReadOnly(fileName) && SetAside(fileName, FPaths::GetBaseFilename(fileName));
}

void FQPSavePlatform::CleanUpSetAside()
{
	const FDateTime longAgo = FDateTime::UtcNow() - FTimespan::FromDays(30.0);
	for (const FFileAside& file : FindSetAside())
	{
		if (file.Time < longAgo && !file.IsLast)
		{
			IFileManager::Get().Delete(*file.Path);
		}
	}
	LimitDrawingsAside();
}

/** Frees `numBytes` bytes by deleting files from the set-aside folder (see SetAside). Keeps all files if this would not be enough. */
static void MakeRoom(const FString& directory, int64 numBytes)
{
	uint64 total = 0;
	uint64 free = 0;
	if (!FPlatformMisc::GetDiskTotalAndFreeSpace(directory, total, free) || free >= uint64(numBytes))
	{
		return;
	}
	LimitDrawingsAside();
	FPlatformMisc::GetDiskTotalAndFreeSpace(directory, total, free);
	const FDateTime recently = FDateTime::UtcNow() - FTimespan::FromDays(2.0);
	TArray<FString> paths;
	for (const FFileAside& file : FindSetAside())
	{
		if (free < uint64(numBytes) && file.Time < recently)
		{
			free += uint64(IFileManager::Get().FileSize(*file.Path));
			paths.Add(file.Path);
		}
	}
	if (free < uint64(numBytes))
	{
		return;
	}
	for (const FString& path : paths)
	{
		UE_LOG(LogSave, Warning, TEXT("The disk is full: %s was deleted to make room"), *path);
		IFileManager::Get().Delete(*path);
	}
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

/**
 * Copies a save before it is replaced. Returns false on failure. If `isKept` is true, the copy stays for a month. Otherwise, the caller
 * deletes it after the new save was written.
 */
static bool CopyAside(const FString& fileName, bool isKept, FString& out_copy)
{
	if (isKept)
	{
		return FQPSavePlatform::SetAside(fileName, FPaths::GetBaseFilename(fileName), true, &out_copy);
	}
	for (int32 number = 0; number < 1000; ++number)
	{
		out_copy = InsertBehindName(fileName, FString::Printf(TEXT("_BACK%.3d"), number));
		if (!FQPSavePlatform::SaveExists(out_copy))
		{
			if (IFileManager::Get().Copy(*out_copy, *fileName, false, true) != COPY_OK)
			{
				break;
			}
			UE_LOG(LogSave, Log, TEXT("Existing Save File Moved Successfully."));
			return true;
		}
		UE_LOG(LogSave, Log, TEXT("%s is a leftover of an interrupted save"), *out_copy);
	}
	UE_LOG(LogSave, Warning,
		TEXT("Exhausted all attempts and failed to create a transactional backup! Save file will not be written!"));
	return false;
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

bool FQPSavePlatform::WriteSaveGame(
	const TArray64<uint8>& bytes, const FString& fileName, bool isAutosave, bool isBackupEnabled, bool isOldSaveKept)
{
	const double startTime = FPlatformTime::Seconds();
	// Besides the new save, the disk needs space for a copy of the old one.
	MakeRoom(FPaths::GetPath(fileName), FMath::Max<int64>(IFileManager::Get().FileSize(*fileName), 0) + bytes.Num());
	FString oldSave;
	if (SaveExists(fileName) && !CopyAside(fileName, isOldSaveKept, oldSave))
	{
		return false;
	}
	if (!WriteAndCheck(bytes, fileName))
	{
		if (!oldSave.IsEmpty() && IFileManager::Get().Move(*fileName, *oldSave, true, true))
		{
			UE_LOG(LogSave, Log, TEXT("Save File Successfully restored to backup."));
		}
		return false;
	}
	if (!oldSave.IsEmpty())
	{
		if (!isAutosave && isBackupEnabled)
		{
			WriteBackup(bytes, fileName);
		}
		if (!isOldSaveKept)
		{
			IFileManager::Get().Delete(*oldSave, false, true);
		}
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

FString FQPSavePlatform::FindClosedSave(const TArray<FString>& directories, const FString& sessionName, FDateTime oldest)
{
	// Compares only file names, because the save cannot be opened. If the session has no other saves, most names match.
	const FString autosave(TEXT("_autosave_"));
	const bool hasOthers = oldest != FDateTime::MinValue();
	const auto mayBeOfGame = [&](const FString& saveName)
	{
		return saveName.Contains(autosave) ? saveName.StartsWith(sessionName + autosave)
										   : !hasOthers || saveName.StartsWith(sessionName + TEXT("_"));
	};
	IFileManager& files = IFileManager::Get();
	for (const FString& directory : directories)
	{
		TArray<FString> names;
		files.FindFiles(names, *directory, Extension);
		for (const FString& name : names)
		{
			const FString path = directory / name;
			const FString saveName = FPaths::GetBaseFilename(name);
			if (!IsNameOfCopy(saveName) && mayBeOfGame(saveName) && files.GetTimeStamp(*path) >= oldest &&
				!TUniquePtr<FArchive>(files.CreateFileReader(*path)))
			{
				return path;
			}
		}
	}
	return FString();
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
