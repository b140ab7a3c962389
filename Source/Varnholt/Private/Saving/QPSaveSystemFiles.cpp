#include "Algo/Reverse.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Paths.h"
#include "Saving/QPSaveSystem.h"
#include "VarnholtLog.h"

// Save folders

bool UQPSaveSystem::mIsVerifyingSaveSystem = false;
bool UQPSaveSystem::mIsUsingBundledSaves = false;

FString UQPSaveSystem::GetSaveDirectoryPath()
{
	return FPaths::Combine(FPlatformProcess::UserSettingsDir(), GInternalProjectName, TEXT("Saved/SaveGames/"));
}

FString UQPSaveSystem::GetBackupSaveDirectoryPath()
{
	return FPaths::Combine(FPlatformProcess::UserSettingsDir(), GInternalProjectName, TEXT("Saved/SaveGames_backup/"));
}

FString UQPSaveSystem::GetSetAsideDirectoryPath()
{
	return FPaths::Combine(FPlatformProcess::UserSettingsDir(), GInternalProjectName, TEXT("Saved/SaveGames_set_aside/"));
}

FString UQPSaveSystem::GetBundledSaveDirectoryPath()
{
	return FPaths::ConvertRelativePathToFull(FPaths::ProjectDir() / TEXT("BundledSaves/"));
}

void UQPSaveSystem::GetSourceSaveDirectoriesPaths(UWorld* world, TArray<FString>& out_directories)
{
	if (mIsVerifyingSaveSystem)
	{
		out_directories.Add(FPaths::ProjectDir() / TEXT("Build/SaveGame/"));
		return;
	}
	if (mIsUsingBundledSaves)
	{
		out_directories.Add(GetBundledSaveDirectoryPath());
		return;
	}
	FString userDirectory;
	if (FQPSavePlatform::GetUserSaveDirectoryPath(world, userDirectory))
	{
		out_directories.Add(userDirectory);
	}
	out_directories.Add(FQPSavePlatform::GetCommonSaveDirectoryPath(world));
}

FString UQPSaveSystem::CreateAbsolutePath(UWorld* world, const FString& saveName, bool isInCommon)
{
	FString directory;
	if (mIsUsingBundledSaves)
	{
		directory = GetBundledSaveDirectoryPath();
	}
	else if (isInCommon)
	{
		directory = FQPSavePlatform::GetCommonSaveDirectoryPath(world);
	}
	else
	{
		FQPSavePlatform::GetUserSaveDirectoryPath(world, directory);
	}
	return FQPSavePlatform::SaveNameToFileName(directory, saveName);
}

// Finding and moving save files

bool UQPSaveSystem::GetAbsolutePathForSaveGame(UWorld* world, const FString& saveName, FString& out_path, bool isInCommon)
{
	if (!CanBeNameOfSave(saveName))
	{
		return false;
	}
	TArray<FString> directories;
	GetSourceSaveDirectoriesPaths(world, directories);
	if (isInCommon)
	{
		Algo::Reverse(directories);
	}
	for (const FString& directory : directories)
	{
		FString path = FQPSavePlatform::SaveNameToFileName(directory, saveName);
		if (FQPSavePlatform::SaveExists(path))
		{
			out_path = MoveTemp(path);
			return true;
		}
	}
	return false;
}

bool UQPSaveSystem::SaveGameExistsSync(const FString& saveName) const
{
	FString path;
	return GetAbsolutePathForSaveGame(GetWorld(), saveName, path);
}

bool UQPSaveSystem::SaveFileExistsInCommonSaveDirectory(UWorld* world, const FString& saveName)
{
	return CanBeNameOfSave(saveName) && FQPSavePlatform::SaveExists(FQPSavePlatform::SaveNameToFileName(
											FQPSavePlatform::GetCommonSaveDirectoryPath(world), saveName));
}

bool UQPSaveSystem::MoveSaveFileFromCommonToEpicLocation(UWorld* world, const FString& saveName)
{
	FString userDirectory;
	return SaveFileExistsInCommonSaveDirectory(world, saveName) &&
		   FQPSavePlatform::GetUserSaveDirectoryPath(world, userDirectory) &&
		   IFileManager::Get().Move(*FQPSavePlatform::SaveNameToFileName(userDirectory, saveName),
			   *FQPSavePlatform::SaveNameToFileName(FQPSavePlatform::GetCommonSaveDirectoryPath(world), saveName), false, true);
}

void UQPSaveSystem::MigrateSavesToNewLocation(UWorld* world, const FString& oldSaveDirectory)
{
	IFileManager& files = IFileManager::Get();
	if (!files.DirectoryExists(*oldSaveDirectory))
	{
		return;
	}
	const FString commonDirectory = FQPSavePlatform::GetCommonSaveDirectoryPath(world);
	const FString backupDirectory = oldSaveDirectory.LeftChop(1) + TEXT("_bak/");
	FString userDirectory;
	FQPSavePlatform::GetUserSaveDirectoryPath(world, userDirectory);
	for (const FString& directory : {userDirectory, commonDirectory, backupDirectory})
	{
		files.MakeDirectory(*directory, true);
	}

	int32 numMigrated = 0;
	int32 numBackups = 0;
	TArray<FString> names;
	files.FindFiles(names, *oldSaveDirectory, TEXT(".sav"));
	for (const FString& name : names)
	{
		const FString oldFile = oldSaveDirectory / name;
		const FString newFile = commonDirectory / name;
		if (!files.FileExists(*newFile))
		{
			if (files.Copy(*newFile, *oldFile) != COPY_OK)
			{
				UE_LOG(LogSave, Warning, TEXT("Failed to copy save file [%s] from old directory [%s] to backup folder [%s]"),
					*name, *oldSaveDirectory, *commonDirectory);
				continue;
			}
			++numMigrated;
		}
		const FString backupFile = backupDirectory / name;
		if (!files.FileExists(*backupFile))
		{
			const bool isMoved = files.Move(*backupFile, *oldFile);
			numBackups += isMoved;
			UE_CLOG(!isMoved, LogSave, Warning,
				TEXT("Failed to backup save file [%s] from old directory [%s] to backup folder [%s]"), *name, *oldSaveDirectory,
				*backupDirectory);
		}
	}
	UE_LOG(LogSave, Display, TEXT("Migrated %d save files from old save directory [%s] to new save directory [%s]"), numMigrated,
		*oldSaveDirectory, *userDirectory);
	UE_LOG(LogSave, Display, TEXT("Created %d backups old save directory [%s] to new save directory [%s]"), numBackups,
		*oldSaveDirectory, *userDirectory);
}

void UQPSaveSystem::BackupSaveCleanup()
{
	if (mMaxNumBackupSaves > 0)
	{
		FQPSavePlatform::KeepNewest(GetBackupSaveDirectoryPath(), TEXT(".sav"), mMaxNumBackupSaves);
	}
}
