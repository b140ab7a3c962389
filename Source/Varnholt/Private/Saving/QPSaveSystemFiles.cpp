#include "HAL/PlatformProcess.h"
#include "Misc/CoreGlobals.h"
#include "Misc/Paths.h"
#include "Saving/QPSaveSystem.h"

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

bool UQPSaveSystem::GetAbsolutePathForSaveGame(UWorld* world, const FString& saveName, FString& out_path)
{
	if (!IsValidSaveName(saveName))
	{
		return false;
	}
	TArray<FString> directories;
	GetSourceSaveDirectoriesPaths(world, directories);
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
